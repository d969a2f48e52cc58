/*
 * Lists the cards that can be given to a friend and turns a purchase into a request that carries
 * the receiver. Init takes the receiver, the filter and the wanted card from the window's action,
 * sets the tabs, and only then lists the cards, because FindCards reads the event tab to decide
 * which part of the gift cards it returns. A changed tab and newly received cards both list anew
 * through ShowCards.
 */
#include "cards/shop/GiftShopWindow.h"

#include <algorithm>

#include "backend/ILevel.h"
#include "cards/CardMessages.h"
#include "cards/ICardManager.h"
#include "cards/shop/BuyGiftCardRequest.h"
#include "core/ILocalization.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "events/ISeasonEventManager.h"
#include "park/model/IInstanceManager.h"

namespace Verantis::Pavilo {

static const Views<GiftShopWindow> knownGiftShopWindow;

void GiftShopWindow::Bind(Bindings& bind) {
    CardShopWindow::Bind(bind);
    bind("TitleLabel", titleLabel)("Tabs", tabs)("NormalTab", normalTab)("EventTab", eventTab);
    bind("EventSprite", eventSprite)("OnEventToggleChanged", &GiftShopWindow::OnEventToggleChanged);
}

void GiftShopWindow::Init() {
    CardShopWindow::Init();
    // The selected card stays selected when the cards arrive anew; without one, 0 starts from the
    // first page.
    Listen<UserCardsReceivedMessage>([this] { ShowCards(SelectedCard() ? SelectedCard()->Id : 0); });
    receiver = WindowAction ? WindowAction->Friend : GiftReceiver();
    QuestionTitle = Loca::Get("giftshop_title", {{"friend", WithoutMarkup(receiver.Name)}});
    titleLabel->SetText(QuestionTitle);
    const Service<ISeasonEventManager> events;
    const bool hasEvent = events && events->IsEventDecorationInGiftshop();
    tabs->SetActive(hasEvent);
    if (hasEvent) eventSprite->SetSprite(events->ButtonSprite());
    // Set before HasWhatIsLookedFor, which searches the tab that is on. If that finds nothing
    // among the event's cards, the normal tab is opened instead.
    eventTab->SetValue(hasEvent);
    if (!HasWhatIsLookedFor()) eventTab->SetValue(false);
    normalTab->SetValue(!eventTab->Value());
    ShowCards(WindowAction ? WindowAction->CardId : 0);
}

// It may stand on the other tab, as may all that the player can give yet.
bool GiftShopWindow::HasWhatIsLookedFor() {
    const int card = WindowAction ? WindowAction->CardId : 0;
    const int level = Service<IUserLevelProvider>()->Level().Level;
    // A wanted card has to be in the list itself. Otherwise one card within reach is enough: at
    // level 5, cards from levels 7 and 9 give false.
    return std::ranges::any_of(FindCards(), [=](const ShopCard& each) {
        return card > 0 ? each.Card->Id == card : each.Card->Price.MinLevel <= level;
    });
}

std::vector<ShopCard> GiftShopWindow::FindCards() {
    const CardFilter filter = WindowAction ? WindowAction->Filter : CardFilter();
    std::vector<CardPointer> found = Service<ICardManager>()->GetGiftShopCards();
    std::erase_if(found, [&](const CardPointer& card) {
        const bool isOfEvent =
            card->Type == CardType::Decoration && (card->Category & DecorationsCategory::Temporary) != 0;
        // Temporary decorations stay only while the event tab is on, all other cards only while it
        // is off.
        return isOfEvent != eventTab->Value() || !filter.FilterCard(*card);
    });
    SortByLevel(found);
    std::vector<ShopCard> entries = MakeShopCards(found, Service<IInstanceManager>()->Current());
    // For gifts, ShopCardViewModel leaves out the count, the mark for the park and the bargain
    // price.
    for (ShopCard& entry : entries) entry.IsGift = true;
    return entries;
}

std::shared_ptr<IPaymentRequest> GiftShopWindow::MakePurchase(const CardPointer& card, int amount) {
    return std::make_shared<BuyGiftCardRequest>(card, amount, receiver);
}

void GiftShopWindow::UpdateButtonsEnabled() {
    CardShopWindow::UpdateButtonsEnabled();
    // Comes after the base call, so that a locked card leaves the button unusable whatever that
    // call has set.
    if (IsSelectedLocked()) ButtonBuy->SetUsable(false);
}

}  // namespace Verantis::Pavilo
