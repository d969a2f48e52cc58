/*
 * Runs the advisor's story tasks from handing out to reward. The table lists story tasks with
 * their sub-tasks; a player holds one record for each sub-task, with the count at which it
 * started, and progress is the present count less that start. Tasks come with a level or, on quiet
 * days, from those that are left over. A client has each sub-task evaluated, and the last one to
 * be done finishes the story task and brings its rewards. Records stay in the list afterwards,
 * which keeps a task from being handed out twice.
 */
#include "devserver/calls/StoryTasks.h"

#include <algorithm>
#include <ranges>
#include <set>
#include <utility>

#include "devserver/Catalogue.h"
#include "devserver/Life.h"
#include "devserver/Texts.h"
#include "devserver/calls/Journal.h"
#include "devserver/calls/Level.h"
#include "devserver/calls/Notifications.h"
#include "devserver/calls/Rewards.h"
#include "devserver/calls/TaskCounting.h"

namespace DevServer {

namespace {

// Story task 12 has the sub-tasks 121, 122 and so on, and dividing by 10 leads back to 12. That
// allows nine at most: a tenth would be 130 and belong to story task 13.
constexpr int64_t SubTaskNumbers = 10;  // Between the sub-tasks of two tasks.

JsonList StoryTasks(Request& request) { return ReadTable(request.World, "story-tasks"); }

// --- The catalogue

JsonList SubTasksOf(const Json& storyTask) {
    JsonList subTasks;
    int64_t id = Whole(storyTask.at("id")) * SubTaskNumbers;
    // The place in the table makes the number, and players hold these numbers. New sub-tasks
    // therefore belong at the end; one put in between would shift the meaning of those after it.
    for (const auto& [name, task] : storyTask.at("tasks").as_object()) {
        subTasks.push_back(
            JsonObject{{"id", ++id}, {"name", name}, {"task", task}, {"story_task_id", storyTask.at("id")}});
    }
    return subTasks;
}

JsonList AllSubTasks(Request& request) {
    JsonList all;
    for (const Json& storyTask : StoryTasks(request)) {
        for (const Json& subTask : SubTasksOf(storyTask)) all.push_back(subTask);
    }
    return all;
}

std::string StoryTaskOf(Request& request, const JsonObject& held) {
    JsonList all = AllSubTasks(request);
    const JsonObject* subTask = Find(all, "id", held.at("story_sub_task_id"));
    // A held sub-task that the table no longer has becomes a plain feeding task, so that it can
    // still be counted and finished.
    return subTask ? Text(*subTask, "task") : "feed:1";
}

// --- What the player has

JsonList& HeldTasks(Request& request) { return List(request.State(), "story_tasks"); }

bool BelongsTo(const Json& held, int64_t storyTask) {
    return Whole(held.at("story_sub_task_id")) / SubTaskNumbers == storyTask;
}

// Whoever has enough land, frogs or toilets already needn't buy more for a story.
double StartOfStory(Request& request, const std::string& task) {
    // For these kinds the start is 0, so all that the player has already counts. Other tasks begin
    // at the present count.
    const bool countsAll =
        task.starts_with("expand:") || task.starts_with("buildanimal") || task.starts_with("buildtype:building");
    return countsAll ? 0 : StartOfTask(request, task);
}

JsonObject WithProgress(Request& request, const JsonObject& held) {
    const std::string task = StoryTaskOf(request, held);
    JsonObject answer = held;
    answer["target"] = TargetOfTask(task);
    // With a start of 12 and a count of 17 the progress is 5. Where the count has fallen below the
    // start, it is 0 rather than negative.
    answer["progress"] = std::max(0.0, CountOfTask(request, task) - Number(held, "count"));
    return answer;
}

// Stores a record for each sub-task and returns the same records with their progress, as clients
// read them. Whether the task is held already must be asked before.
JsonList HandOut(Request& request, const Json& storyTask) {
    JsonList subTasks;
    for (const Json& subTask : SubTasksOf(storyTask)) {
        const JsonObject held{{"id", request.World.NewId()},
                              {"user_id", request.Player()},
                              {"story_sub_task_id", subTask.at("id")},
                              {"level", storyTask.at("level")},
                              {"count", StartOfStory(request, Text(subTask.at("task")))},
                              {"read", false},
                              {"was_fullfilled", false},
                              {"sub_task_done", false}};
        HeldTasks(request).push_back(held);
        subTasks.push_back(WithProgress(request, held));
    }
    return subTasks;
}

// True for finished tasks as well, since their records remain.
bool IsHeld(Request& request, const Json& storyTask) {
    const int64_t id = Whole(storyTask.at("id"));
    return std::ranges::any_of(HeldTasks(request), [id](const Json& held) { return BelongsTo(held, id); });
}

// The first of each level comes with it. The others wait for a day without news.
struct StoryTasksByTime {
    JsonList WithLevels;
    JsonList Later;
};
// Both lists keep the order of the table, on which the choice of the task of the day relies.
StoryTasksByTime SortedByTime(Request& request) {
    StoryTasksByTime tasks;
    int64_t level = 0;
    for (const Json& each : StoryTasks(request)) {
        const bool isFirst = std::exchange(level, Whole(each.at("level"))) != level;
        (isFirst ? tasks.WithLevels : tasks.Later).push_back(each);
    }
    return tasks;
}

// Those of the first level, and any that were written for the player's levels since.
void HandOutMissing(Request& request) {
    for (const Json& storyTask : SortedByTime(request).WithLevels) {
        // May run as often as it likes, because held tasks are skipped. It sends no notification.
        if (Whole(storyTask.at("level")) <= Level(request) && !IsHeld(request, storyTask)) HandOut(request, storyTask);
    }
}

bool IsDoneAlready(Request& request, const Json& storyTask) {
    return std::ranges::all_of(SubTasksOf(storyTask), [&](const Json& subTask) {
        const std::string task = Text(subTask.at("task"));
        // This is the progress that the task would have right after being handed out. With a
        // target of 3 and 4 owned, a start of 0 gives 4, which is done.
        return CountOfTask(request, task) - StartOfStory(request, task) >= TargetOfTask(task);
    });
}

int64_t CountOpen(Request& request) {
    std::set<int64_t> open;
    for (const Json& held : HeldTasks(request)) {
        // Counts story tasks, not sub-tasks: the open ones 121 and 122 both give 12, which the set
        // keeps once.
        if (!Flag(held.at("was_fullfilled"))) open.insert(Whole(held.at("story_sub_task_id")) / SubTaskNumbers);
    }
    return std::ssize(open);
}

constexpr const char* DayOfLastTask = "story_task_day";

// Levels get rare, but there is something to come back for each day: first what was written for the latest of them.
// Nobody is asked for what stands there already, and whoever has much to do gets them less often.
void HandOutTaskOfTheDay(Request& request) {
    const int64_t today = Today(request.World);
    // Each open task makes the wait a day longer. With two open and the last one on day 10,
    // nothing comes on day 12, but on day 13 it does. With none open it is the next day.
    if (today - Whole(request.State(), DayOfLastTask) <= CountOpen(request)) return;
    const JsonList later = SortedByTime(request).Later;
    for (const Json& each : std::views::reverse(later)) {
        if (Whole(each.at("level")) > Level(request) || IsHeld(request, each) || IsDoneAlready(request, each)) continue;
        JsonObject storyTask = each.as_object();
        // Changed in a copy, so the table stays as it is. The records take this level, and
        // StoryTasksInfo shows it to the client.
        storyTask["level"] = Level(request);
        HandOut(request, storyTask);
        Notify(request.World, request.Player(), NotificationType::NewStoryTask,
               JsonObject{{"story_task_id", storyTask.at("id")}});
        break;
    }
    // Noted even when nothing suitable was found, so the search isn't repeated on the same day.
    request.State()[DayOfLastTask] = today;
}

static const DueNews knownTaskOfTheDay(HandOutTaskOfTheDay);

// A task may ask for something else than when it was handed out: then it counts from now on.
void CountAnew(Request& request) {
    for (Json& each : HeldTasks(request)) {
        JsonObject& held = each.as_object();
        const std::string task = StoryTaskOf(request, held);
        // A count below the start shows that the start belongs to something else: 40 feedings were
        // noted, but the task now asks for buildings, of which there are 3. Without a new start,
        // progress would stay at 0 for long. Finished sub-tasks are left alone.
        const bool isOther = !Flag(held, "sub_task_done") && CountOfTask(request, task) < Number(held, "count");
        if (isOther) held["count"] = StartOfStory(request, task);
    }
}

JsonObject StoryTasksInfo(Request& request) {
    // Missing tasks are handed out and starts corrected before any progress is worked out, so that
    // the answer already contains both.
    HandOutMissing(request);
    CountAnew(request);
    JsonList storyTasks = StoryTasks(request);
    JsonList held;
    for (const Json& each : HeldTasks(request)) {
        held.push_back(WithProgress(request, each.as_object()));
        // The latest stands last in the advisor's list, which is sorted by level.
        JsonObject* storyTask = Find(storyTasks, "id", Whole(each.at("story_sub_task_id")) / SubTaskNumbers);
        // Only the list of this answer is changed. Records without a level leave that of the
        // table.
        if (storyTask && each.as_object().contains("level")) (*storyTask)["level"] = each.at("level");
    }
    return {{"story_tasks", storyTasks}, {"story_sub_tasks", AllSubTasks(request)}, {"user_sub_tasks", held}};
}

// --- Done

void FinishStoryTask(Request& request, int64_t id, JsonObject& answer) {
    JsonList all = StoryTasks(request);
    const JsonObject* storyTask = Find(all, "id", id);
    // A story task that is gone from the table ends without rewards; its sub-tasks remain done.
    if (!storyTask) return;
    for (Json& held : HeldTasks(request)) {
        // Marks every sub-task, so that CountOpen no longer counts the story task and the next one
        // comes sooner.
        if (BelongsTo(held, id)) held.as_object()["was_fullfilled"] = true;
    }
    Notify(request.World, request.Player(), NotificationType::StoryTaskDone, JsonObject{{"story_task_id", id}});
    const std::string title = "story_task_" + Text(*storyTask, "name") + "_title";
    Remember(request, "advisor_task", {{"name", TextFor(request.World, request.Player(), title)}});
    answer["story_task_done"] = true;
    answer["rewards"] = GiveRewards(request, Text(*storyTask, "reward"));
    answer["granted_xp"] = GrantExperience(request, Whole(*storyTask, "xp"));
}

// The client only asks; whether the task is done follows from the server's own counts.
JsonObject Evaluate(Request& request, const Json&, int64_t id) {
    JsonObject* held = Find(HeldTasks(request), "id", id);
    if (!held) throw ServerException("There is no such task.");
    const int64_t storyTask = Whole(*held, "story_sub_task_id") / SubTaskNumbers;
    const JsonObject counted = WithProgress(request, *held);
    const bool done = Number(counted, "progress") >= Number(counted, "target");
    JsonObject answer{{"user_story_sub_task_id", id},
                      {"story_task_id", storyTask},
                      {"sub_task_done", done},
                      {"progress", Number(counted, "progress") + Number(counted, "count")}};
    // A sub-task that was completed before ends here, too, so asking again brings no second
    // reward.
    if (!done || Flag(*held, "sub_task_done")) return answer;
    const std::string now = DateAndTime(request.World.Now());
    (*held)["sub_task_done"] = true;
    (*held)["CompleteDate"] = now;
    answer["completed"] = now;
    // The present sub-task has to be marked before this, as it is among those looked at.
    const bool allDone = std::ranges::all_of(HeldTasks(request), [storyTask](const Json& each) {
        return !BelongsTo(each, storyTask) || Flag(each.as_object(), "sub_task_done");
    });
    if (allDone) FinishStoryTask(request, storyTask, answer);
    return answer;
}

JsonObject SetRead(Request& request, const Json&, int64_t storyTask) {
    for (Json& held : HeldTasks(request)) {
        if (BelongsTo(held, storyTask)) held.as_object()["read"] = true;
    }
    // The answer is the same when the player holds no such task; then nothing was marked.
    return {{"story_task_id", storyTask}};
}

}  // namespace

// The texts must be equal, amount included. Sub-tasks that are done no longer count.
bool DoesAdvisorAskFor(Request& request, const std::string& task) {
    return std::ranges::any_of(HeldTasks(request), [&](const Json& each) {
        const JsonObject& held = each.as_object();
        return !Flag(held, "sub_task_done") && StoryTaskOf(request, held) == task;
    });
}

JsonList HandOutStoryTasks(Request& request, int64_t level) {
    JsonList handedOut;
    for (const Json& storyTask : SortedByTime(request).WithLevels) {
        // Only this level, not those below it. Calling it again for the same level hands out
        // nothing, as the tasks are held by then.
        if (Whole(storyTask.at("level")) != level || IsHeld(request, storyTask)) continue;
        const Json& id = storyTask.at("id");
        const bool isNews = !IsDoneAlready(request, storyTask);  // Else the next one need not wait for long.
        handedOut.push_back(JsonObject{{"story_task_id", id}, {"sub_tasks", HandOut(request, storyTask)}});
        Notify(request.World, request.Player(), NotificationType::NewStoryTask, JsonObject{{"story_task_id", id}});
        // Starts the wait of HandOutTaskOfTheDay anew.
        if (isNews) request.State()[DayOfLastTask] = Today(request.World);
    }
    return handedOut;
}

static const Answers knownStoryTasks([](Calls& calls) {
    calls.Add("tasks", "getStoryTasksInfo", StoryTasksInfo);
    calls.Add("tasks", "evaluateUserStorySubTask", Evaluate);
    calls.Add("tasks", "storyTaskRead", SetRead);
});

}  // namespace DevServer
