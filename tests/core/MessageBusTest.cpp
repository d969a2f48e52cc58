/*
 * Publishes messages on a bus and collects in the string `heard` what the handlers did, so that
 * one comparison shows which of them ran, how often and in what order. The owners of the
 * subscriptions are mostly plain engine objects on the stack, and the same object serves as sender
 * of the messages. Later tests wrap a handler before subscribing it, either to hold it weakly or
 * to let a proxy choose the moment of delivery. The last ones check what is refused and what a
 * message knows of its sender.
 */
#include "core/MessageBus.h"

#include <gtest/gtest.h>

#include "core/BusHelpers.h"
#include "core/Listener.h"
#include "core/Logger.h"

namespace Verantis::Core {
namespace {

struct RainMessage : MessageBase {
    using MessageBase::MessageBase;
};
struct HeavyRainMessage : RainMessage {
    using RainMessage::RainMessage;
};

TEST(MessageBus, DeliversByTheTypeOfThePublication) {
    MessageBus bus;
    Engine::Object cloud;
    std::string heard;
    bus.Subscribe<RainMessage>(&cloud, [&](const RainMessage&) { heard += "rain "; });
    bus.Subscribe<HeavyRainMessage>(&cloud, [&](const HeavyRainMessage&) { heard += "heavy "; });
    bus.Subscribe<RainMessage>(
        &cloud, [&](const RainMessage&) { heard += "filtered "; }, [](const RainMessage&) { return false; });
    // The type is deduced as HeavyRainMessage, so the handlers for RainMessage stay silent
    // although the message derives from it.
    bus.Publish(HeavyRainMessage(&cloud));
    // Naming RainMessage picks its handlers, whatever the object really is. The filter of the
    // third subscription returns false, so this adds "rain " and nothing else.
    bus.Publish<RainMessage>(HeavyRainMessage(&cloud));
    EXPECT_EQ(heard, "heavy rain ");
}

TEST(MessageBus, LogsFailuresButLetsMissingObjectsThrough) {
    MessageBus bus;
    Engine::Object cloud;
    std::string heard;
    std::string logged;
    const Engine::Connection log =
        Logger::LoggingMessage().Connect(&cloud, [&](const LogEventArgs& entry) { logged += entry.message; });
    // Subscribed before the handler that serves, so "served " can only be heard if the bus goes on
    // after an exception.
    MessageSubscriptionToken broken =
        bus.Subscribe<RainMessage>(&cloud, [](const RainMessage&) { throw std::runtime_error("leak"); });
    bus.Subscribe<RainMessage>(&cloud, [&](const RainMessage&) { heard += "served "; });
    bus.Publish(RainMessage(&cloud));
    EXPECT_EQ(heard, "served ");
    // Position 0 means that the logged text begins with this prefix; without it, find would return
    // npos.
    EXPECT_EQ(logged.find("Exception in MessageBus.PublishInternal: "), 0U);

    broken.Dispose();
    // A token may be disposed of twice; the second call has to do nothing.
    broken.Dispose();
    // The arrow on an empty Ref has to throw MissingObject before the destructor is reached.
    // Unlike the runtime_error above, this exception must leave Publish.
    bus.Subscribe<RainMessage>(&cloud, [](const RainMessage&) { Engine::Ref<Engine::Object>()->~Object(); });
    bus.Subscribe<RainMessage>(&cloud, [&](const RainMessage&) { heard += "never "; });
    EXPECT_THROW(bus.Publish(RainMessage(&cloud)), Engine::MissingObject);
    // The second "served " comes from the handler that was subscribed before the failing one. The
    // one behind it gets nothing, because the exception ends the round.
    EXPECT_EQ(heard, "served served ");
}

TEST(MessageBus, TellsWhoListens) {
    MessageBus bus;
    // The log prints the type of an owner, so this local type must appear as plain Cloud, without
    // the function around it.
    struct Cloud : Engine::Object {
    } cloud;
    bus.Subscribe<RainMessage>(&cloud, [](const RainMessage&) {});
    bus.Subscribe<RainMessage>(&bus, [](const RainMessage&) {});
    // Disposed of at once: a type that has lost its last subscription must not leave a line in the
    // log.
    bus.Subscribe<HeavyRainMessage>(&cloud, [](const HeavyRainMessage&) {}).Dispose();
    EXPECT_EQ(bus.GetSubscriptionLog(), "RainMessage: 2\n\tCloud\n\tMessageBus\n");
}

// Runs a task up to its first pause and then keeps it, so that the test decides when it goes on.
// The tasks have to stay in the vector, since nobody else holds them; the handle given back is
// empty.
struct ByHand : ICoroutineStarter {
    std::vector<Engine::Task> Tasks;
    Engine::TaskHandle StartCoroutine(Engine::Task task) override {
        task.Step();
        Tasks.push_back(std::move(task));
        return {};
    }
};

TEST(MessageBus, CanPublishLaterAndForgetHandlers) {
    MessageBus bus;
    Engine::Object cloud;
    std::string heard;
    auto handler = std::make_shared<IMessageBus::Handler<RainMessage>>([&](const RainMessage&) { heard += "rain "; });
    bus.Subscribe<RainMessage>(&cloud, Weakly<RainMessage>(handler));
    ByHand starter;
    PublishAsync(starter, bus, RainMessage(&cloud), [&] { heard += "told "; });
    EXPECT_EQ(heard, "");
    starter.Tasks.front().Step();
    // The callback runs after the publication, hence "told " behind "rain ".
    EXPECT_EQ(heard, "rain told ");
    // Gives up the test's pointer to the handler without disposing of the subscription. The next
    // publication must find the handler gone and add nothing.
    handler.reset();
    bus.Publish(RainMessage(&cloud));
    EXPECT_EQ(heard, "rain told ");
}

TEST(MessageBus, ProxiesDecideWhenAHandlerIsServed) {
    // Collects the deliveries instead of running them. It stores a copy of each function, since
    // the parameter is only a reference.
    struct Umbrella : IMessageProxy {
        std::vector<std::function<void()>> Kept;
        void Deliver(const MessageBase&, const std::function<void()>& subscription) override {
            Kept.push_back(subscription);
        }
    };
    MessageBus bus;
    Engine::Object cloud;
    std::string heard;
    const auto umbrella = std::make_shared<Umbrella>();
    const auto hear = [&](const GenericMessage<std::string>& message) { heard += message.Content; };
    bus.Subscribe<GenericMessage<std::string>>(&cloud, Through<GenericMessage<std::string>>(umbrella, hear),
                                               [](const auto& message) { return message.Content != "hail"; });
    for (const char* weather : {"rain ", "hail", "snow"}) bus.Publish(GenericMessage<std::string>(&cloud, weather));
    EXPECT_EQ(heard, "");
    // The published messages were temporaries and are gone by now, so each kept delivery must
    // bring along what its handler reads. "hail" was sorted out by the filter, which leaves "rain
    // " and "snow".
    for (const auto& deliver : umbrella->Kept) deliver();
    EXPECT_EQ(heard, "rain snow");
}

TEST(MessageBus, RefusesSubscriptionsThatNobodyCouldHear) {
    MessageBus bus;
    Engine::Object cloud;
    const auto hear = [](const RainMessage&) {};
    const auto accept = [](const RainMessage&) { return true; };
    // Each case pairs a call with the whole text of the exception it has to throw. The typed null
    // arguments must be noticed when subscribing, not at the first publication.
    const std::pair<std::function<void()>, std::string> cases[] = {
        {[&] { bus.Subscribe<RainMessage>(&cloud, nullptr); }, "deliveryAction"},
        {[&] { bus.Subscribe<RainMessage>(&cloud, nullptr, accept); }, "deliveryAction"},
        {[&] { bus.Subscribe<RainMessage>(&cloud, hear, nullptr); }, "messageFilter"},
        {[&] { Through<RainMessage>(nullptr, hear); }, "proxy"},
        {[&] { bus.Subscribe<RainMessage>(nullptr, hear); },
         "Unable to add subscription for RainMessage : it has no owner"}};
    for (const auto& [subscribe, reason] : cases) {
        try {
            subscribe();
            // Reached only if nothing was thrown. It records the failure without leaving the loop,
            // so the other cases still run.
            ADD_FAILURE() << reason;
        } catch (const std::exception& error) {
            EXPECT_EQ(error.what(), reason);
        }
    }
}

TEST(MessageBus, MessagesDoNotKeepTheirSender) {
    auto cloud = std::make_unique<Engine::Object>();
    const RainMessage message(cloud.get());
    EXPECT_EQ(message.Sender(), cloud.get());
    cloud.reset();
    // A message does not own its sender and notices its end: it answers null instead of a dangling
    // pointer. Null is refused only when the message is made.
    EXPECT_EQ(message.Sender(), nullptr);
    EXPECT_THROW(RainMessage(nullptr), std::invalid_argument);
}

}  // namespace
}  // namespace Verantis::Core
