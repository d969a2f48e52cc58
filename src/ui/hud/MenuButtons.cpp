/*
 * Opens the window that a button names, with or without fading in, or tells that it is closed when
 * no such view class exists.
 */
#include "ui/hud/MenuButtons.h"

#include "ui/OpenView.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Core {

static const Views<MenuButtons> knownMenuButtons;

void MenuButtons::Bind(Bindings& bind) {
    bind("OpenWindow", &MenuButtons::OpenWindow)("SwitchWindow", &MenuButtons::SwitchWindow);
}

void MenuButtons::OpenWindow(SceneObject& /*control*/, const std::string& name) { Open(name, true); }
void MenuButtons::SwitchWindow(SceneObject& /*control*/, const std::string& name) { Open(name, false); }

void MenuButtons::Open(const std::string& name, bool fadeIn) {
    // "ShopWindow library" is looked up as "ShopWindow"; without a space the whole name is taken.
    // OpenView gets the full text.
    const bool exists = FindViewClass(name.substr(0, name.find(' ')));
    exists ? OpenView(*bus, name, fadeIn) : Navigator::Instance()->TellThatItIsClosed();
}

}  // namespace Verantis::Core
