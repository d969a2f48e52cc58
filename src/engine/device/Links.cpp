/*
 * Hands web and store addresses to the desktop's xdg-open and reports the outcome through two
 * events. Programs run beside the game: a task polls for their end and then calls back. LinkOpened
 * is raised as soon as the program has started, so LinkFailed may still follow for the same
 * address.
 */
#include "engine/device/Links.h"

#include <SDL.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <functional>
#include <vector>

#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "engine/data/Text.h"

namespace Engine {

namespace {

bool IsPage(const std::string& address) {
    const std::string scheme = LowerCase(address.substr(0, address.find(':') + 1));
    const bool known = scheme == "http:" || scheme == "https:" || scheme == "market:";
    return known && address.compare(scheme.size(), 2, "//") == 0;
}

void Fail(const std::string& problem, const std::string& address) {
    LogWarning(problem);
    LinkFailed()(address);
}

// Takes the callback by value, because the coroutine outlives the call that started it.
Task Watch(pid_t program, std::function<void(bool succeeded)> onEnd) {
    int status = 0;
    // WNOHANG returns 0 while the program runs, so no frame waits for it. The call that sees the
    // end also clears the finished process away.
    co_await Until([&] { return waitpid(program, &status, WNOHANG) != 0; });
    onEnd(status == 0);
}

// Whether the program could be started.
bool Run(std::vector<std::string> command, const std::function<void(bool succeeded)>& onEnd) {
    // These pointers lead into the words of command, the function's own copy, which has to live
    // until the program is spawned.
    std::vector<char*> arguments;
    for (std::string& word : command) arguments.push_back(word.data());
    arguments.push_back(nullptr);
    pid_t program = 0;
    if (posix_spawnp(&program, arguments[0], nullptr, nullptr, arguments.data(), environ) != 0) {
        // The callback has run before false is returned, so OpenLink has nothing more to report
        // then.
        onEnd(false);
        return false;
    }
    Application& application = Application::Current();
    application.Tasks.Start(&application, Watch(program, onEnd), "Links");
    return true;
}

bool HasWindow() { return SDL_WasInit(SDL_INIT_VIDEO) != 0; }

}  // namespace

Event<const std::string&>& LinkOpened() {
    static Event<const std::string&> event;
    return event;
}

Event<const std::string&>& LinkFailed() {
    static Event<const std::string&> event;
    return event;
}

void OpenLink(const std::string& address) {
    if (!IsPage(address)) return Fail("This is no web address and is not opened: " + address, address);
    // The desktop tells at the end of its way whether it has found a browser: maybe when the player has read.
    const auto tell = [address](bool succeeded) {
        if (!succeeded) Fail("No browser", address);
    };
    if (HasWindow() && !Run({"xdg-open", address}, tell)) return;
    LinkOpened()(address);
}

bool& HasBrowser() {
    static bool found = true;
    return found;
}

void LookForBrowser() {
    constexpr const char* Question =
        "exec >/dev/null 2>&1; command -v xdg-open &&"
        " { [ -n \"$BROWSER$(xdg-settings get default-web-browser)\" ] || command -v x-www-browser; }";
    // The shell ends with 0 only if xdg-open exists and a browser is named or found.
    if (HasWindow()) Run({"/bin/sh", "-c", Question}, [](bool found) { HasBrowser() = found; });
}

}  // namespace Engine
