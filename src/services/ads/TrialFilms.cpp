/*
 * Plays a film as a popup that steps through five pictures, each with its text. Show puts the
 * caller's callback into the popup's data, ProcessData picks a story and starts the timer, and
 * each tick goes on by a scene or ends the film. End writes the result into the data and closes
 * the popup, and the closing hands that result to the callback. A count kept in the settings lets
 * the stories take turns, also across starts of the program.
 */
#include "services/ads/TrialFilms.h"

#include <array>

#include "cards/CardImage.h"
#include "core/ServiceManager.h"
#include "engine/app/Application.h"
#include "engine/data/Settings.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ProgressBar.h"
#include "ui/popups/NotificationIcons.h"

namespace Verantis::Pavilo {

static const Offer<RewardedFilms, TrialFilms> offerTrialFilms;
static const Views<TrialFilm> knownTrialFilms;

namespace {

constexpr float SecondsPerScene = 4;
constexpr size_t ScenesPerFilm = 5;
struct Story {
    const char* Name;  // Of its texts: trial_film_key_title, trial_film_key_1 and so on.
    std::array<const char*, ScenesPerFilm> Pictures;
};
using Icons = NotificationIcons;
// They are shown in this order. A new one can be added at the end without other changes here, but
// it needs a title and the texts 1 to 5 under its name.
constexpr std::array Stories{
    Story{"key",
          {Icons::AdvisorDirector, "penguin_card", Icons::Visitors, "elephant_card", Icons::AdvisorDirectorHappy}},
    Story{"sandwich",
          {Icons::AdvisorDirector, Icons::AdvisorRanger, "monkey_card", "giraffe_card", Icons::AdvisorRangerHappy}},
    Story{"new_one", {"penguin_card", "penguin_card", "employee_care_card", "icon_grandma", "icon_boy"}},
    Story{"race", {"zebra_card", Icons::Visitors, "zebra_card", "tortoise_card", "tortoise_card"}},
    Story{"phone", {"macaw_card", Icons::AdvisorDirector, "macaw_card", Icons::Visitors, Icons::AdvisorDirectorHappy}},
    Story{"umbrella", {"flamingo_card", "icon_grandma", "flamingo_card", "flamingo_card", "icon_grandma"}},
    Story{"hiding", {"lion_card", "elephant_card", "monkey_card", "chameleon_card", "lion_card"}},
    Story{"parcel", {"polar_bear_card", "penguin_card", "sea_lion_card", "penguin_card", "polar_bear_card"}},
    Story{"sheep", {"meerkat_card", "owl_card", "sheep_card", "meerkat_card", "owl_card"}}};

// Also after a new start it is another one than the last.
size_t NextStory() {
    constexpr const char* Shown = "trial_films_shown";
    Settings& settings = Application::Current().GetSettings();
    const int shown = settings.Whole(Shown);
    // Counted before the film has been seen, so a story that is skipped or jams has had its turn
    // too.
    settings.SetWhole(Shown, shown + 1);
    settings.SaveSoon();
    // With nine stories a stored 8 picks 8 % 9 = 8, the sheep, and the next time 9 % 9 = 0 begins
    // again with the key.
    return static_cast<size_t>(shown) % Stories.size();
}

// Story 3 and the part "2" ask for trial_film_race_2.
std::string TextOf(size_t story, const std::string& part) {
    return Loca::Get(std::string("trial_film_") + Stories[story].Name + "_" + part);
}

// The callback is taken by value because it must live in the coroutine during the wait; a
// reference to the caller's would dangle by then.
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

void TrialFilm::Bind(Bindings& bind) {
    bind("Picture", picture)("SceneText", text)("Progress", progress)("Skip", skipButton);
}

void TrialFilm::ProcessData(TrialFilmData& /*data*/) {
    // Story and scene must be set before ShowScene, which picks the picture and the text by both.
    story = NextStory();
    ShowTitle(TextOf(story, "title"));
    scene = 0;
    seconds = 0;
    ShowScene();
    StartTimer(SecondsPerScene);
}

void TrialFilm::OnTimerTick() {
    const bool jams = Application::Current().GetSettings().Has("trial_films_jam");
    // The ticks after 4, 8, 12 and 16 seconds show scenes 1 to 4; the fifth raises scene to 5 and
    // ends the film as completed. If it jams, scene isn't raised and the first tick ends it as
    // failed.
    if (!jams && ++scene < ScenesPerFilm) return ShowScene();
    StopTimer();
    End(jams ? FilmResult::Failed : FilmResult::Completed);
}

void TrialFilm::OnFrame(float gameSeconds) {
    seconds += gameSeconds;
    // The whole is 4 * 5 = 20 seconds, so after 5 of them the bar stands at 0.25. Only the bar
    // follows this sum; the scenes follow the timer.
    progress->SetValue(seconds / (SecondsPerScene * ScenesPerFilm));
}

// Who has come to the last one doesn't mean to lose what the film brings.
void TrialFilm::ShowScene() {
    picture->SetImageName(Stories[story].Pictures[scene]);
    // Scenes count from 0, texts from 1: scene 4 shows text 5.
    text->SetText(TextOf(story, std::to_string(scene + 1)));
    skipButton->SetShown(scene + 1 < ScenesPerFilm);
}

void TrialFilm::End(FilmResult result) {
    // Must be written before Close, as OnClose reads the result from the data. Without it the film
    // counts as skipped.
    if (auto* data = dynamic_cast<TrialFilmData*>(GetData())) data->Result = result;
    Close();
}

}  // namespace Verantis::Pavilo
