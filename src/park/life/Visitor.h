#pragma once

#include <map>
#include <optional>
#include <vector>

#include "park/life/Agent.h"
#include "park/model/Mood.h"

namespace Verantis::Pavilo {

// A visitor wants six things more and more with every step, and less where there is something for it. Passing a place
// that serves a need, they stop there the more likely the greater the need is.
class ParkVisitorBehaviour : public JobBehaviour {
public:
    ParkVisitorBehaviour();

    std::optional<JobType> BubbleNeed;  // That it shows to the player.
    float GetNeedValue(JobType type) const { return needs.at(type); }
    float GetHappiness() const { return happiness; }
    // Compared with the others. It shows a change when it has got something that it wanted.
    void SetRelativeHappiness(Happiness value) { relative = value; }

    void DropWaste(AgentModule& agent);  // For want of a bin. That makes nobody happy.

protected:
    void OnNewCell(GameEntity& owner, Cell cell) override;
    const std::vector<JobPossibility>& GetPossibilities() const override { return possibilities; }
    void OnJobDone(JobType type) override;

private:
    void ShowMood(Happiness before, Happiness now);

    std::vector<JobPossibility> possibilities;
    std::map<JobType, float> needs;  // From 0 to 1.
    float happiness = 0;             // Likewise: what the greatest need leaves of it.
    Happiness relative = Happiness::Happy;
    Happiness shown = Happiness::Happy;
    Cell current;
};

// Now and then they sit down on a free bench beside their way.
class RestBehaviour : public IAgentBehaviour {
public:
    void FillQueue(JobQueue& jobs, GameEntity& owner, float seconds) override;

private:
    std::optional<Cell> lastCell;
};

}  // namespace Verantis::Pavilo
