// Tasks about friends.
#include <map>

#include "backend/Statistics.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "tasks/TaskTriggers.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

class FriendsWindow;

namespace {

struct Kind {
    const char* Statistic;  // That it counts.
    const char* Icon;
};
const std::map<std::string, Kind> Kinds{
    {"friendinvite", {StatisticTypes::FriendInvites, NotificationIcons::FriendInvite}},
    {"friendstar", {StatisticTypes::FriendStarsGathered, NotificationIcons::HalfStarRight}},
};

class FriendTasks : public Object, public ITaskHandler {
public:
    FriendTasks(ITaskFactory* tasks, IStatistics* statistics) {
        tasks->RegisterTaskHandler(this);
        for (const auto& [type, kind] : Kinds) statistics->AddTaskStat(type, {kind.Statistic});
    }

    TaskPointer CreateTask(const TaskText&, float, float) override { return nullptr; }  // The statistics make it.
    std::function<void()> CreateTaskAction(const TaskText& text) override {
        if (!Kinds.contains(text.Type())) return {};
        return [this] { Service<IMessageBus>()->Publish(OpenWindow<FriendsWindow>(this)); };
    }
    void SetIcon(GameTask& task, const TaskText& text) override {
        const auto kind = Kinds.find(text.Type());
        if (kind != Kinds.end()) task.Icon = {kind->second.Icon};
    }
};

}  // namespace

static const Offer<FriendTasks> offerFriendTasks;

}  // namespace Verantis::Pavilo
