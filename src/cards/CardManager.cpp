/*
 * Holds the catalogue of cards and keeps on its cards what the player has of them. Control runs
 * through answers: InitializeSelf listens to the service, then asks for the catalogue, whose
 * arrival asks for the library, whose holdings are written onto the cards. Purchases, sales and
 * gifts change a holding at once, or have the library asked again by publishing
 * UserCardsUpdateRequired. The list and the map by id share the same card objects, so a change to
 * a card found by id shows in the lists too.
 */
#include "cards/CardManager.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <utility>

#include "backend/Balance.h"
#include "backend/IGameConstants.h"
#include "backend/IUserManager.h"
#include "backend/RequestHistory.h"
#include "backend/Statistics.h"
#include "backend/UserMessages.h"
#include "backend/UserService.h"
#include "cards/CardImage.h"
#include "cards/CardMessages.h"
#include "cards/CardNotifications.h"
#include "cards/CardService.h"
#include "core/ILocalization.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "engine/base/Contains.h"

namespace Verantis::Pavilo {

static const Offer<ICardManager, CardManager> offerCardManager;

namespace {

// Copies pointers, not cards, in the order of the catalogue. The list is a snapshot, but later
// changes of a holding show through it.
template <class Condition>
std::vector<CardPointer> Select(const std::vector<CardPointer>& cards, Condition condition) {
    std::vector<CardPointer> selected;
    std::ranges::copy_if(cards, std::back_inserter(selected),
                         [&](const CardPointer& card) { return condition(*card); });
    return selected;
}

// Searches from the front, so the first in the order of the catalogue wins when several match.
// Null when none does.
template <class Condition>
CardPointer FindFirst(const std::vector<CardPointer>& cards, Condition condition) {
    const auto found = std::ranges::find_if(cards, [&](const CardPointer& card) { return condition(*card); });
    return found == cards.end() ? nullptr : *found;
}

// Packs a holding in the shape the library sends, so that ReceiveCatalogue can hand it to a new
// card. The values go by position and must follow the fields of UserHasCardData: nearly all are
// numbers, and a swap would still compile.
UserHasCardData HoldingOf(const VOCard& card) {
    return {card.Id, card.Count(), card.LastAction, card.XpCount.value_or(0), card.Built, card.ManuallyUnlocked};
}

}  // namespace

CardManager::CardManager(IMessageBus* bus, CardService* service, IBalanceProvider* balances, IUserManager* users,
                         IBackendNotificationManager* notifications)
    : InitializableService(bus), service(service), balances(balances), users(users), checking(this, [this] {
          // Plain bus would name the constructor's parameter, which the lambda doesn't capture.
          // The message comes back to this class, where RefreshLibrary listens to it.
          this->bus->Publish(UserCardsUpdateRequired(this));
      }) {
    notifications->AddNotificationHandler(NotificationType::FreeCards, this, &CardManager::OnFreeCards);
}

// The listeners are set up before the requests at the end, so that no answer can arrive unheard.
void CardManager::InitializeSelf() {
    Logger::Log("Init Cards");
    Listen(service->getAllCards.OnComplete, &CardManager::ReceiveCatalogue);
    Listen(service->getLibraryCards.OnComplete, &CardManager::ReceiveLibrary);
    Listen(service->getUnlockCardPrice.OnComplete, [this](const VOPrice& price) { unlockPrice = price; });
    Listen(service->sellCard.OnComplete, &CardManager::OnCardSold);
    Listen(service->releaseCard.OnComplete, &CardManager::OnCardReleased);
    Listen(service->trashCard.OnComplete, &CardManager::OnCardTrashed);
    // These calls have two listeners: their own handler above, which applies the answer, and this
    // one, which has the library confirm it a little later.
    for (auto* giveAway : {&service->sellCard, &service->releaseCard, &service->trashCard}) {
        Listen(giveAway->OnComplete, &CardManager::CheckSoon);
    }
    StartedWith(service->getAllCards.OnComplete);  // Nobody could play without any cards.
    Listen<PaymentSuccessMessage<BuyCardResponse>>(
        [this](const auto& message) { ReceiveHolding(message.Response.Data); });
    // An unlock whose answer brings no card doesn't tell what was unlocked, so the library is
    // asked instead.
    Listen<PaymentSuccessMessage<UnlockCardResponse>>([this](const auto& message) {
        const CardPointer& card = message.Response.Data.Card;
        card ? UnlockCard(*card) : ReceiveHolding(nullptr);
    });
    Listen<UserCardsUpdateRequired>(&CardManager::RefreshLibrary);
    Listen(Service<UserService>()->setNotificationFetched.OnComplete, &CardManager::CheckSoon);  // News bring cards.
    Listen<UserCardChangedMessage>([this] { service->getLibraryCards.Outdate(); });
    RefreshCards();
    service->getUnlockCardPrice();
}

// --- The catalogue

void CardManager::RefreshCards() { service->getAllCards(nullptr, true); }

// What the player has stays until the library tells it anew. After a start it may be somebody else.
void CardManager::ReceiveCatalogue(const std::vector<CatalogueEntry>& entries) {
    // Thrown before anything is cleared, so an empty answer leaves the present catalogue and its
    // holdings in place.
    if (entries.empty()) throw JsonError("the back end has no cards");  // It is asked again.
    cards.clear();
    // The old cards are set aside by id, because the new entries bring new card objects. If card 7
    // had a count of 3, the new card 7 gets that 3 through HoldingOf and shows it until the
    // library answers.
    const auto before = std::exchange(cardsById, {});
    for (const CatalogueEntry& entry : entries) {
        if (!entry.Card) continue;
        AddToCatalogue(entry);
        const auto known = before.find(entry.Card->Id);
        if (IsInitializedSelf && known != before.end()) entry.Card->UpdateUserHasCardInfos(HoldingOf(*known->second));
    }
    // Goes out before the library is asked, so listeners find the new cards with the holdings
    // carried over, or with none from the library yet.
    bus->Publish(AllCardsReceivedMessage(this));
    RefreshLibrary();
}

// A broken record costs the player that one card.
void CardManager::AddToCatalogue(const CatalogueEntry& entry) {
    try {
        // Several features may read the same record, and each info they return is added to the
        // card. Null means that the record holds nothing for that handler.
        for (const CardInfoHandler& handler : handlers) {
            const std::shared_ptr<ICardInfo> info = handler(entry.Record);
            if (!info) continue;
            info->Card = entry.Card;
            entry.Card->AddCardInfo(info);
        }
    } catch (const JsonError& error) {
        // Returning here skips the two lines below, so a card whose record fails halfway gets into
        // neither the list nor the map.
        return Logger::Log("[Cards]" + entry.Card->Name + " is left out: " + error.what(), LogLevel::Warning);
    }
    cards.push_back(entry.Card);
    // If an id comes twice, emplace keeps the first card for lookups by id.
    cardsById.emplace(entry.Card->Id, entry.Card);
}

// The first handler that makes something of the record wins, in the order of registration, whereas
// AddToCatalogue gathers from all. The info isn't tied to a card here, and a JsonError goes on to
// the caller.
std::shared_ptr<ICardInfo> CardManager::ReadCardInfo(const Json& record) const {
    for (const CardInfoHandler& handler : handlers) {
        if (std::shared_ptr<ICardInfo> info = handler(record)) return info;
    }
    return nullptr;
}

std::vector<CardPointer> CardManager::GetUserCards() const {
    // A card unlocked by hand belongs here even with a count of 0. Parts stay out whatever their
    // count, as they aren't yet the card they make.
    return Select(cards, [](const VOCard& card) {
        return (card.Count() >= 1 || card.ManuallyUnlocked) && card.Type != CardType::Part;
    });
}
std::vector<CardPointer> CardManager::GetShopCards() const {
    // InShop isn't looked at, so this includes cards that aren't on sale now. Whoever needs those
    // on sale must filter again.
    return Select(cards, [](const VOCard& card) { return card.Type != CardType::Guild; });
}
std::vector<CardPointer> CardManager::GetGuildCards() const {
    return Select(cards, [](const VOCard& card) { return card.Type == CardType::Guild; });
}
std::vector<CardPointer> CardManager::GetGiftShopCards() const {
    return Select(cards, [](const VOCard& card) { return card.InGiftshop; });
}

CardPointer CardManager::GetCard(int cardId) const {
    const auto found = cardsById.find(cardId);
    return found == cardsById.end() ? nullptr : found->second;
}
CardPointer CardManager::GetCardByName(const std::string& name) const {
    return FindFirst(cards, [&](const VOCard& card) { return card.Name == name; });
}
CardPointer CardManager::GetCardByNameAndType(const std::string& name, CardType type) const {
    return FindFirst(cards, [&](const VOCard& card) { return card.Type == type && card.Name == name; });
}
// The id is that of the whole card, not of the part.
CardPointer CardManager::GetCardPartByRedeemId(int cardId) const {
    return FindFirst(cards,
                     [=](const VOCard& card) { return card.Type == CardType::Part && card.RedeemCardId == cardId; });
}

// --- What the player has

void CardManager::RefreshLibrary() { service->getLibraryCards(); }

void CardManager::ReceiveLibrary(const GetLibraryCardsResponse& library) {
    for (const UserHasCardData& data : library.Library) {
        // Ids that the catalogue doesn't know are passed over. Cards that the library doesn't
        // mention keep the holding they have.
        if (const CardPointer card = GetCard(data.Id)) card->UpdateUserHasCardInfos(data);
    }
    const std::set<int> unlocked(library.UnlockedCards.begin(), library.UnlockedCards.end());
    // Runs after the holdings and over the whole catalogue, so this list has the last word: a card
    // missing from it loses its mark, whatever its holding said.
    for (const CardPointer& card : cards) card->ManuallyUnlocked = unlocked.contains(card->Id);
    bus->Publish(UserCardsReceivedMessage(this));
    users->UpdateLevelOverview();  // It shows the cards of each level.
}

// Whoever refuses knows of other cards than the player sees, and some answers don't tell: then the library does.
void CardManager::ReceiveHolding(const CardPointer& card) {
    card ? UpdateUserCard(*card) : bus->Publish(UserCardsUpdateRequired(this));
}

// Writes into the card of the catalogue instead of replacing it, so that all who hold its pointer
// see the change. An unknown id changes nothing.
void CardManager::UpdateUserCard(const VOCard& card) {
    if (const CardPointer known = GetCard(card.Id)) known->Update(card);
    if (RequestHistory::LastAnswerIsLate()) CheckSoon();
}

// The card brings the player's new state, unlike in AddCard, which counts a difference. Money
// isn't held as a card: it shows in the balance.
void CardManager::AddCardFromServer(const VOCard& card) {
    card.Type == CardType::Money ? balances->RefreshBalance() : UpdateUserCard(card);
}

void CardManager::AddCard(const VOCard& card, int amount) {
    if (card.Type == CardType::Money) return balances->RefreshBalance();
    const CardPointer known = GetCard(card.Id);
    if (!known) return;
    // The time is set when cards leave or the first ones arrive: going from 0 to 3 or from 5 to 4
    // sets it, from 2 to 3 doesn't. This must stay before SetCount, as it asks for the count
    // before the change.
    if (amount < 0 || known->Count() == 0) {
        known->LastAction = static_cast<int>(users->ServerTime().UnixSeconds());
    }
    known->SetCount(known->Count() + amount);
    if (amount > 0) CheckSoon();
}

// What answers bring shows at once. But they may have crossed others, which knew of it already, or not yet.
void CardManager::CheckSoon() {
    constexpr double PauseForOthers = 1;
    checking.Within(PauseForOthers);
}

// --- Unlocking before the level is reached

// Each stretch of levels that is skipped costs more than the one before.
std::optional<VOPrice> CardManager::CalcUnlockPriceForCard(const VOCard& card) const {
    // There is no price to build on until getUnlockCardPrice has answered.
    if (!unlockPrice) return {};
    const float cap = Const::GetNumber("unlock_shop_card_level_cap");
    // The cap is the divisor below, so zero or less can't give a price.
    if (cap <= 0) return {};
    const double linear = Const::GetNumber("unlock_shop_card_level_cap_linear_increase");
    const double exponent = Const::GetNumber("unlock_shop_card_level_cap_exponential_increase");
    const auto levels = static_cast<float>(card.Price.MinLevel - users->Level().Level);
    // With a cap of 5, a linear increase of 2, an exponent of 2 and a base price of 100, a card 12
    // levels ahead gives ceil(12 / 5) = 3, a factor of 6 and a price of 36 + 100 = 136. The lower
    // bound of 1 covers cards at or below the player's level, where the factor would be zero or
    // negative.
    const double factor = std::max(linear * std::ceil(levels / cap), 1.0);
    const double price = std::pow(factor, exponent) + static_cast<double>(unlockPrice->Price);
    // The cast drops fractions. The currency is that of the base price, not that of the card.
    return VOPrice{.Price = static_cast<int64_t>(price), .MinLevel = card.Price.MinLevel, .Kind = unlockPrice->Kind};
}

// Marks the card here without asking the back end, so it is meant for an unlock that has already
// been granted. The counts are 0 because the holding stays the same.
void CardManager::UnlockCard(const VOCard& card) {
    const CardPointer known = GetCard(card.Id);
    if (!known) return;
    known->ManuallyUnlocked = true;
    bus->Publish(UserCardChangedMessage(this, known, 0, 0));
}

// --- Giving cards away

void CardManager::SellCard(const CardPointer& card) {
    AskWhatToGiveAway(this, card, SellCardNotificationData::Options::Sell);
}
// Sends the request without touching the holding: the count changes when the answer reaches
// OnCardSold.
void CardManager::SellCard(const CardPointer& card, int amount) { service->sellCard(card->Id, amount); }
void CardManager::ReleaseCard(const CardPointer& card, int amount) { service->releaseCard(card->Id, amount); }

void CardManager::OnCardSold(const GiveCardResponse& answer) {
    // A refusal is treated like an answer without a card: the library is asked.
    ReceiveHolding(answer.Success ? answer.Card : nullptr);
    balances->RefreshBalance();
}

void CardManager::OnCardReleased(const GiveCardResponse& answer) {
    if (!answer.GrantedXp) Service<IUserLevelProvider>()->RefreshLevel();  // It may have been granted all the same.
    if (!answer.Success) return ReceiveHolding(nullptr);
    const CardPointer known = answer.Card ? GetCard(answer.Card->Id) : nullptr;
    // Must be worked out before ReceiveHolding, which overwrites the count of this same card. With
    // 5 before and 3 left in the answer, 2 were released.
    const int released = known ? known->Count() - answer.Card->Count() : 0;
    ReceiveHolding(answer.Card);
    if (answer.GrantedXp) bus->Publish(XpReceivedMessage(this, answer.GrantedXp));
    // known is set only if the answer had a card, so the card may be read below.
    if (!known) return;
    bus->Publish(UpdateStatActionMessage(this, AnimalActions::Released, answer.Card->Id, released));
    CountStatistic(StatisticTypes::Releases, static_cast<float>(released));
}

void CardManager::OnCardTrashed(const GiveCardResponse& answer) {
    if (!answer.Success) return ReceiveHolding(nullptr);
    ReceiveHolding(answer.Card);
    // The message carries the card of the catalogue, not the separate object that came with the
    // answer.
    if (answer.Card) bus->Publish(CardRedeemedMessage(this, GetCard(answer.Card->Id)));
}

// --- Gifts of the back end

NotificationConfig CardManager::OnFreeCards(const VOBackendNotification& notification) {
    auto data = std::make_shared<FreeCardNotificationData>();
    std::string names;
    for (const Json& id : notification.Params["cards"].Items()) {
        const CardPointer card = GetCard(static_cast<int>(id.Whole()));
        if (!card) continue;
        // An id may come several times, once for each copy. Ids 7, 7 and 9 give three cards but
        // two names, so the check must come before the card is added.
        if (!Contains(data->Cards, card)) names += (names.empty() ? "" : ", ") + card->Translation();
        data->Cards.push_back(card);
    }
    // Without a known card there is no front card to picture and nothing to name.
    if (!data->Cards.empty()) {
        data->Picture = CardImage::Of(data->Cards.front());
        data->InShort = Loca::Get("gift_cards_in_short", {{"cards", names}});
    }
    // The notification tells ids but no new counts, so the library is asked, even if none of the
    // ids is known here.
    bus->Publish(UserCardsUpdateRequired(this));
    data->Title = Loca::Get("gift_cards_popup_title");
    data->Priority = PopupPriority::PriorityExternal;
    data->Id = notification.Id;
    return {TypeId::Of<FreeCardNotification>(), {{TextButton("alert_button_ok")}}, data};
}

}  // namespace Verantis::Pavilo
