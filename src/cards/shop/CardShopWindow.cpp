/*
 * Runs a shop window with a paged list of cards, one selected entry and the purchase of it. Clicks
 * and page changes go through SelectCard, and cardSelection holds the entry that the rest of the
 * code reads. A click on buy passes the checks for a bargain, for money and for a lock before a
 * popup asks for the amount; Buy then sends what MakePurchase returns. From there isWaiting keeps
 * the button off until a success or a failure arrives.
 */
#include "cards/shop/CardShopWindow.h"

#include <algorithm>
#include <utility>

#include "cards/CardMessages.h"
#include "cards/CardNotifications.h"
#include "cards/CardService.h"
#include "cards/shop/BuyCardNotification.h"
#include "core/ILocalization.h"
#include "engine/widgets/Button.h"
#include "events/IBargainManager.h"
#include "store/IPaymentManager.h"
#include "ui/popups/NotificationButton.h"
#include "ui/popups/NotificationIcons.h"

namespace Verantis::Pavilo {

void CardShopWindow::Bind(Bindings& bind) {
    // The name Cards is bound twice: one member fills the list with entries, the other knows which
    // page is visible.
    bind("Cards", Cards)("Cards", list)("CardSelection", cardSelection)("ButtonBuy", ButtonBuy);
    bind("WaitingForResponse", waitingForResponse)("OnCardSelected", &CardShopWindow::OnCardSelected);
    bind("OnBuyClicked", &CardShopWindow::OnBuyClicked);
    bind("OnDisabledBuyClicked", &CardShopWindow::OnDisabledBuyClicked);
}

// An answer counts also when the window was closed meanwhile.
void CardShopWindow::OnAwake() {
    Cards.OnSubsetChanged.Connect(this, &CardShopWindow::SelectOnPage);
    bus->Subscribe<PaymentSuccessMessage<BuyCardResponse>>(this, &CardShopWindow::OnAnswer);
    bus->Subscribe<PaymentFailMessage<BuyCardResponse>>(this, &CardShopWindow::OnAnswer);
}

void CardShopWindow::Init() { Listen<UserCardChangedMessage>(&CardShopWindow::OnCardChanged); }

// --- The list

void CardShopWindow::SortByLevel(std::vector<CardPointer>& cards) {
    // The id decides between cards of the same level. The sort isn't stable, so without it their
    // order could vary.
    std::ranges::sort(cards, {}, [](const CardPointer& card) { return std::pair(card->Price.MinLevel, card->Id); });
}

void CardShopWindow::ShowCards(int cardId) {
    std::vector<ShopCard> found = FindCards();
    const auto wanted = std::ranges::find(found, cardId, [](const ShopCard& entry) { return entry.Card->Id; });
    // An id that isn't in the list only fills it; no card is selected here.
    if (wanted == found.end()) return Cards.UpdateData(std::move(found));
    // Worked out before the list is moved away in the next line. Whole division then gives the
    // page, counted from 0: index 13 with 6 to a page is on page 2.
    const auto index = wanted - found.begin();
    Cards.UpdateData(std::move(found), static_cast<int>(index) / Cards.ItemsPerPage());
    // Has to follow the update, since a change of page can select another card through
    // SelectOnPage.
    SelectCard(Cards.Items()[index]);
}

// The selected card stays so while it is on the open page.
void CardShopWindow::SelectOnPage() {
    const SceneObject* open = list->GetCurrentVisiblePage();
    for (auto* tile : Cards.GetComponents()) tile->SetActiveInSwipeList(tile->Host().IsBelow(open));
    const auto page = Cards.GetSubset(Cards.CurrentPageIndex());
    // An id of 0 stands for no selection, and the first card of the page is then taken. An empty
    // page gives an entry without a card, which turns the buy button off.
    const int id = SelectedCard() ? SelectedCard()->Id : 0;
    const auto selected = std::ranges::find(page, id, [](const ShopCard& entry) { return entry.Card->Id; });
    SelectCard(page.empty() ? ShopCard() : selected == page.end() ? page.front() : *selected);
}

void CardShopWindow::OnCardSelected(SceneObject& control) { SelectCard(*Cards.ItemOf(control)); }

// The buttons come last, because they are judged by the entry that cardSelection has just been
// given.
void CardShopWindow::SelectCard(const ShopCard& card) {
    cardSelection->SetData(card);
    Cards.Choose(&card);
    UpdateButtonsEnabled();
}

const ShopCard& CardShopWindow::Selected() const { return cardSelection->Entry(); }
bool CardShopWindow::IsSelectedLocked() const { return cardSelection->Locked(); }
bool CardShopWindow::MayUnlockSelected() const { return cardSelection->MayUnlock(); }

void CardShopWindow::OnCardChanged(const UserCardChangedMessage& message) {
    for (auto* tile : Cards.GetComponents()) {
        // More than one tile may show the card, so the loop goes on after a match.
        if (tile->Card() == message.ChangedCard) tile->Refresh();
    }
    if (SelectedCard() == message.ChangedCard) cardSelection->Refresh();
    UpdateButtonsEnabled();
}

// --- Buying

// Of unique cards there is one, with the player or in the park.
static bool IsTaken(const ShopCard& entry) {
    // A gift goes to somebody else, so what the player has doesn't matter for it.
    return entry.Card && entry.Card->Unique && entry.IsCollected() && !entry.IsGift;
}

void CardShopWindow::UpdateButtonsEnabled() {
    // Money isn't considered here: OnBuyClicked checks it and tells the player what is wrong.
    ButtonBuy->SetUsable(SelectedCard() && !IsTaken(Selected()) && !isWaiting);
    waitingForResponse->SetActive(isWaiting);
}

// Of ten flower beds, the player may rather have two of one kind and eight of another: they begin with one. Who has
// what the task wants should hear of that before they pay.
void CardShopWindow::RegardTask(const CardPointer& card, INotificationData& question, NotificationButtons& buttons) {
    if (!WindowAction || WindowAction->Wanted == 0 || !WindowAction->Filter.FilterCard(*card)) return;
    // Who needs 10 and has 2 reads that 8 are missing. For a single missing one nothing is added,
    // as the question begins with an amount of 1 anyway. At 0 or below the player has enough, and
    // placing the card becomes the first button, before buying.
    const int missing = WindowAction->Wanted - card->Count();
    if (missing > 1) question.Content += "\n" + Loca::Get("popup_buy_card_wanted", {{"count", missing}});
    if (missing > 0) return;
    question.Content += "\n" + Loca::Get("popup_buy_card_not_wanted");
    buttons->insert(buttons->begin(), TextButton("shop_place", [this](auto&) { PlaceSelected(); }));
}

void CardShopWindow::OnBuyClicked() {
    const CardPointer card = SelectedCard();
    if (!card) return;
    const Service<IBargainManager> bargains;
    const bool mayBeBargain = !Selected().IsGift && !IsSelectedLocked();
    // Comes before everything else, since a bargain takes the place of the whole purchase.
    if (mayBeBargain && bargains && bargains->SellsInstead(*card)) return;
    // Worked out before the check of the money, so that a player who still has to save up gets the
    // advice too.
    const std::string advice = Selected().IsGift ? "" : AdviceOn(*card);
    if (!Service<IBalanceProvider>()->IsSufficientCheckWithPopup(card->Price, advice)) return;
    // A locked card must be affordable as well, but leaves here without the question about the
    // amount.
    if (IsSelectedLocked()) return BuyLocked(card);
    const auto data = std::make_shared<BuyCardNotificationData>(card, Selected().IsGift);
    if (!QuestionTitle.empty()) data->Title = QuestionTitle;
    // Holds the card, because the selection may change while the popup is open. The amount is read
    // at the click, when the popup has stored the latest one in its data.
    const auto buy = [this, card](INotification& popup) { Buy(card, DataOf<BuyCardNotificationData>(popup).Amount); };
    NotificationButtons buttons{{TextButton("alert_button_buy", buy)}};
    RegardTask(card, *data, buttons);
    bus->Publish(Popup<BuyCardNotification>(this, data, buttons));
}

void CardShopWindow::Buy(const CardPointer& card, int amount) {
    // Set before the request goes out, so that even an answer that comes at once finds the flag
    // set and can clear it.
    isWaiting = true;
    UpdateButtonsEnabled();
    Service<IPaymentManager>()->ExecuteRequest(MakePurchase(card, amount));
}

// Serves success and failure alike, since either one ends the waiting.
void CardShopWindow::OnAnswer() {
    isWaiting = false;
    UpdateButtonsEnabled();
}

void CardShopWindow::OnDisabledBuyClicked() {
    const CardPointer& card = SelectedCard();
    if (card && IsSelectedLocked()) {  // Presents can't be unlocked.
        const std::string reason = Loca::Get("giftshop_locked", {{"level", card->Price.MinLevel}});
        return ShowPopup(reason, card->Translation(), "icon_lock");
    }
    // Comes before the money: more of it wouldn't help with a unique card that is already there.
    if (IsTaken(Selected()))
        return ShowPopup(Loca::Get("shop_one_is_enough"), card->Translation(), NotificationIcons::Success);
    // If the money would do, the button is off for another reason, such as an answer still to
    // come, and no popup appears.
    if (!card || Service<IBalanceProvider>()->ShownBalance().IsSufficient(card->Price)) return;
    ShowPopup(Loca::Get("popup_insufficient_funds_content"), Loca::Get("popup_insufficient_funds_title"), "error");
}

}  // namespace Verantis::Pavilo
