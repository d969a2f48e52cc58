// Tasks about friends.
#include <map>

#include "backend/Statistics.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "social/friends/FriendsWindowAction.h"
#include "tasks/TaskTriggers.h"
#include "ui/popups/NotificationIcons.h"

namespace Verantis::Pavilo {

// Declared out here on purpose: inside the unnamed namespace below it would be a different class,
// and OpenWindow would name the wrong window.
class FriendsWindow;

namespace {

struct Kind {
    const char* Statistic;  // That it counts.
    const char* Icon;
    FriendsWindowAction::Friend Shown;
};
// The key is both the type under which the statistic is registered and the one that a task's text
// is looked up by, so the two must match. A further kind that counts one statistic and opens this
// window needs just a row here.
const std::map<std::string, Kind> Kinds{
    {"friendinvite",
     {StatisticTypes::FriendInvites, NotificationIcons::FriendInvite, FriendsWindowAction::Friend::Missing}},
    {"friendstar",
     {StatisticTypes::FriendStarsGathered, NotificationIcons::HalfStarRight, FriendsWindowAction::Friend::Next}},
};

class FriendTasks : public Object, public ITaskHandler {
public:
    FriendTasks(ITaskFactory* tasks, IStatistics* statistics) {
        tasks->RegisterTaskHandler(this);
        for (const auto& [type, kind] : Kinds) statistics->AddTaskStat(type, {kind.Statistic});
    }

    TaskPointer CreateTask(const TaskText&, float, float) override { return nullptr; }  // The statistics make it.
    std::function<void()> CreateTaskAction(const TaskText& text) override {
        const auto kind = Kinds.find(text.Type());
        // An unknown type gets an empty function, which throws when called, so callers have to
        // test it. SetIcon leaves the icon of such a task as it was.
        if (kind == Kinds.end()) return {};
        // Shown is copied out of the table now, but the window action is made anew at each call,
        // so no two openings share one.
        return [this, shown = kind->second.Shown] {
            const auto action = std::make_shared<FriendsWindowAction>();
            action->Shown = shown;
            Service<IMessageBus>()->Publish(OpenWindow<FriendsWindow>(this, action));
        };
    }
    void SetIcon(GameTask& task, const TaskText& text) override {
        const auto kind = Kinds.find(text.Type());
        if (kind != Kinds.end()) task.Icon = {kind->second.Icon};
    }
};

}  // namespace

static const Offer<FriendTasks> offerFriendTasks;

}  // namespace Verantis::Pavilo
