#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "engine/base/Event.h"
#include "engine/base/Task.h"
#include "park/model/IEntityManager.h"
#include "park/model/ParkAnswers.h"
#include "park/model/PathManager.h"

namespace Verantis::Core {
class IMessageBus;
class IUserManager;
struct WebError;
}  // namespace Verantis::Core

namespace Verantis::Pavilo {

class IGameEntityFactory;
class ParkService;
class ParkState;

// Loads one park from the back end and turns it into entities, a few in each frame: the player's own park, or that of a
// friend. A load that is given up, or that another one replaces, ends by itself. The own park is tried a few times.
class ParkManager : public Object {
public:
    struct Services {
        IMessageBus* Bus;
        IGameEntityFactory* Factory;
        ParkService* Parks;
        IUserManager* Users;
        RecordList<VOAttachmentTemplate>* PathTemplates;  // The same in all parks: the first load fills them.
    };
    // Without a friend's id: the own park.
    ParkManager(Services services, IEntityManager& entityManager, PathManager& paths, std::optional<int> friendId = {});
    ~ParkManager() override;

    Event<> Answered;  // The back end has told what stands in the park: now it is built.
    // One of the two callbacks follows.
    using Failed = std::function<void(const WebError& error)>;
    void Load(std::function<void()> loaded, Failed failed);
    void TearDown();

    bool Stands() const { return stands; }   // With everything in it.
    VOPark& ParkData() { return parkData; }  // The entrance keeps its money there.
    int TotalVisitors() const { return state.VisitorsCurrent; }
    bool HasFinished(BuildingType type) const;  // The player may do what such a building is for.
    std::vector<const VOBuilding*> GetAllBuildingsUnderConstruction() const;
    void ResizePark(const VOPark& newData);     // After an expansion.
    void UpdateParkState(ParkState& newState);  // After a simulation, before others hear of it.

private:
    int ParkId() const;
    void Try();
    void Fail(const WebError& error);
    void FailOnError(const std::function<void()>& step);
    template <class Call, class Use, class... Parameters>
    void Ask(Call& call, Use use, Parameters... parameters);
    void LoadPrototypes();
    void UsePrototypes(const GetGamePrototypesResponse& prototypes);
    void AskForPark();
    void BuildWhenComplete();
    Task Build();
    Task BuildObjects(std::shared_ptr<const GetCompleteParkOfUserResponse> park);
    Task Spawn(RecordList<VOParkObject> records);
    void InitializeContainers();
    GameEntityPointer CreateEntity(const std::shared_ptr<VOParkObject>& record) const;
    void SpawnScenery();

    const Services services;
    IEntityManager& entityManager;
    PathManager& paths;
    const std::optional<int> friendId;
    int load = 0;  // Counts the tries: answers to an earlier one are dropped.
    int triesLeft = 0;
    TaskHandle building;
    std::function<void()> loaded;
    Failed failed;
    std::shared_ptr<GetCompleteParkOfUserResponse> answer;
    bool stateKnown = false;
    bool stands = false;
    GetForeignParkStateResponse state;
    VOPark parkData;
    IEntityManager::Entities scenery;
};

}  // namespace Verantis::Pavilo
