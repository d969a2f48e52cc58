/*
 * Keeps a per-player list of today's help as JSON text in the device settings. Each change reads
 * the list through Lost, which drops reports of other days, edits it and writes the whole list
 * back. The day is a count of whole days of server time, so a new report and the filter agree on
 * when a day ends.
 */
#include "social/friends/FriendJobReport.h"

#include "backend/IUserManager.h"
#include "core/ServiceLocator.h"
#include "engine/app/Application.h"
#include "engine/data/Settings.h"

namespace Verantis::Pavilo {

namespace {

std::string Key() { return Service<IUserManager>()->KeyOfPlayer("friend_jobs_unreported"); }

int64_t Today() { return Service<IUserManager>()->ServerTime().UnixSeconds() / SecondsOfDay; }

void Store(const std::vector<FriendJobReport>& reports) {
    Settings& settings = Application::Current().GetSettings();
    settings.SetText(Key(), ToJson(reports).Compact());
    settings.TrySave();
}

}  // namespace

DateTime TodayForHelpers() {
    const DateTime now = Service<IUserManager>()->ServerTime();
    return {now.Year(), now.Month(), now.Day()};
}

FriendJobReport FriendJobReport::Of(int friendId, int jobsDone) { return {friendId, jobsDone, Today()}; }

void FriendJobReport::Keep() const {
    std::vector<FriendJobReport> reports = Lost();
    // One entry for each friend: after 3 jobs and then 5, a single report with 5 is left.
    std::erase_if(reports, [this](const FriendJobReport& other) { return other.Friend == Friend; });
    reports.push_back(*this);
    Store(reports);
}

// Unless the player has done more there meanwhile.
void FriendJobReport::Forget() const {
    std::vector<FriendJobReport> reports = Lost();
    // All three fields must match, so forgetting a report of 3 jobs leaves a newer one of 5.
    std::erase(reports, *this);
    Store(reports);
}

std::vector<FriendJobReport> FriendJobReport::Lost() {
    auto reports = Application::Current().GetSettings().Record<std::vector<FriendJobReport>>(Key());
    std::erase_if(reports, [](const FriendJobReport& report) { return report.Day != Today(); });
    return reports;
}

}  // namespace Verantis::Pavilo
