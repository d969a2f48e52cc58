#include "engine/device/Links.h"

#include <SDL.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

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

// The desktop tells at the end of its way whether there is a browser. That may last as long as the player reads.
Task Watch(pid_t opener, std::string address) {
    int status = 0;
    co_await Until([&] { return waitpid(opener, &status, WNOHANG) != 0; });
    if (status != 0) Fail("No browser", address);
}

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
    if (SDL_WasInit(SDL_INIT_VIDEO) != 0) {
        std::string program = "xdg-open";
        std::string page = address;
        char* const arguments[] = {program.data(), page.data(), nullptr};
        pid_t opener = 0;
        if (posix_spawnp(&opener, program.c_str(), nullptr, nullptr, arguments, environ) != 0) {
            return Fail("No browser", address);
        }
        Application& application = Application::Current();
        application.Tasks.Start(&application, Watch(opener, address), "Links");
    }
    LinkOpened()(address);
}

}  // namespace Engine
