/*
 * Offers the guild the cards it doesn't own yet, in three tabs, and buys the selected one from the
 * treasury. Setup fills the labels and picks a category, SetCategory updates the tabs, and
 * ShowCards fills the list, whose selection leads to ShowCard. OnPurchase checks the player's
 * permission, blocks the button for a moment and has GuildManager spend the price before the card
 * is bought. CurrentCategory and pausing are the state these steps share.
 */
#include "social/guilds/GuildShopViewModel.h"

#include <algorithm>

#include "cards/ICardManager.h"
#include "core/ILocalization.h"
#include "core/StringUtils.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Interface.h"
#include "engine/widgets/Label.h"
#include "park/model/EffectMessages.h"
#include "social/guilds/GuildCardList.h"
#include "social/guilds/GuildManager.h"
#include "social/guilds/GuildProgressViewModel.h"
#include "social/guilds/GuildWindow.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

static const Views<GuildShopViewModel> knownGuildShopViewModel;

// Tabs and categories are matched by position: the third tab stands for Categories[2], which is
// Reservations with the bit 4. A new tab needs its entry here, in the same place.
static constexpr GuildShopViewModel::Category Categories[] = {
    GuildShopViewModel::Members, GuildShopViewModel::Inventory, GuildShopViewModel::Reservations};

void GuildShopViewModel::Bind(Bindings& bind) {
    bind("CategoryTab", tabs)("GuildNameLabel", name)("BalanceLabelMoney", balance);
    bind("BalanceLabelPremium", premiumBalance)("ProgressViewModel", progress)("Cards", cards)("BigCard", bigCard);
    bind("BigCardDescription", description)("PurchaseButton", purchaseButton);
    bind("OnTabClicked", &GuildShopViewModel::OnTabClicked)("OnPurchase", &GuildShopViewModel::OnPurchase);
    if (cards) cards->OnSelected.Connect(this, &GuildShopViewModel::ShowCard);
}

void GuildShopViewModel::Open(GuildWindowBase& window, Category category) {
    // Stored before the tab is switched, because Setup reads CurrentCategory to choose what to
    // show.
    if (auto* shop = window.ViewModel<GuildShopViewModel>()) shop->CurrentCategory = category;
    window.SwitchTab(GuildWindowTab::Shop);
}

void GuildShopViewModel::Setup(GuildWindowBase& /*baseWindow*/) {
    const auto& guild = Service<GuildManager>()->Guild;
    if (!guild) return;
    name->SetText(guild->Name);
    balance->SetText(StringUtils::FormatNumber(guild->Balance));
    premiumBalance->SetText(StringUtils::FormatNumber(guild->BalancePremium));
    progress->UpdateData();
    // Undefined has no bits and would match no card, so the first visit starts with Members. Later
    // visits keep the last category.
    SetCategory(CurrentCategory == Undefined ? Members : CurrentCategory);
}

// --- What the guild doesn't have yet

void GuildShopViewModel::OnTabClicked(SceneObject& control) {
    // Finds the tab by the address of its scene object, so this handler may be bound to the tabs
    // alone. The second tab gives index 1 and with it Inventory.
    const auto clicked = std::ranges::find(tabs, &control, [](const auto& tab) { return &tab->Host(); });
    SetCategory(Categories[clicked - tabs.begin()]);
}

void GuildShopViewModel::SetCategory(Category category) {
    CurrentCategory = category;
    const std::vector<CardPointer> all = Service<ICardManager>()->GetGuildCards();
    for (size_t i = 0; i < tabs.size(); ++i) {
        // A card may have several bits: with category 6 it belongs to Inventory (2) and
        // Reservations (4), but not to Members (1).
        const auto belongs = [&](const CardPointer& card) { return (card->Category & Categories[i]) != 0; };
        // Cards the guild owns count here as well, so a tab stays visible, with an empty list,
        // when everything in it has been bought.
        tabs[i]->Host().SetActive(std::ranges::any_of(all, belongs));
        tabs[i]->SetValue(Categories[i] == category);
    }
    ShowCards();
}

void GuildShopViewModel::ShowCards() {
    std::vector<CardPointer> offered = Service<ICardManager>()->GetGuildCards();
    std::erase_if(offered, [this](const CardPointer& card) {
        return (card->Category & CurrentCategory) == 0 || Service<GuildManager>()->GetCardAmount(card->Id) > 0;
    });
    cards->SetCards(std::move(offered));
}

void GuildShopViewModel::ShowCard() {
    const CardPointer card = cards->Selected();
    bigCard->SetCard(card);
    description->SetText(card ? card->ReplacedDescription() : "");
    // Without a selection the test ends at card, before the price is read.
    purchaseButton->SetUsable(card && !pausing && Service<GuildManager>()->GetLevel() >= card->Price.MinLevel);
}

// --- Buying

void GuildShopViewModel::OnPurchase() {
    const CardPointer card = cards->Selected();
    Service<GuildManager> guilds;
    if (!card || !guilds->Guild) return;
    if (!guilds->May(GuildMemberPermissions::ActionBuy)) {
        bus->Publish(Popup(this, {.Title = Loca::Get("guild_mission_permission_title"),
                                  .Content = Loca::Get("guild_mission_permission_content"),
                                  .Icon = NotificationIcons::Error}));
        return;
    }
    // Set before ShowCard, which reads it to turn the button off. OnTimerTick ends the pause.
    pausing = true;
    StartTimer(1);
    ShowCard();
    // The callback holds the card itself, so a new selection doesn't change what is bought. The
    // purchase goes through even if this view is gone by then; just the display needs self.
    guilds->SpendTreasury(card->Price, [self = Ref(this), card] {
        Service<GuildManager>()->BuyGuildCard(card);
        if (self) self->ShowBought(*card);
    });
}

void GuildShopViewModel::ShowBought(const VOCard& card) {
    bus->Publish(ShowScrollingUITextMessage(this, card.Translation(), Interface::PlaceOf(purchaseButton->Host())));
    ShowCards();
}

// The next card has taken the place of the one that was bought: a second tap must not buy it, too.
void GuildShopViewModel::OnTimerTick() {
    StopTimer();
    pausing = false;
    ShowCard();
}

}  // namespace Verantis::Pavilo
