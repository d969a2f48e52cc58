/*
 * Plays a game service with nothing but the local settings, where each achievement has a
 * percentage. Increment goes through ReportProgress, which checks the name and stores the number;
 * the popup reads the same numbers when its rows are filled. Signing in merely waits and answers.
 */
#include "services/achievements/TrialGames.h"

#include <algorithm>

#include "core/ServiceManager.h"
#include "core/StringUtils.h"
#include "engine/app/Application.h"
#include "engine/base/Contains.h"
#include "engine/base/Log.h"
#include "engine/data/Settings.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"

namespace Verantis::Pavilo {

static const Offer<GameServices, TrialGames> offerTrialGames;
static const Views<TrialGameAchievement, TrialGamesList> knownTrialGames;

namespace {

const std::vector<std::string> Catalogue{"first_achievement", "level_5",        "happy_meals", "green_thumb",
                                         "clean_sweep",       "growing_family", "big_plans"};

// Serves as the key in the settings and as that of the translation: "level_5" is stored and named
// under "trial_games_level_5".
std::string KeyOf(const std::string& achievement) { return "trial_games_" + achievement; }
int Reached(const std::string& achievement) { return Application::Current().GetSettings().Whole(KeyOf(achievement)); }

Task TellSoon(std::function<void(bool)> done) {
    co_await RealSeconds(0.5);
    // Read after the wait, not at the call. The setting counts by being there, whatever its value.
    done(!Application::Current().GetSettings().Has("trial_games_problem"));
}

}  // namespace

void TrialGames::SignIn(std::function<void(bool)> done) {
    Application::Current().Tasks.Start(this, TellSoon(std::move(done)), "TrialGames");
}

void TrialGames::ReportProgress(const std::string& achievement, double percent) {
    if (!Contains(Catalogue, achievement)) {
        return LogWarning("The game service knows no achievement \"" + achievement + "\".");
    }
    Settings& settings = Application::Current().GetSettings();
    // Progress never falls and ends at 100: with 40 stored, 25 leaves 40, 60.9 gives 60 and 130
    // gives 100.
    settings.SetWhole(KeyOf(achievement), std::clamp(static_cast<int>(percent), Reached(achievement), 100));
    settings.TrySave();
}

void TrialGames::Increment(const std::string& achievement, int steps) {
    // A step is one percent here: 40 and 5 steps give 45. Unknown names are turned away by
    // ReportProgress.
    ReportProgress(achievement, Reached(achievement) + steps);
}

void TrialGames::ShowAchievements() {
    auto data = std::make_shared<INotificationData>();
    data->ShowInForeignPark = true;
    bus->Publish(Popup<TrialGamesList>(this, std::move(data), {{TextButton("alert_button_ok")}}));
}

// --- The list

void TrialGameAchievement::Bind(Bindings& bind) { bind("Star", star)("Text", text)("Progress", progress); }

void TrialGameAchievement::SetData(const std::string& achievement) {
    const int percent = Reached(achievement);
    // Decimals were cut off when storing, so a report of 99.9 still shows the empty star.
    star->SetSpriteName(percent == 100 ? "icon_star" : "icon_star_empty");
    text->SetText(Loca::Get(KeyOf(achievement)));
    progress->SetText(StringUtils::FormatPercent(percent));
}

void TrialGamesList::ProcessData(INotificationData& /*data*/) { achievements.UpdateData(Catalogue); }

}  // namespace Verantis::Pavilo
