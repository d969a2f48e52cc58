#include "devserver/calls/StoryTasks.h"

#include <algorithm>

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

constexpr int64_t SubTaskNumbers = 10;  // Between the sub-tasks of two tasks.

JsonList StoryTasks(Request& request) { return ReadTable(request.World, "story-tasks"); }

// --- The catalogue

JsonList SubTasksOf(const Json& storyTask) {
    JsonList subTasks;
    int64_t id = Whole(storyTask.at("id")) * SubTaskNumbers;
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
    return subTask ? Text(*subTask, "task") : "feed:1";
}

// --- What the player has

JsonList& HeldTasks(Request& request) { return List(request.State(), "story_tasks"); }

bool BelongsTo(const Json& held, int64_t storyTask) {
    return Whole(held.at("story_sub_task_id")) / SubTaskNumbers == storyTask;
}

// Whoever has a larger park, frogs or toilets already needn't buy more for a story about the first.
double StartOfStory(Request& request, const std::string& task) {
    const bool isAboutTheFirst =
        task == "expand:1" || task.starts_with("buildanimal") || task.starts_with("buildtype:building");
    return isAboutTheFirst ? 0 : StartOfTask(request, task);
}

JsonObject WithProgress(Request& request, const JsonObject& held) {
    const std::string task = StoryTaskOf(request, held);
    JsonObject answer = held;
    answer["target"] = TargetOfTask(task);
    answer["progress"] = std::max(0.0, CountOfTask(request, task) - Number(held, "count"));
    return answer;
}

JsonList HandOut(Request& request, const Json& storyTask) {
    JsonList subTasks;
    for (const Json& subTask : SubTasksOf(storyTask)) {
        const JsonObject held{{"id", request.World.NewId()},
                              {"user_id", request.Player()},
                              {"story_sub_task_id", subTask.at("id")},
                              {"count", StartOfStory(request, Text(subTask.at("task")))},
                              {"read", false},
                              {"was_fullfilled", false},
                              {"sub_task_done", false}};
        HeldTasks(request).push_back(held);
        subTasks.push_back(WithProgress(request, held));
    }
    return subTasks;
}

// Those of the first level, and any that were written for the player's levels since.
void HandOutMissing(Request& request) {
    for (const Json& storyTask : StoryTasks(request)) {
        const int64_t id = Whole(storyTask.at("id"));
        const bool isHeld =
            std::ranges::any_of(HeldTasks(request), [id](const Json& held) { return BelongsTo(held, id); });
        if (!isHeld && Whole(storyTask.at("level")) <= Level(request)) HandOut(request, storyTask);
    }
}

// A task may ask for something else than when it was handed out: then it counts from now on.
void CountAnew(Request& request) {
    for (Json& each : HeldTasks(request)) {
        JsonObject& held = each.as_object();
        const std::string task = StoryTaskOf(request, held);
        const bool isOther = !Flag(held, "sub_task_done") && CountOfTask(request, task) < Number(held, "count");
        if (isOther) held["count"] = StartOfStory(request, task);
    }
}

JsonObject StoryTasksInfo(Request& request) {
    HandOutMissing(request);
    CountAnew(request);
    JsonList held;
    for (const Json& each : HeldTasks(request)) held.push_back(WithProgress(request, each.as_object()));
    return {{"story_tasks", StoryTasks(request)}, {"story_sub_tasks", AllSubTasks(request)}, {"user_sub_tasks", held}};
}

// --- Done

void FinishStoryTask(Request& request, int64_t id, JsonObject& answer) {
    JsonList all = StoryTasks(request);
    const JsonObject* storyTask = Find(all, "id", id);
    if (!storyTask) return;
    for (Json& held : HeldTasks(request)) {
        if (BelongsTo(held, id)) held.as_object()["was_fullfilled"] = true;
    }
    Notify(request.World, request.Player(), NotificationType::StoryTaskDone, JsonObject{{"story_task_id", id}});
    const std::string title = "story_task_" + Text(*storyTask, "name") + "_title";
    Remember(request, "advisor_task", {{"name", TextFor(request.World, request.Player(), title)}});
    answer["story_task_done"] = true;
    answer["rewards"] = GiveRewards(request, Text(*storyTask, "reward"));
    answer["granted_xp"] = GrantExperience(request, Whole(*storyTask, "xp"));
}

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
    if (!done || Flag(*held, "sub_task_done")) return answer;
    const std::string now = DateAndTime(request.World.Now());
    (*held)["sub_task_done"] = true;
    (*held)["CompleteDate"] = now;
    answer["completed"] = now;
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
    return {{"story_task_id", storyTask}};
}

}  // namespace

JsonList HandOutStoryTasks(Request& request, int64_t level) {
    JsonList handedOut;
    for (const Json& storyTask : StoryTasks(request)) {
        if (Whole(storyTask.at("level")) != level) continue;
        const Json& id = storyTask.at("id");
        handedOut.push_back(JsonObject{{"story_task_id", id}, {"sub_tasks", HandOut(request, storyTask)}});
        Notify(request.World, request.Player(), NotificationType::NewStoryTask, JsonObject{{"story_task_id", id}});
    }
    return handedOut;
}

static const Answers knownStoryTasks([](Calls& calls) {
    calls.Add("tasks", "getStoryTasksInfo", StoryTasksInfo);
    calls.Add("tasks", "evaluateUserStorySubTask", Evaluate);
    calls.Add("tasks", "storyTaskRead", SetRead);
});

}  // namespace DevServer
