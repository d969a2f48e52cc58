/*
 * Reads the story task records out of the back end's JSON and answers for a whole task from its
 * sub-tasks. Titles and stories are no part of that JSON: TextOf looks them up by a key that it
 * builds from the task's name. A user's sub-task may come with flat keys or in a nested block, and
 * both fill the same fields.
 */
#include "tasks/story/StoryTaskRecords.h"

#include <algorithm>

#include "backend/IUserManager.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "engine/draw/Text.h"

namespace Verantis::Pavilo {

std::string VOStoryTask::Title() const { return TextOf("title"); }
std::string VOStoryTask::Introduction() const { return TextOf("introduction"); }
std::string VOStoryTask::End() const { return TextOf("finished"); }

// A Name of "lions" and the part "title" give the key "story_task_lions_title". While there is no
// user, the name in the text stays empty.
std::string VOStoryTask::TextOf(const char* part) const {
    const auto* user = Service<IUserManager>()->User();
    return Loca::Get("story_task_" + Name + "_" + part, {{"username", user ? WithoutMarkup(user->Username()) : ""}});
}

void VOStoryTask::Fields(JsonFields& json) {
    json("id", Id)("name", Name)("xp", Xp)("level", Level)("character", Character);
    // The rewards arrive as one text, which is parsed into the list.
    json("reward", *this, [](const Json& text, VOStoryTask& task) { task.Rewards = VOReward::ParseList(text.Text()); });
}

// The record may also come below a key of its own, where all is text.
static void ReadNested(const Json& json, VOUserStorySubTask& task) {
    task.Id = static_cast<int>(json["id"].Whole());
    task.UserId = static_cast<int>(json["user_id"].Whole());
    task.StorySubTaskId = static_cast<int>(json["story_sub_task_id"].Whole());
    task.Count = static_cast<int>(json["count"].Whole());
    task.Read = json["read"].Text() == "1";
    if (!json["completed"].IsNull()) task.CompleteDate = json["completed"].As<std::optional<DateTime>>();
}

void VOUserStorySubTask::Fields(JsonFields& json) {
    json("id", Id)("user_id", UserId)("story_sub_task_id", StorySubTaskId)("count", Count)("read", Read);
    json("CompleteDate", CompleteDate)("was_fullfilled", WasFullfilled)("sub_task_done", SubTaskDone);
    json("progress", Progress)("target", Target)("granted_xp", GrantedXp)("rewards", Rewards);
    json("user_story_sub_task", *this, ReadNested);
}

// True without sub-tasks as well, so whoever needs a task that is really done has to rule that
// out. Open ones need their TaskEvaluator here.
bool StoryTaskInfo::IsFullfilled() const {
    return std::ranges::all_of(SubTasks, [](const auto& each) { return each->IsFinished(); });
}
bool StoryTaskInfo::Read() const {
    return std::ranges::all_of(SubTasks, [](const auto& each) { return each->WasFullfilled || each->Read; });
}
// The sub-tasks are shared, so other holders of the same records see the change.
void StoryTaskInfo::SetRead(bool value) {
    for (const UserStorySubTaskPointer& each : SubTasks) each->Read = value;
}

void EvaluateUserStorySubTaskResponse::Fields(JsonFields& json) {
    json("sub_task_done", SubTaskDone)("user_story_sub_task_id", UserStorySubTaskId)("completed", Completed);
    json("story_task_id", StoryTaskId)("story_task_done", StoryTaskDone)("granted_xp", GrantedXp)("progress", Progress);
    // The list lies one level deeper, under a second "rewards".
    json("rewards", Rewards, [](const Json& block) { return ReadRewards(block["rewards"]); });
}

}  // namespace Verantis::Pavilo
