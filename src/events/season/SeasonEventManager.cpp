/*
 * Holds the season event that the back end reports, asks for it again on a timer and after
 * whatever may have changed it, and handles its purchases, rewards, banners and popups. An answer
 * with an event goes through ReceiveEvents to HoldEvent, which replaces the held one, tells of
 * progress, sets the next check and publishes SeasonEventChangedMessage. The popup takes the same
 * path: OpenPopup notes the wish, and ShowRequestedPopup fulfils it once the answer is there.
 * Purchases and redemptions end in fresh data from the back end, too.
 */
#include "events/season/SeasonEventManager.h"

#include <algorithm>

#include "backend/Balance.h"
#include "backend/IGameConstants.h"
#include "backend/UserMessages.h"
#include "cards/CardImage.h"
#include "cards/CardMessages.h"
#include "cards/CardService.h"
#include "cards/ICardManager.h"
#include "cards/boosters/IBoosterManager.h"
#include "cards/parts/ICardPartManager.h"
#include "core/ILocalization.h"
#include "core/Launch.h"
#include "core/ServiceManager.h"
#include "core/content/DownloadQueue.h"
#include "engine/data/Text.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Services.h"
#include "events/offers/PrimeOfferService.h"
#include "events/season/SeasonEventMessages.h"
#include "events/season/SeasonEventNotifications.h"
#include "events/season/SeasonEventService.h"
#include "park/model/EffectMessages.h"
#include "progress/IRewardManager.h"
#include "ui/popups/Announcements.h"
#include "ui/popups/BannerNotification.h"
#include "ui/popups/NotificationButton.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/StandardPopup.h"
#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

static const Offer<SeasonEventManager> offerSeasonEventManager;
static const OfferAlias<ISeasonEventManager, SeasonEventManager> offerInterface;

static constexpr const char* Announced = "season_event";  // The last one of which the player knows.
static constexpr const char* EndAnnounced = "season_event_end";

class SeasonBuyEventPopup;
class SeasonEventFinishedNotification;
class SeasonEventPopup;
class SeasonEventPopup2;

SeasonEventManager::SeasonEventManager(IMessageBus* bus, SeasonEventService* service, ICardManager* cards,
                                       IBackendNotificationManager* notifications)
    : InitializableService(bus), service(service), cards(cards) {
    notifications->AddNotificationHandler(NotificationType::SeasonEventFinished, this, &SeasonEventManager::OnFinished);
    notifications->AddNotificationHandler(NotificationType::SeasonEventWithoutReward, this,
                                          &SeasonEventManager::OnFinishedWithoutReward);
}

// The listeners come before the first refreshAll, so that its answers find them in place.
void SeasonEventManager::InitializeSelf() {
    Listen<LevelUp>(&SeasonEventManager::RefreshCalendar);
    Listen<PaymentSuccessMessage<BuyCardResponse>>([this](const PaymentSuccessMessage<BuyCardResponse>& message) {
        const CardPointer& card = message.Response.Data;
        // Without a card in the answer there is no id to look up, so the event is asked for in any
        // case. With one, it is asked for only if the card is worth some of the event's currency.
        const bool isPresent = !card;
        if (isPresent || GetEventCurrencyForCard(card->Id) > 0) RefreshEvent();
    });
    Listen<ShowEffectMessage>([this](const ShowEffectMessage& message) {  // A landmark has brought some of its money.
        if (message.Effect == EffectType::EventCurrencyEffect) RefreshEvent();
    });
    Listen<CardRedeemedMessage>(&SeasonEventManager::RefreshEvent);  // It may have been the main prize.
    Listen(Service<PrimeOfferService>()->buyOffer.OnComplete, &SeasonEventManager::RefreshEvent);
    Listen(service->getSeasonalEvents.OnComplete, &SeasonEventManager::ReceiveEvents);
    Listen(service->getSeasonalEvents.OnError, &SeasonEventManager::OnEventsFailed);
    Listen(service->getCalendarEvents.OnComplete, &SeasonEventManager::ReceiveCalendars);
    const auto refreshAll = [this] {
        RefreshEvent();
        RefreshCalendar();
    };
    Listen<NewDayMessage>(refreshAll);
    refreshAll();
}

void SeasonEventManager::DeInitializeSelf() {
    event = nullptr;
    currencySprite = buttonSprite = nullptr;
    // Left without a value rather than set to 0: ChangeShop then just notes the next event and
    // doesn't refresh the shop's cards for it.
    eventOfShop.reset();
    popup.Forget();
    calendar = nullptr;
    calendarOffered = false;
    openingDoor = 0;
}

// A second later it has changed for certain.
double SeasonEventManager::PauseUntil(double secondsToChange) {
    // Zero or less means that the moment is past or unknown; the usual pause then keeps the checks
    // from following each other at once. With 120 seconds to go, the result is 121.
    return secondsToChange > 0 ? secondsToChange + 1 : PauseBetweenChecks;
}

// --- The event

void SeasonEventManager::RefreshEvent() {
    // Set before the call, so that another check comes even if no answer does. ReceiveEvents and
    // HoldEvent replace it by the pause that fits the answer.
    checkingEvent.In(PauseBetweenChecks);  // Without an answer.
    service->getSeasonalEvents();
}

void SeasonEventManager::ReceiveEvents(const std::vector<VOSeasonEvent>& events) {
    // Just the first event counts; others in the list are ignored.
    if (!events.empty()) return HoldEvent(events.front());
    checkingEvent.In(PauseWithoutEvent);
    ChangeShop(0);
    // No event was held before either, so listeners have nothing new to learn. A player who waits
    // for the popup must still hear that there is none.
    if (!event) return OnEventsFailed();
    ShowRequestedPopup();  // What the player has tapped still opens, for the last time.
    // Cleared after the popup, which is built from the event, and before the message, so that
    // listeners already find none.
    event = nullptr;
    currencySprite = buttonSprite = nullptr;
    bus->Publish(SeasonEventChangedMessage(this));
}

// Each event has other decorations there.
void SeasonEventManager::ChangeShop(int eventId) {
    // An id of 0 stands for no event. The first call only notes the id; from then on a change
    // refreshes the cards: 7 after 7 does nothing, 0 after 7 does.
    if (eventOfShop && eventOfShop != eventId) cards->RefreshCards();
    eventOfShop = eventId;
}

void SeasonEventManager::OnEventsFailed() {
    // Checks that run by themselves fail silently; the player is told only after asking for the
    // popup.
    if (popup.Arrives()) TellFailure();
}

void SeasonEventManager::HoldEvent(const VOSeasonEvent& latest) {
    // Replaced first, because PraiseStep, LoadPicture and ShowRequestedPopup below read the member
    // and must see the latest state.
    const auto previous = std::exchange(event, std::make_shared<VOSeasonEvent>(latest));
    if (!previous || previous->Name != latest.Name) currencySprite = buttonSprite = nullptr;
    ChangeShop(latest.Id);
    // News is told only about the same event, and only if no popup is about to show it. Otherwise
    // the progress counts as known, and later praise starts from there.
    if (previous && previous->Id == latest.Id && !popup.IsAwaited()) {
        PraiseStep(previous->Progress);
        if (previous->RewardCardId != latest.RewardCardId) AnnounceMainPrize(latest);
    } else {
        knownProgress = latest.Progress;
    }
    const double end = latest.End.Remaining();
    // A sale is checked again when its first card's interval ends, if that is before the event
    // does: with 7200 seconds to the end and 600 to the interval's, the next check comes after
    // 601.
    checkingEvent.In(
        PauseUntil(latest.HasSale() ? std::min(end, latest.BuyableCards.front().IntervalEnd.Remaining()) : end));
    if (!event->HasSale()) {
        LoadPicture("button", buttonSprite);
        LoadPicture("currency", currencySprite);
    }
    ShowRequestedPopup();
    bus->Publish(SeasonEventChangedMessage(this));
}

// Gives the target of the step reached, or 0 for none. The last match wins, so this is the highest
// one as long as Rewards are in ascending order: with targets 10, 25 and 50 and a progress of 30
// it is 25.
int SeasonEventManager::ReachedStep() const {
    int reached = 0;
    if (!IsEventOpen() || !event->HasSteps()) return reached;
    for (const VOSeasonEventReward& reward : event->Rewards) {
        if (reward.Target <= event->Progress) reached = reward.Target;
    }
    return reached;
}

// The next step may be reached before the player has read of this one: then both are told together.
void SeasonEventManager::PraiseStep(int before) {
    const int reached = ReachedStep();
    // The progress before this answer and the progress the player knows of must both lie below the
    // step, or it isn't news.
    if (reached <= std::max(before, knownProgress)) return;
    std::vector<std::string> prizes;
    for (const VOSeasonEventReward& reward : event->Rewards) {
        // Counts from what the player knows, not from the last answer. With 5 known, 22 before and
        // 30 now, the steps at 10 and 25 are both named, although only 25 is new.
        if (reward.Target > knownProgress && reward.Target <= reached) prizes.push_back(reward.Name());
    }
    const TextTokens tokens{{"amount", event->Progress},
                            {"currency", Loca::Get(event->Currency)},
                            {"endDate", event->LastDay()},
                            {"prize", Join(prizes, ", ")}};
    // Closing the banner raises knownProgress to its step. The banner is over once that has
    // happened, or once another step is the reached one, since the next banner then covers both.
    bus->Publish(
        InvitingBanner(this,
                       {.Title = Loca::Get(event->TextKey("title")),
                        .Content = Loca::Get("season_event_step", tokens),
                        .Icon = "icon_gift",
                        .OnClose = [this, reached](INotification&) { knownProgress = reached; },
                        .IsPraise = true,
                        .IsOver = [this, reached] { return reached <= knownProgress || reached != ReachedStep(); }},
                       [this] { OpenPopup(); }));
}

// Another one comes when the player has made the card of its parts.
void SeasonEventManager::AnnounceMainPrize(const VOSeasonEvent& now) {
    // RewardCardId names a part, and its RedeemCard is the prize to be shown. If any link of this
    // chain is missing, nothing is announced.
    const CardPointer part = cards->GetCard(now.RewardCardId);
    const auto info = part ? part->GetCardInfo<CardPartInfo>() : nullptr;
    const CardPointer prize = info ? info->RedeemCard : nullptr;
    if (!now.HasExchange() || !prize) return;
    bus->Publish(InvitingBanner(this,
                                {.Title = Loca::Get(now.TextKey("title")),
                                 .Content = Loca::Get("season_event_new_prize", {{"prize", prize->Translation()}}),
                                 .Picture = CardImage::Of(prize)},
                                [this] { OpenPopup(); }));
}

// Nobody sees the event without them, so one that can't be had is asked for again with the next check.
void SeasonEventManager::LoadPicture(const std::string& name, SpritePointer& place) {
    if (place) return;
    // The skin is kept with the request, so that a picture arriving after the event has ended or
    // changed its skin is dropped. The place is held by reference and must be a member of this
    // manager, which outlives the call.
    const auto show = [this, &place, skin = event->Skin](const TexturePointer& texture) {
        if (!event || event->Skin != skin) return;
        place = Sprite::Whole(texture);
        bus->Publish(SeasonEventChangedMessage(this));
    };
    // The next check leads through HoldEvent back to here, and there only the places still empty
    // are loaded again.
    Service<ImageLoader>()->Load(this, Launch::CdnUrl + event->Picture(name), show,
                                 [this](const std::string&) { checkingEvent.In(PauseBetweenChecks); });
}

// The substitute icon is for display only. IsEventShown looks at the member itself, so an event
// whose picture hasn't come doesn't count as shown.
SpritePointer SeasonEventManager::CurrencySprite() const {
    return currencySprite ? currencySprite : FindSprite("icon_event");
}

// New players first get to know their animals.
bool SeasonEventManager::IsEventOpen() const { return event && Const::HasReachedLevelIfAny("season_event_min_level"); }

bool SeasonEventManager::IsEventShown() const {
    if (!IsEventOpen()) return false;
    // A sale needs no picture from here, but its first card must be for sale. Other events wait
    // until LoadPicture has brought the currency's picture.
    return event->HasSale() ? event->BuyableCards.front().IsForSale() : currencySprite != nullptr;
}

void SeasonEventManager::OpenPopup() {
    // The wish is noted before the request, so that the answer finds it. While a redemption is
    // under way no request is made, as ReceiveRedemption makes one when it ends.
    popup.Await();
    if (!service->redeemReward.IsUnderWay()) RefreshEvent();
}

void SeasonEventManager::ShowRequestedPopup() {
    if (!popup.Arrives()) return;
    RememberAnnounced(Announced, std::to_string(event->Id));  // The player has found it by themselves.
    const auto data = std::make_shared<SeasonEventNotificationData>(event);
    // The order decides when an event has several traits: one with a sale opens the sale popup,
    // even if it has steps as well. The popup shares the held event, not a copy.
    if (event->HasSale()) return bus->Publish(Popup<SeasonBuyEventPopup>(this, data, NoButtons));
    if (event->HasSteps()) return bus->Publish(Popup<SeasonEventPopup>(this, data, NoButtons));
    if (event->HasExchange()) return bus->Publish(Popup<SeasonEventPopup2>(this, data, NoButtons));
}

// An event must be held, since it is read at once. One call tells one thing at most: the beginning
// first, and the end only when the beginning has already been told.
void SeasonEventManager::Announce() {
    const std::string title = Loca::Get(event->TextKey("title"));
    const TextTokens tokens{{"endDate", event->LastDay()}, {"currency", Loca::Get(event->Currency)}};
    if (!WasAnnounced(Announced, std::to_string(event->Id))) {
        return Tell(Announced, Loca::Get("season_event_begins_title", {{"event", title}}),
                    Loca::Get("season_event_begins", tokens));
    }
    if (AwaitsChoice()) Tell(EndAnnounced, title, Loca::Get("season_event_ends", tokens));
}

// What isn't exchanged when the event ends is lost, but for one reward.
bool SeasonEventManager::AwaitsChoice() const {
    constexpr double TimeToChoose = 2 * SecondsOfDay;
    // True in the last two days, provided that the progress suffices for at least one reward.
    // Without such a reward there is nothing to choose.
    return event && event->HasExchange() && event->End.Remaining() <= TimeToChoose &&
           std::ranges::any_of(event->Rewards, [this](const auto& each) { return each.Target <= event->Progress; });
}

void SeasonEventManager::Tell(const char* setting, const std::string& title, const std::string& text) {
    const std::string id = std::to_string(event->Id);
    const auto isOver = [this, setting, id] {
        // The id was taken when the banner was made, so a banner for an earlier event ends with
        // it. The setting is compared as a pointer: callers must pass the constant EndAnnounced
        // itself, not an equal text.
        return !event || std::to_string(event->Id) != id || (setting == EndAnnounced && !AwaitsChoice());
    };
    TellOnce(setting, id,
             InvitingBannerAfterNews(this,
                                     {.Title = title,
                                      .Content = text,
                                      .Picture = [picture = ButtonSprite()](Image& image) { image.SetSprite(picture); },
                                      .IsOver = isOver},
                                     [this] { OpenPopup(); }));
}

void SeasonEventManager::TellFailure() { bus->Publish(ShowErrorMessage(this, Loca::Get("season_event_unavailable"))); }

// --- What it sells and gives

void SeasonEventManager::BuyCardPart(int cardId, int amount) {
    const CardPointer card = cards->GetCard(cardId);
    const Service<IBalanceProvider> balances;
    // Checks the price of the whole amount, and the check itself tells the player if the money
    // doesn't suffice.
    if (!card || !balances->IsSufficientCheckWithPopup(card->Price.Times(amount))) return;
    balances->WhenBooked([this, cardId, amount] {
        // Success and failure both end in ReceivePurchase; a failure hands it an empty answer,
        // which takes the path for a missing event.
        service->buySeasonalEvent.Call(
            this, [this](const auto& answer) { ReceivePurchase(answer); },
            [this](const WebError&) { ReceivePurchase({}); }, cardId, amount);
    });
}

void SeasonEventManager::ReceivePurchase(const BuyEventCardResponse& answer) {
    // Balance and card are taken over whenever they are told, even if the event is missing and the
    // purchase is then treated as failed.
    if (answer.Balance) Service<IBalanceProvider>()->SetBalance(*answer.Balance);
    if (answer.Data.Card) cards->AddCardFromServer(*answer.Data.Card);
    if (answer.Data.Event) return HoldEvent(*answer.Data.Event);
    TellFailure();  // The card may be sold out.
    RefreshPossessions();
    RefreshEvent();
}

// Another event may have begun since the player chose.
void SeasonEventManager::RedeemReward(int eventId, const VOSeasonEventReward& reward) {
    if (!event || event->Id != eventId || service->redeemReward.IsUnderWay()) return;
    // Deducted before the answer: with 100 and a target of 40, the held event has 60 at once. A
    // refusal isn't reversed here; RefreshEvent in ReceiveRedemption brings the true number.
    event->Progress -= reward.Target;
    service->redeemReward.Call(
        this, [this](const Json& answer) { ReceiveRedemption(answer); },
        [this](const WebError&) { ReceiveRedemption({}); }, eventId, reward.Target);
}

// What the player has now, the back end tells only when it has booked the reward, or has refused it. Then it is asked
// in any case: there may be no sense in what it says of the reward.
void SeasonEventManager::ReceiveRedemption(const Json& answer) {
    // A request that failed arrives as empty JSON, which has no success and so is told as a
    // failure.
    const bool isBooked = answer["success"].Text() == "1";
    isBooked ? Service<IRewardManager>()->GrantRewardsFromJson(answer["reward"]) : TellFailure();
    RefreshPossessions();
    RefreshEvent();
}

// The back end may have booked what the client hasn't heard of.
void SeasonEventManager::RefreshPossessions() {
    // Covers cards, boosters and balance, but not the event; callers who need its progress as well
    // call RefreshEvent themselves.
    bus->Publish(UserCardsUpdateRequired(this));
    Service<IBoosterManager>()->GetBoosterCount();
    Service<IBalanceProvider>()->RefreshBalance();
}

// --- What others ask

int SeasonEventManager::GetEventCurrencyForCard(int cardId) const {
    if (!IsEventOpen()) return 0;
    const auto found = std::ranges::find_if(
        event->Cards, [cardId](const VOCardValue& card) { return card.Id == cardId && card.Value > 0; });
    return found == event->Cards.end() ? 0 : found->Value;
}

// What the category's bits mean depends on the type: this one also stands for animals of the ice.
static bool IsOfEvent(const CardPointer& card) {
    return Overlaps(card->Type, CardType::Decoration | CardType::Landmark) &&
           (card->Category & DecorationsCategory::Temporary) != 0;
}

// Stricter than the question for the gift shop below: the event's end must not have passed, which
// matters between the end and the next check, and the card must be marked as in the shop.
bool SeasonEventManager::CheckEventDecoration() const {
    return IsEventOpen() && !event->End.Passed() &&
           std::ranges::any_of(cards->GetShopCards(),
                               [](const CardPointer& card) { return card->InShop && IsOfEvent(card); });
}

bool SeasonEventManager::IsEventDecorationInGiftshop() const {
    return IsEventOpen() && std::ranges::any_of(cards->GetGiftShopCards(), IsOfEvent);
}

// Doesn't ask for the player's level, unlike the questions above. No value means no event; an
// empty list of cards means an event whose rewards include none.
std::optional<EventPrizes> SeasonEventManager::GetEventPrizes() const {
    if (!event) return std::nullopt;
    EventPrizes prizes{event->Name, {}};
    for (const VOSeasonEventReward& reward : event->Rewards) {
        if (reward.Type == RewardType::Card) prizes.CardIds.push_back(reward.Value);
    }
    return prizes;
}

// --- Its end

// With and without prizes.
template <class Data>
static std::shared_ptr<Data> NewsOfEnd(const VOBackendNotification& notification) {
    // The texts come from the notification, not from the held event, which may be gone or be
    // another one by now.
    const Json& ended = notification.Params["seasonal_event"];
    auto data = std::make_shared<Data>();
    data->Id = notification.Id;
    data->Title = Loca::Get("season_event_finished_title");
    data->Content = Loca::Get("season_event_finished",
                              {{"event", Loca::Get("season_" + ended["name"].Text() + "_title")},
                               {"currency", Loca::Get("season_event_currency_" + ended["currency"].Text())},
                               {"amount", ended["progress"].Whole()}});
    // Copied before the callers add their part: OnFinished then extends only the short text,
    // OnFinishedWithoutReward only the long one.
    data->InShort = data->Content;
    data->Icon = NotificationIcons::Finish;
    data->Priority = PopupPriority::PriorityExternal;
    data->BannerSuffices = true;
    return data;
}

NotificationConfig SeasonEventManager::OnFinished(const VOBackendNotification& notification) {
    RefreshPossessions();  // The prizes are there, whenever the popup is read.
    const auto data = NewsOfEnd<SeasonEventFinishedNotificationData>(notification);
    // The popup gets the rewards themselves, while the short text names them in words, so that a
    // player who reads only the banner learns of them, too.
    data->Rewards = notification.Params["rewards"]["rewards"].As<std::vector<VOSeasonEventReward>>();
    std::vector<std::string> names;
    for (const VOSeasonEventReward& reward : data->Rewards) names.push_back(reward.Name());
    data->InShort += " " + Loca::Get("season_event_prizes_are_there", {{"prizes", Join(names, ", ")}});
    return {TypeId::Of<SeasonEventFinishedNotification>(), {{TextButton("alert_button_ok")}}, data};
}

// Possessions aren't refreshed here, as no prizes were given.
NotificationConfig SeasonEventManager::OnFinishedWithoutReward(const VOBackendNotification& notification) {
    const auto data = NewsOfEnd<BackendNotificationData>(notification);
    data->Content += "\n" + Loca::Get("season_event_finished_no_rewards");
    data->ShowInForeignPark = true;
    return {TypeId::Of<StandardBackendNotification>(), {{TextButton("alert_button_ok")}}, data};
}

}  // namespace Verantis::Pavilo
