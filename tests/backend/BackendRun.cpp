/*
 * Runs the back-end services in an application that is stepped by hand, and collects what they say
 * for a test to look at. The constructor connects the container and the message bus; from then on
 * popups, terminations, logins and log entries land in the public members. Services are made by
 * the container and receive their updater and the server's address as they are activated. Nothing
 * moves between calls of Step and Until, so a test decides when an answer can arrive.
 */
#include "tests/backend/BackendRun.h"

#include <ctime>

#include "backend/SkeinMessageQueue.h"
#include "backend/UserMessages.h"
#include "core/Initializer.h"
#include "core/Logger.h"
#include "core/TerminateGameMessage.h"
#include "engine/base/Log.h"
#include "ui/popups/NotificationButton.h"

using namespace Verantis::Core;

namespace {

// Popups are described by data; this stands for the one that is being closed.
class ClosedPopup : public INotification {
public:
    // Callbacks of a popup want an INotification. This one hands them the data and ignores
    // everything else.
    explicit ClosedPopup(std::shared_ptr<INotificationData> data) : data(std::move(data)) {}

private:
    void SetData(std::shared_ptr<INotificationData>) override {}
    INotificationData* GetData() const override { return data.get(); }
    void Close() override {}
    void CloseInstant() override {}
    void AddButtons(const NotificationButtons&) override {}
    float Delay() const override { return 0; }

    const std::shared_ptr<INotificationData> data;
};

}  // namespace

BackendRun::BackendRun(const DevServer::Server& server, const std::filesystem::path& earlier)
    : server(server),
      folder(earlier),
      Application({.DataFolder = folder.Path}),
      Cache(Application.Scene.Add("Start").Add<DBCache>()) {
    Engine::SetLogSilent(true);
    Logger::LoggingMessage().Connect(this, [this](const LogEventArgs& entry) { Log += entry.message + "\n"; });
    ServiceLocator::Publish(&container);
    // Connected before the first service is asked for below, since one activated earlier would
    // have no updater and no address to call.
    container.Activated.Connect(this, [this, &server](Engine::Object& made) {
        if (auto* item = dynamic_cast<IUpdatable*>(&made)) item->SetUpdater(&Get<IUpdater>());
        if (auto* remote = dynamic_cast<IRemoteServices*>(&made))
            remote->SetEndpoint(server.Address() + "/jsonrpc.php");
    });
    container.RegisterInstance<IWebMessageQueue>(&Cache.Host().Add<SkeinMessageQueue>(), "WebMessageQueue");
    // This object takes both roles itself, so a service that asks for a restart gets RestartGame
    // below, which counts it.
    container.RegisterInstance<IGameRestarter>(this);
    container.RegisterInstance<ICoroutineStarter>(this);

    auto& bus = Get<IMessageBus>();
    bus.Subscribe<ShowPopupMessage>(this, [this](const auto& message) { Popups.push_back(message.Config); });
    bus.Subscribe<TerminateGameMessage>(this,
                                        [this](const auto& message) { Terminations.push_back(message.Error.message); });
    bus.Subscribe<UserMessage>(this, [this](const auto&) { LoggedIn = true; });
    // The part of the start data that the account needs.
    auto& calls = Get<UserService>();
    // Whoever asks for the account or the level next is answered from the start data, without a
    // request of its own.
    calls.getStartData.OnComplete.Connect(this, [&calls](const Engine::Json& data) {
        calls.getAccountSettings.Prime(data["User_getAccountSettings"]);
        calls.getLevelInfo.Prime(data["User_getLevelInfo"]);
    });
}

BackendRun::~BackendRun() { Engine::SetLogSilent(false); }

// A frame lasts 0.03 seconds for the updater, the application and the clock alike, whatever the
// real time: 100 frames are 3 seconds of the game.
void BackendRun::Step(int frames) {
    for (int frame = 0; frame < frames; ++frame) {
        Get<IUpdater>().Update(0.03F);
        Application.Step(0.03);
        clock.GoOn(0.03);
        clock.LetAnswer(server, Application.GetHttp());
    }
}

// The condition is tested before the first step, so one that already holds costs no frame. The
// exception carries the log, to tell what happened while waiting.
void BackendRun::Until(const std::function<bool()>& condition) {
    const auto end = std::clock() + 20 * CLOCKS_PER_SEC;  // Of the processor: a busy machine fails nobody.
    while (!condition()) {
        if (std::clock() > end) throw std::runtime_error("waited in vain\n" + Log);
        Step();
    }
}

// Services reset themselves first, then the calls under way are forgotten, so that their answers
// don't reach the next session.
void BackendRun::RestartGame() {
    ++Restarts;
    LoggedIn = false;
    Get<IMessageBus>().Publish(DeInitializeApplicationMessage(this));
    Get<IRemoteServices>().ForgetCalls();
}

Engine::TaskHandle BackendRun::StartCoroutine(Engine::Task task) {
    return Application.Tasks.Start(this, std::move(task));
}

// Empties the list, so the popups can't be closed or pressed by index afterwards.
std::vector<std::string> BackendRun::TakeTexts() {
    std::vector<std::string> texts;
    for (const NotificationConfig& popup : Popups) texts.push_back(popup.Data->Content);
    Popups.clear();
    return texts;
}

// The callback runs while the popup is still in the list. One that it opens is added at the end,
// so the index still fits when the entry is erased. ClosedPopup keeps the data alive meanwhile.
void BackendRun::ClosePopup(size_t index) {
    ClosedPopup popup(Popups.at(index).Data);
    if (const auto& onClose = Popups.at(index).Data->OnClose) onClose(popup);
    Popups.erase(Popups.begin() + static_cast<std::ptrdiff_t>(index));
}

// Needs at least one popup. It stays in the list after the press, until it is closed or its text
// is taken.
void BackendRun::PressButton(size_t index) {
    ClosedPopup popup(Popups.back().Data);
    Popups.back().Buttons->at(index)->OnClickHandler(popup);
}
