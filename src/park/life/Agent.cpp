/*
 * Moves characters through a park, frame by frame. In Advance a finished job leaves the queue, the
 * behaviours then add to the rest or replace it, and the job at the front is started if it is new
 * and updated. Strolling and walking to work fill only an empty queue, one step at a time, so the
 * one asked first wins, while work found on a cell throws out what is queued. Jobs see the module
 * as an IAnimator, which remembers animation and direction for the SetAnimator.
 */
#include "park/life/Agent.h"

#include <algorithm>
#include <cmath>

#include "core/ServiceLocator.h"
#include "engine/data/Random.h"
#include "park/life/JobProvider.h"
#include "park/model/SpatialModule.h"
#include "park/view/animation/SetAnimator.h"

namespace Verantis::Pavilo {

namespace {

constexpr float WalkingSpeed = 1.3F;  // Cells per second.
// In cells. Update and IsDone of MoveToJob must share it: if IsDone were stricter, a character
// could stop short and never finish.
constexpr float Arrived = 0.1F;

// The pictures look towards one side, and are mirrored for the other.
void TurnTo(GameEntity& entity, IAnimator& animator, Vector2 heading) {
    const float largest = std::max(std::abs(heading.x), std::abs(heading.y));
    if (largest == 0) return;
    // True if the larger component is positive. Off the diagonals, mirrored then means that x
    // outweighs y: (1, 0) and (-1, 0) are mirrored, (0, 1) and (0, -1) are not.
    const bool ahead = std::max(heading.x, heading.y) == largest;
    const bool mirrored = ahead ? heading.x > heading.y : heading.x < heading.y;
    if (entity.Spatial->Flipped() != mirrored) entity.Spatial->Flip();
    animator.SetDirection({heading.x, 0, -heading.y});
}

}  // namespace

Vector2 MiddleOf(Cell cell) { return {static_cast<float>(cell.X) + 0.5F, static_cast<float>(cell.Y) + 0.5F}; }

void EnterPark(IEntityManager& park, const GameEntityPointer& character, Cell cell) {
    park.AddEntity(character);
    const Vector2 place = MiddleOf(cell);
    character->Spatial->MoveTo(place.x, place.y);
}

// --- Jobs

void MoveToJob::Start(GameEntity&, IAnimator& animator) { animator.Play("walk", true, 0); }

void MoveToJob::Update(GameEntity& entity, IAnimator& animator, float seconds) {
    const Vector2 way = target - Vector2{entity.Spatial->X(), entity.Spatial->Y()};
    const float distance = way.Length();
    // Also keeps a distance of 0 out of the divisions below.
    if (distance < Arrived) return;
    TurnTo(entity, animator, way * (1 / distance));
    // Never beyond the target: with 2 cells to go, 0.1 seconds move 0.13 cells, and 5 seconds the
    // whole 2 instead of 6.5.
    const Vector2 step = way * (std::min(distance, WalkingSpeed * seconds) / distance);
    entity.Spatial->MoveTo(entity.Spatial->X() + step.x, entity.Spatial->Y() + step.y);
}

bool MoveToJob::IsDone(const GameEntity& entity, const IAnimator&) {
    return (target - Vector2{entity.Spatial->X(), entity.Spatial->Y()}).Length() < Arrived;
}

void TimedAnimationJob::Start(GameEntity& entity, IAnimator& animator) {
    TurnTo(entity, animator, {static_cast<float>(direction.X), static_cast<float>(direction.Y)});
    animator.Play(animation, true, 0);
}

bool TimedAnimationJob::IsDone(const GameEntity&, const IAnimator&) {
    if (secondsLeft >= 0) return false;
    // Asking has an effect here: the first true answer runs the callback, which is taken out
    // beforehand so that asking again doesn't run it twice.
    if (const auto callback = std::exchange(then, {})) callback();
    return true;
}

// --- The character

void AgentModule::Advance(float seconds) {
    if (!Owner || !Owner->Spatial) return;
    if (current && current->IsDone(*Owner, *this)) {
        // Before the behaviours are asked, so that they find the queue empty and supply the next
        // step without an idle frame between.
        if (!jobs.empty() && jobs.front() == current) jobs.pop_front();
        current = nullptr;
    }
    for (const auto& behaviour : behaviours) behaviour->FillQueue(jobs, *Owner, seconds);
    if (jobs.empty()) {
        current = nullptr;
        return Play("idle", true, 0);
    }
    // A behaviour may have replaced the queue during a job. The old job isn't asked IsDone again,
    // so a TimedAnimationJob that is cut short never calls back.
    if (jobs.front() != current) {
        current = jobs.front();
        current->Start(*Owner, *this);
    }
    current->Update(*Owner, *this, seconds);
}

void AgentModule::SetSetAnimator(SetAnimator* value) {
    if (animator == value) return;
    animator = value;
    ShowAnimation();
}

void AgentModule::Play(const std::string& name, bool loop, int) {
    if (animation == name && looped && loop) return;
    animation = name;
    looped = loop;
    if (animator) animator->Animation.SetForceAnimation("");  // The same one again begins anew.
    ShowAnimation();
}

void AgentModule::SetDirection(Vector3 value) {
    direction = value;
    ShowAnimation();
}

// Each animation is drawn from behind and, under a further name, from the front.
void AgentModule::ShowAnimation() {
    if (!animator || animation.empty()) return;
    // The same test as in TurnTo, with z as the negative y: heading (0, 1) gives "walk_forward",
    // heading (0, -1) plain "walk".
    const bool forward = std::max(direction.x, -direction.z) == std::max(std::abs(direction.x), std::abs(direction.z));
    const std::string wanted = forward ? animation + "_forward" : animation;
    animator->Animation.LoopAnimation = looped;
    if (animator->Animation.ForceAnimation() != wanted) animator->Animation.SetForceAnimation(wanted);
}

bool AgentModule::IsPlaying(const std::string& name) const {
    // False without an animator, so that a SpecialAnimationJob ends at its next check instead of
    // blocking the queue.
    return animator && animation == name && !animator->Animation.AnimationFinished();
}

// --- Behaviours

void StrollBehaviour::Appear(GameEntity& owner, Cell cell) {
    paths->ForgetVisits(owner);
    const Vector2 place = MiddleOf(cell);
    owner.Spatial->MoveTo(place.x, place.y);
}

// Returns the cell where the character now stands, so the job made from it is done at the next
// check. Without a gate nothing is moved or queued.
std::optional<Cell> StrollBehaviour::ComeThroughGate(GameEntity& owner) {
    const std::optional<Cell> entrance = paths->GetNearestCell(PathNetwork::Gate);
    if (entrance) Appear(owner, *entrance);
    return entrance;
}

std::optional<Cell> StrollBehaviour::SelectCell(GameEntity& owner) {
    constexpr float ChanceToLeave = 0.005F;  // One by one. The player may be about to lay the missing path.
    const Cell cell = owner.Spatial->Anchor();
    paths->VisitCell(cell, owner);
    const std::vector<Cell> ways = paths->GetNextCells(cell);
    if (ways.empty()) {
        const std::optional<Cell> path = paths->GetCellAcrossLawn(cell);
        return path ? path : ComeThroughGate(owner);
    }
    if (GameRandom().Fraction() < ChanceToLeave && paths->IsForgotten(cell)) return ComeThroughGate(owner);
    // Nobody turns back on the way to something new: that is for its end, where no lane leads on.
    std::vector<Cell> onward = ways;
    // Looks one cell further: from (3, 4), the way (4, 4) stays only if (5, 4) is a path too and
    // (4, 4) is unvisited. If none stays, all ways count again.
    std::erase_if(onward,
                  [&](Cell way) { return !paths->IsNode(way + (way - cell)) || paths->WasVisited(way, owner); });
    return paths->GetLeastVisitedCell(onward.empty() ? ways : onward, owner);
}

void StrollBehaviour::FillQueue(JobQueue& jobs, GameEntity& owner, float) {
    if (!jobs.empty() || !paths) return;
    if (const auto cell = SelectCell(owner)) jobs.push_back(std::make_shared<MoveToJob>(*cell));
}

void JobBehaviour::FillQueue(JobQueue& jobs, GameEntity& owner, float) {
    const Cell cell = owner.Spatial->Anchor();
    // Once per cell, even in the middle of a walk, unless stayOnCell asks for another look.
    // OnNewCell comes first and may reset that flag, as in ParkWorkerBehaviour.
    if (stayOnCell || lastCell != cell) {
        lastCell = cell;
        OnNewCell(owner, cell);
        for (const JobPossibility& possibility : GetPossibilities()) {
            if (possibility.Probability <= 0 || GameRandom().Fraction() > possibility.Probability) continue;
            const auto providers = Service<IJobProviderRegistry>()->GetJobProvidersAt(cell);
            const auto found = std::ranges::find_if(
                providers, [&](const IJobProvider* provider) { return provider->HasJob(possibility.Type); });
            if (found == providers.end()) continue;
            const auto work = [this, provider = Ref<IJobProvider>(*found), type = possibility.Type] {
                if (!provider || !provider->HasJob(type)) return;  // Somebody else was faster.
                provider->DoJob(type);
                OnJobDone(type);
            };
            constexpr float SecondsOfWork = 2;
            // Drops everything queued, an unfinished step included. The first possibility that
            // finds a provider wins.
            jobs = {std::make_shared<TimedAnimationJob>(possibility.Animation, SecondsOfWork,
                                                        (*found)->GetJobDirection(cell), work)};
            break;
        }
    }
    if (next.empty()) return;  // As in nearly all frames.
    jobs.insert(jobs.end(), next.begin(), next.end());
    next.clear();
}

// Step by step: the player may change the paths meanwhile.
void MoveToJobBehaviour::FillQueue(JobQueue& jobs, GameEntity& owner, float seconds) {
    cooldown -= seconds;
    if (!jobs.empty() || !paths) return;
    const Cell cell = owner.Spatial->Anchor();
    if (way.empty() && cooldown <= 0 && paths->IsNode(cell)) PlanWay(cell);
    if (way.empty()) return;
    const Cell next = way.back();
    way.pop_back();
    // The way may be some steps old. If this link has gone since, the rest is given up, and
    // planning waits for the cooldown.
    if (!paths->IsConnected(cell, next)) return way.clear();
    jobs.push_back(std::make_shared<MoveToJob>(next));
}

// To the nearest work that can be reached.
void MoveToJobBehaviour::PlanWay(Cell start) {
    // Set even if nothing is found, so that the search runs at most once in 10 seconds.
    cooldown = Pause;
    for (const Cell work : Service<IJobProviderRegistry>()->GetCellsWithJob(start, type)) {
        way = paths->FindPath(start, work);
        if (way.empty()) continue;
        // FillQueue takes steps off the end: start, a, b becomes b, a, start, and without the
        // start, a is next.
        std::ranges::reverse(way);
        return way.pop_back();  // The start.
    }
}

}  // namespace Verantis::Pavilo
