// The small tasks at the edge of the park, and the achievements.
#include "devserver/calls/TaskCalls.h"

#include <algorithm>
#include <optional>
#include <set>
#include <tuple>

#include "devserver/Catalogue.h"
#include "devserver/Life.h"
#include "devserver/Texts.h"
#include "devserver/calls/Journal.h"
#include "devserver/calls/Level.h"
#include "devserver/calls/ParkSimulation.h"
#include "devserver/calls/Payment.h"
#include "devserver/calls/StoryTasks.h"
#include "devserver/calls/TaskCounting.h"
#include "devserver/friends/FriendHelp.h"
#include "engine/data/Text.h"

namespace DevServer {

namespace {

// --- Small tasks

constexpr size_t FirstTasks = 3;
// GenerateTask hands out nothing once this many are held, while UserTasksAndProgress fills up only
// to FirstTasks. GiveSmallTask itself doesn't look at either number.
constexpr size_t MostTasks = 5;

// A reference into the player's state: whatever is pushed or removed through it changes what the
// player holds.
JsonList& UserTasks(Request& request) { return List(Object(request.State(), "mini_tasks"), "held"); }

// The first tasks would bore players of later levels.
bool SuitsLevel(const Json& task, int64_t level) {
    // An "until" of 0 means no upper end. With level 5 and until 8 a task suits levels 5 to 8,
    // with until 0 it suits level 5 and all later ones.
    const int64_t last = Whole(task.at("until"));
    return Whole(task.at("level")) <= level && (last == 0 || level <= last);
}

// The next piece may be for sale later only, and some day the player has bought the last.
std::optional<int64_t> PriceOfLand(Request& request) {
    // The entry is named after the number of pieces bought so far: after three expansions it is
    // "expand_park_fee3". If there is no such entry, or its level is still too high, the result is
    // empty, and no task asks for land.
    const std::string expansions = std::to_string(Whole(OwnPark(request).at("park").at("expansions")));
    const Json& option = Member(request.World.Data("buy-options").as_object(), "expand_park_fee" + expansions);
    if (!option.is_object() || Whole(option.at("min_level")) > Level(request)) return {};
    return Whole(option.at("price"));
}
bool AsksForLand(const std::string& task) { return task.starts_with("expand:"); }

// Keeps back tasks that the player couldn't finish today however hard they tried: land that isn't
// for sale, or a friend's star with fewer than two friends in need.
bool CanBeDoneToday(Request& request, const std::string& task) {
    constexpr int64_t FriendsToAStar = 2;  // Each brings half of it, once a day.
    if (AsksForLand(task)) return PriceOfLand(request).has_value();
    return !task.starts_with("friendstar:") || FriendsInNeed(request) >= FriendsToAStar;
}

// Looks up the table entry behind a held task. If the table has no such id, the player's task is
// treated as "feed:1" without experience, so that callers can go on counting and finishing it. The
// result is a copy, as the table read here ends with the function.
JsonObject TaskOf(Request& request, const JsonObject& userTask) {
    JsonList tasks = ReadTable(request.World, "mini-tasks");
    const JsonObject* task = Find(tasks, "id", userTask.at("task_id"));
    return task ? *task : JsonObject{{"task", "feed:1"}, {"xp", 0}};
}

// What players do anyway.
bool IsChore(const std::string& task) {
    // Only the part before the first colon counts: "feed:20" is a chore, but "collect_park:500" is
    // not, since its first part is "collect_park" and not "collect".
    static const std::set<std::string> chores{"feed", "clean", "entertain", "water", "collect", "removetrash"};
    return chores.contains(task.substr(0, task.find(':')));
}

bool IsBeginner(Request& request) { return Level(request) <= 8; }

// Who has played for a while wants to build and to breed.
bool HasEnoughChores(Request& request) {
    // From level 9 on, two chores among the held tasks are enough. GenerateTask then only ranks
    // further chores lower; it can still give one if nothing else fits.
    constexpr std::ptrdiff_t Most = 2;
    const auto isChore = [&](const Json& held) { return IsChore(Text(TaskOf(request, held.as_object()), "task")); };
    return !IsBeginner(request) && std::ranges::count_if(UserTasks(request), isChore) >= Most;
}

// What visitors pay at the gate lies there unseen by whoever builds elsewhere.
bool IsAboutFullTill(Request& request, const Json& task) {
    // The till has to be at least half full before the task jumps the queue in GenerateTask.
    constexpr double Full = 0.5;
    return Text(task.at("name")) == "collect_park" && FillingOfTill(request.World, OwnPark(request)) >= Full;
}

// Whoever still has room doesn't think of land, and finds no use for their coins.
bool IsAboutLandInReach(Request& request, const Json& task) {
    // Up to level 8 land never gets precedence, though a task for it can still come up in its
    // ordinary turn.
    if (!AsksForLand(Text(task.at("task"))) || IsBeginner(request)) return false;
    const std::optional<int64_t> price = PriceOfLand(request);
    return price && *price <= Money(request, Currency::Coins);
}

bool IsWorthAsking(Request& request, const std::string& task) {
    if (!CanBeDoneToday(request, task)) return false;
    if (DoesAdvisorAskFor(request, task)) return false;  // It would be praised twice in the same words.
    const double count = CountOfTask(request, task);
    // For tasks that count only what is new, start and count are equal here, so the difference is
    // 0: "feed:10" after 200 feedings is still open. Tasks that are reached once start at 0:
    // "visitorsonce:50" is already done for a park that has had 60, and isn't offered.
    const bool isDone = count - StartOfTask(request, task) >= TargetOfTask(task);  // A level, for example.
    const bool hasOne = task.starts_with("buildtype:") && count > 0;  // Nobody needs a second toilet so soon.
    return !isDone && !hasOne;
}

// One that doesn't look like those that the player has, and that they have not had for long.
JsonList GenerateTask(Request& request, const Json&) {
    // A copy of the ids of earlier tasks, the latest at the end. The rank below searches it
    // backwards.
    const JsonList done = List(Object(request.State(), "mini_tasks"), "done");
    JsonList& held = UserTasks(request);
    if (held.size() >= MostTasks) return {};
    JsonList tasks = ReadTable(request.World, "mini-tasks");
    // Smaller ranks come first, and false sorts before true: timely tasks lead, then those that
    // aren't a surplus chore, then those done longest ago. With done = [4, 7, 9], task 9 gets 3,
    // task 4 gets 1, and a task never done gets 0, so it precedes both. Whether there are enough
    // chores is worked out once, as it is the same for every task.
    const auto rank = [&, hasEnoughChores = HasEnoughChores(request)](const Json& task) {
        const auto lastDone = std::find(done.rbegin(), done.rend(), task.at("id"));
        const bool isTimely = IsAboutFullTill(request, task) || IsAboutLandInReach(request, task);
        return std::tuple(!isTimely, hasEnoughChores && IsChore(Text(task.at("task"))), done.rend() - lastDone);
    };
    // Being stable, the sort leaves tasks of equal rank in the order of the table, which therefore
    // decides what a new player gets first.
    std::ranges::stable_sort(tasks, {}, rank);
    for (const Json& task : tasks) {
        // Held tasks know only their id, so the image is looked up in the table. As a task has the
        // same image as itself, this also keeps the player from getting one twice. A held task
        // that the table doesn't have blocks nothing.
        const auto looksLikeIt = [&](const Json& each) {
            const JsonObject* other = Find(tasks, "id", each.at("task_id"));
            return other && other->at("image") == task.at("image");
        };
        // The first task in order of rank that passes all three tests is given, so a high rank
        // never overrides the level or a task that can't be done. The costlier counting comes last
        // and is skipped when an earlier test fails.
        const bool isNext = SuitsLevel(task, Level(request)) && std::ranges::none_of(held, looksLikeIt) &&
                            IsWorthAsking(request, Text(task.at("task")));
        if (isNext) return {GiveSmallTask(request, Whole(task.at("id")))};
    }
    // Empty when no task fits. UserTasksAndProgress relies on this to end its loop.
    return {};
}

// Needs a userTask that isn't a reference into the held list: Remove destroys the entry there, and
// its task_id is still read afterwards. Both callers pass copies.
void TakeBack(Request& request, const JsonObject& userTask) {
    Remove(UserTasks(request), "id", Whole(userTask, "id"));
    JsonList& latest = List(Object(request.State(), "mini_tasks"), "done");  // Each once, the latest last.
    // Removing the id before appending it moves it to the end: [4, 7, 9] becomes [7, 9, 4] when
    // task 4 is done. GenerateTask then ranks it behind all the others of its kind.
    RemoveIf(latest, [&](const Json& each) { return each == userTask.at("task_id"); });
    latest.push_back(userTask.at("task_id"));
}

// Whoever doesn't want to invite anybody finds something else in its place the next day.
void TakeBackInvitations(Request& request) {
    // Goes through a copy, because TakeBack removes entries from the real list during the loop.
    for (const Json& each : JsonList(UserTasks(request))) {
        const JsonObject& held = each.as_object();
        const bool isInvitation = Text(TaskOf(request, held), "task").starts_with("friendinvite:");
        if (isInvitation && Whole(held, "day") != Today(request.World)) TakeBack(request, held);
    }
}

JsonList UserTasksAndProgress(Request& request) {
    // Comes before filling up, so that the place of an old invitation is free for another task in
    // the same answer. The invitation has just moved to the end of "done", which makes others of
    // its rank go first.
    TakeBackInvitations(request);
    while (UserTasks(request).size() < FirstTasks && !GenerateTask(request, nullptr).empty()) continue;
    JsonList answer;
    for (const Json& each : UserTasks(request)) {
        const JsonObject& task = each.as_object();
        // Only what was reached since the task was given counts: 207 feedings with a stored count
        // of 200 are 7. What stands in the park can also become less than at the start, hence the
        // lower bound of 0 below.
        const double reached = CountOfTask(request, Text(TaskOf(request, task), "task")) - Number(task, "count");
        answer.push_back(JsonObject{{"user_task", task}, {"task_done", false}, {"progress", std::max(0.0, reached)}});
    }
    return answer;
}

// Pays out at most once per held task: a finished one leaves the list, and asking for it again
// throws. An unfinished one stays as it is, and only its progress is reported.
JsonObject EvaluateTask(Request& request, const Json&, int64_t id) {
    const JsonObject* held = Find(UserTasks(request), "id", id);
    if (!held) throw ServerException("There is no such task.");
    // Copied, since TakeBack below removes the entry that held points to.
    const JsonObject userTask = *held;
    const JsonObject task = TaskOf(request, userTask);
    const std::string text = Text(task, "task");
    const double count = CountOfTask(request, text);
    const bool done = count - Number(userTask, "count") >= TargetOfTask(text);
    JsonObject answer{{"user_task_id", id}, {"task_done", done}, {"progress", count}, {"new_tasks", JsonList()}};
    if (!done) return answer;
    TakeBack(request, userTask);
    answer["granted_xp"] = GrantExperience(request, Whole(task, "xp"));
    // Chosen after TakeBack, which has made room even for a player with five tasks and has put the
    // finished one last in line. The experience has been granted by then too. The list holds one
    // task or none.
    answer["new_tasks"] = GenerateTask(request, nullptr);
    return answer;
}

// --- Achievements

constexpr int64_t AchievementNumbers = 10;  // Between the numbers of two names.

// Makes one achievement out of each target of a family, with qualities counted from 1. Ids come
// from the positions in the table and are the keys under which finished ones are stored, so new
// families belong at the end, and new targets at the end of their family.
JsonList Achievements(Request& request) {
    JsonList achievements;
    int64_t family = 0;
    for (const Json& each : ReadTable(request.World, "achievements")) {
        ++family;
        int64_t quality = 0;
        for (const Json& target : each.at("targets").as_array()) {
            ++quality;
            const std::string name = Text(each.at("name"));
            // The second target of the third family gets 3 * 10 + 2 = 32. More than nine targets
            // in a family would run into the ids of the next one.
            achievements.push_back(JsonObject{{"id", family * AchievementNumbers + quality},
                                              {"name", name},
                                              {"quality", quality},
                                              {"task", Text(each.at("task")) + ":" + Text(target)},
                                              {"task_name", "achievement_" + name + "_task"},
                                              {"coins", Whole(each.at("coins")) * quality * quality * quality}});
        }
    }
    return achievements;
}

// The achievement and the player's record of it share one id. "finished" is null until a date has
// been stored.
JsonObject UserAchievement(Request& request, int64_t id) {
    JsonObject& finished = Object(request.State(), "achievements");
    return {{"id", id}, {"achievement_id", id}, {"finished", Member(finished, std::to_string(id))}};
}

// What was there from the beginning is no achievement.
void BookWhatIsThere(Request& request) {
    // The mere presence of the object marks the booking as made. Without this check, achievements
    // reached later would be booked as finished here, and EvaluateAchievement would refuse their
    // reward.
    if (request.State().contains("achievements")) return;
    JsonObject finished;
    for (const Json& achievement : Achievements(request)) {
        const std::string task = Text(achievement.at("task"));
        if (CountOfTask(request, task) >= TargetOfTask(task))
            finished[Text(achievement.at("id"))] = DateAndTime(request.World.Now());
    }
    // Stored even when empty, so that the booking doesn't happen again.
    request.State()["achievements"] = finished;
}

JsonList UserAchievements(Request& request) {
    // Has to come first, or achievements met from the start would be listed as unfinished.
    BookWhatIsThere(request);
    JsonList answer;
    for (const Json& achievement : Achievements(request)) {
        const JsonObject user = UserAchievement(request, Whole(achievement.at("id")));
        answer.push_back(JsonObject{{"user_achievement", user},
                                    {"was_finished", !user.at("finished").is_null()},
                                    {"achievement_done", false},
                                    {"error", false},
                                    {"progress", CountOfTask(request, Text(achievement.at("task")))}});
    }
    return answer;
}

// Puts two texts together: for the name "feeder" and quality 2, "$quality" in the text
// "achievement_feeder_name" is replaced by the text "achievement_quality_2".
std::string TitleOf(Request& request, const JsonObject& achievement) {
    const auto text = [&](const std::string& key) { return TextFor(request.World, request.Player(), key); };
    return Engine::Replace(text("achievement_" + Text(achievement, "name") + "_name"), "$quality",
                           text("achievement_quality_" + Text(achievement, "quality")));
}

JsonObject EvaluateAchievement(Request& request, int64_t id) {
    JsonList achievements = Achievements(request);
    const JsonObject* achievement = Find(achievements, "id", id);
    const std::string key = std::to_string(id);
    // An achievement that already has a date is refused like an unknown one, which keeps its
    // reward from being paid twice.
    if (!achievement || Object(request.State(), "achievements").contains(key))
        return {{"user_achievement_id", id}, {"error", true}};
    // Compared with the target as it is, without a start: unlike small tasks, achievements count
    // everything from the beginning.
    const double count = CountOfTask(request, Text(*achievement, "task"));
    const bool done = count >= TargetOfTask(Text(*achievement, "task"));
    JsonObject answer{{"user_achievement_id", id}, {"achievement_done", done}, {"error", false}, {"progress", count}};
    if (!done) return answer;
    constexpr int64_t ExperienceOfBronze = 50;
    // Already multiplied by the cube of the quality in Achievements: a base of 100 gives 100, 800
    // and 2700 coins.
    const int64_t coins = Whole(*achievement, "coins");
    const int64_t quality = Whole(*achievement, "quality");
    Object(request.State(), "achievements")[key] = DateAndTime(request.World.Now());
    Money(request, Currency::Coins) += coins;
    Remember(request, "trophy", {{"name", TitleOf(request, *achievement)}, {"coins", std::to_string(coins)}});
    answer["achievement_rewards"] = JsonObject{{"balance_gain", coins}, {"balance_premium_gain", 0}};
    // Grows with the square of the quality: 50, 200 and 450 for the first three.
    answer["granted_xp"] = GrantExperience(request, ExperienceOfBronze * quality * quality);
    return answer;
}

}  // namespace

JsonObject GiveSmallTask(Request& request, int64_t task) {
    JsonObject held{{"id", request.World.NewId()}, {"task_id", task}, {"day", Today(request.World)}};
    // Set in a second step, because TaskOf needs the task_id in held to find the text. This start
    // is what later counts are measured against.
    held["count"] = StartOfTask(request, Text(TaskOf(request, held), "task"));
    UserTasks(request).push_back(held);
    return held;
}

static const Answers knownTaskCalls([](Calls& calls) {
    calls.Add("Tasks", "getTasks", [](Request& request) { return ReadTable(request.World, "mini-tasks"); });
    calls.Add("Tasks", "getUserTasksAndProgress", UserTasksAndProgress);
    calls.Add("Tasks", "evaluateUserTask", EvaluateTask);
    calls.Add("Tasks", "generateTask", GenerateTask);
    // Doesn't go through TakeBack: "done" stays as it was, so an ignored task keeps its rank and
    // may be picked again.
    calls.Add("Tasks", "ignoreUserTask", [](Request& request, int64_t id) { Remove(UserTasks(request), "id", id); });
    calls.Add("Achievements", "getAchievements", Achievements);
    calls.Add("Achievements", "getUserAchievementsAndProgress", UserAchievements);
    calls.Add("Achievements", "evaluateUserAchievement", EvaluateAchievement);
    calls.Add("Achievements", "getGooglePlayAchievements",
              [](Request& request) { return ReadTable(request.World, "game-service"); });
});

}  // namespace DevServer
