#include "core/MessageBus.h"

#include "core/Logger.h"
#include "engine/base/Log.h"

namespace Verantis::Core {

MessageBase::MessageBase(Engine::Object* sender) : sender(sender) {
    if (!sender) throw std::invalid_argument("sender");
}

size_t IMessageBus::NextPlace() {
    static size_t count = 0;
    return count++;
}

void IMessageBus::LogFailure() {
    Logger::Log("Exception in MessageBus.PublishInternal: " + Engine::DescribeException(), LogLevel::Error);
}

}  // namespace Verantis::Core
