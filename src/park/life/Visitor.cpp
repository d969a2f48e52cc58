#include "park/life/Visitor.h"

#include <algorithm>
#include <array>

#include "core/ServiceLocator.h"
#include "park/life/Influence.h"

namespace Verantis::Pavilo {

namespace {

struct NeedKind {
    JobType Type;
    float ChangePerStep;
    float PassByModifier;  // How much it helps to walk past.
};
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
        const auto served = around.find(kind.Type);
        const float relief = served == around.end() ? 0 : kind.PassByModifier * served->second;
        float& need = needs[kind.Type];
        need = std::clamp(std::min(1.0F, need + kind.ChangePerStep) - relief, 0.0F, 1.0F);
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

}  // namespace Verantis::Pavilo
