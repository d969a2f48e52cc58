/*
 * Holds the messages by which windows are opened, closed and reported on over the bus. A sender
 * publishes Navigate with the type id of a window, so it needs neither the window's header nor a
 * pointer to it. The other messages tell of opened and closed windows and of the overlay, or ask
 * for the current window to close.
 */
#pragma once

#include <memory>

#include "core/MessageBus.h"
#include "engine/base/TypeId.h"

namespace Verantis::Core {

enum class NavigateAction { Show = 0, Close = 1 };
enum class WindowMode { FullyModal = 0, RessourcesUsable = 1, NonModal = 2 };

// What a window is opened with; each window derives its own.
class BaseWindowAction {
public:
    // Makes the class polymorphic, so a window can cast the action it receives to its own derived
    // type.
    virtual ~BaseWindowAction() = default;
};

// Windows open and close only by this message:
//     class ShopWindow;  // A declaration is enough.
//     bus->Publish(Navigate(this, Engine::TypeId::Of<ShopWindow>(), NavigateAction::Show));
class Navigate : public MessageBase {
public:
    Navigate(Engine::Object* sender, Engine::TypeId windowType, NavigateAction action,
             WindowMode mode = WindowMode::FullyModal, std::shared_ptr<BaseWindowAction> windowAction = nullptr,
             bool showFadeIn = true)
        : MessageBase(sender),
          ScreenType(windowType),
          Action(action),
          Mode(mode),
          WindowAction(std::move(windowAction)),
          ShowFadeIn(showFadeIn) {}

    Engine::TypeId ScreenType;
    NavigateAction Action;
    WindowMode Mode;
    // Null unless the sender gave one, so a window has to check before it reads it.
    std::shared_ptr<BaseWindowAction> WindowAction;
    bool ShowFadeIn;
};

class WindowOpenedMessage : public MessageBase {
public:
    WindowOpenedMessage(Engine::Object* sender, Engine::TypeId windowType)
        : MessageBase(sender), WindowType(windowType) {}
    Engine::TypeId WindowType;
};
class WindowClosedMessage : public MessageBase {
public:
    WindowClosedMessage(Engine::Object* sender, Engine::TypeId windowType)
        : MessageBase(sender), WindowType(windowType) {}
    Engine::TypeId WindowType;
};
class ToggleOverlayMessage : public MessageBase {
public:
    ToggleOverlayMessage(Engine::Object* sender, bool showOverlay, WindowMode mode)
        : MessageBase(sender), ShowOverlay(showOverlay), ModalityMode(mode) {}
    bool ShowOverlay;
    WindowMode ModalityMode;
};
// Carries no window type: the sender need not know which window is open.
class CloseCurrentWindowMessage : public MessageBase {
public:
    using MessageBase::MessageBase;
};

}  // namespace Verantis::Core
