#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/base/Object.h"

namespace Engine {

// A handler that calls a function of an object, with what was sent or with nothing: Calling(this, &Shop::Refresh).
template <class Owner, class Function>
    requires std::is_member_function_pointer_v<Function>
auto Calling(Owner* owner, Function function) {
    return [owner, function]([[maybe_unused]] auto&&... sent) {
        if constexpr (std::is_invocable_v<Function, Owner&>) {
            return std::invoke(function, *owner);
        } else {
            return std::invoke(function, *owner, std::forward<decltype(sent)>(sent)...);
        }
    };
}

// The part of an event that does not depend on its arguments.
class SubscriptionList {
public:
    virtual ~SubscriptionList() = default;
    virtual void Remove(int id) = 0;
    virtual bool Contains(int id) const = 0;
};

// Ends one subscription early; most callers drop it, because a subscription ends with its owner anyway.
class Connection {
public:
    Connection() = default;
    Connection(const std::shared_ptr<SubscriptionList>& list, int id) : list(list), id(id) {}

    void Disconnect() {
        if (const auto held = list.lock()) held->Remove(id);
    }
    bool Connected() const {
        const auto held = list.lock();
        return held && held->Contains(id);
    }

private:
    std::weak_ptr<SubscriptionList> list;
    int id = 0;
};

// A list of handlers, called in the order in which they were connected.
//
//     button->Clicked.Connect(this, &Shop::Close);
//
// A raise serves the handlers that were connected when it began: one that is disconnected meanwhile is still served,
// one whose owner has died is not. A handler that throws stops the raise, and the error reaches the raiser.
template <class... Arguments>
class Event {
public:
    using Handler = std::function<void(Arguments...)>;

    Event() = default;
    Event(const Event&) = delete;
    Event& operator=(const Event&) = delete;

    // The subscription lasts as long as its owner, the event, or until it is disconnected.
    Connection Connect(const Object* owner, Handler handler) { return Add({0, owner, true, std::move(handler)}); }
    template <class Owner, class Function>
        requires std::is_member_function_pointer_v<Function>
    Connection Connect(Owner* owner, Function function) {
        return Connect(static_cast<const Object*>(owner), Handler(Calling(owner, function)));
    }
    // For handlers that refer to nothing that can die before the event does.
    Connection Connect(Handler handler) { return Add({0, nullptr, false, std::move(handler)}); }

    void operator()(Arguments... arguments) const {
        ForEach([&](const Handler& handler) { handler(arguments...); });
    }
    // A raise whose errors the raiser treats handler by handler.
    template <class Visitor>
    void ForEach(Visitor&& visit) const {
        if (!list) return;
        const std::shared_ptr<const Subscriptions> snapshot = list->subscriptions;
        for (const Subscription& subscription : *snapshot) {
            if (subscription.Lasts()) visit(subscription.handler);
        }
    }
    bool Empty() const {
        return !list || std::none_of(list->subscriptions->begin(), list->subscriptions->end(),
                                     [](const Subscription& subscription) { return subscription.Lasts(); });
    }
    // Whoever listens, in their order; null for handlers without an owner.
    std::vector<const Object*> Owners() const {
        std::vector<const Object*> owners;
        for (size_t index = 0; list && index < list->subscriptions->size(); ++index) {
            const Subscription& subscription = (*list->subscriptions)[index];
            if (subscription.Lasts()) owners.push_back(subscription.owner.Get());
        }
        return owners;
    }
    void Clear() { list = nullptr; }

private:
    struct Subscription {
        int id;
        Ref<const Object> owner;
        bool owned;
        Handler handler;
        bool Lasts() const { return !owned || owner; }
    };
    using Subscriptions = std::vector<Subscription>;

    struct List : SubscriptionList {
        std::shared_ptr<Subscriptions> subscriptions = std::make_shared<Subscriptions>();
        int lastId = 0;

        // A raise holds the list that it walks: changes go to a copy then.
        Subscriptions& Changeable() {
            if (subscriptions.use_count() > 1) subscriptions = std::make_shared<Subscriptions>(*subscriptions);
            return *subscriptions;
        }
        void Remove(int id) override {
            std::erase_if(Changeable(), [id](const Subscription& subscription) { return subscription.id == id; });
        }
        bool Contains(int id) const override {
            return std::any_of(subscriptions->begin(), subscriptions->end(), [id](const Subscription& subscription) {
                return subscription.id == id && subscription.Lasts();
            });
        }
    };

    Connection Add(Subscription subscription) {
        if (!list) list = std::make_shared<List>();
        subscription.id = ++list->lastId;
        Subscriptions& subscriptions = list->Changeable();
        std::erase_if(subscriptions, [](const Subscription& old) { return !old.Lasts(); });
        subscriptions.push_back(std::move(subscription));
        return {list, list->lastId};
    }

    std::shared_ptr<List> list;
};

}  // namespace Engine
