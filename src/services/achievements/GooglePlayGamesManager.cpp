/*
 * Signs the player in to the device's game service and reports goals there. Init tries it without
 * a word if consent is given and an earlier sign-in succeeded; ForceAuthenticate does it at the
 * player's wish. Success asks the back end for the achievements, and Count turns each into a task
 * that is counted on this device. Progress lies in the settings by identifier, so counting goes on
 * after a restart. Reports pass only while auth is true.
 */
#include "services/achievements/GooglePlayGamesManager.h"

#include <cmath>

#include "core/ILocalization.h"
#include "core/Logger.h"
#include "core/ServiceManager.h"
#include "engine/app/Application.h"
#include "engine/data/Settings.h"
#include "engine/data/Text.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

static const Offer<IGooglePlayGamesManager, GooglePlayGamesManager> offerGooglePlayGamesManager;

namespace {

constexpr const char* SignsIn = "tambmobile_google_play_signs_in";  // The player has wanted it.
constexpr const char* AchievementKey = "tambmobile_google_play_achievement_";

Settings& Disk() { return Application::Current().GetSettings(); }

// "3|False": how far the player has got, and whether it is done.
void StoreProgress(const std::string& identifier, const GameTask& task, bool done) {
    // Rounded to a whole number: 2.6 is stored as "3|False". Count relies on this form, with the
    // number before the bar and the state behind it.
    const std::string text = std::to_string(std::lrint(task.CurrentProgress())) + (done ? "|True" : "|False");
    Disk().SetText(AchievementKey + identifier, text);
    Disk().SaveSoon();
    Logger::Log((done ? "[Google Play] Done: " : "[Google Play] Progress: ") + identifier + "   " + text);
}

}  // namespace

void GooglePlayGamesManager::InitializeSelf() {
    Listen(service->getGooglePlayAchievements.OnComplete, &GooglePlayGamesManager::ReceiveAchievements);
    // Init handles both directions: it signs in or out by what IsAllowed says now.
    Listen(consent->SDKConsentChangedAction, [this](Tessaly::SDKIdentifier software) {
        if (software == Tessaly::SDKIdentifier::GooglePlayGamesSDK) Init();
    });
    Init();
}

void GooglePlayGamesManager::DeInitializeSelf() {
    // Set directly instead of by SetAuth, so no message goes out.
    auth = false;
    googlePlayAchievements.clear();
}

// --- Signing in

// Nobody's achievements are shown to others before they have asked for it.
void GooglePlayGamesManager::Init() {
    if (!IsAllowed()) {
        // Otherwise an answer still on its way could set auth again after consent has been
        // withdrawn.
        signingIn.Stop();
        return SetAuth(false);
    }
    // The setting is 1 only after a success and until the player logs out. An attempt that is
    // still running isn't doubled.
    if (Disk().Whole(SignsIn) == 1 && !signingIn.Running()) signingIn = Start(Authenticate(false));
}

void GooglePlayGamesManager::ForceAuthenticate() {
    if (!IsAllowed()) return bus->Publish(ShowErrorMessage(this, Loca::Get("text_connect_gpgs_failed")));
    signingIn.Stop();  // The service may never have answered.
    signingIn = Start(Authenticate(true));
}

Task GooglePlayGamesManager::Authenticate(bool tellFailure) {
    // Shared with the callback, which may still be called after this task has been stopped and its
    // own variables are gone.
    const auto success = std::make_shared<std::optional<bool>>();
    games->SignIn([success](bool value) { *success = value; });
    co_await Until([success] { return success->has_value(); });
    Logger::Log(**success ? "SIGN IN SUCCESFUL!" : "SIGN IN FAILED!!!");
    SetAuth(**success);
    if (auth) {
        // A failure doesn't remove it, so the next start tries again.
        Disk().SetWhole(SignsIn, 1);
        Disk().TrySave();
        // Comes after SetAuth, since ReceiveAchievements drops the answer while auth is false.
        service->getGooglePlayAchievements();
    } else if (tellFailure) {
        bus->Publish(ShowErrorMessage(this, Loca::Get("text_connect_gpgs_failed")));
    }
}

void GooglePlayGamesManager::SetAuth(bool value) {
    if (!value) googlePlayAchievements.clear();
    // The exchange gives back the old value, so listeners hear only of real changes; two failures
    // in a row publish nothing.
    if (std::exchange(auth, value) != value) bus->Publish(GooglePlayAuthMessage(this));
}

void GooglePlayGamesManager::LogOut() {
    if (!auth) return;
    bus->Publish(
        Popup(this,
              {.Title = Loca::Get("title_disconnect_gpgs_confirm"),
               .Content = Loca::Get("text_disconnect_gpgs_confirm"),
               .Icon = "success"},
              {TextButton("alert_button_yes", [this](auto&) { LogoutConfirm(); }), TextButton("alert_button_no")}));
}

void GooglePlayGamesManager::LogoutConfirm() {
    // The stored progress of the achievements stays.
    Disk().Remove(SignsIn);
    Disk().TrySave();
    SetAuth(false);
}

// --- The goals

void GooglePlayGamesManager::ReceiveAchievements(const std::vector<VOGooglePlayAchievement>& answer) {
    if (!auth) return;
    googlePlayAchievements = answer;
    for (VOGooglePlayAchievement& achievement : googlePlayAchievements) Count(achievement);
}

void GooglePlayGamesManager::Count(VOGooglePlayAchievement& achievement) {
    const std::string identifier = achievement.GoogleId;
    const std::string stored = Disk().Text(AchievementKey + identifier);
    // Done once is done for good: no task is made and nothing is reported again.
    if (stored.ends_with("|True")) return;
    // "7|False" gives 7. A missing or unreadable number counts as 0.
    const auto progress = static_cast<float>(ParseWhole(stored.substr(0, stored.find('|'))).value_or(0));
    const TaskPointer task = tasks->TryCreateTask(achievement.TaskString, 0, progress);
    if (!task) return;
    achievement.TaskObject = task;
    task->OnTaskProgress.Connect(this,
                                 [identifier](const GameTask& counted) { StoreProgress(identifier, counted, false); });
    task->OnTaskFulfilled.Connect(this, [this, identifier](GameTask& done) { OnAchievementDone(identifier, done); });
    // The stored count may already be enough when the task is made, before the handlers above were
    // connected.
    if (task->IsFinished()) OnAchievementDone(identifier, *task);
}

void GooglePlayGamesManager::OnAchievementDone(const std::string& identifier, GameTask& task) {
    // Stored as done first, so that the next list from the back end skips it.
    StoreProgress(identifier, task, true);
    UnLockAchievement(identifier, 100);
    task.Done();
}

void GooglePlayGamesManager::UnLockAchievement(const std::string& identifier, double progress) {
    if (auth && !identifier.empty()) games->ReportProgress(identifier, progress);
}

void GooglePlayGamesManager::IncrementAchievement(const std::string& identifier, int steps) {
    if (auth && !identifier.empty()) games->Increment(identifier, steps);
}

}  // namespace Verantis::Pavilo
