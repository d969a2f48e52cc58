#pragma once

#include <string>

#include "core/MessageBus.h"

namespace Verantis::Core {

// Covers the game. A text key replaces the standard line, a user name that of the player (for a friend's park).
class ShowLoadingScreenMessage : public MessageBase {
public:
    explicit ShowLoadingScreenMessage(Engine::Object* sender, std::string message = "", std::string userName = "")
        : MessageBase(sender), Message(std::move(message)), UserName(std::move(userName)) {}
    std::string Message;
    std::string UserName;
};

class HideLoadingScreenMessage : public MessageBase {
public:
    using MessageBase::MessageBase;
};

class ShowLoadingProgressMessage : public MessageBase {
public:
    ShowLoadingProgressMessage(Engine::Object* sender, bool show) : MessageBase(sender), ShowLoadingProgress(show) {}
    bool ShowLoadingProgress;
};

}  // namespace Verantis::Core
