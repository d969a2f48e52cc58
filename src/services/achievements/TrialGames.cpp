#include "services/achievements/TrialGames.h"

#include <algorithm>

#include "core/ServiceManager.h"
#include "engine/app/Application.h"
#include "engine/base/Contains.h"
#include "engine/base/Log.h"
#include "engine/data/Settings.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"

namespace Verantis::Pavilo {

static const Offer<GameServices, TrialGames> offer;
static const Views<TrialGameAchievement, TrialGamesList> known;

namespace {

const std::vector<std::string> Catalogue{"first_achievement", "level_5",        "happy_meals", "green_thumb",
                                         "clean_sweep",       "growing_family", "big_plans"};

Settings& Disk() { return Application::Current().GetSettings(); }
std::string KeyOf(const std::string& achievement) { return "trial_games_" + achievement; }

Task TellSoon(std::function<void(bool)> done) {
    co_await RealSeconds(0.5);
    done(!Disk().Has("trial_games_problem"));
}

}  // namespace

void TrialGames::SignIn(std::function<void(bool)> done) {
    Application::Current().Tasks.Start(this, TellSoon(std::move(done)), "TrialGames");
}

void TrialGames::ReportProgress(const std::string& achievement, double percent) {
    if (!Contains(Catalogue, achievement)) {
        return LogWarning("The game service knows no achievement \"" + achievement + "\".");
    }
    const int reached = std::clamp(static_cast<int>(percent), Disk().Whole(KeyOf(achievement)), 100);
    Disk().SetWhole(KeyOf(achievement), reached);
    Disk().TrySave();
}

void TrialGames::Increment(const std::string& achievement, int steps) {
    ReportProgress(achievement, Disk().Whole(KeyOf(achievement)) + steps);
}

void TrialGames::ShowAchievements() {
    auto data = std::make_shared<INotificationData>();
    data->ShowInForeignPark = true;
    bus->Publish(Popup<TrialGamesList>(this, std::move(data), {{TextButton("alert_button_ok")}}));
}

// --- The list

void TrialGameAchievement::Bind(Bindings& bind) { bind("Star", star)("Text", text)("Progress", progress); }

void TrialGameAchievement::SetData(const std::string& achievement) {
    const int percent = Disk().Whole(KeyOf(achievement));
    star->SetSpriteName(percent == 100 ? "icon_star" : "icon_star_empty");
    text->SetText(Loca::Get(KeyOf(achievement)));
    progress->SetText(std::to_string(percent) + " %");
}

void TrialGamesList::ProcessData(INotificationData& /*data*/) { achievements.UpdateData(Catalogue); }

}  // namespace Verantis::Pavilo
