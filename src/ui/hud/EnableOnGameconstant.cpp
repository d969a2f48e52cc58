#include "backend/IGameConstants.h"
#include "core/Initializer.h"
#include "core/ServiceLocator.h"
#include "engine/layout/Bindings.h"
#include "engine/layout/Views.h"

namespace Verantis::Core {

// Shows its element only when a constant of the back end switches the feature on:
//     <Button view="EnableOnGameconstant" gameConstantName="guilds_active" …/>
class EnableOnGameconstant : public View {
public:
    void Bind(Bindings& bind) override { bind.Setting("gameConstantName", gameConstantName); }
    void OnStarted() override {
        if (gameConstantName.empty()) return;
        Decide();
        // The interface stands before the constants of the player's back end are there.
        if (const Service<IMessageBus> bus; bus) {
            bus->Subscribe<AllInitializedMessage>(this, [this](const auto&) { Decide(); });
        }
    }

private:
    void Decide() {
        const Service<IGameConstants> constants;
        const bool exists = constants && constants->HasConstant(gameConstantName);
        Host().SetActive(exists && static_cast<int>(constants->GetNumber(gameConstantName)) != 0);
    }

    std::string gameConstantName;
};

static const Views<EnableOnGameconstant> knownEnableOnGameconstant;

}  // namespace Verantis::Core
