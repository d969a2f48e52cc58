/*
 * Shows the player's parts with one of them selected, and lets the player redeem them, buy the
 * rest or throw them away. Filter changes and messages lead to ShowCards, which fetches and sorts
 * the list afresh. Whatever changes the list, the selection or the waiting state ends in
 * CheckButtonsEnabled. The handlers of the three buttons take a selected card for granted, so the
 * state of the buttons is what guards them.
 */
#include "cards/parts/PartsOverviewViewModel.h"

#include <algorithm>

#include "cards/CardImage.h"
#include "cards/CardMessages.h"
#include "cards/CardService.h"
#include "cards/parts/CardPartMessages.h"
#include "cards/parts/ICardPartManager.h"
#include "cards/parts/PartFilter.h"
#include "engine/widgets/Button.h"
#include "ui/parts/ToolTip.h"
#include "ui/popups/NotificationButton.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

static const Views<PartsOverviewViewModel> knownPartsOverviewViewModel;

namespace {

void Explain(const Ref<Button>& button, const std::string& key, const TextTokens& tokens = {}) {
    ToolTip::FindOrCreateToolTip(button->Host()).Text = Loca::Get(key, tokens);
}

}  // namespace

void PartsOverviewViewModel::Bind(Bindings& bind) {
    bind("Filter", filter)("Cards", cards)("EmptyState", emptyState);
    bind("RedeemButton", redeemButton)("CompleteButton", completeButton)("DeleteButton", deleteButton);
    bind("CardPartSelected", &PartsOverviewViewModel::CardPartSelected);
    bind("RedeemCard", &PartsOverviewViewModel::RedeemCard)("CompleteCard", &PartsOverviewViewModel::CompleteCard);
    bind("OnTrashCard", &PartsOverviewViewModel::OnTrashCard);
}

void PartsOverviewViewModel::Init() {
    isWaiting = hasRetried = false;
    Listen<PaymentSuccessMessage<CompleteCardPartsResponse>>(&PartsOverviewViewModel::OnCompleted);
    Listen<CardRedeemedMessage>(&PartsOverviewViewModel::ShowAnew);
    Listen<CardPartsRetrievedMessage>([this] {
        // An answer has come, so a later failure may ask once more.
        hasRetried = false;
        ShowCards();
    });
    Listen<CardPartPurchaseFailedMessage>(&PartsOverviewViewModel::OnPurchaseFailed);
    Listen<ToggleWaitingForResponseMessage>(&PartsOverviewViewModel::OnWaiting);
    Listen(filter->Changed, &PartsOverviewViewModel::ShowAnew);
    // Has to come after the listeners: it raises Changed, and that fills the list for the first
    // time.
    filter->ShowAll();
}

// --- The list

void PartsOverviewViewModel::ShowAnew() {
    cards.Choose(nullptr);
    ShowCards();
}

void PartsOverviewViewModel::ShowCards() {
    std::vector<CardPointer> found = filter->Filter(true, "", false);
    // The fullest come first: 3 of 4 parts (0.75) stand before 5 of 10 (0.5). Equal shares keep
    // the order in which the filter gave them. Every card found must carry a CardPartInfo, as it
    // is read without a check.
    std::ranges::stable_sort(found, std::greater(), [](const CardPointer& card) {
        return card->GetCardInfo<CardPartInfo>()->ShareOf(card->Count());
    });
    // Asked before the next line moves the cards away.
    emptyState->SetActive(found.empty());
    cards.UpdateData(std::move(found));
    CheckButtonsEnabled();
}

void PartsOverviewViewModel::CardPartSelected(SceneObject& control) {
    cards.Choose(cards.ItemOf(control));
    CheckButtonsEnabled();
}

// Redeeming and buying exclude each other: with 4 of 4 parts only the first is possible, with 3 of
// 4 only the second, and that only if MinimumParts is set. While an answer is awaited, all three
// buttons are off. Whether the minimum is reached isn't checked here; CompleteCard does that and
// explains it to the player.
void PartsOverviewViewModel::CheckButtonsEnabled() {
    const CardPointer card = cards.Chosen();
    const auto info = card ? card->GetCardInfo<CardPartInfo>() : nullptr;
    const bool isFull = info && card->Count() >= info->Parts;
    redeemButton->SetUsable(isFull && !isWaiting);
    completeButton->SetUsable(info && !isFull && info->MinimumParts && !isWaiting);
    deleteButton->SetUsable(card && card->InTrade && !isWaiting);
    Explain(redeemButton,
            isFull ? "tt_trade_parts_overview_button_redeem" : "tt_trade_parts_overview_button_redeem_disabled");
    // Without a part there is no minimum to name, so the other tooltip stays as it was.
    if (!info) return;
    const std::string minimum = info->MinimumParts ? std::to_string(*info->MinimumParts) : "";
    Explain(completeButton,
            isFull ? "tt_trade_parts_overview_button_complete_min_parts" : "tt_trade_parts_overview_button_complete",
            {{"minParts", minimum}});
}

// --- What becomes of the selected parts. Each question is about the card that it shows.

void PartsOverviewViewModel::RedeemCard() { Service<ICardPartManager>()->RedeemCard(cards.Chosen()->Id); }

// With a minimum of 5, a player with 3 parts learns how many it takes, and one with 5 gets the
// question about buying. The value of MinimumParts can be taken directly, because the button is
// usable only when there is one.
void PartsOverviewViewModel::CompleteCard() {
    const CardPointer card = cards.Chosen();
    const int minimum = card->GetCardInfo<CardPartInfo>()->MinimumParts.value();
    if (card->Count() >= minimum) return Service<ICardPartManager>()->AskToCompleteCard(card);
    bus->Publish(Popup(this, {.Title = Loca::Get("title_min_parts"),
                              .Content = Loca::Get("content_min_parts", {{"amount", minimum}}),
                              .Picture = CardImage::Of(card)}));
}

void PartsOverviewViewModel::OnTrashCard() {
    const CardPointer card = cards.Chosen();
    // The count is read when the player confirms, not when the question opens, so it is the number
    // of parts at that moment that goes.
    const auto trash = [card](auto&) { Service<CardService>()->trashCard(card->Id, card->Count()); };
    bus->Publish(Popup(this,
                       {.Title = Loca::Get("title_trash_card"),
                        .Content = Loca::Get("content_trash_card_parts"),
                        .Picture = CardImage::Of(card)},
                       {RemoveButton("alert_button_yes", trash), TextButton("alert_button_no")}));
}

// Whoever buys the last parts wants the card.
void PartsOverviewViewModel::OnCompleted(const PaymentSuccessMessage<CompleteCardPartsResponse>& message) {
    // This clears the selection, so the part to redeem is taken from the request that the answer
    // carries. For a request of another type the cast gives null, and the list is merely shown
    // anew.
    ShowAnew();
    const auto request = std::dynamic_pointer_cast<CompleteCardPartsRequest>(message.Response.Request);
    if (request) Service<ICardPartManager>()->RedeemCard(request->Card->Id);
}

void PartsOverviewViewModel::OnWaiting(const ToggleWaitingForResponseMessage& message) {
    isWaiting = message.ShowElements;
    CheckButtonsEnabled();
}

// What the player has is asked for again, once: that may fail as well.
void PartsOverviewViewModel::OnPurchaseFailed() {
    CheckButtonsEnabled();
    // The exchange sets the flag and returns its old value in one step. A second failure before
    // the next answer finds it true and asks no more, which keeps failure and retry from going
    // round in circles.
    if (!std::exchange(hasRetried, true)) Service<ICardPartManager>()->RetrieveCardParts();
}

}  // namespace Verantis::Pavilo
