#pragma once

#include <string>
#include <vector>

#include "park/model/GameEntity.h"
#include "park/model/ParkRecords.h"
#include "park/model/ParkSimulator.h"
#include "park/model/PinModule.h"
#include "park/view/menu/ContextMenu.h"

namespace Verantis::Pavilo {

// The till at the entrance: what visitors pay lies there until the player collects it.
class ParkEntranceModule : public Object,
                           public IGameEntityModule,
                           public IPinActionHandler,
                           public ISimulationListener,
                           public IContextMenuButtonProvider,
                           public IContextMenuNameProvider,
                           public IContextMenuImageProvider {
public:
    static constexpr const char* MoneyPin = "collect";

    explicit ParkEntranceModule(VOPark& park);

    void OnOwnerSet() override { RefreshPin(); }
    void CommitPinAction(const std::string& pin) override;
    void AdvanceSimulation(const ParkState& state) override;
    void UpdateSimulation() override {}

    std::vector<ContextMenuButtonConfig> GetButtonConfig() override;
    std::vector<ContextMenuBaseButtonConfig> GetBaseButtonConfigs() override;
    std::string GetName() const override;
    std::string ImageName() const override { return "cash_register"; }
    float MaxScale() const override { return 2; }

private:
    void RefreshPin();
    void Collect();
    void CollectIfWorthwhile();
    VOPark& park;  // Of the park manager, which outlives its scenery.
};

// The arch over the visitors is a picture of its own. Whoever taps that means the entrance.
struct EntranceArchModule : Object, IGameEntityModule {
    explicit EntranceArchModule(const GameEntityPointer& entrance) : Entrance(entrance) {}
    const std::weak_ptr<GameEntity> Entrance;
};

// The screen beside the entrance offers a video, wherever there are any.
class VideoAdScreenModule : public Object,
                            public IGameEntityModule,
                            public IPinActionHandler,
                            public ISimulationListener,
                            public IContextMenuButtonProvider {
public:
    static constexpr const char* VideoPin = "videoads";
    void OnEntityClicked() const;
    std::vector<ContextMenuButtonConfig> GetButtonConfig() override { return {}; }  // A tap offers the video at once.
    void CommitPinAction(const std::string& pin) override;
    void AdvanceSimulation(const ParkState&) override {}
    void UpdateSimulation() override;
};

}  // namespace Verantis::Pavilo
