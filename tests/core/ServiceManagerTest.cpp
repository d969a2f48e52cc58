/*
 * Fills containers with small services and checks which object a lookup returns and how often one
 * is built. Cards records the constructor that made it and the arguments it got, while Hen and Egg
 * need each other and so form a cycle. The container tests each have a container of their own, but
 * the locator is shared by the whole program, so its test has to clear it at the end.
 */
#include "core/ServiceManager.h"

#include <gtest/gtest.h>

#include "core/ServiceLocator.h"

namespace Verantis::Core {
namespace {

struct ILevels {
    virtual ~ILevels() = default;
    virtual int Level() const = 0;
};
struct IUsers {
    virtual ~IUsers() = default;
};
struct IUnknown {
    virtual ~IUnknown() = default;
};
// Has both interfaces, so that the alias from ILevels to IUsers can end at the same object.
struct Users : Engine::Object, IUsers, ILevels {
    int Level() const override { return 7; }
};
struct Cards : Engine::Object {
    IUsers* users = nullptr;
    IUnknown* unknown = nullptr;
    int constructor = 0;
    Cards() = default;
    explicit Cards(IUsers* users) : users(users), constructor(1) {}
    Cards(IUsers* users, IUnknown* unknown) : users(users), unknown(unknown), constructor(2) {}
};
struct Egg;
struct Hen : Engine::Object {
    explicit Hen(Egg*) {}
};
struct Egg : Engine::Object {
    explicit Egg(Hen*) {}
};

TEST(ServiceManager, BuildsServicesByTheirLongestConstructor) {
    ServiceManager container;
    int activated = 0;
    container.Activated.Connect([&](Engine::Object&) { ++activated; });
    container.RegisterSingleton<IUsers, Users>();
    container.RegisterAlias<ILevels, IUsers>();
    container.RegisterSingleton<Cards>();

    Cards* cards = container.GetService<Cards>();
    ASSERT_NE(cards, nullptr);
    EXPECT_EQ(cards->constructor, 2);
    EXPECT_EQ(cards->users, container.GetService<IUsers>());
    // The longest constructor is taken even though nobody registered IUnknown; the missing service
    // is passed as null.
    EXPECT_EQ(cards->unknown, nullptr);
    EXPECT_EQ(container.GetService<Cards>(), cards);
    EXPECT_EQ(container.GetService<ILevels>()->Level(), 7);
    // One Users and one Cards: neither the repeated lookups nor the alias build another object.
    EXPECT_EQ(activated, 2);
    EXPECT_EQ(container.GetService<IUnknown>(), nullptr);

    // This registration under the type itself is separate from the one under IUsers, so CreateAll
    // builds a second Users and the count goes from 2 to 3. The service made per request is left
    // out until somebody asks; the two lookups below raise the count to 5.
    container.RegisterSingleton<Users>();
    container.RegisterPerRequest<Cards>("New");
    container.CreateAll();
    EXPECT_EQ(activated, 3);
    EXPECT_NE(container.GetService<Cards>("New"), container.GetService<Cards>("New"));
    EXPECT_EQ(activated, 5);
}

TEST(ServiceManager, FindsNamedServicesAndLetsTheLaterRegistrationServe) {
    ServiceManager container;
    Users first;
    Users second;
    container.RegisterInstance<IUsers>(&first, "Users");
    // A lookup without a name also finds a service that was registered with one.
    EXPECT_EQ(container.GetService<IUsers>(), &first);
    EXPECT_EQ(container.GetService<IUsers>("Other"), nullptr);
    EXPECT_TRUE(container.HasServiceNamed("Users"));
    EXPECT_TRUE(container.HasService<IUsers>("Users"));
    EXPECT_FALSE(container.HasService<IUsers>("Other"));
    container.RegisterInstance<IUsers>(&second);
    // The later registration has no name, yet it answers for "Users" too. It takes the place of
    // the first, so there is still one registered type.
    EXPECT_EQ(container.GetService<IUsers>("Users"), &second);
    EXPECT_EQ(container.RegisteredTypes().size(), 1U);
}

TEST(ServiceManager, NamesACycle) {
    ServiceManager container;
    container.RegisterSingleton<Hen>();
    container.RegisterSingleton<Egg>();
    try {
        container.GetService<Hen>();
        // Reached only if the lookup returns, that is, if the cycle was not noticed.
        FAIL();
    } catch (const ServiceCycle& cycle) {
        EXPECT_STREQ(cycle.what(), "A service needs itself: Hen -> Egg -> Hen");
    }
}

TEST(ServiceLocator, TakesOneContainerOnly) {
    ServiceManager container;
    ServiceManager other;
    ServiceLocator::Publish(&container);
    EXPECT_THROW(ServiceLocator::Publish(&other), std::logic_error);
    EXPECT_EQ(ServiceLocator::Instance(), &container);
    // Releases the locator, which would otherwise keep a pointer to a container that ends with
    // this test.
    ServiceLocator::Publish(nullptr);
}

}  // namespace
}  // namespace Verantis::Core
