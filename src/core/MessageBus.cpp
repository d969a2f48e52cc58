/*
 * Holds what the templates in the header share: the check of the sender, the numbering of message
 * types, the list of subscriptions as text and the logging of failed handlers.
 */
#include "core/MessageBus.h"

#include "core/Logger.h"
#include "core/ServiceManager.h"
#include "engine/base/Log.h"
#include "engine/base/TypeName.h"

namespace Verantis::Core {

static const Offer<IMessageBus, MessageBus> offerMessageBus;

MessageBase::MessageBase(Object* sender) : sender(sender) {
    if (!sender) throw std::invalid_argument("sender");
}

MessengerSubscriptionException::MessengerSubscriptionException(TypeId messageType, const std::string& reason)
    : std::runtime_error("Unable to add subscription for " + messageType.Name() + " : " + reason) {}

size_t IMessageBus::NextPlace() {
    // Shared by all buses: a message type draws its number once, at its first use, and finds its
    // list there in each bus.
    static size_t count = 0;
    return count++;
}

std::string MessageBus::GetSubscriptionLog() const {
    std::string text;
    for (const std::unique_ptr<List>& list : lists) {
        // Places of types that this bus hasn't used yet are null, as ListAt enlarges the array up
        // to the place asked for.
        const auto owners = list ? list->Owners() : std::vector<const Object*>();
        if (owners.empty()) continue;
        text += list->Message().Name() + ": " + std::to_string(owners.size()) + "\n";
        for (const Object* owner : owners) text += "\t" + (owner ? TypeNameOf(*owner) : "nobody") + "\n";
    }
    return text;
}

// To be called inside a catch block, since the description comes from the current exception.
void IMessageBus::LogFailure(TypeId message) {
    Logger::Log(
        "Exception in MessageBus.PublishInternal: " + DescribeException() + " (in a handler of " + message.Name() + ")",
        LogLevel::Error);
}

}  // namespace Verantis::Core
