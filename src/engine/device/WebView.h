#pragma once

#include <string>

#include "engine/base/Event.h"

namespace Engine {

// Shows a page that talks with the game. Only pages from the host of the loaded address are heard.
class WebView {
public:
    virtual ~WebView() = default;
    virtual void Load(const std::string& address) = 0;
    virtual void Hide() = 0;                 // From now on the page isn't heard.
    virtual bool CoversTheGame() const = 0;  // Who sees the page doesn't see the game.
    virtual void Call(const std::string& function, const std::string& argument) = 0;  // One of the page's own.

    Event<const std::string&> Received;  // What the page says.
    Event<const std::string&> Failed;    // Why it can't be shown.
};

}  // namespace Engine
