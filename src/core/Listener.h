#pragma once

#include <type_traits>
#include <vector>

#include "core/MessageBus.h"

namespace Verantis::Core {

// What services hear ends with their reset, what views hear ends when they are hidden:
//
//     Listen<LevelUp>(&TaskManager::Refresh);
//     Listen(service->getTasks.OnComplete, &TaskManager::Receive);
//
// The handler takes what was sent, or nothing. A lambda does as well.
class Listener {
public:
    virtual ~Listener() = default;

protected:
    explicit Listener(IMessageBus* bus) : bus(bus) {}

    template <class Message, class Handler>
    void Listen(Handler handler) {
        tokens.push_back(bus->Subscribe<Message>(Self(), Calling(handler)));
    }
    template <class... Sent, class Handler>
    void Listen(Event<Sent...>& event, Handler handler) {
        tokens.emplace_back(event.Connect(Self(), Calling(handler)));
    }
    void StopListening();

    IMessageBus* bus;

private:
    const Object* Self() const { return &dynamic_cast<const Object&>(*this); }

    template <class Owner, class Function>
    auto Calling(Function Owner::*function) {
        return Engine::Calling(static_cast<Owner*>(this), function);
    }
    template <class Lambda>
    static auto Calling(Lambda handler) {
        return [handler]([[maybe_unused]] const auto&... sent) {
            if constexpr (std::is_invocable_v<const Lambda&>) {
                handler();
            } else {
                handler(sent...);
            }
        };
    }

    std::vector<MessageSubscriptionToken> tokens;
};

}  // namespace Verantis::Core
