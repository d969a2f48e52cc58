/*
 * Shows the animals that the guild stores: a list of cards, one enlarged card, a bar for the used
 * storage and the actions on the selected card. Bind connects widgets and handlers, Setup narrows
 * the card collection down to what the guild holds, and ShowCard follows the selection. The
 * actions publish popups or open the shop and leave the inventory itself alone. Setup has to run
 * before OnUpgrade, which dereferences the window stored there.
 */
#include "social/guilds/GuildInventoryViewModel.h"

#include "cards/ICardManager.h"
#include "core/ILocalization.h"
#include "core/StringUtils.h"
#include "engine/widgets/Button.h"
#include "social/guilds/GuildCardList.h"
#include "social/guilds/GuildCardPopups.h"
#include "social/guilds/GuildManager.h"
#include "social/guilds/GuildShopViewModel.h"
#include "social/guilds/GuildWindow.h"
#include "ui/parts/ProgressBarWithText.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

static const Views<GuildInventoryViewModel> knownGuildInventoryViewModel;

void GuildInventoryViewModel::Bind(Bindings& bind) {
    bind("Cards", cards)("BigCard", bigCard)("RemoveButton", removeButton)("InventoryFillProgressBar", fill);
    bind("OnDonateAnimals", &GuildInventoryViewModel::OnDonateAnimals);
    bind("OnTrashAnimal", &GuildInventoryViewModel::OnTrashAnimal)("OnUpgrade", &GuildInventoryViewModel::OnUpgrade);
    if (cards) cards->OnSelected.Connect(this, &GuildInventoryViewModel::ShowCard);
}

// Juniors are told when the next contest begins.
void GuildInventoryViewModel::Init() { Service<GuildManager>()->GetContests(); }

void GuildInventoryViewModel::Setup(GuildWindowBase& baseWindow) {
    window = &baseWindow;
    Service<GuildManager> guilds;
    // Without a guild the window is stored all the same, but the list and the bar are left as they
    // were.
    if (!guilds->Guild) return;
    std::vector<CardPointer> animals = Service<ICardManager>()->GetCards();
    // What stays are animals of which the guild has at least 1. The amount comes from the
    // manager's Inventory, not from the card.
    std::erase_if(animals, [&](const CardPointer& card) {
        return card->Type != CardType::Animal || guilds->GetCardAmount(card->Id) < 1;
    });
    cards->SetCards(std::move(animals));
    const int amount = guilds->Inventory.AnimalAmount();
    const int most = guilds->Guild->MaxStorage;
    // The casts keep the fraction: 30 of 120 gives 0.25, where whole numbers would give 0. A limit
    // of 0 shows a full bar instead of dividing by it.
    fill->SetProgress(most > 0 ? static_cast<float>(amount) / static_cast<float>(most) : 1);
    fill->SetText(StringUtils::FormatNumber(amount) + " / " + StringUtils::FormatNumber(most));
}

void GuildInventoryViewModel::ShowCard() {
    bigCard->IsGuildCard = true;
    bigCard->SetCard(cards->Selected());
    // Without a selection the button stays unusable, whatever the rank allows.
    removeButton->SetUsable(cards->Selected() &&
                            Service<GuildManager>()->May(GuildMemberPermissions::ActionChangeAnimals));
}

void GuildInventoryViewModel::OnDonateAnimals() {
    const Service<GuildManager> guilds;
    if (guilds->May(GuildMemberPermissions::DonateAnimal)) {
        return bus->Publish(DonateAnimalsPopup::For(this, cards->Selected()));
    }
    bus->Publish(
        Popup(this, {.Title = Loca::Get("popup_donate_animals_denied_title"),
                     .Content = Loca::Get("popup_donate_animals_denied_content", guilds->Contest.TimeToNextContest()),
                     .Icon = NotificationIcons::Error}));
}

void GuildInventoryViewModel::OnTrashAnimal() {
    if (cards->Selected()) bus->Publish(GuildCardPopup<RemoveGuildInventoryNotification>(this, cards->Selected()));
}

void GuildInventoryViewModel::OnUpgrade() { GuildShopViewModel::Open(*window, GuildShopViewModel::Inventory); }

}  // namespace Verantis::Pavilo
