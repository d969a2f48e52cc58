#pragma once

#include <filesystem>
#include <memory>
#include <string>

#include "engine/app/Platform.h"
#include "engine/base/Clock.h"
#include "engine/base/Event.h"
#include "engine/base/Object.h"
#include "engine/base/Task.h"
#include "engine/scene/Scene.h"

namespace Engine {

class Audio;
class HttpClient;
class Input;
class Interface;
class Layouts;
class Library;
class Renderer;
class Settings;

struct ApplicationOptions {
    bool Window = false;  // Otherwise everything is drawn into memory, and nothing sounds.
    int Width = 1280;
    int Height = 720;
    std::string Title;
    std::filesystem::path ContentFolder;  // Read only: what ships with the client.
    std::filesystem::path DataFolder;     // Settings and caches.
    Platform Device;
};

// One running client: the modules of the engine and the order in which a frame goes through them.
// Code reaches it by Application::Current(); tests make one, step it by hand and throw it away.
class Application : public Object {
public:
    Clock Time;

private:  // In this order: whoever comes later may use the earlier ones until its end.
    std::unique_ptr<Settings> settings;
    std::unique_ptr<HttpClient> http;
    std::unique_ptr<Audio> audio;
    std::unique_ptr<Library> library;
    std::unique_ptr<Renderer> renderer;
    std::unique_ptr<Input> input;
    std::unique_ptr<Layouts> layouts;

public:
    explicit Application(const ApplicationOptions& options);
    ~Application() override;
    static Application& Current();  // Throws MissingObject when there is none.
    static bool Exists();

    Settings& GetSettings() const { return *settings; }
    HttpClient& GetHttp() const { return *http; }
    Audio& GetAudio() const { return *audio; }
    Library& GetLibrary() const { return *library; }
    Renderer& GetRenderer() const { return *renderer; }
    Input& GetInput() const { return *input; }
    Layouts& GetLayouts() const { return *layouts; }
    Interface& GetInterface() const { return *interface; }

    const std::filesystem::path DataFolder;
    Platform Device;  // Tests change it.
    Engine::Tasks Tasks{Time};
    Engine::Scene Scene{Tasks};

    Event<float> Updating;  // Once per frame, after the components and tasks: seconds of game time.
    Event<bool> Paused;     // The window or app went to the background (true), or came back.
    Event<bool> Focused;
    Event<> Woken;  // The computer has slept, though nobody had left the window.
    Event<> Quitting;

    // Input, component steps, tasks, Updating, tweens, late steps, layout, drawing, end-of-frame tasks, destruction.
    void Step(double realSeconds);
    // Steps in real time until somebody quits or a limit is reached.
    void Run(double maximalSeconds, long maximalFrames);
    int TargetFrameRate = 30;

    // Ends an object that may be running right now: every Ref to it reads as null, and it is freed after the frame.
    void Retire(std::shared_ptr<Object> object);

    void Quit() { quitRequested = true; }

private:
    void HandOutInput();

    std::vector<std::shared_ptr<Object>> retired;
    Ref<Interface> interface;
    const bool hasWindow;
    bool quitRequested = false;
};

// Seconds on the clock that goes on while the game is paused.
double RealTime();

}  // namespace Engine
