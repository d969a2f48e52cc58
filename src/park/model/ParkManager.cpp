/*
 * Loads a park in numbered tries and keeps it once it stands. A try makes sure of the prototypes,
 * asks for the park's objects and its visitors at the same time, and starts a task that builds the
 * entities over several frames when both answers are in. Errors on the way lead to Fail, which
 * tries again after a pause or tells the caller. The counter load ties answers to their try, and
 * the handle building holds either the build or the pause before the next try, so stopping it ends
 * both.
 */
#include "park/model/ParkManager.h"

#include <algorithm>
#include <array>
#include <stdexcept>

#include "backend/IUserManager.h"
#include "core/DBCache.h"
#include "core/ICoroutineStarter.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "park/definitions/GameEntityFactory.h"
#include "park/definitions/IFactoryManager.h"
#include "park/model/EntityModules.h"
#include "park/model/ParkMessages.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/model/ParkService.h"
#include "park/model/ParkState.h"
#include "park/objects/ParkScenery.h"

namespace Verantis::Pavilo {

namespace {

constexpr size_t ObjectsPerFrame = 50;
constexpr int TriesForTheOwnPark = 3;
constexpr double SecondsBetweenTries = 2;

TaskHandle StartTask(Task task) { return Service<ICoroutineStarter>()->StartCoroutine(std::move(task)); }

}  // namespace

ParkManager::ParkManager(Services services, IEntityManager& entityManager, PathManager& paths,
                         std::optional<int> friendId)
    : services(services), entityManager(entityManager), paths(paths), friendId(friendId) {}

// The argument of value_or is evaluated even with a friend's id, so the user is asked for on a
// visit too.
int ParkManager::ParkId() const { return friendId.value_or(Need(services.Users->User()).Id); }

// The running task uses this object's members, so it has to end before they do.
ParkManager::~ParkManager() { building.Stop(); }

// --- Loading

void ParkManager::Load(std::function<void()> onLoaded, Failed onFailed) {
    loaded = std::move(onLoaded);
    failed = std::move(onFailed);
    // Try counts down before it starts, so the own park sees 2, 1 and 0 in its three tries and a
    // friend's park sees 0 at once. Zero therefore means: this is the last one.
    triesLeft = friendId ? 1 : TriesForTheOwnPark;
    Try();
}

// Clears what the previous try left. Without the reset of answer and stateKnown, BuildWhenComplete
// could pair an old half with a new one.
void ParkManager::Try() {
    --triesLeft;
    ++load;
    building.Stop();
    answer.reset();
    stateKnown = false;
    stands = false;
    FailOnError([this] {
        // Filled templates mean that an earlier load has already handed out the prototypes; then
        // just this park's own paths need them.
        if (services.PathTemplates->empty()) return LoadPrototypes();
        paths.SetTemplates(*services.PathTemplates);
        AskForPark();
    });
}

void ParkManager::Fail(const WebError& error) {
    Logger::Log("[Park]The park could not be loaded: " + error.message, LogLevel::Warning);
    // The try may still have its second call open. Raising the number here keeps that answer from
    // building, or from failing the same try twice.
    ++load;
    building.Stop();
    if (triesLeft > 0) {
        // Kept in building, so that TearDown or a new Load also cancels the waiting retry.
        building = StartTask(RunAfter(RealSeconds(SecondsBetweenTries), [this] { Try(); }));
    } else if (const auto tell = std::exchange(failed, {})) {
        // The callback is taken out of the member before it runs: it is told once, and may itself
        // start a new Load.
        tell(error);
    }
}

// Lets the steps throw to end a try. It covers only what runs inside the call; the build task goes
// on in later frames and has its own handler.
void ParkManager::FailOnError(const std::function<void()>& step) {
    try {
        step();
    } catch (const std::exception& error) {
        Fail({error.what()});
    }
}

// An answer that can't be used fails the load like a call that fails.
template <class Call, class Use, class... Parameters>
void ParkManager::Ask(Call& call, Use use, Parameters... parameters) {
    // The number is copied when the question is asked. If the first try asks with 1 and fails,
    // load is 2, and 3 once the next try begins, so a late answer with 1 is dropped.
    call.Call(
        this,
        [this, use, mine = load](const auto& result) {
            if (mine == load) FailOnError([&] { use(result); });
        },
        [this, mine = load](const WebError& error) {
            if (mine == load) Fail(error);
        },
        parameters...);
}

void ParkManager::LoadPrototypes() {
    DBCache& cache = DBCache::Instance();
    if (cache.CheckVersion()) {
        // The cache must pass both tests, version and completeness; otherwise the back end is
        // asked.
        const auto cached = cache.Fetch<GetGamePrototypesResponse>(DBCache::Table::Prototypes);
        if (!cached.empty() && cached.front().IsComplete()) return UsePrototypes(cached.front());
    }
    Ask(services.Parks->getGamePrototypes, [this](const Json& result) {
        const auto prototypes = result.As<GetGamePrototypesResponse>();
        const bool isComplete = prototypes.IsComplete();
        // On the last try an incomplete set will do if it has attachments. They are indispensable
        // because empty path templates count as not loaded.
        const bool isEnough = isComplete || (triesLeft == 0 && !prototypes.Attachments.empty());
        if (!isEnough) throw std::runtime_error("there are no prototypes of some kind");
        // An incomplete set serves this session but isn't stored.
        if (isComplete) DBCache::Instance().Insert(DBCache::Table::Prototypes, result);
        UsePrototypes(prototypes);
    });
}

// The park is asked for last: its answer leads to CreateEntity, which needs the factories to have
// their prototypes.
void ParkManager::UsePrototypes(const GetGamePrototypesResponse& prototypes) {
    *services.PathTemplates = prototypes.Attachments;
    paths.SetTemplates(*services.PathTemplates);
    Service<IInitializableFactoryManager>()->HandlePrototypes(prototypes);
    AskForPark();
}

// The two answers may come in either order; the later one starts the build.
void ParkManager::AskForPark() {
    const int parkId = ParkId();
    Ask(
        services.Parks->getCompleteParkOfUser,
        [this](const GetCompleteParkOfUserResponse& park) {
            answer = std::make_shared<GetCompleteParkOfUserResponse>(park);
            BuildWhenComplete();
        },
        parkId);
    Ask(
        services.Parks->getParkState,
        [this](const GetForeignParkStateResponse& newState) {
            state = newState;
            stateKnown = true;
            BuildWhenComplete();
        },
        parkId);
}

void ParkManager::BuildWhenComplete() {
    if (!answer || !stateKnown) return;
    // Checked before parkData is touched. The exception reaches FailOnError through Ask and counts
    // as a failed try.
    if (!PathManager::CanHold(answer->Park.Area())) throw std::runtime_error("the park has an impossible size");
    parkData = answer->Park;
    Answered();
    building = StartTask(Build());
}

// --- Building

Task ParkManager::Build() {
    co_await NextFrame();  // Whoever listens to the park's objects may start in this one.
    try {
        // The task takes the answer over and keeps the records alive while it spawns them.
        co_await BuildObjects(std::exchange(answer, nullptr));
    } catch (const std::exception& error) {
        Fail({error.what()});
        co_return;
    }
    // Set before the message and the callback, so that both find Stands() true.
    stands = true;
    services.Bus->Publish(ParkMessage(this));
    if (const auto tell = std::exchange(loaded, {})) tell();
}

// The order matters: paths come before the objects, and the containers look for their contents
// once all packages have been spawned.
Task ParkManager::BuildObjects(std::shared_ptr<const GetCompleteParkOfUserResponse> park) {
    entityManager.RemoveEntities(entityManager.GetEntities());  // Of a try that failed half way.
    SpawnScenery();
    co_await paths.HandleCompletePark(park->Path, parkData.Area());
    for (const RecordList<VOParkObject>& package : park->GetAllObjectsPackageWise()) co_await Spawn(package);
    InitializeContainers();
}

// As many in one frame as do not make it stutter; each group is announced at once.
Task ParkManager::Spawn(RecordList<VOParkObject> records) {
    IEntityManager::Entities group;
    for (size_t index = 0; index < records.size(); ++index) {
        if (GameEntityPointer entity = CreateEntity(records[index])) group.push_back(std::move(entity));
        // Goes on collecting until the group is full or the records end. With 120 good records the
        // groups are 50, 50 and 20, one in a frame; records that gave no entity don't count
        // towards the 50.
        if (group.size() < ObjectsPerFrame && index + 1 < records.size()) continue;
        entityManager.AddEntities(std::exchange(group, {}));
        co_await NextFrame();
    }
}

// A broken record costs the player that one object. If its stored prototype is broken, the next start has new ones.
GameEntityPointer ParkManager::CreateEntity(const std::shared_ptr<VOParkObject>& record) const {
    try {
        const Rectangle2D place{record->CellX, record->CellY, 1, 1};
        // Only the anchor cell is tested. It must be one the path grid can hold, and for objects
        // on open ground it must also lie within the park's area, so parkData has to be set
        // before.
        const bool inPlace =
            PathManager::CanHold(place) && (!record->OnOpenGround() || parkData.Area().Contains(place));
        if (!inPlace) throw std::out_of_range("it lies outside of the park");
        return Service<IFactoryManager>()->CreateEntity(record);
    } catch (const std::exception& error) {
        Logger::Log("[Park]Object " + std::to_string(record->Id) + " is left out: " + error.what(), LogLevel::Warning);
        DBCache::Instance().Clear(DBCache::Table::Prototypes);
        return nullptr;
    }
}

void ParkManager::InitializeContainers() {
    for (const GameEntityPointer& entity : entityManager.GetEntities()) {
        entity->ForEachModule<IContainsEntities>([](auto& container) { container.InitializeContainedEntities(); });
    }
}

void ParkManager::SpawnScenery() {
    // Runs again after a resize, so the earlier scenery goes first. The new one is made from
    // parkData, which must already be up to date.
    entityManager.RemoveEntities(scenery);
    scenery = CreateParkScenery(*services.Factory, parkData, !friendId);
    entityManager.AddEntities(scenery);
}

// --- The park that stands

void ParkManager::ResizePark(const VOPark& newData) {
    if (friendId) return;
    if (!PathManager::CanHold(newData.Area())) {
        return Logger::Log("[Park]The park keeps its size: the new one is impossible", LogLevel::Warning);
    }
    // Keeps the lower sum. If the till was emptied to 0 and the answer still says 500, it stays 0;
    // with 500 here and 300 in the answer it becomes 300.
    const int money = std::exchange(parkData, newData).Money;
    parkData.Money = std::min(parkData.Money, money);  // The back end may not know yet that it was collected.
    paths.ResizePark(parkData.Area());
    services.Bus->Publish(ParkResizeMessage(this));
    SpawnScenery();
}

void ParkManager::UpdateParkState(ParkState& newState) {
    // Starts from 0, so the best rating can also fall, and a park without enclosures gets 0.
    newState.BestEnclosureRating = 0;
    for (const auto* enclosure : entityManager.GetModules<IRatedEnclosure>(GameEntityType::Enclosures)) {
        newState.BestEnclosureRating = std::max(newState.BestEnclosureRating, enclosure->GetRawRating());
    }
}

using Building = KindDataProvider<VOBuildingTemplate, VOBuilding>;

bool ParkManager::HasFinished(BuildingType type) const {
    return std::ranges::any_of(entityManager.GetModules<Building>(GameEntityType::Buildings), [=](const auto* each) {
        // A building that the back end hasn't confirmed doesn't count, even if its record shows no
        // construction.
        return each->Template().Type == type && each->IsServerKnown() && !each->Data().UnderConstruction();
    });
}

// The pointers lead into the records held by the entities, so don't keep them beyond the life of
// those. Unlike HasFinished, this includes buildings that are not confirmed yet.
std::vector<const VOBuilding*> ParkManager::GetAllBuildingsUnderConstruction() const {
    std::vector<const VOBuilding*> buildings;
    for (const auto* building : entityManager.GetModules<Building>(GameEntityType::Buildings)) {
        if (building->Data().UnderConstruction()) buildings.push_back(&building->Data());
    }
    return buildings;
}

// Each step is on its own: what one leaves behind must not keep the others from forgetting the old session.
void ParkManager::TearDown() {
    // Drops open answers and, with the callbacks cleared below, ends a running load without
    // telling its caller.
    ++load;
    building.Stop();
    stands = false;
    loaded = {};
    failed = {};
    const std::array<std::function<void()>, 3> steps{
        [this] { entityManager.RemoveEntities(entityManager.GetEntities()); },
        [this] {
            scenery.clear();
            paths.Forget();
            services.PathTemplates->clear();
        },
        [] {
            // The factories may already be gone when the session ends.
            if (const Service<IInitializableFactoryManager> factories; factories) factories->ClearPrototypes();
        }};
    for (const auto& step : steps) {
        try {
            step();
        } catch (const std::exception& error) {
            Logger::Log(std::string("[Park]Tear-down: ") + error.what(), LogLevel::Warning);
        }
    }
}

}  // namespace Verantis::Pavilo
