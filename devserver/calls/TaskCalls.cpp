#include "devserver/Calls.h"

namespace DevServer {

static const Answers known([](Calls& calls) {
    calls.Add("Tasks", "getTasks", [](Request&) { return JsonList(); });
    calls.Add("Tasks", "getUserTasksAndProgress", [](Request&) { return JsonList(); });
    calls.Add("tasks", "getStoryTasksInfo", [](Request&) {
        return JsonObject{{"story_tasks", JsonList()}, {"story_sub_tasks", JsonList()}, {"user_sub_tasks", JsonList()}};
    });
    calls.Add("User", "getTutorialProgress", [](Request&) { return JsonList(); });
    calls.Add("Achievements", "getAchievements", [](Request&) { return JsonList(); });
    calls.Add("Achievements", "getUserAchievementsAndProgress", [](Request&) { return JsonList(); });
});

}  // namespace DevServer
