#include "services/ads/TrialFilms.h"

#include <array>

#include "core/ServiceManager.h"
#include "engine/app/Application.h"
#include "engine/data/Settings.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ProgressBar.h"
#include "ui/popups/NotificationIcons.h"

namespace Verantis::Pavilo {

static const Offer<RewardedFilms, TrialFilms> offerTrialFilms;
static const Views<TrialFilm> knownTrialFilms;

namespace {

constexpr float SecondsPerScene = 4;
constexpr std::array Scenes{NotificationIcons::AdvisorDirector, NotificationIcons::AdvisorRanger,
                            NotificationIcons::Visitors, NotificationIcons::AdvisorRangerHappy,
                            NotificationIcons::AdvisorDirectorHappy};

Task TellSoon(std::function<void(const std::string&)> done) {
    co_await RealSeconds(0.5);
    done(Application::Current().GetSettings().Text("trial_films_problem"));
}

}  // namespace

void TrialFilms::Load(std::function<void(const std::string&)> done) {
    Application::Current().Tasks.Start(this, TellSoon(std::move(done)), "TrialFilms");
}

void TrialFilms::Show(std::function<void(FilmResult)> done) {
    auto data = std::make_shared<TrialFilmData>();
    data->Priority = PopupPriority::PriorityError;
    data->ShowInForeignPark = true;
    data->NeedsOnClose = true;
    data->OnClose = [done = std::move(done)](INotification& popup) { done(DataOf<TrialFilmData>(popup).Result); };
    ShowPopupMessage popup = Popup<TrialFilm>(this, std::move(data), NoButtons);
    popup.Interrupts = true;
    bus->Publish(popup);
}

// --- The film

void TrialFilm::Bind(Bindings& bind) { bind("Picture", picture)("SceneText", text)("Progress", progress); }

void TrialFilm::ProcessData(TrialFilmData& /*data*/) {
    scene = 0;
    ShowScene();
    StartTimer(SecondsPerScene);
}

void TrialFilm::OnTimerTick() {
    const bool jams = Application::Current().GetSettings().Has("trial_films_jam");
    if (!jams && ++scene < Scenes.size()) return ShowScene();
    StopTimer();
    End(jams ? FilmResult::Failed : FilmResult::Completed);
}

void TrialFilm::ShowScene() {
    picture->SetSpriteName(Scenes[scene]);
    text->SetText(Loca::Get("trial_film_" + std::to_string(scene + 1)));
    progress->SetValue(static_cast<float>(scene + 1) / Scenes.size());
}

void TrialFilm::End(FilmResult result) {
    if (auto* data = dynamic_cast<TrialFilmData*>(GetData())) data->Result = result;
    Close();
}

}  // namespace Verantis::Pavilo
