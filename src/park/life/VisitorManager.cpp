/*
 * Keeps the crowd in the own park at the size the latest ParkState asks for, and spreads the needs
 * and moods of that state over it. Open fills the park when its message arrives, AdvanceSimulation
 * stores the state, and UpdateSimulation brings visitors in or sends them away, but only after
 * both. Bubbles are dealt out anew with each state, arrival and departure, moods only with a new
 * state. Populate builds visitors for a friend's park in the same way without keeping track of
 * them.
 */
#include "park/life/VisitorManager.h"

#include <algorithm>
#include <array>

#include "backend/IUserManager.h"
#include "backend/Statistics.h"
#include "backend/UserRecords.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "engine/data/Random.h"
#include "engine/draw/Camera.h"
#include "park/definitions/IFactoryManager.h"
#include "park/definitions/ObjectDefinition.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkMessages.h"
#include "park/model/RenderModules.h"
#include "park/model/SpatialModule.h"

namespace Verantis::Pavilo {

static const Offer<VisitorManager> offerVisitorManager;

namespace {

constexpr int MaxVisitors = 40;
constexpr int MinVisitors = 20;
constexpr int MaxParallelSpawns = 3;

constexpr std::array Kinds{"visitor.boy",   "visitor.girl",    "visitor.man",
                           "visitor.woman", "visitor.grandpa", "visitor.grandma"};
constexpr std::array Wishes{JobType::Souvenirs, JobType::Wastebins,  JobType::Toilets,
                            JobType::Food,      JobType::Enclosures, JobType::Decorations};

// Those who are drawn stand for many more: in a large park, whom nobody sees goes on where the player looks.
class VisitorStroll : public StrollBehaviour {
public:
    using StrollBehaviour::StrollBehaviour;

private:
    // Moves the owner close to the picture first, if it is far outside and the dice agree, and
    // then strolls on as usual. At 0.3 per step this takes three or four steps on average.
    std::optional<Cell> SelectCell(GameEntity& owner) override {
        constexpr float ChanceToFollow = 0.3F;  // At each step.
        const Camera* camera = Camera::Watching(Layer::Park);
        const bool isFar = camera && camera->MarginAround(owner.Spatial->Anchor().ToVector3()) < -0.3F;
        if (isFar && GameRandom().Fraction() < ChanceToFollow) {
            if (const auto place = PlaceBeside(*camera)) Appear(owner, *place);
        }
        return StrollBehaviour::SelectCell(owner);
    }

    // Nobody sees how they come.
    std::optional<Cell> PlaceBeside(const Camera& camera) {
        // Looks for a path cell just outside the picture. The band ends at -0.25, short of the
        // -0.3 that counts as far, so whoever was moved is not moved again at once while the
        // camera stands still. With no cell the margin is 0, which lies outside the band. After
        // twenty misses the visitor stays where it is.
        for (int tries = 20; tries > 0; --tries) {
            const auto place = paths->GetRandomCell();
            const float margin = place ? camera.MarginAround(place->ToVector3()) : 0;
            if (margin < -0.12F && margin > -0.25F) return place;
        }
        return {};
    }
};

}  // namespace

VisitorManager::VisitorManager(IMessageBus* bus, IInstanceManager* parks, ParkSimulator* simulator,
                               IFactoryManager* factories)
    : InitializableService(bus), parks(parks), factories(factories) {
    simulator->RegisterSimulationListener(this);
}

void VisitorManager::InitializeSelf() {
    Listen<ParkMessage>([this](const ParkMessage& message) {
        // Other parks send this message too; only the own one opens the gates here.
        if (message.Sender() == parks->Own().Park.get()) Open();
    });
}

void VisitorManager::DeInitializeSelf() {
    visitors.clear();
    parkReady = parkFilled = false;
    state = nullptr;
    lastTarget = 0;
}

// Built afresh for each use, in the order of visitors. The pointers are borrowed and hold only as
// long as those visitors stay.
VisitorManager::Behaviours VisitorManager::All() const {
    Behaviours all;
    for (const GameEntityPointer& visitor : visitors) {
        const auto* agent = visitor->GetModule<AgentModule>();
        if (agent) all.push_back(agent->GetBehaviour<ParkVisitorBehaviour>());
    }
    return all;
}

int VisitorManager::CountOf(std::string_view kind) const {
    return static_cast<int>(std::ranges::count_if(visitors, [kind](const GameEntityPointer& visitor) {
        return visitor->Renderer && visitor->Renderer->SpriteName == "visitor." + std::string(kind);
    }));
}

// --- Coming and going

int VisitorManager::MostShown() const {
    const auto* user = Service<IUserManager>()->User();
    // Without a user the highest cap applies, which is 40 visitors.
    const VisitorCap cap = user ? user->VisitorCapLevel : VisitorCap::High;
    return cap == VisitorCap::None ? 0 : cap == VisitorCap::Medium ? MinVisitors : MaxVisitors;
}

// Needs a state, which UpdateSimulation checks before it asks. A target of 57 at the medium cap
// gives 20.
int VisitorManager::Wanted() const { return std::clamp(state->TargetVisitorCount(), 0, MostShown()); }

void VisitorManager::UpdateSimulation() {
    if (!parkReady || !state) return;
    const int wanted = Wanted();
    // At most three arrive per call, while all who are too many leave at once. Going from 10 to 40
    // visitors takes ten calls. The counter also ends the loop when Spawn finds no place and adds
    // nobody.
    for (int count = 0; count < MaxParallelSpawns && static_cast<int>(visitors.size()) < wanted; ++count) Spawn();
    while (static_cast<int>(visitors.size()) > wanted) Despawn();
    // Once the number has been reached, newcomers start at the gate, and this holds until
    // DeInitializeSelf.
    if (static_cast<int>(visitors.size()) == wanted) parkFilled = true;
    const int target = state->TargetVisitorCount();
    // Announces a rise of the uncapped target, even if no more visitors can be shown. The last
    // target is replaced either way: after 8 and then 6, a 7 counts as a rise again.
    if (target > std::exchange(lastTarget, target)) bus->Publish(VisitorEnteredMessage(this));
}

// The player finds a park full of life, not one that fills up.
void VisitorManager::Open() {
    parkReady = true;
    // Takes the park's own total, as there may be no state yet. parkFilled is set after the loop,
    // because Spawn would otherwise put them all at the gate.
    const int present = std::min(parks->Own().Park->TotalVisitors(), MostShown());
    for (int count = 0; count < present; ++count) Spawn();
    parkFilled = !visitors.empty();
}

GameEntityPointer VisitorManager::AddVisitor(Instance& park, Cell place) const {
    GameEntityPointer visitor = factories->CreateCharacter(GameRandom().Pick(Kinds));
    const auto* definition = visitor->GetModule<GameObjectDefinition>();
    if (definition) visitor->Renderer->State = GameRandom().Pick(definition->Components).State;  // One of its looks.
    std::vector<std::shared_ptr<IAgentBehaviour>> behaviours{std::make_shared<RestBehaviour>(),
                                                             std::make_shared<VisitorStroll>(*park.PathNetwork)};
    // Without this behaviour a friend's visitors only rest and stroll; needs, moods and bubbles
    // all hang on it.
    if (park.IsOwn) behaviours.insert(behaviours.begin(), std::make_shared<ParkVisitorBehaviour>());
    visitor->AddModule<AgentModule>(std::move(behaviours));
    EnterPark(*park.EntityManager, visitor, place);
    return visitor;
}

// The first ones are anywhere in the park, more of them where the player looks first.
static std::optional<Cell> AnyPlace(PathNetwork& paths, int tries) {
    std::optional<Cell> best;
    for (; tries > 0; --tries) {
        const auto place = paths.GetRandomCell();
        // Keeps the cell nearest to the gate: distances of 12, 5 and 9 give the one at 5. The more
        // tries, the closer to the gate they gather, hence 8 for guests and 3 at home.
        if (!best || place->Distance(PathNetwork::Gate) < best->Distance(PathNetwork::Gate)) best = place;
    }
    return best;
}

void VisitorManager::Spawn() {
    Instance& own = parks->Own();
    const auto place = parkFilled ? own.PathNetwork->GetNearestCell(PathNetwork::Gate) : AnyPlace(*own.PathNetwork, 3);
    if (!place) return;
    visitors.push_back(AddVisitor(own, *place));
    // The number of bubbles wanted depends on how many visitors there are, so it is worked out
    // again after each change.
    UpdateWishes();
}

// Guests see little more than what lies behind the gate, of parks that may be large.
void VisitorManager::Populate(Instance& friendsPark) const {
    // These visitors do not enter the list of this manager, so its counts, wishes and moods leave
    // them out.
    for (int count = std::min(friendsPark.Park->TotalVisitors(), MostShown()); count > 0; --count) {
        if (const auto place = AnyPlace(*friendsPark.PathNetwork, 8)) AddVisitor(friendsPark, *place);
    }
}

void VisitorManager::Despawn() {
    // A copy, since erase would leave a reference dangling, and the entity is still needed for its
    // removal. The list must not be empty, which holds because the caller asks only when there are
    // more than wanted. The wishes are dealt out after the erase, so that the one who leaves gets
    // no new bubble.
    const GameEntityPointer oldest = visitors.front();
    visitors.erase(visitors.begin());
    UpdateWishes();
    oldest->EntityManager().RemoveEntity(oldest);
}

// --- What they want, and how they feel

void VisitorManager::AdvanceSimulation(const ParkState& newState) {
    // Only the address is kept, so the state has to stay alive until the next one arrives or
    // DeInitializeSelf drops it.
    state = &newState;
    UpdateWishes();
    UpdateMoods();
    const Service<IStatistics> statistics;
    if (!statistics) return;
    const auto atOnce = static_cast<float>(newState.TargetVisitorCount());
    if (atOnce > statistics->GetStatValue(StatisticTypes::VisitorsAtOnce)) {  // A record stands.
        statistics->SetStat(StatisticTypes::VisitorsAtOnce, atOnce);
    }
    statistics->IncrementStat(StatisticTypes::VisitorsTotal, static_cast<float>(newState.Data().NewVisitors));
}

void VisitorManager::UpdateWishes() {
    if (!state) return;
    const Behaviours all = All();
    for (const JobType need : Wishes) UpdateWish(need, all);
}

static ParkVisitorBehaviour* MostNeedy(const std::vector<ParkVisitorBehaviour*>& all, JobType need, bool withBubble) {
    ParkVisitorBehaviour* most = nullptr;
    for (ParkVisitorBehaviour* visitor : all) {
        if (!withBubble && visitor->BubbleNeed) continue;
        // The strict comparison lets the first of equals win, which is the oldest visitor. Without
        // withBubble, whoever shows any need is passed over, so nobody's bubble is replaced by
        // another; if nobody is left, the result is null.
        if (!most || visitor->GetNeedValue(need) > most->GetNeedValue(need)) most = visitor;
    }
    return most;
}

// One bubble more or less at a time.
void VisitorManager::UpdateWish(JobType need, const Behaviours& all) {
    const auto shows = [need](const ParkVisitorBehaviour* visitor) { return visitor->BubbleNeed == need; };
    const auto shown = static_cast<int>(std::ranges::count_if(all, shows));
    // With one bubble shown and three wanted, it takes two calls to catch up. A bubble that
    // OnJobDone has cleared is made up for in the same way, perhaps over another visitor.
    const int wanted = state->GetNormalizedNeedCount(need, static_cast<int>(all.size()));
    if (shown < wanted) {
        if (ParkVisitorBehaviour* visitor = MostNeedy(all, need, false)) visitor->BubbleNeed = need;
    } else if (wanted < shown) {
        (*std::ranges::find_if(all, shows))->BubbleNeed.reset();
    }
}

// The saddest first: as many of each mood as the back end says.
void VisitorManager::UpdateMoods() {
    Behaviours all = All();
    // Stable, so visitors who are equally happy keep their order and do not swap moods from one
    // state to the next.
    std::ranges::stable_sort(all, {}, &ParkVisitorBehaviour::GetHappiness);
    const auto& moods = state->Data().Happiness;
    // Running totals serve as limits for the index. 2 sad, 3 neutral and 4 happy give 2, 5 and 9:
    // indices 0 and 1 are sad, 2 to 4 neutral, 5 to 8 happy, and the rest very happy. With fewer
    // visitors than that, the happier moods fall away first.
    const int sad = moods.Sad, neutral = sad + moods.Neutral, happy = neutral + moods.Happy;
    for (int index = 0; index < static_cast<int>(all.size()); ++index) {
        all[index]->SetRelativeHappiness(index < sad       ? Happiness::Sad
                                         : index < neutral ? Happiness::Neutral
                                         : index < happy   ? Happiness::Happy
                                                           : Happiness::VeryHappy);
    }
}

AgentModule* VisitorManager::GetMostNeedyVisitor(JobType need) const {
    // Visitors with a bubble count here too. MostNeedy yields only the behaviour, so the loop
    // looks for the agent it belongs to.
    const ParkVisitorBehaviour* most = MostNeedy(All(), need, true);
    for (const GameEntityPointer& visitor : visitors) {
        auto* agent = visitor->GetModule<AgentModule>();
        if (agent && most && agent->GetBehaviour<ParkVisitorBehaviour>() == most) return agent;
    }
    return nullptr;
}

}  // namespace Verantis::Pavilo
