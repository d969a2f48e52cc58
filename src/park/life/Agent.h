#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "park/life/PathNetwork.h"
#include "park/model/GameEntity.h"
#include "park/model/JobType.h"
#include "park/view/animation/IAnimator.h"

namespace Verantis::Pavilo {

class SetAnimator;

Vector2 MiddleOf(Cell cell);
// Somebody comes into a park, and stands there.
void EnterPark(IEntityManager& park, const GameEntityPointer& character, Cell cell);

// One thing that a character does: it walks somewhere, or plays an animation.
class IBehaviourJob {
public:
    virtual ~IBehaviourJob() = default;
    virtual void Start(GameEntity& entity, IAnimator& animator) = 0;
    virtual void Update(GameEntity& /*entity*/, IAnimator& /*animator*/, float /*seconds*/) {}
    virtual bool IsDone(const GameEntity& entity, const IAnimator& animator) = 0;
};
using JobQueue = std::deque<std::shared_ptr<IBehaviourJob>>;

// In a straight line, to a point in cells.
class MoveToJob : public IBehaviourJob {
public:
    explicit MoveToJob(Vector2 target) : target(target) {}
    explicit MoveToJob(Cell cell) : MoveToJob(MiddleOf(cell)) {}
    void Start(GameEntity& entity, IAnimator& animator) override;
    void Update(GameEntity& entity, IAnimator& animator, float seconds) override;
    bool IsDone(const GameEntity& entity, const IAnimator& animator) override;

private:
    const Vector2 target;
};

// Over and over for some seconds, turned towards something.
class TimedAnimationJob : public IBehaviourJob {
public:
    TimedAnimationJob(std::string animation, float seconds, Cell direction, std::function<void()> then = {})
        : animation(std::move(animation)), secondsLeft(seconds), direction(direction), then(std::move(then)) {}
    void Start(GameEntity& entity, IAnimator& animator) override;
    void Update(GameEntity&, IAnimator&, float seconds) override { secondsLeft -= seconds; }
    bool IsDone(const GameEntity& entity, const IAnimator& animator) override;

private:
    const std::string animation;
    float secondsLeft;
    const Cell direction;
    std::function<void()> then;
};

// Once.
class SpecialAnimationJob : public IBehaviourJob {
public:
    explicit SpecialAnimationJob(std::string animation) : animation(std::move(animation)) {}
    void Start(GameEntity&, IAnimator& animator) override { animator.Play(animation, false, 0); }
    bool IsDone(const GameEntity&, const IAnimator& animator) override { return !animator.IsPlaying(animation); }

private:
    const std::string animation;
};

// What moves a character: it adds to what the character is going to do, or replaces it.
class IAgentBehaviour : public Object {
public:
    virtual void FillQueue(JobQueue& jobs, GameEntity& owner, float seconds) = 0;
};

// Everybody who walks through the park has one. Its behaviours are asked in their order.
class AgentModule : public Object, public IGameEntityModule, public IAnimator {
public:
    explicit AgentModule(std::vector<std::shared_ptr<IAgentBehaviour>> behaviours)
        : behaviours(std::move(behaviours)) {}

    void Advance(float seconds);  // In every frame.
    void AddBehaviourJob(std::shared_ptr<IBehaviourJob> job) { jobs.push_back(std::move(job)); }
    template <class Behaviour>
    Behaviour* GetBehaviour() const {
        for (const auto& behaviour : behaviours) {
            if (auto* found = dynamic_cast<Behaviour*>(behaviour.get())) return found;
        }
        return nullptr;
    }
    void SetSetAnimator(SetAnimator* value);  // That draws it.

    bool IsPlaying(const std::string& name) const override;
    void Play(const std::string& name, bool loop, int startFrame) override;
    Vector3 Direction() const override { return direction; }
    void SetDirection(Vector3 value) override;

private:
    void ShowAnimation();

    std::vector<std::shared_ptr<IAgentBehaviour>> behaviours;
    JobQueue jobs;
    std::shared_ptr<IBehaviourJob> current;
    Ref<SetAnimator> animator;
    std::string animation;
    bool looped = true;
    Vector3 direction;
};

// Along the paths, to wherever the character has been least of late.
class StrollBehaviour : public IAgentBehaviour {
public:
    explicit StrollBehaviour(PathNetwork& paths) : paths(&paths) {}
    void FillQueue(JobQueue& jobs, GameEntity& owner, float seconds) override;

protected:
    virtual std::optional<Cell> SelectCell(GameEntity& owner);
    void Appear(GameEntity& owner, Cell cell);  // As somebody new, who hasn't seen anything yet.
    const Ref<PathNetwork> paths;

private:
    std::optional<Cell> ComeThroughGate(GameEntity& owner);
};

// Looks on every cell whether there is something to do.
class JobBehaviour : public IAgentBehaviour {
public:
    void FillQueue(JobQueue& jobs, GameEntity& owner, float seconds) override;

protected:
    struct JobPossibility {
        JobType Type;
        const char* Animation;
        float Probability = 1;
    };
    virtual void OnNewCell(GameEntity& /*owner*/, Cell /*cell*/) {}
    virtual const std::vector<JobPossibility>& GetPossibilities() const = 0;
    virtual void OnJobDone(JobType type) = 0;

    bool stayOnCell = false;  // There may be more to do.
    JobQueue next;            // What follows the job.

private:
    std::optional<Cell> lastCell;
};

// Staff: does the work of its trade where it finds some.
class ParkWorkerBehaviour : public JobBehaviour {
public:
    ParkWorkerBehaviour(JobType type, std::function<bool()> mayWork)
        : mayWork(std::move(mayWork)), possibilities{{type, "work"}} {}
    void FillQueue(JobQueue& jobs, GameEntity& owner, float seconds) override {
        if (mayWork()) JobBehaviour::FillQueue(jobs, owner, seconds);
    }

protected:
    void OnNewCell(GameEntity&, Cell) override { stayOnCell = false; }
    const std::vector<JobPossibility>& GetPossibilities() const override { return possibilities; }
    void OnJobDone(JobType) override { stayOnCell = true; }

private:
    const std::function<bool()> mayWork;
    const std::vector<JobPossibility> possibilities;
};

// Staff: goes to the nearest work now and then.
class MoveToJobBehaviour : public IAgentBehaviour {
public:
    MoveToJobBehaviour(PathNetwork& paths, JobType type) : paths(&paths), type(type) {}
    void FillQueue(JobQueue& jobs, GameEntity& owner, float seconds) override;

private:
    void PlanWay(Cell start);

    static constexpr float Pause = 10;  // Seconds.
    const Ref<PathNetwork> paths;
    const JobType type;
    float cooldown = Pause;
    std::vector<Cell> way;  // That is left, its end first.
};

}  // namespace Verantis::Pavilo
