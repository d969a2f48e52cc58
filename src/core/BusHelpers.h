#pragma once

#include <functional>
#include <memory>
#include <utility>

#include "core/ICoroutineStarter.h"
#include "core/Listener.h"
#include "core/MessageBus.h"

namespace Verantis::Core {

// Stands between the bus and a handler, and says when and whether it gets the message.
class IMessageProxy {
public:
    virtual ~IMessageProxy() = default;
    virtual void Deliver(const MessageBase& message, const std::function<void()>& subscription) = 0;
};

// bus->Subscribe<RainMessage>(this, Through<RainMessage>(proxy, handler));
template <class TMessage>
IMessageBus::Handler<TMessage> Through(std::shared_ptr<IMessageProxy> proxy,
                                       std::type_identity_t<IMessageBus::Handler<TMessage>> deliver) {
    if (!deliver) throw std::invalid_argument("deliveryAction");
    if (!proxy) throw std::invalid_argument("proxy");
    return [proxy = std::move(proxy), deliver = std::move(deliver)](const TMessage& message) {
        proxy->Deliver(message, [deliver, message] { deliver(message); });
    };
}

// For a handler that others own: nobody hears the message any more when it is gone.
template <class TMessage>
IMessageBus::Handler<TMessage> Weakly(const std::shared_ptr<IMessageBus::Handler<TMessage>>& deliver) {
    if (!deliver) throw std::invalid_argument("deliveryAction");
    return [handler = std::weak_ptr(deliver)](const TMessage& message) {
        if (const auto held = handler.lock()) (*held)(message);
    };
}

template <class TMessage>
Task PublishInNextFrame(IMessageBus& bus, TMessage message, std::function<void()> callback) {
    co_await NextFrame();
    bus.Publish(message);
    if (callback) callback();
}

// With the next frame, for those who must finish first what they are doing. The callback comes after the handlers.
template <class TMessage>
void PublishAsync(ICoroutineStarter& starter, IMessageBus& bus, TMessage message,
                  std::function<void()> callback = nullptr) {
    starter.StartCoroutine(PublishInNextFrame(bus, std::move(message), std::move(callback)));
}

}  // namespace Verantis::Core
