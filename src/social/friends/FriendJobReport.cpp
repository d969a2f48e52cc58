#include "social/friends/FriendJobReport.h"

#include "backend/IUserManager.h"
#include "core/ServiceLocator.h"
#include "engine/app/Application.h"
#include "engine/data/Settings.h"

namespace Verantis::Pavilo {

namespace {

constexpr const char* Key = "friend_jobs_unreported";

Settings& Store() { return Application::Current().GetSettings(); }

void Delete() {
    Store().Remove(Key);
    Store().TrySave();
}

}  // namespace

DateTime TodayForHelpers() {
    const DateTime now = Service<IUserManager>()->ServerTime();
    return {now.Year(), now.Month(), now.Day()};
}

FriendJobReport FriendJobReport::Of(int friendId, int jobsDone) {
    const Service<IUserManager> users;
    return {Need(users->User()).Id, friendId, jobsDone, users->ServerTime().UnixSeconds() / SecondsOfDay};
}

void FriendJobReport::Keep() const {
    Store().SetText(Key, ToJson(*this).Compact());
    Store().TrySave();
}

// Unless the player has helped somebody else meanwhile.
void FriendJobReport::Forget() const {
    if (Store().Text(Key) == ToJson(*this).Compact()) Delete();
}

std::optional<FriendJobReport> FriendJobReport::Lost() {
    const auto report = Store().Record<FriendJobReport>(Key);
    if (report.Player == 0) return {};
    const FriendJobReport now = Of(report.Friend, report.JobsDone);
    if (report.Player != now.Player) return {};
    if (report.Day == now.Day) return report;
    Delete();
    return {};
}

}  // namespace Verantis::Pavilo
