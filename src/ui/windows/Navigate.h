#pragma once

#include <functional>
#include <memory>

#include "core/MessageBus.h"
#include "engine/base/TypeId.h"

namespace Verantis::Core {

enum class NavigateAction { Show = 0, Close = 1 };
// What stays usable below a window.
enum class WindowMode { FullyModal = 0, ResourcesUsable = 1, NonModal = 2 };

// What a window is opened with; each window derives its own.
class BaseWindowAction {
public:
    virtual ~BaseWindowAction() = default;
    std::function<void()> Back;  // Where the close button leads; without it to the park.
    bool LetsNewsWait = false;   // The player wants to read something there.
};

// Windows open and close only by this message:
//     class ShopWindow;  // A declaration is enough.
//     bus->Publish(Navigate(this, TypeId::Of<ShopWindow>(), NavigateAction::Show));
struct Navigate : MessageBase {
    TypeId ScreenType;
    NavigateAction Action;
    std::shared_ptr<BaseWindowAction> WindowAction = nullptr;
    bool ShowFadeIn = true;
};

// bus->Publish(OpenWindow<ShopWindow>(this, action));
template <class Window>
Navigate OpenWindow(Object* sender, std::shared_ptr<BaseWindowAction> action = nullptr, bool fadeIn = true) {
    return {sender, TypeId::Of<Window>(), NavigateAction::Show, std::move(action), fadeIn};
}

template <class Window>
Navigate CloseWindow(Object* sender) {
    return {sender, TypeId::Of<Window>(), NavigateAction::Close};
}

struct WindowOpenedMessage : MessageBase {
    TypeId WindowType;
    bool LetsNewsWait = false;
};
struct NewsMayComeMessage : MessageBase {};  // The player has read what let them wait.
struct WindowClosedMessage : MessageBase {
    TypeId WindowType;
};
struct ToggleOverlayMessage : MessageBase {
    bool ShowOverlay;
    WindowMode ModalityMode;
};
struct CloseCurrentWindowMessage : MessageBase {};

}  // namespace Verantis::Core
