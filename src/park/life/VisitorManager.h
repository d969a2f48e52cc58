#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/Initializer.h"
#include "park/life/Visitor.h"
#include "park/model/ParkSimulator.h"

namespace Verantis::Pavilo {

class IFactoryManager;
class IInstanceManager;
struct Instance;

// More visitors have come than before.
struct VisitorEnteredMessage : MessageBase {};

// Shows as many visitors in the own park as the back end says, up to what the player's device can take:
// the saddest of them.
class VisitorManager : public InitializableService, public ISimulationListener {
public:
    VisitorManager(IMessageBus* bus, IInstanceManager* parks, ParkSimulator* simulator, IFactoryManager* factories);

    void AdvanceSimulation(const ParkState& state) override;
    void UpdateSimulation() override;

    AgentModule* GetMostNeedyVisitor(JobType need) const;  // Null when there is none.
    size_t VisitorCount() const { return visitors.size(); }
    // Of those who are shown: "boy", "girl", "man" …
    int CountOf(std::string_view kind) const;

    // A friend's park has visitors of its own; they want nothing from the player.
    void Populate(Instance& friendsPark) const;

protected:
    void InitializeSelf() override;
    void DeInitializeSelf() override;

private:
    using Behaviours = std::vector<ParkVisitorBehaviour*>;
    Behaviours All() const;
    int MostShown() const;
    int Wanted() const;
    GameEntityPointer AddVisitor(Instance& park, Cell place) const;
    void Open();
    void Spawn();
    void Despawn();
    void UpdateWishes();
    void UpdateWish(JobType need, const Behaviours& all);
    void UpdateMoods();

    IInstanceManager* parks;
    IFactoryManager* factories;
    const ParkState* state = nullptr;
    std::vector<GameEntityPointer> visitors;  // The oldest first.
    bool parkReady = false;
    bool parkFilled = false;  // Those who come now come through the gate.
    int lastTarget = 0;
};

}  // namespace Verantis::Pavilo
