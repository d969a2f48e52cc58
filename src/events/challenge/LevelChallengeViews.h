#pragma once

#include "backend/ILevel.h"
#include "events/challenge/LevelChallengeMessages.h"
#include "events/challenge/LevelChallengeRecords.h"
#include "progress/RewardRecords.h"
#include "ui/hud/LiveButton.h"
#include "ui/parts/ListProvider.h"
#include "ui/popups/AbstractNotification.h"
#include "ui/popups/Popups.h"

namespace Verantis::Pavilo {

class RewardViewModel;

// In the park, while there is a challenge: leads to it, and tells how long it lasts.
class LevelChallengeButton : public LiveButton<LevelChallengeChangedMessage> {
public:
    void Bind(Bindings& bind) override;

protected:
    void Refresh() override;

private:
    void OnClick();
    Ref<Label> timerLabel;
    Ref<Image> prize;
};

// A level between the first and the last, on the bar. The first part of the bar has none before it.
class LevelMark : public ViewModelBehavior {
public:
    void SetData(int level);  // 0: none.
    void Bind(Bindings& bind) override;

private:
    Ref<SceneObject> mark;
    Ref<Label> label;
};

class LevelChallengePopup : public AbstractNotification<> {
public:
    void Bind(Bindings& bind) override;
    // From 0 to 1: each level has the same share of the bar.
    static float Progress(const VOLevelChallenge& challenge, const ILevel& level);

protected:
    void ProcessData(INotificationData& data) override;
    void Init() override;
    void OnTimerTick() override { ShowTime(); }

private:
    void Show();
    void ShowExperience();
    void ShowTime();

    VOLevelChallenge challenge;  // That is shown: the manager asks again now and then, and has none meanwhile.
    Ref<Label> bubbleTextLabel, textLabel, startLevelLabel, targetLevelLabel, xpTextLabel, timerLabel;
    Ref<ProgressBar> progressBar;
    Ref<Image> rewardImage;
    ListProvider<LevelMark, int> levelMarks;
};

class LevelChallengeSuccessData : public INotificationData {
public:
    int ChallengeId = 0;
    std::vector<VOReward> Rewards;
};

class LevelChallengeSuccessPopup : public AbstractNotification<LevelChallengeSuccessData> {
public:
    void Bind(Bindings& bind) override;
    std::shared_ptr<INotificationData> ExampleData() const override;

protected:
    void ProcessData(LevelChallengeSuccessData& data) override;

private:
    Ref<Image> rewardTexture;
    ListProvider<RewardViewModel, VOReward> rewards;
};

}  // namespace Verantis::Pavilo
