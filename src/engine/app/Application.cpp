/*
 * Builds the modules of a client, makes them reachable through one global pointer and drives them
 * frame by frame. Run measures the real time, limits what a single frame may take of it and calls
 * Step, which tests can also call directly. The constructor hooks the library and the audio into
 * the widgets' Services, and the destructor unhooks them before the modules go.
 */
#include "engine/app/Application.h"

#include <algorithm>
#include <ctime>
#include <utility>

#include "engine/app/Library.h"
#include "engine/app/WindowEvents.h"
#include "engine/data/Attic.h"
#include "engine/data/Settings.h"
#include "engine/device/Audio.h"
#include "engine/device/Http.h"
#include "engine/draw/Renderer.h"
#include "engine/draw/Window.h"
#include "engine/layout/Layouts.h"
#include "engine/scene/Tween.h"
#include "engine/widgets/Input.h"
#include "engine/widgets/Interface.h"
#include "engine/widgets/Services.h"

namespace Engine {

namespace {

Application* current = nullptr;

// After a standstill (a suspended machine, a debugger) the game goes on where it was. Only the real time has passed.
constexpr double LongestFrame = 0.25;
constexpr double LongestFarewell = 3;  // Seconds.

// Also those during which the machine slept.
double SecondsSinceBoot() {
    // CLOCK_MONOTONIC would stand still during a suspend on Linux, and Run could not notice that
    // the machine had slept.
    timespec now{};
    clock_gettime(CLOCK_BOOTTIME, &now);
    return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}

}  // namespace

Application& Application::Current() { return Need(current); }
double RealTime() { return Application::Current().Time.RealTime(); }
bool Application::Exists() { return current != nullptr; }

// Members are made in the order of the class, not of this list. So the interface comes after the
// input, whose lambda reads it only when a point is looked up.
Application::Application(const ApplicationOptions& options)
    : settings(std::make_unique<Settings>(options.DataFolder / "settings.json")),
      http(std::make_unique<HttpClient>()),
      audio(std::make_unique<Audio>(Time, options.Window ? Audio::Output::Device : Audio::Output::Silent)),
      library(std::make_unique<Library>(options.ContentFolder, *audio)),
      renderer(options.Window ? std::make_unique<Renderer>(
                                    std::make_unique<Window>(options.Title, options.Width, options.Height, *settings))
                              : std::make_unique<Renderer>(options.Width, options.Height)),
      input(std::make_unique<Input>(Time, [this](Vector2 point) { return interface->ObjectAt(point); })),
      DataFolder(options.DataFolder),
      Device(options.Device),
      interface(&Interface::Create(Scene, *renderer)),
      hasWindow(options.Window) {
    current = this;
    Attic::Shared().Open(options.DataFolder);
    input->PointsUnpressed = Device.Kind != DeviceKind::Phone;
    // These three hold this and would outlive the application, so the destructor has to empty
    // them.
    Services().FindSprite = [this](const std::string& name) { return library->FindSprite(name); };
    Services().FindFont = [this](const std::string& name) { return library->FindFont(name); };
    Services().PlaySound = [this](const std::string& name) { audio->PlayOnce(library->FindSound(name)); };
    Paused.Connect(audio.get(), &Audio::Pause);
    input->KeyPressed.Connect(interface.Get(), &Interface::ClickByKey);
    layouts = std::make_unique<Layouts>(options.ContentFolder / "layouts");
}

Application::~Application() {
    // This body runs before the members are destroyed: while they end, Exists() is already false.
    current = nullptr;
    Services().FindSprite = nullptr;
    Services().FindFont = nullptr;
    Services().PlaySound = nullptr;
}

void Application::Step(double realSeconds) {
    // First, so that all that follows reads the time of the same frame.
    Time.BeginFrame(realSeconds);
    http->Poll();
    HandOutInput();
    Scene.StepFrame(Time.FrameTime());
    Tasks.StepFrame();
    Updating(Time.FrameTime());
    Tween::StepAll(Time);
    Scene.StepLate();
    // After steps and tweens, which may change widgets, and before the drawing, which needs their
    // final places.
    Widget::LayOutChanged();
    renderer->DrawFrame();
    Tasks.StepEndOfFrame();
    // Afterwards come the retired ones. Their list is swapped out before it is cleared, because a
    // destructor may retire another object; the loop frees that one in its next round.
    Scene.FreeDestroyed();
    while (!retired.empty()) std::exchange(retired, {}).clear();
}

void Application::Retire(std::shared_ptr<Object> object) {
    object->EndReferences();
    retired.push_back(std::move(object));
}

void Application::HandOutInput() {
    if (hasWindow) ReadWindowEvents(*this);
    // Set anew in each frame, after the window's events, which may have changed the size: 1440
    // pixels for 720 units make 2.
    input->PixelsPerUnit = static_cast<float>(renderer->Height()) / interface->Height();
    input->BeginFrame();
}

void Application::Run(double maximalSeconds, long maximalFrames) {
    const double begin = SecondsSinceBoot();
    double last = begin;
    for (long frame = 0; frame < maximalFrames && !quitRequested; ++frame) {
        const double now = SecondsSinceBoot();
        if (now - begin >= maximalSeconds) return;
        const double passed = now - std::exchange(last, now);
        const double stepped = std::min(passed, LongestFrame);
        // Of 0.4 seconds the game steps 0.25, and the clock is told of the other 0.15 so that its
        // real time stays right.
        Time.Miss(passed - stepped);
        constexpr double Sleep = 60;  // However busy the computer is, no frame takes so long.
        if (passed > Sleep) {
            audio->Miss(passed - stepped);
            Woken();
        }
        Step(stepped);
        // Only the rest of the frame: at 30 frames a second, a step of 10 ms leaves about 23 ms.
        // After a slow step the value is negative.
        http->Wait(1.0 / TargetFrameRate - (SecondsSinceBoot() - now));
    }
    // Reaching a limit is not quitting: no event, no farewell.
    if (!quitRequested) return;
    if (Window* window = renderer->GetWindow()) window->Hide();  // Nobody wants to wait for what is left to do.
    Quitting();
    // After Quitting, whose listeners may still have something to send.
    http->FinishSending(LongestFarewell);
}

}  // namespace Engine
