#pragma once

#include "core/MessageBus.h"
#include "engine/device/RewardedFilms.h"
#include "ui/popups/AbstractNotification.h"

namespace Verantis::Pavilo {

class CardImage;

// The films of desktops: short stories in pictures, which take turns and can be skipped. With the setting
// "trial_films_problem" none can be loaded; it says why. With "trial_films_jam" each stops after its first scene.
class TrialFilms : public Object, public RewardedFilms {
public:
    explicit TrialFilms(IMessageBus* bus) : bus(bus) {}

    void Start(const FilmSession& session) override { gameId = session.GameId; }
    void Stop() override { gameId.clear(); }
    bool Ready() const override { return !gameId.empty(); }
    void Load(std::function<void(const std::string& problem)> done) override;
    void Show(std::function<void(FilmResult result)> done) override;

private:
    IMessageBus* bus;
    std::string gameId;  // Empty: nobody has started it, or it doesn't know the game.
};

struct TrialFilmData : INotificationData {
    FilmResult Result = FilmResult::Skipped;  // Until it has been seen to its end.
};

class TrialFilm : public AbstractNotification<TrialFilmData> {
public:
    void Bind(Bindings& bind) override;
    void OnFrame(float gameSeconds) override;

protected:
    void ProcessData(TrialFilmData& data) override;
    void OnTimerTick() override;

private:
    void ShowScene();
    void End(FilmResult result);

    Ref<CardImage> picture;
    Ref<Label> text;
    Ref<ProgressBar> progress;
    Ref<Button> skipButton;
    size_t story = 0, scene = 0;
    float seconds = 0;  // Since it began.
};

}  // namespace Verantis::Pavilo
