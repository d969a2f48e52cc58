#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/MessageBus.h"
#include "engine/base/TypeId.h"

namespace Verantis::Core {

class INotification;
class NotificationButton;

// The order of the popup queue, highest first.
enum class PopupPriority {
    PRIORITY_ERROR = 100,
    PRIORITY_USER_INTERACTION = 80,
    PRIORITY_MODAL_TEXT = 18,
    PRIORITY_EXTERNAL = 17,
    PRIORITY_EXTERNAL_TEXT = 16,
    PRIORITY_INACTIVITY_GIFT = 15,
    PRIORITY_SEASON_EVENT = 14,
    PRIORITY_GUILD = 13,
    PRIORITY_FRIENDS = 12,
    PRIORITY_STAR_CARD = 11,
    PRIORITY_BREEDING = 10,
    PRIORITY_BREEDING_TASK = 9,
    PRIORITY_ACHIEVEMENTS = 8,
    PRIORITY_LEVELUP = 6,
    PRIORITY_LEVELUP_CARDSELECT = 5,
    PRIORITY_TASKS = 4,
    PRIORITY_NEW_TASKS = 3,
    PRIORITY_EMPLOYEES = 2,
    PRIORITY_BUFFS = 1,
    PRIORITY_EMAIL_REMINDER = 0,
};

using NotificationDelegate = std::function<void(INotification&)>;

// What a popup shows. Each popup class has its own data, derived from this.
class INotificationData {
public:
    virtual ~INotificationData() = default;
    virtual bool ShowWhenWindowOpen() const { return true; }

    std::string Title;
    std::string Content;
    PopupPriority Priority = PopupPriority::PRIORITY_EMAIL_REMINDER;
    bool ShowInForeignPark = false;  // Also while the player visits a friend.
    int Delay = 0;                   // Seconds, as back-end notifications carry them.
    NotificationDelegate OnClose;
    bool NeedsOnClose = false;  // The back key runs it too: without it the game would not go on.
};

// None is not the same as an empty list: a popup that never gets buttons plays no opening animation.
using NotificationButtons = std::optional<std::vector<std::shared_ptr<NotificationButton>>>;

// A popup described by data: its view class, its buttons and what it shows.
struct NotificationConfig {
    Engine::TypeId Type;
    NotificationButtons Buttons;
    std::shared_ptr<INotificationData> Data;
};

// Asks for a popup. They are queued by priority and shown one at a time.
class ShowPopupMessage : public MessageBase {
public:
    ShowPopupMessage(Engine::Object* sender, NotificationConfig config)
        : MessageBase(sender), Config(std::move(config)) {}

    NotificationConfig Config;
    int TypeId = 0;           // The type of the back-end notification that asked for it.
    int Id = 0;               // A request whose id was requested before is dropped; 0 never is.
    double DueTime = 0;       // On the real-time clock.
    bool Interrupts = false;  // Is shown before the popup that is open, which comes back afterwards.
    void SetDelay(double seconds);
    double Delay() const;  // Seconds left.
};

// Publish these two as ShowPopupMessage: bus->Publish<ShowPopupMessage>(ShowErrorMessage(this, text)).
class ShowErrorMessage : public ShowPopupMessage {
public:
    ShowErrorMessage(Engine::Object* sender, const std::string& text, const std::optional<std::string>& title = {});
};
class ShowTextMessage : public ShowPopupMessage {
public:
    ShowTextMessage(Engine::Object* sender, const std::string& text, const std::string& title, const std::string& icon,
                    NotificationButtons buttons = {}, NotificationDelegate onClose = {});
};

class PopupClosedMessage : public MessageBase {
public:
    PopupClosedMessage(Engine::Object* sender, Engine::TypeId popupType) : MessageBase(sender), PopupType(popupType) {}
    Engine::TypeId PopupType;
};
class CloseCurrentPopupMessage : public MessageBase {
public:
    using MessageBase::MessageBase;
};

// What the queue needs of a popup view.
class INotification {
public:
    virtual ~INotification() = default;
    virtual void SetData(std::shared_ptr<INotificationData> data) = 0;
    virtual INotificationData* GetData() const = 0;
    virtual void Close() = 0;
    virtual void CloseInstant() = 0;
    virtual void AddButtons(const NotificationButtons& buttons) = 0;
    virtual float Delay() const = 0;                      // Seconds before it appears.
    virtual bool CanBeDismissed() const { return true; }  // By the device's back key: otherwise it needs an answer.
};

}  // namespace Verantis::Core
