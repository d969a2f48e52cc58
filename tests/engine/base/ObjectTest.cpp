/*
 * Checks references that turn null when their object ends, and events whose handlers come and go
 * while they are being raised. Both rest on Object: a reference asks whether its object still
 * lives, and a handler connected with an owner falls silent with it.
 */
#include "engine/base/Object.h"

#include <gtest/gtest.h>

#include <memory>

#include "engine/base/Event.h"

namespace Engine {
namespace {

// Doesn't derive from Object, so a Ref to it has to learn of the end through the Door behind it.
struct IDoor {
    virtual ~IDoor() = default;
    virtual int Open() = 0;
};
struct Door : Object, IDoor {
    Ref<Door> self{this};  // References work inside constructors.
    int opened = 0;
    int Open() override { return ++opened; }
    using Object::EndReferences;
};

TEST(Ref, ReadsAsNullOnceItsObjectIsGone) {
    auto door = std::make_unique<Door>();
    const Ref<IDoor> viaInterface = door.get();
    const Ref<Door> viaClass = door->self;
    EXPECT_EQ(viaInterface->Open(), 1);
    EXPECT_TRUE(viaClass == door.get());

    door.reset();
    EXPECT_FALSE(viaClass);
    EXPECT_EQ(viaInterface.Get(), nullptr);
    EXPECT_THROW(viaInterface->Open(), MissingObject);
    EXPECT_THROW(Need<Door>(nullptr), MissingObject);
}

TEST(Ref, StaysNullForAnObjectThatEndedButStillStands) {
    Door door;
    // The object itself still stands on the stack. Old references and new ones must nevertheless
    // read as null.
    door.EndReferences();
    EXPECT_FALSE(door.self);
    EXPECT_FALSE(Ref<Door>(&door));
}

TEST(Event, ServesTheHandlersConnectedAtTheRaise) {
    Event<int> event;
    std::string heard;
    auto owner = std::make_unique<Door>();
    Connection second;
    // Changes the list of handlers in three ways during the raise: one is disconnected, one loses
    // its owner and one is added.
    event.Connect([&](int value) {
        heard += "first" + std::to_string(value) + " ";
        second.Disconnect();  // Still served by this raise.
        owner.reset();        // Its handler is not.
        event.Connect([&](int) { heard += "late "; });
    });
    second = event.Connect([&](int) { heard += "second "; });
    event.Connect(owner.get(), [&](int) { heard += "dead "; });
    event(1);
    EXPECT_EQ(heard, "first1 second ");

    heard.clear();
    // The first handler adds another "late" in this raise too, but it isn't served yet. So the
    // word is heard once, from the handler added by the first raise.
    event(2);
    EXPECT_EQ(heard, "first2 late ");
}

TEST(Event, AHandlerThatThrowsStopsTheRaise) {
    Event<> event;
    bool reached = false;
    event.Connect([] { throw std::runtime_error("no"); });
    event.Connect([&] { reached = true; });
    EXPECT_THROW(event(), std::runtime_error);
    EXPECT_FALSE(reached);
}

}  // namespace
}  // namespace Engine
