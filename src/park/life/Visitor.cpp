/*
 * Lets a visitor's needs grow with each new cell and turns them into the odds of stopping at a
 * place that serves them. OnNewCell writes the odds into possibilities, which the base class reads
 * through GetPossibilities, and OnJobDone clears the need that was served. The mood that is shown
 * comes from outside through SetRelativeHappiness and is announced once a job is done.
 * RestBehaviour shares none of this state and adds jobs only to an empty queue.
 */
#include "park/life/Visitor.h"

#include <algorithm>
#include <array>

#include "core/ServiceLocator.h"
#include "engine/data/Random.h"
#include "park/life/Influence.h"
#include "park/model/IEntityManager.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/model/SpatialModule.h"

namespace Verantis::Pavilo {

namespace {

struct NeedKind {
    JobType Type;
    float ChangePerStep;
    float PassByModifier;  // How much it helps to walk past.
};
// The constructor fills possibilities in this order, and OnNewCell finds them again by the same
// index.
constexpr std::array<NeedKind, 6> Needs{{
    {JobType::Food, 0.03F, 0},
    {JobType::Enclosures, 0.1F, 0.05F},
    {JobType::Decorations, 0.03F, 0.3F},
    {JobType::Souvenirs, 0.03F, 0},
    {JobType::Toilets, 0.03F, 0},
    {JobType::Wastebins, 0.03F, 0.3F},
}};

Happiness OneLess(Happiness mood) { return static_cast<Happiness>(std::max(0, static_cast<int>(mood) - 1)); }

}  // namespace

ParkVisitorBehaviour::ParkVisitorBehaviour() {
    for (const NeedKind& need : Needs) {
        possibilities.push_back({need.Type, "warten"});
        needs[need.Type] = 0;
    }
}

void ParkVisitorBehaviour::OnNewCell(GameEntity&, Cell cell) {
    current = cell;
    const InfluenceData& around = Service<IInfluenceMap>()->GetInfluence(cell);
    happiness = 1;
    for (size_t index = 0; index < Needs.size(); ++index) {
        const NeedKind& kind = Needs[index];
        const float relief = kind.PassByModifier * around[kind.Type];
        float& need = needs[kind.Type];
        // Growth is capped before the relief is taken off, so a full need still drops by the whole
        // relief. Decorations at 0.5 beside an influence of 1 become 0.53 - 0.3 = 0.23.
        need = std::clamp(std::min(1.0F, need + kind.ChangePerStep) - relief, 0.0F, 1.0F);
        // Squared, so that small needs hardly count: 0.3 gives 0.09, but 0.9 gives 0.81.
        possibilities[index].Probability = need * need;
        happiness = std::min(happiness, 1 - need);
    }
}

void ParkVisitorBehaviour::OnJobDone(JobType type) {
    for (JobPossibility& possibility : possibilities) {
        if (possibility.Type == type) possibility.Probability = 0;
    }
    needs[type] = 0;
    if (BubbleNeed == type) BubbleNeed.reset();
    if (relative == shown) return;
    next.push_back(std::make_shared<SpecialAnimationJob>(relative > shown ? "freuen" : "aergern"));
    // The exchange hands over the old mood and stores the new one, so the next job done stays
    // quiet until the mood changes again.
    ShowMood(std::exchange(shown, relative), relative);
}

void ParkVisitorBehaviour::DropWaste(AgentModule& agent) {
    agent.AddBehaviourJob(std::make_shared<SpecialAnimationJob>("aergern"));
    needs[JobType::Wastebins] = 0;
    ShowMood(relative, OneLess(relative));
}

void ParkVisitorBehaviour::ShowMood(Happiness before, Happiness now) {
    if (before != now) Service<IMessageBus>()->Publish(MoodChanged(this, before, now, current));
}

// --- Benches

// With nobody on it.
static const GameEntity* FreeBenchAt(const GameEntity& visitor, Cell cell) {
    const IEntityManager& park = visitor.EntityManager();
    for (const GameEntityPointer& entity : park.GetNonGroundEntitiesAt(cell, true)) {
        const auto* object = entity->GetModule<ParkObjectDataProvider>();
        if (!object || object->GameObjectType() != "bench") continue;
        // One entity per cell is the bench alone; a second one on any seat rules out the whole
        // bench.
        const bool isFree = std::ranges::all_of(entity->Spatial->OccupiedCells(), [&](Cell seat) {
            return park.GetNonGroundEntitiesAt(seat, false).size() == 1;
        });
        if (isFree) return entity.get();
    }
    return nullptr;
}

void RestBehaviour::FillQueue(JobQueue& jobs, GameEntity& owner, float) {
    constexpr float Chance = 0.3F;
    const Cell cell = owner.Spatial->Anchor();
    if (!jobs.empty() || lastCell == cell) return;
    // Noted before the dice are thrown: one throw per cell, however often the queue is found empty
    // there.
    lastCell = cell;
    if (GameRandom().Fraction() > Chance) return;
    for (const Cell side : Directions) {
        const GameEntity* bench = FreeBenchAt(owner, cell + side);
        if (!bench) continue;
        // The seat that its picture does not cover.
        const bool flipped = bench->Spatial->Flipped();
        const Vector2 seat = flipped ? Vector2{0.6F, 1.25F} : Vector2{1.25F, 0.6F};
        const Cell ahead = flipped ? Cell{1, 0} : Cell{0, 1};
        // Two jobs in this order: walk to the seat, then sit. An unflipped bench at (4, 7) has its
        // seat at (5.25, 7.6).
        jobs.push_back(std::make_shared<MoveToJob>(Vector2{bench->Spatial->X(), bench->Spatial->Y()} + seat));
        jobs.push_back(std::make_shared<TimedAnimationJob>("sit", GameRandom().Between(6.0F, 12.0F), ahead));
        return;
    }
}

}  // namespace Verantis::Pavilo
