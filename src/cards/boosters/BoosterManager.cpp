/*
 * Runs the booster game on the player's side: it sends calls to BoosterService, keeps the one open
 * game, and publishes what the answers bring. Opening leads to getOpenBooster, whose answer either
 * starts a game or lists the boosters and prices. During a game, reveals lower the shared counters
 * at once and the answers then set them; a failed reveal makes the manager fetch the whole game
 * again. Redeeming needs RevealsLeft at exactly 0 and ends in BoosterClosedMessage.
 */
#include "cards/boosters/BoosterManager.h"

#include "backend/Balance.h"
#include "cards/CardMessages.h"
#include "cards/ICardManager.h"
#include "cards/boosters/BoosterMessages.h"
#include "cards/boosters/BoosterPayments.h"
#include "cards/boosters/BoosterService.h"
#include "core/ILocalization.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "events/IMiniEventManager.h"
#include "ui/popups/BackendNotification.h"
#include "ui/popups/NotificationButton.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Pavilo {

static const Offer<IBoosterManager, BoosterManager> offerBoosterManager;

class BoosterWindow;
class DailyBoosterBackendNotification;

namespace {

constexpr int CardsRevealedAtOnce = 4;  // By chance.

std::string Today(int quality) {
    if (quality == 0) return Loca::Get("daily_booster_in_short");  // Earlier news don't tell it.
    const std::string kind = Loca::Get("booster_quality_" + std::to_string(quality));
    // The texts are nested: the quality's name goes into the booster's name, and that into the
    // sentence.
    return Loca::Get("daily_booster_today", {{"booster", Loca::Get("booster_name", {{"quality", kind}})}});
}

std::string Tomorrow() {
    const bool isGolden = RunningMiniEvent(VOMiniEvent::EventTypeBoosterloyaltyQuality);
    return Loca::Get(isGolden ? "daily_booster_golden_days" : "daily_booster_tomorrow");
}

NotificationConfig OnDailyBooster(const VOBackendNotification& notification) {
    auto data = std::make_shared<BackendNotificationData>();
    data->Title = Loca::Get("daily_booster_popup_description_title");
    const std::string today = Today(static_cast<int>(notification.Params["quality"].Whole()));
    data->Content = Loca::Get("daily_booster_popup_description_above") + " " + today + "\n\n" +
                    Loca::Get("daily_booster_popup_description_bottom");
    data->InShort = today + " " + Tomorrow();
    data->Icon = NotificationIcons::BoosterPack;
    data->Id = notification.Id;
    data->Priority = PopupPriority::PriorityBuffs;
    return {TypeId::Of<DailyBoosterBackendNotification>(), {{TextButton("alert_button_ok")}}, data};
}

}  // namespace

BoosterManager::BoosterManager(IMessageBus* bus, BoosterService* service, ICardManager* cardManager,
                               IBackendNotificationManager* notifications)
    : InitializableService(bus), service(service), cardManager(cardManager) {
    notifications->AddNotificationHandler(NotificationType::DailyBooster, [this](const auto& notification) {
        GetBoosterCount();  // It may have come while the game runs.
        return OnDailyBooster(notification);
    });
}

void BoosterManager::InitializeSelf() {
    Listen(service->getBoosterCount.OnComplete, &BoosterManager::ReceiveCount);
    StartedWith(service->getBoosterCount);
    Listen(service->getOpenBooster.OnComplete, &BoosterManager::ReceiveOpenBooster);
    Listen(service->getOpenBooster.OnError, &BoosterManager::CloseWindowWithoutAnswer);
    // One that could not be opened may be open already.
    Listen(service->openBooster.OnComplete, &BoosterManager::CheckForOpenBooster);
    // Both outcomes of opening lead to the same question, so a game starts from the answer to
    // getOpenBooster and not from that to openBooster.
    Listen(service->openBooster.OnError, &BoosterManager::CheckForOpenBooster);
    Listen<PaymentSuccessMessage<BuyBoosterResponse>>(&BoosterManager::GetBoosterCount);
    Listen<PaymentSuccessMessage<BuyAnotherTryResponse>>(
        [this](const auto& message) { OnTryBought(message.Response); });
    // Comes last, when the listeners above are in place to take the answer.
    GetBoosterCount();
}

void BoosterManager::GetBoosterCount() { service->getBoosterCount(); }

void BoosterManager::ReceiveCount(const GetBoosterCountResponse& answer) {
    bus->Publish(BoosterCountChangedMessage(this, answer.Count));
}

// --- Opening one

void BoosterManager::CheckForOpenBooster() { service->getOpenBooster(); }
void BoosterManager::OpenBooster(int qualityId) { service->openBooster(qualityId); }

void BoosterManager::ReceiveOpenBooster(const GetOpenBoosterResponse& answer) {
    // From here on IsCurrent turns away late answers to the old game's reveals, unless a game with
    // the same id follows.
    game = nullptr;
    if (!answer.Available) {
        return bus->Publish(BoostersReceivedMessage(this, answer.Boosters, answer.BoosterPrices));
    }
    // Copies only the BoosterGameData part of the answer. Each answer makes a new object, so
    // whoever holds the old pointer must take the one from the message.
    game = std::make_shared<BoosterGameData>(answer);
    // The id is read from the first card; a game without cards gets 0.
    game->BoosterId = game->Cards.empty() ? 0 : game->Cards.front().BoosterId;
    // JSON fills in only the id and the flag of an entry, so the card itself is looked up here.
    for (VOBoosterListEntry& entry : game->Names) entry.Card = cardManager->GetCard(entry.CardId);
    bus->Publish(BoosterOpenedMessage(this, game));
}

// The player sees neither boosters nor cards.
void BoosterManager::CloseWindowWithoutAnswer() {
    // A failed request stays silent for a player who is not looking at the window.
    if (!Navigator::IsOpen(TypeId::Of<BoosterWindow>())) return;
    bus->Publish(CloseWindow<BoosterWindow>(this));
    bus->Publish(ShowErrorMessage(this, Loca::Get("booster_window_unavailable")));
}

// --- Turning cards over

// The counters go down at once, so that nobody turns over more than they may. The answer brings the true ones; where it
// is missing, the back end is asked for them.

std::function<void(const WebError&)> BoosterManager::AskAgain() {
    // Both kinds of reveal use this handler. Fetching the open booster builds a new game, which
    // replaces the counters that were lowered in advance.
    return [this](const WebError& error) {
        Logger::Log("[Error:r]Error trying to reveal booster cards: " + error.message);
        CheckForOpenBooster();
    };
}

void BoosterManager::RevealCard(int slotId) {
    if (!game || game->RevealsLeft <= 0) return;
    // With 1 reveal and 5 cards left this gives 0 and 4 at once, so a second tap before the answer
    // stops at the check above.
    --game->RevealsLeft;
    --game->CardsLeft;
    // Kept with the call, so that CardRevealed can tell an answer that belongs to an earlier
    // booster.
    const int id = game->BoosterId;
    service->revealCard.Call(
        this, [this, id](const RevealCardResponse& answer) { CardRevealed(id, answer, false); }, AskAgain(), id,
        slotId);
}

void BoosterManager::RevealRandomCards(int boosterId) {
    if (!game || game->RevealsLeft <= 0) return;
    // From 4 reveals and 8 cards this goes to 0 and 4 before the answers are there.
    game->RevealsLeft -= CardsRevealedAtOnce;
    game->CardsLeft -= CardsRevealedAtOnce;
    const auto receive = [this, boosterId](const std::vector<RevealCardResponse>& answers) {
        // Each answer carries its own counters; after the loop those of the last accepted one
        // stand.
        for (const RevealCardResponse& answer : answers) CardRevealed(boosterId, answer, true);
        if (answers.empty()) CheckForOpenBooster();
    };
    service->revealRandomBoosterCards.Call(this, receive, AskAgain(), boosterId);
}

void BoosterManager::CardRevealed(int boosterId, const RevealCardResponse& answer, bool isRandom) {
    if (!IsCurrent(boosterId)) return;
    // A missing card counts as a failure even when the error text is empty. The counters of such
    // an answer are not used.
    if (!answer.Error.empty() || !answer.Card.Card) {
        Logger::Log("[Error:r]Error trying to reveal booster card: " + answer.Error);
        return CheckForOpenBooster();
    }
    game->RevealsLeft = answer.RevealsLeft;
    game->CardsLeft = answer.CardsLeft;
    game->RevealPrice = answer.RevealPrice;
    bus->Publish(CardRevealedMessage(this, answer.Card, answer.SlotId, isRandom));
}

void BoosterManager::OnTryBought(const BuyAnotherTryResponse& answer) {
    const auto request = std::dynamic_pointer_cast<BuyAnotherTryRequest>(answer.Request);
    if (!request || !IsCurrent(request->BoosterId)) return;
    game->RevealsLeft = answer.Data.RevealLeft ? 1 : 0;
    // Goes out before RevealCard, which takes the bought reveal off the counter again. If the
    // answer granted none, RevealCard stops at its own check.
    bus->Publish(BoosterTryBoughtMessage(this));
    if (request->SlotId != BuyAnotherTryRequest::NoSlot) RevealCard(request->SlotId);
}

// --- The end

void BoosterManager::RedeemCards(int boosterId) {
    // Above 0 there are cards still to turn over, and below it the game is ending already.
    if (!game || game->RevealsLeft != 0) return;
    game->RevealsLeft = -1;  // It is over: a second tap neither ends it again nor buys another try.
    const auto receive = [this](const std::vector<CardPointer>& cards) {
        for (const CardPointer& card : cards) cardManager->AddCardFromServer(*card);
        // Without cards in the answer, the player's cards and balance are asked for instead.
        if (cards.empty()) AskForWonCards();
        bus->Publish(BoosterClosedMessage(this));
        GetBoosterCount();
    };
    const auto fail = [this](const WebError&) {
        AskForWonCards();
        bus->Publish(ShowErrorMessage(this, Loca::Get("booster_redeem_failed")));
        // The game still stands at -1, where neither a reveal nor another redeem goes through; a
        // freshly fetched one takes its place.
        CheckForOpenBooster();
    };
    service->redeemCards.Call(this, receive, fail, boosterId);
}

// They may be the player's already.
void BoosterManager::AskForWonCards() {
    bus->Publish(UserCardsUpdateRequired(this));
    Service<IBalanceProvider>()->RefreshBalance();
}

}  // namespace Verantis::Pavilo
