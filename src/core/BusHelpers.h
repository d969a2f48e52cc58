#pragma once

#include <functional>
#include <memory>
#include <utility>

#include "core/ICoroutineStarter.h"
#include "core/Listener.h"
#include "core/MessageBus.h"

namespace Verantis::Core {

// For a handler that others own: nobody hears the message any more when it is gone.
template <class TMessage>
MessageSubscriptionToken SubscribeWeak(IMessageBus& bus,
                                       const std::shared_ptr<std::function<void(const TMessage&)>>& deliver) {
    if (!deliver) throw std::invalid_argument("deliveryAction");
    return bus.Subscribe<TMessage>(&dynamic_cast<Object&>(bus),
                                   [handler = std::weak_ptr(deliver)](const TMessage& message) {
                                       if (const auto held = handler.lock()) (*held)(message);
                                   });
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
