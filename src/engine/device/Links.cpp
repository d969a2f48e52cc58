#include "engine/device/Links.h"

#include <SDL.h>

#include "engine/base/Log.h"
#include "engine/data/Text.h"

namespace Engine {

namespace {

bool IsPage(const std::string& address) {
    const std::string scheme = LowerCase(address.substr(0, address.find(':') + 1));
    const bool known = scheme == "http:" || scheme == "https:" || scheme == "market:";
    return known && address.compare(scheme.size(), 2, "//") == 0;
}

}  // namespace

Event<const std::string&>& LinkOpened() {
    static Event<const std::string&> event;
    return event;
}

Event<>& LinkFailed() {
    static Event<> event;
    return event;
}

void OpenLink(const std::string& address) {
    if (!IsPage(address)) {
        LogWarning("This is no web address and is not opened: " + address);
        return LinkFailed()();
    }
    const bool hasWindow = SDL_WasInit(SDL_INIT_VIDEO) != 0;
    if (hasWindow && SDL_OpenURL(address.c_str()) != 0) {
        LogWarning(std::string("No browser: ") + SDL_GetError());
        return LinkFailed()();
    }
    LinkOpened()(address);
}

}  // namespace Engine
