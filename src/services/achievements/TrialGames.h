/*
 * Declares a game service that lives on this device, the popup that lists its achievements and the
 * row for one of them. The service opens the popup through the bus; the popup hands each row a
 * name, and the row looks up its own progress. Service and views share only the names and the
 * stored settings.
 */
#pragma once

#include "core/MessageBus.h"
#include "engine/device/GameServices.h"
#include "ui/parts/ListProvider.h"
#include "ui/popups/AbstractNotification.h"

namespace Verantis::Pavilo {

// The game service of desktops: a list that only this device knows. With the setting "trial_games_problem" nobody can
// sign in.
class TrialGames : public Object, public GameServices {
public:
    explicit TrialGames(IMessageBus* bus) : bus(bus) {}

    void SignIn(std::function<void(bool success)> done) override;
    void ReportProgress(const std::string& achievement, double percent) override;
    void Increment(const std::string& achievement, int steps) override;
    void ShowAchievements() override;

private:
    IMessageBus* bus;
};

class TrialGameAchievement : public View {
public:
    void SetData(const std::string& achievement);
    void Bind(Bindings& bind) override;

private:
    Ref<Image> star;
    Ref<Label> text, progress;
};

class TrialGamesList : public AbstractNotification<> {
public:
    void Bind(Bindings& bind) override { bind("Achievements", achievements); }

protected:
    void ProcessData(INotificationData& data) override;

private:
    ListProvider<TrialGameAchievement, std::string> achievements;
};

}  // namespace Verantis::Pavilo
