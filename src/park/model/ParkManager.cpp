#include "park/model/ParkManager.h"

#include "backend/IUserManager.h"
#include "core/DBCache.h"
#include "core/ICoroutineStarter.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "park/model/GameEntityFactory.h"
#include "park/model/IFactoryManager.h"
#include "park/model/ParkMessages.h"
#include "park/model/ParkScenery.h"
#include "park/model/ParkService.h"
#include "park/model/ParkState.h"

namespace Verantis::Pavilo {

using Core::DBCache;
using Core::Logger;

namespace {

constexpr size_t ObjectsPerFrame = 50;

void StartTask(Engine::Task task) {
    Engine::Need(Core::ServiceLocator::Get<Core::ICoroutineStarter>()).StartCoroutine(std::move(task));
}

}  // namespace

ParkManager::ParkManager(Services services, IEntityManager& entityManager, PathManager& paths,
                         std::optional<int> friendId)
    : services(services), entityManager(entityManager), paths(paths), friendId(friendId) {}

int ParkManager::ParkId() const { return friendId.value_or(Engine::Need(services.Users->User()).Id); }

// --- Loading

void ParkManager::Load(std::function<void()> onLoaded, std::function<void()> onFailed) {
    ++load;
    loaded = std::move(onLoaded);
    failed = std::move(onFailed);
    answer.reset();
    stateKnown = false;
    if (services.PathTemplates->empty()) return LoadPrototypes();
    paths.SetTemplates(*services.PathTemplates);
    AskForPark();
}

void ParkManager::Fail() {
    ++load;
    if (const auto tell = std::exchange(failed, {})) tell();
}

void ParkManager::LoadPrototypes() {
    DBCache& cache = DBCache::Instance();
    if (cache.CheckVersion()) {
        const auto cached = cache.Fetch<Engine::Json>(DBCache::Table::Prototypes);
        if (!cached.empty()) return UsePrototypes(cached.front().As<GetGamePrototypesResponse>());
    }
    services.Parks->getGamePrototypes.Call(
        this,
        [this, mine = load](const Engine::Json& prototypes) {
            if (mine != load) return;
            DBCache::Instance().Insert(DBCache::Table::Prototypes, prototypes);
            UsePrototypes(prototypes.As<GetGamePrototypesResponse>());
        },
        [this](const Core::WebError&) { Fail(); });
}

void ParkManager::UsePrototypes(const GetGamePrototypesResponse& prototypes) {
    *services.PathTemplates = prototypes.Attachments;
    paths.SetTemplates(*services.PathTemplates);
    Engine::Need(Core::ServiceLocator::Get<IInitializableFactoryManager>()).HandlePrototypes(prototypes);
    AskForPark();
}

void ParkManager::AskForPark() {
    const int mine = load;
    const auto fail = [this](const Core::WebError&) { Fail(); };
    services.Parks->getCompleteParkOfUser.Call(
        this,
        [this, mine](const GetCompleteParkOfUserResponse& park) {
            if (mine != load) return;
            answer = std::make_shared<GetCompleteParkOfUserResponse>(park);
            BuildWhenComplete();
        },
        fail, ParkId());
    services.Parks->getParkState.Call(
        this,
        [this, mine](const GetForeignParkStateResponse& newState) {
            if (mine != load) return;
            state = newState;
            stateKnown = true;
            BuildWhenComplete();
        },
        fail, ParkId());
}

void ParkManager::BuildWhenComplete() {
    if (!answer || !stateKnown) return;
    InOwnPark = !friendId;
    parkData = answer->Park;
    Answered();
    StartTask(Build(load));
}

// --- Building

Engine::Task ParkManager::Build(int mine) {
    const auto park = std::exchange(answer, nullptr);
    const Engine::Ref<ParkManager> self = this;  // A visit may end while its park is still being built.
    SpawnScenery();
    co_await Engine::NextFrame();
    if (!self || mine != load) co_return;
    co_await paths.HandleCompletePark(park->Path, parkData.Area());
    for (const RecordList<VOParkObject>& package : park->GetAllObjectsPackageWise()) {
        if (!self || mine != load) co_return;
        co_await Spawn(package, mine);
    }
    if (!self || mine != load) co_return;
    services.Bus->Publish(ParkMessage(this));
    if (const auto tell = std::exchange(loaded, {})) tell();
}

// As many in one frame as do not make it stutter; each group is announced at once.
Engine::Task ParkManager::Spawn(RecordList<VOParkObject> records, int mine) {
    const Engine::Ref<ParkManager> self = this;
    IEntityManager::Entities group;
    for (size_t index = 0; index < records.size(); ++index) {
        if (GameEntityPointer entity = CreateEntity(records[index])) group.push_back(std::move(entity));
        if (group.size() < ObjectsPerFrame && index + 1 < records.size()) continue;
        entityManager.AddEntities(std::exchange(group, {}));
        co_await Engine::NextFrame();
        if (!self || mine != load) co_return;
    }
}

// A broken record costs the player that one object.
GameEntityPointer ParkManager::CreateEntity(const std::shared_ptr<VOParkObject>& record) const {
    try {
        return Engine::Need(Core::ServiceLocator::Get<IFactoryManager>()).CreateEntity(record);
    } catch (const std::exception& error) {
        Logger::Log("[Park]Object " + std::to_string(record->Id) + " is left out: " + error.what(),
                    Core::LogLevel::Warning);
        return nullptr;
    }
}

void ParkManager::SpawnScenery() {
    entityManager.RemoveEntities(scenery);
    scenery = CreateParkScenery(*services.Factory, parkData);
    entityManager.AddEntities(scenery);
}

// --- The park that stands

void ParkManager::ResizePark(const VOPark& newData) {
    if (friendId) return;
    parkData = newData;
    paths.ResizePark(parkData.Area());
    services.Bus->Publish(ParkResizeMessage(this));
    SpawnScenery();
}

void ParkManager::UpdateParkState(const ParkState& newState) {
    parkData.CanAdminister = newState.HasFeature(ParkFeature::Administration);
    parkData.CanBreed = newState.HasFeature(ParkFeature::Breeding);
    parkData.CanTrade = newState.HasFeature(ParkFeature::Transport);
}

void ParkManager::TearDown() {
    ++load;
    loaded = {};
    failed = {};
    scenery.clear();
    entityManager.RemoveEntities(entityManager.GetEntities());
    paths.ForgetTemplates();
    services.PathTemplates->clear();
    if (auto* factories = Core::ServiceLocator::Get<IInitializableFactoryManager>()) factories->ClearPrototypes();
}

}  // namespace Verantis::Pavilo
