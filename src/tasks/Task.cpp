/*
 * Turns task texts into tasks that keep count and report progress. The factory parses a text and
 * asks the handlers in the order in which they registered; the first to return a task wins, so
 * handlers must register before their texts arrive. From then on the task moves by triggers, by
 * Recount or by numbers from outside, and raises progress before fulfilment.
 */
#include "tasks/Task.h"

#include <algorithm>
#include <stdexcept>

#include "core/ILocalization.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "core/StringUtils.h"
#include "engine/data/Text.h"

namespace Verantis::Pavilo {

// --- Texts

static float ReadTarget(const std::string& text, const std::string& target) {
    const std::optional<double> number = ParseNumber(target);
    if (!number) throw std::invalid_argument("no target in the task " + text);
    return static_cast<float>(*number);
}

// Each member is made from the one before, so their order in the struct matters.
// "build:animal:4:3" gives four parts and the target 3.
TaskText::TaskText(std::string text)
    : Text(std::move(text)), Parts(Split(Text, ':')), Target(ReadTarget(Text, Parts.back())) {}

// The target is a part too: for "feed:20", Parameter(1) gives "20" and does not throw.
// HasParameters checks the exact number.
const std::string& TaskText::Parameter(size_t number) const {
    if (number >= Parts.size()) throw std::invalid_argument("something is missing in the task " + Text);
    return Parts[number];
}

int TaskText::NumberAt(size_t number) const {
    const std::optional<int64_t> value = ParseWhole(Parameter(number));
    if (!value) throw std::invalid_argument(Parts[number] + " is no number in the task " + Text);
    return static_cast<int>(*value);
}

float TaskUtils::TargetOf(const std::string& task) {
    return static_cast<float>(ParseNumber(Split(task, ':').back()).value_or(0));
}

std::string TaskUtils::GetTaskText(const std::string& name, const std::string& task) {
    return Loca::Get("task_" + name, {{"amount", TargetOf(task)}});
}

// --- A task

GameTask::GameTask(float target, float startCount, float startProgress, Count count)
    : target(target), startCount(startCount), progress(startCount + startProgress), count(std::move(count)) {}

void GameTask::AddTrigger(TaskTriggerPointer trigger) {
    // The bare this holds because the task owns the trigger.
    trigger->OnTrigger = [this] { Evaluate(); };
    triggers.push_back(std::move(trigger));
}

// Whoever hears of it may drop the task.
void GameTask::Evaluate() {
    // A listener to the progress event may destroy the task; the reference then turns null, and
    // the last line touches no members.
    const Ref<GameTask> self = this;
    // With a start count of 4 and a target of 3 the goal is 7. A count of 6 reports progress, 7
    // also fulfils, and a later drop leaves the progress as it was.
    const float reached = count ? count() : progress + 1;
    if (reached > progress) {
        progress = reached;
        OnTaskProgress(*this);
    }
    if (self && reached >= target + startCount) OnTaskFulfilled(*this);
}

void GameTask::Recount() {
    // Without a source, Evaluate would add a step that nobody made.
    if (count) Evaluate();
}

void GameTask::UpdateProgress(float newProgress) {
    const Ref<GameTask> self = this;
    // The new number includes the start count and, unlike in Evaluate, may be lower than the old
    // one. An unchanged number raises no progress, but a finished task still reports fulfilment.
    if (std::exchange(progress, newProgress) != newProgress) OnTaskProgress(*this);
    if (self && IsFinished()) OnTaskFulfilled(*this);
}

float GameTask::Achieved() const {
    const float counted = progress - startCount;
    // Unconfirmed work fills up to the target at most and never lowers the count. With a target of
    // 5, 3 counted and 4 unanswered show 5; 6 counted and 1 unanswered show 6.
    return Unanswered ? std::max(counted, std::min(target, counted + Unanswered())) : counted;
}

bool GameTask::WillFinish() const { return !IsFinished() && Achieved() >= target; }

std::string GameTask::ProgressText() const {
    return StringUtils::FormatNumber(Achieved()) + "/" + StringUtils::FormatNumber(target);
}

float GameTask::ProgressPercent() const { return target <= 0 ? 1 : Achieved() / target; }

// --- The factory

namespace {

class TaskFactory : public Object, public ITaskFactory {
public:
    void RegisterTaskHandler(ITaskHandler* handler) override { handlers.push_back(handler); }

    TaskPointer CreateTask(const std::string& text, float startCount, float startProgress) override {
        const TaskText parsed(text);
        for (ITaskHandler* handler : handlers) {
            TaskPointer task = handler->CreateTask(parsed, startCount, startProgress);
            if (!task) continue;
            task->TaskString = text;
            // The task stores this function itself, so it refers to the task by reference; a
            // shared pointer would keep the task alive forever. Missing() is read at each call.
            task->ActionFinder = [this, parsed, &made = *task] {
                TaskText rest = parsed;
                rest.Target = made.Missing();
                return FindAction(rest);
            };
            // All handlers are asked, not just the maker, so a later one can replace the icon.
            for (ITaskHandler* each : handlers) each->SetIcon(*task, parsed);
            return task;
        }
        throw std::invalid_argument("Cannot create task for string: " + text);
    }

    TaskPointer CreateFinishedTask(const std::string& text) override {
        const float target = TaskText(text).Target;
        // Progress starts at the target with a start count of 0, so IsFinished holds at once.
        auto task = std::make_shared<GameTask>(target, 0.0F, target);
        task->TaskString = text;
        return task;
    }

    TaskPointer TryCreateTask(const std::string& text, float startCount, float startProgress) override {
        try {
            return CreateTask(text, startCount, startProgress);
        } catch (const std::invalid_argument& error) {
            Logger::Log(std::string("[Tasks]") + error.what(), LogLevel::Warning);
            return nullptr;
        }
    }

private:
    std::function<void()> FindAction(const TaskText& text) const {
        for (ITaskHandler* handler : handlers) {
            if (auto action = handler->CreateTaskAction(text)) return action;
        }
        return {};
    }

    std::vector<ITaskHandler*> handlers;
};

}  // namespace

static const Offer<ITaskFactory, TaskFactory> offerTaskFactory;

}  // namespace Verantis::Pavilo
