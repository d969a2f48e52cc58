#include "client/GameLifecycle.h"

#include <algorithm>
#include <array>
#include <limits>

#include "backend/UserService.h"
#include "breeding/BreedingManager.h"
#include "breeding/museum/MuseumManager.h"
#include "cards/bar/CardBar.h"
#include "cards/shop/ShopWindow.h"
#include "client/Bootstrap.h"
#include "client/StartUp.h"
#include "core/DateUtils.h"
#include "core/GamePausedMessage.h"
#include "core/ILocalization.h"
#include "core/Logger.h"
#include "core/PushNotificationMessage.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "engine/data/Text.h"
#include "engine/device/Links.h"
#include "engine/draw/Text.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Input.h"
#include "engine/widgets/Interface.h"
#include "park/model/IInstanceManager.h"
#include "park/view/InputManager.h"
#include "park/view/menu/ContextMenuBase.h"
#include "progress/Timeline.h"
#include "services/consent/SDKConsentManagementModule.h"
#include "services/crosspromotion/ICrossPromotion2Module.h"
#include "social/friends/IFriendsManager.h"
#include "tasks/tutorial/ITutorialManager.h"
#include "ui/parts/ClosedFirst.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/PopupManager.h"
#include "ui/popups/StandardPopup.h"
#include "ui/popups/StartUpPopups.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Core {

namespace {

struct Reminder {
    PushNotificationType type;
    int days;
};
using enum PushNotificationType;
constexpr std::array Reminders{Reminder{LoginReminder1, 1},   Reminder{LoginReminder2, 2},
                               Reminder{LoginReminder3, 3},   Reminder{LoginReminder5, 5},
                               Reminder{LoginReminder7, 7},   Reminder{LoginReminder10, 10},
                               Reminder{LoginReminder14, 14}, Reminder{LoginReminder30, 30},
                               Reminder{LoginReminder60, 60}, Reminder{LoginReminder90, 90}};

}  // namespace

GameLifecycle::GameLifecycle(Bootstrap& bootstrap)
    : bootstrap(bootstrap), bus(Need(bootstrap.Services().GetService<IMessageBus>())) {
    Application& application = Application::Current();
    const auto pauseGame = [this](bool pause) { Guard("GameLifecycle", [=, this] { PauseGame(pause); }); };
    application.Paused.Connect(this, pauseGame);
    application.Focused.Connect(this, [pauseGame](bool focused) { pauseGame(!focused); });
    application.Woken.Connect(this, [this, pauseGame] {
        if (paused) return;
        pauseGame(true);
        pauseGame(false);  // All that came meanwhile is asked for.
    });
    application.Quitting.Connect(this, [pauseGame] { pauseGame(true); });
    auto& consent = Need(bootstrap.Services().GetService<Tessaly::SDKConsentManagementModule>());
    consent.SDKConsentChangedAction.Connect(this, [this, &consent](Tessaly::SDKIdentifier software) {
        if (GameRuns() && !consent.HasUserAllowedToTrack(software)) withdrawn.push_back(EnumName(software));
    });
    LinkFailed().Connect(this, [this](const std::string& address) {
        const std::string page = address.substr(0, address.find_first_of("?#"));  // The rest is nobody's business.
        ShowPopupMessage told = ShowErrorMessage(this, Loca::Get("link_failed") + "\n\n" + WithoutMarkup(page));
        told.Interrupts = true;  // The link may stand in a popup.
        bus.Publish(told);
    });
    auto& otherGames = Need(bootstrap.Services().GetService<Tessaly::ICrossPromotion2Module>());
    otherGames.EventClose.Connect(this, &GameLifecycle::FetchRewards);
    otherGames.EventInstallationRegistered.Connect(this, &GameLifecycle::FetchRewards);
}

bool GameLifecycle::GameRuns() const { return bootstrap.Starting().CurrentStep() == StartUp::Step::Running; }

// The house may thank the player for trying another of its games.
void GameLifecycle::FetchRewards() {
    if (!GameRuns()) return;
    auto& user = Need(bootstrap.Services().GetService<UserService>());
    user.getNotifications();
    user.getBalance();
}

// Before the login there is nothing to pause. The way back is always open: the game may have ended meanwhile.
void GameLifecycle::PauseGame(bool pause) {
    Logger::Log(std::string("[Game:b]APP PAUSE STATE = ") + (pause ? "True" : "False"));
    if (pause == paused || (pause && !GameRuns())) return;
    paused = pause;
    Application::Current().Time.SetTimeScale(pause ? 0 : 1);
    if (pause) {
        bus.PublishToAll(GamePausedMessage(this));
        return AddReminders();
    }
    bus.PublishToAll(GameResumedMessage(this));
    bootstrap.OnResumeGame();
    bus.Publish(PushNotificationMessage(this, PushNotificationMessage::ActionType::Cancel, All));
    bus.Publish(PushNotificationMessage(this, PushNotificationMessage::ActionType::Clear, All));
}

// Their texts are the player's own.
void GameLifecycle::AddReminders() try {
    const Service<ILocalization> texts;
    if (!texts || !texts->LocaIsLoaded()) return;
    int badge = 0;
    const auto add = [&](PushNotificationType type, double delay) {
        if (delay <= 0) return;  // That has just happened.
        bus.Publish(PushNotificationMessage(this, PushNotificationMessage::ActionType::Add, type, delay, ++badge));
    };
    for (const Reminder& reminder : Reminders) add(reminder.type, static_cast<double>(reminder.days * SecondsOfDay));
    if (const Service<Pavilo::IInstanceManager> parks; parks) {
        for (const Pavilo::VOBuilding* building : parks->Own().Park->GetAllBuildingsUnderConstruction()) {
            add(ConstructionFinished, building->CompletionTime->Remaining());
        }
    }
    const Service<Pavilo::IBreedingManager> breedings;
    if (!breedings) return;
    for (const Pavilo::BreedingSlotModel& breeding : breedings->GetAllBreedingsInProcess()) {
        add(BreedingFinished, breeding.SecondsLeft());
    }
} catch (...) {
    Logger::Log("No reminders: " + DescribeException(), LogLevel::Warning);  // The game still pauses and ends.
}

void GameLifecycle::Update() {
    if (!withdrawn.empty()) AskToEndTracking();
    if (Application::Current().GetInput().ReleasedNow(Key::Escape)) GoBack();
}

// It hears nothing more, but some of it only goes with the program.
void GameLifecycle::AskToEndTracking() {
    const std::string names = Join(std::exchange(withdrawn, {}), ", ");
    bus.Publish(Popup(this,
                      {.Title = Loca::Get("popup_tracking_title"),
                       .Content = Loca::Get("popup_tracking_content", {{"sdk", names}}),
                       .Icon = NotificationIcons::AdvisorRangerHappy},
                      {TextButton("alert_button_yes", [this](auto&) { Quit(); }), TextButton("alert_button_no")}));
}

// Who is being shown how to buy stays in the shop until they have: then the tutorial hands them its cross.
static bool IsHeldByTutorial() {
    const auto* window = Pavilo::InTutorial() ? Navigator::Instance()->CurrentBaseWindow() : nullptr;
    const auto* shop = dynamic_cast<const Pavilo::ShopWindow*>(window);
    const SceneObject* cross = shop ? shop->Host().FindBelow("CloseButton") : nullptr;
    return cross && Need(cross->Get<Button>()).OutOfReach;
}

template <class View>
static bool Close() {
    auto* view = Application::Current().GetInterface().Host().GetBelow<View>();
    const bool isOpen = view && view->IsOpen();
    if (isOpen) view->Hide();
    return isOpen;
}

static bool CloseMenuOver(const SceneObject& covered) {
    const auto* menu = covered.GetBelow<ClosedFirst>();
    if (menu) menu->Host().SetActive(false);
    return menu;
}

static bool LetGo() {
    const Service<Pavilo::InputManager> hands;
    const bool areFull = hands && !hands->IsDefaultInputMode();
    if (areFull) hands->StopInputMode(Pavilo::InputModeStop::Cancel);
    return areFull;
}

static bool ComeHome() {
    const Service<Pavilo::IFriendsManager> friends;
    const bool isAway = !Service<Pavilo::IInstanceManager>()->IsOwn();
    Pavilo::IFriendsUiSubject* visit = isAway && friends ? friends->GetVisitingFriend() : nullptr;
    if (visit) visit->GoBack();
    return visit;
}

// When it is worth coming back: the next of all that the zoo works on, and tomorrow.
static std::string Promise() {
    double next = std::numeric_limits<double>::max();
    std::string text;
    const auto offer = [&](double seconds, const char* key, const Pavilo::CardPointer& animal = nullptr) {
        if (seconds >= next) return;
        next = seconds;
        text = Loca::Get(key, {{"time", DateUtils::TimeSpanString(seconds)},
                               {"animal", animal ? animal->Translation() : ""}}) +
               "\n";
    };
    for (const auto& breeding : Service<Pavilo::IBreedingManager>()->GetAllBreedingsInProcess()) {
        offer(breeding.SecondsLeft(), "quit_promise_breeding", breeding.BreedingCard());
    }
    const Service<Pavilo::MuseumManager> museum;
    for (const auto* staff : {&museum->FossilSlotModels(), &museum->DnaSlotModels()}) {
        for (const Pavilo::MuseumSlotModel& worker : *staff) {
            const bool isAtWork = worker.State() == Pavilo::MuseumSlotState::Occupied;
            if (isAtWork) offer(worker.SecondsLeft(), "quit_promise_museum");
        }
    }
    for (const auto* building : Service<Pavilo::IInstanceManager>()->Own().Park->GetAllBuildingsUnderConstruction()) {
        offer(building->CompletionTime->Remaining(), "quit_promise_building");
    }
    return "\n\n" + text + Loca::Get("quit_promise_daily");
}

// Closes what lies on top, lets go of what is being placed, or ends a visit. False: there is nothing like that.
bool GameLifecycle::LeaveTopmost() {
    if (Close<Pavilo::ContextMenuBase>()) return true;  // Also above a vivarium.
    if (!Navigator::IsWindowOpen())
        return GameRuns() && (Close<Pavilo::TimelineView>() || LetGo() || Close<Pavilo::CardBar>() || ComeHome());
    if (IsHeldByTutorial()) return false;
    bus.Publish(CloseCurrentWindowMessage(this));
    return true;
}

// The back key asks whether to quit when there is nothing else to leave. A popup that needs an answer stays: only on
// the way into the game may the player leave it.
void GameLifecycle::GoBack() {
    const PopupManager* popups = PopupManager::Instance();
    const bool popupIsOpen = popups && popups->IsOverlayShown();  // Unlike one that is about to appear.
    if (CloseMenuOver(popupIsOpen ? popups->Host() : Application::Current().GetInterface().Host())) return;
    if (popupIsOpen && (GameRuns() || popups->CanDismissPopup())) return bus.Publish(CloseCurrentPopupMessage(this));
    if (!popupIsOpen && LeaveTopmost()) return;
    ShowQuitQuestion(
        bus, this, [this] { Quit(); }, GameRuns() ? Promise() : "");
}

void GameLifecycle::Quit() {
    PauseGame(true);
    if (!paused) AddReminders();  // The game had ended already.
    Application::Current().Quit();
}

}  // namespace Verantis::Core
