#pragma once

#include <functional>
#include <string>

#include "core/Namespace.h"

namespace Engine {
class Object;
}

namespace Verantis::Core {

class IMessageBus;

// The popups that the start-up needs. What they lead to happens when they close, however that is done.
void ShowInvalidGameVersion(IMessageBus& bus, Object* sender);  // Ends the start-up.
void ShowDownloadQuestion(IMessageBus& bus, Object* sender, long long bytes, std::function<void()> download);
void ShowTerminationPopup(IMessageBus& bus, Object* sender, const std::string& title, const std::string& content,
                          bool maintenance, std::function<void()> startAgain);
void ShowQuitQuestion(IMessageBus& bus, Object* sender, std::function<void()> quit, const std::string& promise = "");

}  // namespace Verantis::Core
