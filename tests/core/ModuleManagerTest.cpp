/*
 * Registers modules with a static manager and reads from a diary, shared by all modules, which
 * calls the manager made on them. Manager and diary are both global, so the test relies on finding
 * them empty, and UnregisterAllModules empties the manager again.
 */
#include "core/ModuleManager.h"

#include <gtest/gtest.h>

#include "engine/base/Log.h"

namespace Tessaly {
namespace {

std::string moduleDiary;

struct IPayment : IModule {};
struct IConsent : IModule {};

template <class Interface>
struct Module : Interface {
    explicit Module(std::string name) : name(std::move(name)) {}
    void OnRegister() override { moduleDiary += "+" + name; }
    void OnGameInitialized() override {}
    void Dispose() override { moduleDiary += "-" + name; }
    std::string name;
};

TEST(ModuleManager, KeepsTheFirstModuleOfAKind) {
    Engine::SetLogSilent(true);
    Module<IPayment> payment("payment");
    Module<IPayment> second("second");
    Module<IConsent> consent("consent");
    EXPECT_EQ(ModuleManager::GetModule<IPayment>(), nullptr);
    ModuleManager::RegisterModule<IPayment>(&payment);
    // The place for IPayment is taken, so this module gets no OnRegister call and no "+second"
    // appears in the diary.
    ModuleManager::RegisterModule<IPayment>(&second);
    ModuleManager::RegisterModule<IConsent>(&consent);
    EXPECT_EQ(ModuleManager::GetModule<IPayment>(), &payment);
    ModuleManager::UnregisterAllModules();
    EXPECT_EQ(ModuleManager::GetModule<IConsent>(), nullptr);
    // Modules are disposed of in the reverse order of their registration.
    EXPECT_EQ(moduleDiary, "+payment+consent-consent-payment");
    Engine::SetLogSilent(false);
}

}  // namespace
}  // namespace Tessaly
