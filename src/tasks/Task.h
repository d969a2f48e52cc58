#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/Listener.h"
#include "engine/base/Object.h"

namespace Verantis::Pavilo {

// A goal as the back end writes it: "build:animal:4:3" is its type, the parameters of the type, and how much it takes.
struct TaskText {
    explicit TaskText(std::string text);  // Throws std::invalid_argument when it ends without a number.
    const std::string& Type() const { return Parts.front(); }
    const std::string& Parameter(size_t number) const;  // From 1. Throws std::invalid_argument.
    int NumberAt(size_t number) const;                  // Likewise for what is no number.
    bool HasParameters(size_t count) const { return Parts.size() == count + 2; }

    std::string Text;
    std::vector<std::string> Parts;  // Type and target included.
    float Target;
};

// Tells a task when to look again.
class TaskTrigger : public Object, public Listener {
public:
    explicit TaskTrigger(IMessageBus* bus) : Listener(bus) {}
    std::function<void()> OnTrigger;

    // With each message that passes the test.
    template <class Message>
    void On(std::function<bool(const Message&)> test) {
        Listen<Message>([this, test = std::move(test)](const Message& message) {
            if (OnTrigger && test(message)) OnTrigger();
        });
    }
    void Remove() { StopListening(); }
};
using TaskTriggerPointer = std::unique_ptr<TaskTrigger>;

// What a list shows for a task: a card, or else a sprite.
struct TaskIcon {
    std::string Sprite = {};
    int CardId = 0;
};

// A goal that the client counts. With a source, each trigger reads the count anew: the goal is reached when it has
// grown by the target since the player got the task. Without one each trigger is a step.
class GameTask : public Object {
public:
    using Count = std::function<float()>;
    GameTask(float target, float startCount, float startProgress, Count count = {});

    // Raised again with each trigger after the goal was reached: whoever asks the back end remembers that it has.
    Event<GameTask&> OnTaskProgress;
    Event<GameTask&> OnTaskFulfilled;

    void AddTrigger(TaskTriggerPointer trigger);
    void UpdateProgress(float newProgress);  // As the back end counts it.
    void Recount();                          // Without waiting for a trigger.
    void Done() { triggers.clear(); }        // It counts no more.
    // Leads the player to where it can be done; empty: as the park is now, there is no such place.
    std::function<void()> FindAction() const { return ActionFinder ? ActionFinder() : nullptr; }

    float CurrentProgress() const { return progress; }  // With the start count.
    float Target() const { return target; }
    float StartCount() const { return startCount; }
    bool IsFinished() const { return progress >= target + startCount; }
    float Missing() const { return std::max(0.0F, target - Achieved()); }
    bool WillFinish() const;           // With what the player has done already.
    std::string ProgressText() const;  // "2/5"
    float ProgressPercent() const;     // From 0 to 1, and beyond.

    std::string TaskString;
    TaskIcon Icon;
    std::function<std::function<void()>()> ActionFinder;
    Count Unanswered;  // What the player has done for it, and the back end has yet to confirm. Shown, but not counted.

private:
    void Evaluate();
    float Achieved() const;
    const float target;
    const float startCount;
    float progress;
    const Count count;
    std::vector<TaskTriggerPointer> triggers;
};
using TaskPointer = std::shared_ptr<GameTask>;

// Features know the types of tasks that are about them.
class ITaskHandler {
public:
    virtual ~ITaskHandler() = default;
    // Null: another handler's. Throws std::invalid_argument for parameters that make no sense.
    virtual TaskPointer CreateTask(const TaskText& text, float startCount, float startProgress) = 0;
    // Likewise. The target is what is still missing.
    virtual std::function<void()> CreateTaskAction(const TaskText& /*text*/) { return {}; }
    virtual void SetIcon(GameTask& /*task*/, const TaskText& /*text*/) {}
};

class ITaskFactory {
public:
    virtual ~ITaskFactory() = default;
    virtual void RegisterTaskHandler(ITaskHandler* handler) = 0;  // Services register when they are made.
    // Throws std::invalid_argument for a text that nobody understands.
    virtual TaskPointer CreateTask(const std::string& text, float startCount, float startProgress) = 0;
    virtual TaskPointer CreateFinishedTask(const std::string& text) = 0;  // That counts nothing.
    // The same for lists of the back end: null, and a line in the log, so that one bad entry costs only itself.
    virtual TaskPointer TryCreateTask(const std::string& text, float startCount, float startProgress) = 0;
};

namespace TaskUtils {

float TargetOf(const std::string& task);  // 0 when the text names none.

// "Feed 20 animals": the text of that name, with the target.
std::string GetTaskText(const std::string& name, const std::string& task);

}  // namespace TaskUtils

}  // namespace Verantis::Pavilo
