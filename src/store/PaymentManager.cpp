/*
 * Keeps the balance and the named prices in step with the back end, lets purchases wait for coins
 * not yet booked, and turns news of payments into popups. Once InitializeSelf has connected the
 * listeners, Load asks for the balance and repeats its question for prices until some have come.
 * New balances meet in Show, which publishes them, while toldAt and changedAt tell whether a sum
 * and a change came so close that another question is needed. A payment starts the timer of a
 * banner, which the notification handlers cancel through LetAnswerPayment.
 */
#include "store/PaymentManager.h"

#include <algorithm>

#include "backend/IUserManager.h"
#include "backend/RequestHistory.h"
#include "backend/UserMessages.h"
#include "backend/UserService.h"
#include "cards/CardMessages.h"
#include "core/GamePausedMessage.h"
#include "core/ILocalization.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "engine/app/Application.h"
#include "engine/data/Text.h"
#include "park/model/ExecutionBatchManager.h"
#include "store/BankWindow.h"
#include "store/IPremiumStore.h"
#include "store/PaymentCards.h"
#include "store/PaymentMessages.h"
#include "store/PaymentNotifications.h"
#include "store/PaymentService.h"
#include "tasks/tutorial/ITutorialManager.h"
#include "ui/popups/Announcements.h"
#include "ui/popups/BannerNotification.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/StandardPopup.h"
#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

static const Offer<IPaymentManager, PaymentManager> offerPaymentManager;
// Code that needs just the balance, such as the payment popups, asks for this smaller interface.
static const OfferAlias<IBalanceProvider, IPaymentManager> offerBalanceProvider;

namespace {

// Seconds.
constexpr double LongestWay = 20;     // Of an answer.
// If no news of the payment comes within this time, ConfirmPayment shows a banner instead.
constexpr double LongestSilence = 2;  // After a payment.
constexpr double PauseForOthers = 1;  // Several answers that cross each other are followed by one question.

// The back end lists a card once per copy: the ids 7, 7, 9 become 7 twice and 9 once.
OrderedMap<int, int> CountCards(const Json& ids) {
    OrderedMap<int, int> counts;
    for (const Json& id : ids.Items()) ++counts[static_cast<int>(id.Whole())];
    return counts;
}

// The first purchase brings more than the package itself.
std::string StarterText(const VOBackendNotification& payment) {
    // The text brings its own line break, because the callers append it to another text. Without
    // extra coins it is empty and leaves no blank line.
    const int64_t coins = payment.Params["coins"].Whole();
    return coins > 0 ? "\n" + Loca::Get("payment_starter_text", {{"coins", StringUtils::FormatNumber(coins)}}) : "";
}

// Those that come whatever the player chooses.
std::string CardsText(const OrderedMap<int, int>& cards) {
    std::vector<std::string> names;
    for (const RewardCards& each : FindRewardCards(cards)) names.push_back(each.Text());
    // Without cards the heading is left out, too.
    return names.empty() ? "" : "\n" + Loca::Get("payment_successful_popup_label_cards") + ": " + Join(names, ", ");
}

// Unlike in CountCards, the counts come ready from the back end. They are assigned, not added up,
// so a card id listed twice in a group keeps the later count.
PaymentSelectionEntryData ReadPackage(const Json& group) {
    PaymentSelectionEntryData entry{static_cast<int>(group["id"].Whole()), {}};
    for (const Json& card : group["cards"].Items()) {
        entry.Cards[static_cast<int>(card["id"].Whole())] = static_cast<int>(card["count"].Whole());
    }
    return entry;
}

}  // namespace

PaymentManager::PaymentManager(IMessageBus* bus, PaymentService* paymentService, UserService* userService,
                               IUserLevelProvider* levels, IBackendNotificationManager* notifications)
    : InitializableService(bus),
      paymentService(paymentService),
      userService(userService),
      levels(levels),
      notifications(notifications) {
    BaseService::OnlyLogFailuresOf(userService->getBalance);  // The last one stays, and is asked for again.
    // The handlers are registered here and not in InitializeSelf, so they are in place before the
    // first balance is asked for.
    notifications->AddNotificationHandler(NotificationType::PaymentSuccessful, this,
                                          &PaymentManager::OnPaymentSuccessful);
    notifications->AddNotificationHandler(NotificationType::PaymentSelection, this,
                                          &PaymentManager::OnPaymentSelection);
}

// --- The start

void PaymentManager::InitializeSelf() {
    Logger::Log("Init Payment");
    // The listeners come before askForEvent and Load below, so that no answer to their questions
    // goes unheard.
    Listen(userService->getBalance.OnComplete, &PaymentManager::ReceiveBalance);
    Listen(paymentService->getBuyOptions.OnComplete, &PaymentManager::ReceiveBuyOptions);
    Listen(paymentService->getPaymentEvent.OnComplete, &PaymentManager::ReceivePaymentEvent);
    Listen(userService->getBalance.OnError, [this](const WebError& error) {
        LogPayment("Could not retrieve balance: " + error.message);
        RetryBalance();
    });
    StartedWith(userService->getBalance);
    StartedWith(paymentService->getBuyOptions);
    Listen<GameResumedMessage>(&PaymentManager::RefreshBalance);
    Listen<PremiumPaymentSucceededMessage>([this] {
        // The flag and the timer belong together: the timer brings the banner if the news is late,
        // and the flag lets even late news count as awaited. With news after 1.5 seconds there is
        // no banner; with news after 5 seconds the banner comes at 2 and the popup follows.
        hasJustPaid = true;
        confirming.In(LongestSilence);
    });
    const auto askForEvent = [this] { this->paymentService->getPaymentEvent(nullptr); };
    // An event may begin while the game is running, so a new day asks again.
    Listen<NewDayMessage>(askForEvent);
    askForEvent();
    Start(Load());
}

Task PaymentManager::Load() {
    RefreshBalance();
    // Asks every 15 seconds until there is at least one price; an empty answer counts like none. A
    // slow answer may overlap with the next question, which does no harm, as ReceiveBuyOptions
    // stores by identifier.
    while (buyOptions.empty()) {
        paymentService->getBuyOptions(nullptr);
        co_await Seconds(RetryDelay);
    }
}

// The next player may be another one.
void PaymentManager::DeInitializeSelf() {
    // Set directly and not through Show, so nobody is told of a balance of zero.
    balance = {};
    unbooked = {};
    pauseAfterFailure.Reset();
    buyOptions.clear();
    // Otherwise the first payment news of the next player would count as awaited.
    hasJustPaid = false;
    line.Dissolve();
}

void PaymentManager::ReceiveBalance(const Json& answer) {
    // An answer of another shape is treated like a failed request: the old balance stays, and the
    // question is repeated after a pause.
    if (answer.IsObject()) {
        const auto received = answer.As<Balance>();
        LogPayment("Balance received: " + std::to_string(received.Default) + ", " + std::to_string(received.Premium));
        toldAt = RealTime();
        pauseAfterFailure.Reset();
        // Goes to Show and not to SetBalance, which would ask again as long as the last change is
        // younger than LongestWay. Each answer would then lead to the next question.
        Show(received);
    } else {
        RetryBalance();
    }
}

void PaymentManager::ReceiveBuyOptions(const std::vector<VOPrice>& options) {
    // Merges by identifier: a newer price replaces the older one, and prices that the answer
    // doesn't name stay until DeInitializeSelf.
    for (const VOPrice& option : options) buyOptions[option.Identifier] = option;
}

// --- Money

void PaymentManager::Show(const Balance& value) {
    // Stored before the message goes out, so that whoever hears it and calls GetBalance finds the
    // new value.
    balance = value;
    userService->getBalance.Outdate();
    bus->Publish(BalanceChanged(this, value));
}

// Takes a whole sum that came with some other answer. If a change was told less than 20 seconds
// before, the sum may or may not contain it: a change at 100 and a sum at 110 lead to a new
// question, a sum at 125 doesn't. A late last answer also leads to one.
void PaymentManager::SetBalance(const Balance& value) {
    toldAt = RealTime();
    Show(value);
    if (toldAt - changedAt < LongestWay || RequestHistory::LastAnswerIsLate()) RefreshSoon();
}

// The mirror of SetBalance: here the change arrives after a sum. It is added to the balance at
// once, so the player sees it without waiting, and a sum told less than 20 seconds before makes
// the back end be asked for the true value.
void PaymentManager::UpdateBalance(const BalanceChange& change) {
    changedAt = RealTime();
    Show({balance.Default + change.Default, balance.Premium + change.Premium});
    if (changedAt - toldAt < LongestWay) RefreshSoon();
}

// A sum and a change that were under way at the same time may have counted the same money twice, or not at all.
void PaymentManager::RefreshSoon() { refreshing.Within(PauseForOthers); }

// Otherwise the player would miss what was paid for until the next start.
void PaymentManager::RetryBalance() {
    // A refresh that is already planned will do. Leaving it alone also means that a second failure
    // doesn't draw another pause from pauseAfterFailure.
    if (!refreshing.IsComing()) refreshing.In(pauseAfterFailure.Next());
}

void PaymentManager::RefreshBalance() { userService->getBalance(); }

// Missing diamonds lead straight to the premium store, with the missing amount and without
// alsoNeeded. For coins a popup comes first, and its button opens the bank with the full price.
void PaymentManager::ShowShortage(Currency currency, int64_t price, const std::string& alsoNeeded) {
    if (currency == Currency::Premium) return OpenPremiumStore(std::max<int64_t>(0, price - balance.Premium));
    const auto openBank = [this, price](auto&) {
        bus->Publish(OpenWindow<BankWindow>(this, std::make_shared<BankWindowAction>(price)));
    };
    // Counts the unbooked coins as well, to fit what the player sees: at a price of 500, with 300
    // booked and 50 unbooked, 150 are missing. A price that is covered gives 0, not a negative
    // number.
    const std::string missing = StringUtils::FormatNumber(std::max<int64_t>(0, price - ShownBalance().Default));
    const std::string text = Loca::Get("purchase_error_balance_default_text", {{"amount", missing}});
    bus->Publish(Popup(this,
                       {.Title = Loca::Get("purchase_error_balance_default_title"),
                        .Content = alsoNeeded.empty() ? text : text + "\n\n" + alsoNeeded,
                        .Icon = NotificationIcons::Money,
                        .Closes = true},
                       {TextButton("alert_button_bank", openBank)}));
}

// --- Purchases

const VOPrice& PaymentManager::GetBuyOption(const std::string& identifier) const {
    const auto option = buyOptions.find(identifier);
    if (option == buyOptions.end()) throw std::out_of_range("Unknown BuyOption " + identifier);
    return option->second;
}

Task PaymentManager::AwaitBooking(std::function<void()> spend) {
    // Lives until the coroutine ends, so it spans the sending, the waiting and spend itself.
    const JsonCall::PaymentAhead payment;
    Service<ExecutionBatchManager>()->SendLazyBatch();
    // Waits on a copy of the gains as they are now. Those added later don't hold this purchase up;
    // otherwise a player who keeps earning could delay it again and again.
    co_await Until([spent = unbooked]() mutable { return spent.Sum() == 0; });
    spend();
}

void PaymentManager::ExecuteRequest(const std::shared_ptr<IPaymentRequest>& request) {
    // The request gets what it works with before Execute. These are plain pointers into this
    // service, so a request must not use them once the service is gone.
    request->Balance = this;
    request->UserLevel = levels;
    request->Bus = bus;
    request->Line = &line;
    request->Execute();
}

// --- What real money has brought

// The picture shows itself once, and once more when the end is near.
void PaymentManager::ReceivePaymentEvent(const GetPaymentEventResponse& event) {
    // Start and Remaining may be missing, and both are read below without another check. An event
    // with no time left counts as over.
    const bool isRunning = !event.Name.empty() && event.Start && event.Remaining && *event.Remaining > 0;
    if (!isRunning || InTutorial()) return;
    auto data = std::make_shared<FullscreenPaymentEventNotificationData>();
    data->Title = Loca::Get("payment_event_teaser");
    data->Icon = NotificationIcons::Diamond;
    data->ShowInForeignPark = true;
    data->Priority = PopupPriority::PriorityEmailReminder;
    data->EventName = event.Name;
    data->EventStartDate = DateTime::FromUnixSeconds(*event.Start);
    // The back end tells the remaining time, not the end: 3600 seconds at 12:00 by its clock make
    // 13:00. The clock of the device plays no part.
    data->EventEndDate = Service<IUserManager>()->ServerTime().AddSeconds(*event.Remaining);
    // WasShown builds its key from the name and both dates, so they have to be set before.
    if (!data->WasShown() && MayAnnounce()) bus->Publish(Popup<FullscreenPaymentEventNotification>(this, data));
}

// Whoever has just paid waits for it, in the shop, too. Other payments are a surprise.
void PaymentManager::LetAnswerPayment(INotificationData& news) {
    confirming.Cancel();
    news.ShowInForeignPark = true;
    // The first news after a payment uses the flag up. A second one counts as a surprise and gets
    // the other priority.
    if (std::exchange(hasJustPaid, false)) return;
    news.Priority = PopupPriority::PriorityExternal;
    news.IsPraise = true;
}

// The news of it say thanks, and mostly come at once.
void PaymentManager::ConfirmPayment() {
    bus->Publish(NoteBanner(this, {.Title = Loca::Get("payment_success_title"),
                                   .Content = Loca::Get("payment_success_text"),
                                   .Icon = NotificationIcons::AdvisorDirectorHappy,
                                   .ShowInForeignPark = true}));
}

NotificationConfig PaymentManager::OnPaymentSuccessful(const VOBackendNotification& notification) {
    auto data = std::make_shared<PaymentSuccessfulNotificationData>();
    // Comes first, so that the banner is called off before anything else is built.
    LetAnswerPayment(*data);
    data->Cards = CountCards(notification.Params["cards"]);
    data->Title = Loca::Get("payment_successful_popup_title");
    data->Content = Loca::Get("payment_successful_popup_text", {{"premium", notification.Params["amount"].Whole()}}) +
                    StarterText(notification);
    data->Icon = NotificationIcons::Diamond;
    data->CardsTitle = Loca::Get("payment_successful_popup_label_cards");
    data->Id = notification.Id;
    // The new cards are known to the back end so far, hence the request to update them. News
    // without a list of cards doesn't cause one.
    if (notification.Params.Has("cards")) bus->Publish(UserCardsUpdateRequired(this));
    return {TypeId::Of<PaymentSuccessfulNotification>(), {{TextButton("alert_button_ok")}}, data};
}

// The popup closes by a choice only, which the player must not lose. Without packages nobody could leave it: then it
// comes again with the next start.
NotificationConfig PaymentManager::OnPaymentSelection(const VOBackendNotification& notification) {
    auto data = std::make_shared<PaymentSelectionNotificationData>();
    LetAnswerPayment(*data);
    for (const Json& group : notification.Params["groups"].Items()) {
        PaymentSelectionEntryData package = ReadPackage(group);
        // Groups without cards would be a choice of nothing, so they don't become entries.
        if (package.Cards.Size() > 0) data->Entries.push_back(std::move(package));
    }
    if (data->Entries.empty()) return {};
    // Both texts are empty or begin with a line break, since the popup puts its line about the
    // amount directly before them.
    data->Content = StarterText(notification) + CardsText(CountCards(notification.Params["cards"]));
    data->Coins = static_cast<int>(notification.Params["premium_amount"].Whole());
    data->Id = notification.Id;
    if (notification.Params.Has("cards")) bus->Publish(UserCardsUpdateRequired(this));
    return {TypeId::Of<PaymentSelectionNotification>(), {}, data};
}

}  // namespace Verantis::Pavilo
