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
class Library;
class Renderer;
class Settings;

struct ApplicationOptions {
    bool Window = false;  // Otherwise everything is drawn into memory.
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
    explicit Application(ApplicationOptions options);
    ~Application() override;
    static Application& Current();

    // Input, component steps, tasks, Updating, tweens, late steps, layout, drawing, end-of-frame tasks, destruction.
    void Step(double realSeconds);
    // Steps in real time until somebody quits or the limit is reached. Returns the exit status.
    int Run(double maximalSeconds, long maximalFrames);
    void Quit();
    bool QuitRequested() const { return quitRequested; }

    int TargetFrameRate = 30;
    const ApplicationOptions Options;
    Platform Device;  // Tests change it.
    Clock Time;
    Engine::Tasks Tasks{Time};
    Engine::Scene Scene{Tasks};

    Renderer& GetRenderer() const { return *renderer; }
    Input& GetInput() const { return *input; }
    Audio& GetAudio() const { return *audio; }
    Settings& GetSettings() const { return *settings; }
    HttpClient& GetHttp() const { return *http; }
    Library& GetLibrary() const { return *library; }  // Sheets, fonts, sounds, layouts and texts that ship.

    Event<float> Updating;  // Once per frame, after components and tasks: game seconds.
    Event<bool> Paused;     // The window or app went to the background, or came back.
    Event<bool> Focused;
    Event<> Quitting;

private:
    void ReadWindowEvents();

    std::unique_ptr<Renderer> renderer;
    std::unique_ptr<Input> input;
    std::unique_ptr<Audio> audio;
    std::unique_ptr<Settings> settings;
    std::unique_ptr<HttpClient> http;
    std::unique_ptr<Library> library;
    bool quitRequested = false;
};

}  // namespace Engine
