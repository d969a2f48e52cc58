#include "social/friends/FriendJobReport.h"

#include "backend/IUserManager.h"
#include "core/ServiceLocator.h"
#include "engine/app/Application.h"
#include "engine/data/Settings.h"

namespace Verantis::Pavilo {

namespace {

std::string Key() { return Service<IUserManager>()->KeyOfPlayer("friend_jobs_unreported"); }

int64_t Today() { return Service<IUserManager>()->ServerTime().UnixSeconds() / SecondsOfDay; }

Settings& Store() { return Application::Current().GetSettings(); }

void Delete() {
    Store().Remove(Key());
    Store().TrySave();
}

}  // namespace

DateTime TodayForHelpers() {
    const DateTime now = Service<IUserManager>()->ServerTime();
    return {now.Year(), now.Month(), now.Day()};
}

FriendJobReport FriendJobReport::Of(int friendId, int jobsDone) { return {friendId, jobsDone, Today()}; }

void FriendJobReport::Keep() const {
    Store().SetText(Key(), ToJson(*this).Compact());
    Store().TrySave();
}

// Unless the player has helped somebody else meanwhile.
void FriendJobReport::Forget() const {
    if (Store().Text(Key()) == ToJson(*this).Compact()) Delete();
}

std::optional<FriendJobReport> FriendJobReport::Lost() {
    const auto report = Store().Record<FriendJobReport>(Key());
    if (report.Friend == 0) return {};
    if (report.Day == Today()) return report;
    Delete();
    return {};
}

}  // namespace Verantis::Pavilo
