#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "core/Namespace.h"
#include "engine/base/Event.h"
#include "engine/base/Object.h"

namespace Verantis::Core {

// The base of nearly all messages: it does not keep its sender alive.
class MessageBase {
public:
    MessageBase(Object* sender);
    Object* Sender() const { return sender.Get(); }

private:
    Ref<Object> sender;
};

template <class TContent>
class GenericMessage : public MessageBase {
public:
    GenericMessage(Object* sender, TContent content) : MessageBase(sender), Content(std::move(content)) {}
    TContent Content;
};

// Announces something that a receiver may still call off.
template <class TContent>
class CancellableGenericMessage : public GenericMessage<TContent> {
public:
    CancellableGenericMessage(Object* sender, TContent content, std::function<void()> cancelAction)
        : GenericMessage<TContent>(sender, std::move(content)), Cancel(std::move(cancelAction)) {
        if (!Cancel) throw std::invalid_argument("cancelAction");
    }
    std::function<void()> Cancel;
};

class MessengerSubscriptionException : public std::runtime_error {
public:
    MessengerSubscriptionException(TypeId messageType, const std::string& reason);
};

// Ends one subscription; disposing it twice is harmless. Subscriptions end with their owner anyway.
class MessageSubscriptionToken {
public:
    MessageSubscriptionToken() = default;
    explicit MessageSubscriptionToken(Connection connection) : connection(std::move(connection)) {}
    void Dispose() { connection.Disconnect(); }
    bool Subscribed() const { return connection.Connected(); }

private:
    Connection connection;
};

// Through the bus the features tell each other what happened:
//
//     bus->Subscribe<GameTickMessage>(this, &Shop::Refresh);
//     bus->Publish(GameTickMessage(this));
//
// Delivery is synchronous, in the order of subscription, and by the exact type: nobody else hears of a derived message.
class IMessageBus {
public:
    virtual ~IMessageBus() = default;

    template <class TMessage>
    using Handler = std::function<void(const TMessage&)>;

    template <class TMessage>
    MessageSubscriptionToken Subscribe(const Object* owner, std::type_identity_t<Handler<TMessage>> deliver) {
        if (!deliver) throw std::invalid_argument("deliveryAction");
        if (!owner) throw MessengerSubscriptionException(TypeId::Of<TMessage>(), "it has no owner");
        return MessageSubscriptionToken(Subscribers<TMessage>().Connect(owner, std::move(deliver)));
    }
    template <class TMessage, class Owner, class Function>
        requires std::is_member_function_pointer_v<Function>
    MessageSubscriptionToken Subscribe(Owner* owner, Function function) {
        return Subscribe<TMessage>(owner, Handler<TMessage>(Calling(owner, function)));
    }
    // The filter is asked right before the handler's turn.
    template <class TMessage>
    MessageSubscriptionToken Subscribe(const Object* owner, std::type_identity_t<Handler<TMessage>> deliver,
                                       std::function<bool(const TMessage&)> filter) {
        if (!deliver) throw std::invalid_argument("deliveryAction");
        if (!filter) throw std::invalid_argument("messageFilter");
        return Subscribe<TMessage>(owner,
                                   [deliver = std::move(deliver), filter = std::move(filter)](const TMessage& message) {
                                       if (filter(message)) deliver(message);
                                   });
    }

    // A handler that uses a missing object stops the publication, and the error reaches the publisher. Any other error
    // is logged and the next handler is served.
    template <class TMessage>
    void Publish(const TMessage& message) {
        Deliver(message, false);
    }
    // For what everybody must hear, such as the end of the game: whatever a handler does, the next one is served.
    template <class TMessage>
    void PublishToAll(const TMessage& message) {
        Deliver(message, true);
    }

    // Each message with the number of its subscriptions, and below it the classes of those who listen.
    virtual std::string GetSubscriptionLog() const = 0;

protected:
    struct List {
        virtual ~List() = default;
        virtual TypeId Message() const = 0;
        virtual std::vector<const Object*> Owners() const = 0;
    };
    // The lists stand in an array, each message type has its fixed place in it.
    virtual std::unique_ptr<List>& ListAt(size_t place) = 0;

private:
    template <class TMessage>
    void Deliver(const TMessage& message, bool toAll) {
        Subscribers<TMessage>().ForEach([&message, toAll](const Handler<TMessage>& deliver) {
            try {
                deliver(message);
            } catch (const MissingObject&) {
                if (!toAll) throw;
                LogFailure(TypeId::Of<TMessage>());
            } catch (...) {
                LogFailure(TypeId::Of<TMessage>());
            }
        });
    }
    template <class TMessage>
    struct ListOf : List {
        TypeId Message() const override { return TypeId::Of<TMessage>(); }
        std::vector<const Object*> Owners() const override { return subscribers.Owners(); }
        Event<const TMessage&> subscribers;
    };
    template <class TMessage>
    Event<const TMessage&>& Subscribers() {
        static_assert(std::is_base_of_v<MessageBase, TMessage>);
        static const size_t place = NextPlace();
        std::unique_ptr<List>& list = ListAt(place);
        if (!list) list = std::make_unique<ListOf<TMessage>>();
        return static_cast<ListOf<TMessage>&>(*list).subscribers;
    }
    static size_t NextPlace();
    static void LogFailure(TypeId message);  // Of the error that is being handled.
};

class MessageBus : public Object, public IMessageBus {
public:
    std::string GetSubscriptionLog() const override;

protected:
    std::unique_ptr<List>& ListAt(size_t place) override {
        if (place >= lists.size()) lists.resize(place + 1);
        return lists[place];
    }

private:
    std::vector<std::unique_ptr<List>> lists;
};

}  // namespace Verantis::Core
