#pragma once

#include <chrono>
#include <deque>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "client/Client.h"
#include "core/ServiceLocator.h"
#include "devserver/Server.h"
#include "engine/widgets/Input.h"
#include "tests/FrameClock.h"
#include "tests/TemporaryFolder.h"

// A client and a development back end in this process. Frames are stepped by hand, a thirtieth of a second each, so a
// minute of the game takes a moment; everything else is as the player has it. Both sides' clocks go by the frames, and
// the back end answers before the next one, however busy the machine is.
//
//     Game game;
//     game.Start();
//     game.Tap("BankButton");
//     game.Expect("Title", "Bank");
//
// Controls are found by their names in the layouts; "BankWindow/Title" means the one below the other. Whatever is not
// there fails the test with a list of what is.
class Game {
public:
    struct Options {
        int Width = 1280;
        int Height = 720;
        std::string Language = "English";
        std::string Device = "test-device";
        std::string Park = {};  // Of devserver/data/parks; empty: the usual one, with something of everything.
        std::filesystem::path Data = {};   // Of an earlier run, to continue it; empty: a fresh folder.
        std::filesystem::path State = {};  // Where the back end keeps its players; empty: they end with it.
        bool Tutorial = false;             // New players are shown how to play.
        int Port = 0;                      // Of an earlier run: content that was kept is known by it. 0: any.
        std::string Address = {};          // Of a running back end, to meet others there in real time; empty: its own.
    };
    Game() : Game(Options{}) {}
    explicit Game(const Options& options);
    ~Game();
    Game(const Game&) = delete;

    // Waits for the head-up display of the running game and for all managers, and confirms the download on the way.
    void Start();
    void Restart();              // The client begins anew, with the same player.
    void StartAsSomebodyElse();  // The device has a new player from now on.
    void ConfirmDownload();      // If the client asks for it. Before that it asks what may track the player: nothing.

    // Time
    void Step(int frames = 1);
    void Wait(double seconds);
    void Sleep(double seconds);   // Both sides' clocks go on, but the game stands still, as when a device is closed.
    void GoAway(double seconds);  // Likewise, as on a phone: the game is in the background meanwhile.
    // Steps until it holds.
    void Until(const std::string& what, const std::function<bool()>& condition, double seconds = 90);
    void UntilShown(const std::string& control) {
        Until(control, [&] { return Shows(control); });
    }
    void UntilPopup(const std::string& popup);  // Opens what a banner tells of, and closes others that come first.
    void UntilGone(const std::string& control) {
        Until("no " + control, [&] { return !Shows(control); });
    }

    // The player's hands. Each waits for its control, and lets the client answer to the touch.
    void Tap(const std::string& control);
    void TapText(const std::string& text);  // Whatever reads so: a button by its label.
    void TapAt(Engine::Vector2 screen);     // Pixels from the lower left.
    void Hold(const std::string& control, double seconds);
    void Drag(const std::string& control, Engine::Vector2 by);  // Interface units.
    void DragAt(Engine::Vector2 start, Engine::Vector2 by);     // Likewise, from a pixel on.
    void Type(const std::string& control, const std::string& text);
    void Press(Engine::Key key);  // And releases it.
    bool ClosePopup();            // Whatever it tells. False: there is none.

    // The player's eyes
    bool Shows(const std::string& control);
    bool ShowsText(const std::string& text) { return FindText(text) != nullptr; }
    bool ShowsTextWith(const std::string& part);
    std::string Read(const std::string& control);  // The text of a label or input, or the first one in the control.
    void Expect(const std::string& control, const std::string& text);  // Waits until it reads so.
    void Picture(const std::filesystem::path& file);

    // For what players don't see
    void LetAnnounce();  // As on another day: each has one announcement.
    Engine::SceneObject* Find(const std::string& control);
    template <class T>
    T& Get(const std::string& control) {
        UntilShown(control);
        return Engine::Need(Find(control)->Get<T>());
    }
    template <class T>
    T& Service() {
        return Engine::Need(Verantis::Core::ServiceLocator::Get<T>());
    }

private:
    FrameClock clock;

public:
    DevServer::Server Server;
    // Errors and exceptions in the engine's log. A test that expects some clears them; others fail with them.
    std::vector<std::string> Errors;

private:
    void LetFramePass();
    std::string Describe();
    Engine::SceneObject* FindText(const std::string& text);
    Engine::Vector2 PlaceOf(const std::string& control);
    Engine::Vector2 PlaceAtRest(const std::string& name, const std::function<Engine::SceneObject*()>& find);

    TemporaryFolder folder;
    std::optional<Verantis::Core::Client> client;
    const bool inRealTime;
    std::chrono::steady_clock::time_point endOfFrame;
    Engine::Connection log;
    Engine::Connection diary;
    std::deque<std::string> lastLines;  // Of the game's own log, for the message of a failed wait.
};
