#include "events/cashback/BlackFridayManager.h"

#include "backend/Balance.h"
#include "backend/IGameConstants.h"
#include "backend/IUserManager.h"
#include "backend/UserMessages.h"
#include "core/GamePausedMessage.h"
#include "core/Logger.h"
#include "core/ServiceManager.h"
#include "events/cashback/BlackFridayMessages.h"
#include "events/cashback/BlackFridayPopups.h"
#include "events/season/SeasonEventService.h"
#include "park/model/ParkMessages.h"
#include "ui/popups/Announcements.h"
#include "ui/popups/BannerNotification.h"
#include "ui/popups/NotificationIcons.h"

namespace Verantis::Pavilo {

static const Offer<BlackFridayManager> offerBlackFridayManager;

BlackFridayManager::BlackFridayManager(IMessageBus* bus, SeasonEventService* service, IBalanceProvider* balances,
                                       IBackendNotificationManager* notifications)
    : InitializableService(bus), service(service), balances(balances), notifications(notifications) {
    notifications->AddNotificationHandler(NotificationType::CashBack, this, &BlackFridayManager::OnBlackFridayFinished);
}

void BlackFridayManager::InitializeSelf() {
    Listen(service->getShopDayEvent.OnComplete, &BlackFridayManager::Receive);
    Listen<GameTickMessage>(&BlackFridayManager::OnGameTick);
    Listen<BalanceChanged>(&BlackFridayManager::OnBalanceChanged);
    Listen<GameResumedMessage>(&BlackFridayManager::GetCurrentBlackFriday);
    Listen<LevelUp>(&BlackFridayManager::GetCurrentBlackFriday);
    diamonds = balances->GetBalance().Premium;
    GetCurrentBlackFriday();
}

// The next player may be another one.
void BlackFridayManager::DeInitializeSelf() {
    blackFriday.reset();
    stateAsked = State::Payout;
}

// --- What the back end knows

void BlackFridayManager::GetCurrentBlackFriday() {
    if (Const::HasReachedLevel("blackfriday_min_level")) service->getShopDayEvent();
}

void BlackFridayManager::Receive(const std::optional<VOBlackFriday>& event) {
    blackFriday = event;
    if (event && (event->Payback.empty() || !event->HasTheme())) {
        Logger::Log("[BlackFriday]There is nothing to show of " + event->Type, LogLevel::Warning);
        blackFriday.reset();
    }
    stateAsked = GetCurrentState();
    constexpr double PauseWithoutSale = 3600;
    if (stateAsked == State::Payout) asking.Within(PauseWithoutSale);  // The next one is announced a day before.
    bus->Publish(BlackFridayChangedMessage(this));
    Announce();
}

BlackFridayManager::State BlackFridayManager::GetCurrentState() const {
    if (!blackFriday) return State::Payout;
    if (!blackFriday->StartDeltaTime.Passed()) return State::PreInit;
    if (!blackFriday->EndDeltaTime.Passed()) return State::Running;
    return blackFriday->StartPayDeltaTime.Passed() ? State::Payout : State::BeforePayout;
}

// When the days are over, nobody waits for nothing: only the back end knows who gets something back. With the payout
// the diamonds have just come.
void BlackFridayManager::OnGameTick() {
    const State state = GetCurrentState();
    if (std::exchange(stateAsked, state) == state) return;
    GetCurrentBlackFriday();
    if (state != State::Payout) return;
    notifications->RefreshNotifications();
    balances->RefreshBalance();
}

// --- Whether the player knows

static constexpr const char* LastSeen = "shop_days";

static std::string NameOf(const VOBlackFriday& sale) {
    const double noon = sale.StartDeltaTime.Remaining() + SecondsOfDay / 2.0;  // The same day everywhere.
    return Service<IUserManager>()->LocalDateIn(noon).Format("yyyy-MM-dd");
}

bool BlackFridayManager::AreNew() const {
    const State state = GetCurrentState();
    return (state == State::PreInit || state == State::Running) && !WasAnnounced(LastSeen, NameOf(*blackFriday));
}

// Nobody should hear of them when the diamonds are spent: until the player has looked, each day tells of them.
void BlackFridayManager::Announce() {
    if (!AreNew() || !MayAnnounce()) return;
    bus->Publish(InvitingBannerAfterNews(this,
                                         {.Title = blackFriday->Title(),
                                          .Content = Loca::Get("black_friday_announcement"),
                                          .Icon = "icon_sale",
                                          .IsOver = [this] { return !AreNew(); }},
                                         [this] { OpenInfoPopup(); }));
}

// --- What the player spends

// Not all that changes the balance is a purchase, and one that happened at the last moment may be told after the end:
// so the back end is asked as well. Answers that are still on their way may not know of it.
void BlackFridayManager::OnBalanceChanged(const BalanceChanged& message) {
    const int64_t now = message.NewBalance.Premium;
    const int64_t spent = std::exchange(diamonds, now) - now;
    const State state = GetCurrentState();
    if (spent == 0 || state == State::Payout) return;
    service->getShopDayEvent.Outdate();
    asking.In(1);  // Purchases that follow each other are checked together.
    if (spent < 0 || state != State::Running) return;
    blackFriday->Amount += spent;
    bus->Publish(BlackFridayChangedMessage(this));
}

// --- Popups

void BlackFridayManager::OpenInfoPopup() {
    if (!blackFriday) return;
    RememberAnnounced(LastSeen, NameOf(*blackFriday));
    auto data = std::make_shared<BlackFridayNotificationData>();
    data->BlackFriday = *blackFriday;
    data->CurrentState = GetCurrentState();
    if (data->CurrentState == State::BeforePayout) {
        bus->Publish(Popup<BlackFridayInfoNotification>(this, data, NoButtons));
    } else if (blackFriday->Payback.size() > 1) {
        bus->Publish(Popup<SaleNotification>(this, data, NoButtons));
    } else {
        bus->Publish(Popup<BlackFridayNotification>(this, data, NoButtons));
    }
}

NotificationConfig BlackFridayManager::OnBlackFridayFinished(const VOBackendNotification& notification) {
    auto data = std::make_shared<BlackFridayCreditNotificationData>();
    data->Id = notification.Id;
    data->Amount = notification.Params["amount"].Whole();
    data->Type = notification.Params["type"].Text();
    data->Title = Loca::Get("black_friday_credit_title");
    data->InShort = Loca::Get("black_friday_credit", {{"amount", data->Amount}});
    data->Icon = NotificationIcons::Diamond;
    data->Priority = PopupPriority::PriorityExternal;
    return {TypeId::Of<BlackFridayCreditNotification>(), NoButtons, data};
}

}  // namespace Verantis::Pavilo
