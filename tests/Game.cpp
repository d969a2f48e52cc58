/*
 * Plays the game for a test. Waits and touches come down to Step, which runs a frame of the
 * client, moves the clock on by the same time and lets the back end answer. Until repeats this
 * until a condition holds, or throws with a description of the screen. Hands that name a control
 * look it up by its path and wait in PlaceAtRest until it lies still, before they send input.
 * Errors from the logs are gathered during the run, and the destructor reports them as failures.
 */
#include "tests/Game.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <ctime>
#include <thread>

#include "backend/IUserManager.h"
#include "core/IGameRestarter.h"
#include "core/Initializer.h"
#include "core/Logger.h"
#include "devserver/World.h"
#include "engine/base/Log.h"
#include "engine/data/DateTime.h"
#include "engine/data/Files.h"
#include "engine/data/Settings.h"
#include "engine/device/Http.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Renderer.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Interface.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/TextInput.h"
#include "tests/Folders.h"
#include "ui/popups/PopupManager.h"

using Engine::SceneObject;
using Engine::Vector2;

namespace {

constexpr double FrameSeconds = 1.0 / 30;
// Wait and Until set it before a step. Step takes it and puts the usual length back, so a longer
// frame holds just once.
double nextFrame = FrameSeconds;

// Whoever waits for long needn't see each frame.
double FrameAfter(double waited, bool inRealTime) {
    // A wait of ten seconds takes about 90 + 50 + 10 = 150 frames instead of 300. In real time the
    // length stays, because LetFramePass sleeps for exactly this one.
    if (waited < 3 || inRealTime) return FrameSeconds;
    return waited < 8 ? 0.1 : 0.2;
}

Verantis::Core::ClientOptions ToClientOptions(const Game::Options& options, const std::string& server,
                                              const std::filesystem::path& data) {
    Verantis::Core::ClientOptions result;
    result.Headless = true;
    result.Server = server;
    result.Width = options.Width;
    result.Height = options.Height;
    result.Language = options.Language;
    result.Device = options.Device;
    result.Data = data;
    return result;
}

// Several windows have a title: the one that is shown counts first.
SceneObject* FindShown(const SceneObject& parent, const std::string& name) {
    // Goes depth first and skips a hidden child with all that is below it, so a title in a closed
    // window doesn't hide the one in the open window.
    for (size_t index = 0; index < parent.ChildCount(); ++index) {
        SceneObject& child = parent.Child(index);
        if (!child.ActiveInHierarchy()) continue;
        if (child.Name() == name) return &child;
        if (SceneObject* found = FindShown(child, name)) return found;
    }
    return nullptr;
}

}  // namespace

Game::Game(const Options& options)
    : Server({.Port = options.Port,
              .Content = ContentFolder("cdn"),
              .State = options.State,
              .Park = options.Park,
              .Tutorial = options.Tutorial}),
      folder(options.Data),
      inRealTime(!options.Address.empty()) {
    // The clock member has already put its stepped time in place. A back end elsewhere doesn't
    // follow that, so it is taken away again.
    if (inRealTime) Engine::SetWallClock(nullptr);
    Engine::SetLogSilent(true);
    // Both listeners are connected before the client exists, so that errors during its
    // construction are caught too.
    log = Engine::Logged().Connect([this](Engine::LogType type, const std::string& text, const std::string&) {
        if (type == Engine::LogType::Error || type == Engine::LogType::Exception) Errors.push_back(text);
    });
    diary = Verantis::Core::Logger::LoggingMessage().Connect([this](const Verantis::Core::LogEventArgs& entry) {
        lastLines.push_back(entry.message.substr(0, 300));
        if (lastLines.size() > 40) lastLines.pop_front();
        // What players hardly notice, or shrug off: a manager that never started, a text that nobody has written.
        if (entry.message.ends_with("it takes too long")) Errors.push_back(entry.message);
        if (entry.message.starts_with("[Loca]Nobody")) Errors.push_back(entry.message);
    });
    const std::string& address = inRealTime ? options.Address : Server.Address();
    client.emplace(ToClientOptions(options, address, folder.Path), ContentFolder("builtin"));
    client->Application.GetRenderer().DrawsFrames = false;
}

Game::~Game() {
    // The client ends first, while the server, the folder and both listeners are still there. What
    // it logs on its way out is thus part of the report below.
    client.reset();
    log.Disconnect();
    diary.Disconnect();
    Engine::SetLogSilent(false);
    for (const std::string& error : Errors) ADD_FAILURE() << "in the client's log: " << error;
    for (const std::string& problem : Server.Problems()) ADD_FAILURE() << "the back end lacks: " << problem;
}

void Game::Start() {
    // The questions can come up at any moment of loading, so they are looked for after each frame.
    // The menu alone isn't enough, as the loading screen may still be over it.
    Until("the game", [this] {
        ConfirmDownload();
        return Shows("MainMenu") && !Shows("LoadingScreen");
    });
    Until("all managers", [this] { return Service<Verantis::Core::IInitializer>().AllInitialized(); });
}

void Game::Restart() {
    Service<Verantis::Core::IGameRestarter>().RestartGame();
    Start();
}

void Game::StartAsSomebodyElse() {
    // The device stays as it is. The back end forgets whom it belongs to, and the restarted client
    // is met as a new player.
    Server.Visit([](DevServer::World& world) { world.GetShared("accounts").Change().clear(); });
    Restart();
}

void Game::ConfirmDownload() {
    if (Shows("SDKAndroidDefaultPopup/Refuse")) {
        Tap("SDKAndroidDefaultPopup/Refuse");
        UntilGone("SDKAndroidDefaultPopup");
    }
    if (!Shows("ConfirmAssetDownloadNotification/Download")) return;
    Tap("ConfirmAssetDownloadNotification/Download");
    UntilGone("ConfirmAssetDownloadNotification");
}

// --- Time

void Game::Step(int frames) {
    for (int frame = 0; frame < frames; ++frame) {
        const double seconds = std::exchange(nextFrame, FrameSeconds);
        // The clock follows by the same seconds, and the answers come last, so that the next frame
        // finds them.
        client->Application.Step(seconds);
        clock.GoOn(seconds);
        inRealTime ? LetFramePass() : clock.LetAnswer(Server, client->Application.GetHttp());
    }
}

void Game::Sleep(double seconds) {
    // The whole time passes in one leap: an hour costs a single frame instead of 108000.
    client->Application.Time.Miss(seconds);
    clock.GoOn(seconds);
    Step();
}

void Game::GoAway(double seconds) {
    // The frame inside Sleep runs while the client is paused. The last Step is the first one after
    // the return.
    client->Application.Paused(true);
    Sleep(seconds);
    client->Application.Paused(false);
    Step();
}

// A frame that took too long makes the next ones shorter, so that nobody falls behind the others.
void Game::LetFramePass() {
    using namespace std::chrono;
    const auto length = duration_cast<steady_clock::duration>(duration<double>(FrameSeconds));
    // Counted from the planned end of the last frame, not from now: after a frame of 50 ms, about
    // 17 ms remain for the next. The lower bound limits the arrears to one second, both after a
    // long halt and at the first frame, when endOfFrame is still at the clock's zero. A time that
    // has passed doesn't sleep.
    endOfFrame = std::max(endOfFrame + length, steady_clock::now() - seconds(1));
    std::this_thread::sleep_until(endOfFrame);
}

void Game::Wait(double seconds) {
    // Because of the "<=", even Wait(0) steps one frame.
    for (double waited = 0; waited <= seconds; Step()) waited += nextFrame = FrameAfter(waited, inRealTime);
}

// In seconds of the processor, so that a busy machine fails nobody; a client in real time hardly uses any. PATIENCE=10
// is for people who look at a failing test.
static double Patience(double seconds) {
    const char* limit = std::getenv("PATIENCE");
    // The variable can shorten a wait but not lengthen it: 10 turns 90 seconds into 10 and leaves
    // 5 as they are.
    return limit ? std::min(seconds, std::atof(limit)) : seconds;
}

void Game::Until(const std::string& what, const std::function<bool()>& condition, double seconds) {
    const auto now = [this] {
        const std::chrono::duration<double> time = std::chrono::steady_clock::now().time_since_epoch();
        return inRealTime ? time.count() : static_cast<double>(std::clock()) / CLOCKS_PER_SEC;
    };
    const double end = now() + Patience(seconds);
    // The condition is asked before the time limit, so what already holds costs no frame, and what
    // comes true in the last one still counts. "waited" is time of the game and sets just the
    // length of the frames.
    for (double waited = 0; !condition();) {
        if (now() > end) throw std::runtime_error("waited in vain for " + what + Describe());
        waited += nextFrame = FrameAfter(waited, inRealTime);
        Step();
        std::this_thread::sleep_for(std::chrono::microseconds(200));  // The back end has threads of its own.
    }
}

void Game::UntilPopup(const std::string& popup) {
    // Each round clears one thing away. A banner goes first, since the popup behind it may be the
    // wanted one, and its button is clicked directly, without waiting for it to rest. Any other
    // popup in the way is closed.
    Until(popup, [&] {
        if (Shows("TeaserBanner")) {
            Engine::Need(Find("TeaserBanner")->GetBelow<Engine::Button>()).Clicked();
            Wait(0.5);
        } else if (!Shows(popup)) {
            ClosePopup();
        }
        return Shows(popup);
    });
}

// --- Hands

// A popup that is closing still takes the taps.
static bool IsCovered(const SceneObject& object, Vector2 place) {
    const SceneObject* hit = Engine::Need(Engine::Input::Current()).WidgetAt(place);
    // A hit beside the object under the same parent, or on something that contains it, doesn't
    // count as covering, and neither does a place without any widget.
    return hit && !hit->IsBelow(object.Parent()) && !object.IsBelow(hit);
}

// Those of a banner, and of what has just come up, let taps through at first.
static bool IsAwake(const SceneObject& control) {
    const auto* button = control.GetBelow<Engine::Button>();
    return !button || button->HitBox;
}
// Looks upwards, where IsAwake looks into the control: the nearest button at or above it decides.
// With none up to the root, the answer is yes, so that plain labels can be tapped.
static bool TakesTaps(const SceneObject& control) {
    const auto* button = control.Get<Engine::Button>();
    return button ? button->HitBox : !control.Parent() || TakesTaps(*control.Parent());
}

// Controls slide and grow into their places, windows after a tenth of a second. A player taps when they have arrived,
// and hardly waits for something else to go away.
Vector2 Game::PlaceAtRest(const std::string& name, const std::function<SceneObject*()>& find) {
    // Five equal comparisons in a row need six looks. A covered control needs 45, one and a half
    // seconds at the usual frame length, and is then tapped all the same.
    constexpr int StillFrames = 5;
    constexpr int FramesOfPatience = 45;
    std::optional<Vector2> last;
    int still = 0;
    Until(name + " to come to rest", [&] {
        const SceneObject* object = find();
        if (!object || !object->ActiveInHierarchy() || !TakesTaps(*object) || !IsAwake(*object)) return false;
        const auto center = Engine::Need(object->Get<Engine::Widget>()).WorldBounds().center;
        const Vector2 now = client->Application.GetInterface().GetCamera().WorldToScreen(center);
        // Stores the new place and compares the former one in one go. At the first look "last" is
        // empty and equals nothing, so the count begins at 0, as it does after each movement.
        still = std::exchange(last, now) == now ? still + 1 : 0;
        return still >= (IsCovered(*object, now) ? FramesOfPatience : StillFrames);
    });
    return *last;
}

Vector2 Game::PlaceOf(const std::string& control) {
    // Hands over the search instead of its result, so the control may appear, or be replaced,
    // during the wait.
    return PlaceAtRest(control, [&] { return Find(control); });
}

void Game::TapText(const std::string& text) {
    TapAt(PlaceAtRest("\"" + text + "\"", [&] { return FindText(text); }));
}

void Game::Tap(const std::string& control) { TapAt(PlaceOf(control)); }

void Game::TapAt(Vector2 screen) {
    Engine::Input& input = client->Application.GetInput();
    input.Press(screen);
    // Without a frame in between, press and release would reach the client together. The two
    // frames afterwards let it react.
    Step();
    input.Release(screen);
    Step(2);
}

void Game::Hold(const std::string& control, double seconds) {
    const Vector2 place = PlaceOf(control);
    client->Application.GetInput().Press(place);
    Wait(seconds);
    client->Application.GetInput().Release(place);
    Step(2);
}

void Game::Drag(const std::string& control, Vector2 by) { DragAt(PlaceOf(control), by); }

void Game::DragAt(Vector2 start, Vector2 by) {
    constexpr int Steps = 10;
    // Turns interface units into pixels. If the interface were twice as high as the screen, the
    // scale would be 0.5, and a drag by 100 would move 50 pixels, 5 at each step.
    const float scale =
        static_cast<float>(client->Application.GetRenderer().Height()) / Engine::Interface::ScreenHeight;
    Engine::Input& input = client->Application.GetInput();
    input.Press(start);
    for (int step = 1; step <= Steps; ++step) {
        Step();
        input.Move(start + by * (scale * static_cast<float>(step) / Steps));
    }
    // Lets the client see the last move before the release comes.
    Step();
    input.Release(start + by * scale);
    Step(2);
}

void Game::Type(const std::string& control, const std::string& text) {
    Tap(control);
    // The tap has to come first, since the typed text names no control. Emptying the field makes
    // the text replace the old one instead of adding to it.
    Get<Engine::TextInput>(control).SetValue("");
    client->Application.GetInput().Type(text);
    Step();
}

void Game::Press(Engine::Key key) {
    client->Application.GetInput().KeyDown(key);
    Step();
    client->Application.GetInput().KeyUp(key);
    Step(2);
}

bool Game::ClosePopup() {
    auto* popups = Verantis::Core::PopupManager::Instance();
    if (!popups || !popups->HasOpenPopup()) return false;
    for (SceneObject* child : popups->Host().Children()) {
        auto* popup = child->Get<Verantis::Core::INotification>();
        if (popup && child->ActiveInHierarchy()) popup->Close();
    }
    // Gives the popups time to close. True means that there was one, not that it is gone.
    Wait(0.5);
    return true;
}

// --- Eyes

SceneObject* Game::Find(const std::string& control) {
    SceneObject* object = &client->Application.Scene.Root();
    // Each name is searched below the object found for the one before, without going back: if the
    // first BankWindow has no Title, another one isn't tried. Hidden objects are found when no
    // shown one has the name, so callers still check for that. After the last name "end" is the
    // length of the path, and "begin" passes it, which ends the loop.
    for (size_t begin = 0; object && begin <= control.size();) {
        const size_t end = std::min(control.find('/', begin), control.size());
        const std::string name = control.substr(begin, end - begin);
        SceneObject* shown = FindShown(*object, name);
        object = shown ? shown : object->FindBelow(name);
        begin = end + 1;
    }
    return object;
}

SceneObject* Game::FindText(const std::string& text) {
    for (const Engine::Label* label : client->Application.GetInterface().Host().GetAllBelow<Engine::Label>()) {
        if (label->Text() == text) return &label->Host();
    }
    return nullptr;
}

bool Game::ShowsTextWith(const std::string& part) {
    return std::ranges::any_of(
        client->Application.GetInterface().Host().GetAllBelow<Engine::Label>(),
        [&](const Engine::Label* label) { return label->Text().find(part) != std::string::npos; });
}

bool Game::Shows(const std::string& control) {
    const SceneObject* object = Find(control);
    return object && object->ActiveInHierarchy();
}

std::string Game::Read(const std::string& control) {
    UntilShown(control);
    const SceneObject& object = *Find(control);
    // An input comes before labels, so that its value is read and not a label inside it. A control
    // with neither reads as empty.
    if (const auto* input = object.Get<Engine::TextInput>()) return input->Value();
    const auto* label = object.GetBelow<Engine::Label>();
    return label ? label->Text() : "";
}

void Game::Expect(const std::string& control, const std::string& text) {
    // Shows is asked first, because Read would start a wait of its own for a control that isn't
    // there.
    Until(control + " to read \"" + text + "\"", [&] { return Shows(control) && Read(control) == text; });
}

void Game::Picture(const std::filesystem::path& file) {
    Engine::WriteFile(file, client->Application.GetRenderer().Screenshot().EncodePng());
}

void Game::LetAnnounce() {
    const std::string day = Service<Verantis::Core::IUserManager>().KeyOfPlayer("announcement_day");
    // Resets the day kept for this player, so that today no longer counts as announced.
    client->Application.GetSettings().SetWhole(day, 0);
}

// What the player sees now, for the message of a failed wait.
std::string Game::Describe() {
    std::string text = "\non the screen:";
    for (const Engine::Label* label : client->Application.GetInterface().Host().GetAllBelow<Engine::Label>()) {
        if (!label->Text().empty()) text += "\n  " + label->Host().Name() + ": " + label->Text();
    }
    for (const std::string& line : lastLines) text += "\nlog: " + line;
    for (const std::string& error : Errors) text += "\nerror: " + error;
    return text;
}
