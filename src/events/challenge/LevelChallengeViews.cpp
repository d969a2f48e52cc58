/*
 * Shows a challenge to reach a level in time: a button in the park, a popup with a bar of levels,
 * and a popup for the reward. The button and the challenge popup get the challenge through
 * Current(), which may be null whenever they ask. Show() therefore copies it, and the experience
 * listener and the timer work on that copy while the manager has none. The success popup needs
 * only the data that is handed to it.
 */
#include "events/challenge/LevelChallengeViews.h"

#include <algorithm>

#include "backend/UserMessages.h"
#include "core/DateUtils.h"
#include "core/StringUtils.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ProgressBar.h"
#include "events/challenge/LevelChallengeManager.h"
#include "park/model/ExecutionBatchManager.h"
#include "progress/LevelUpViews.h"
#include "ui/parts/RemoteImage.h"

namespace Verantis::Pavilo {

static const Views<LevelChallengeButton, LevelMark, LevelChallengePopup, LevelChallengeSuccessPopup>
    knownLevelChallengeViews;

// Null: there is none.
static const VOLevelChallenge* Current() {
    // The service itself may be absent, which callers see as no challenge.
    const Service<LevelChallengeManager> manager;
    return manager ? manager->CurrentLevelChallenge() : nullptr;
}

// --- The button

void LevelChallengeButton::Bind(Bindings& bind) {
    bind("TimerLabel", timerLabel)("Prize", prize)("OnClick", &LevelChallengeButton::OnClick);
}

void LevelChallengeButton::Refresh() {
    const VOLevelChallenge* challenge = Current();
    const bool isOpen = challenge && challenge->IsOpen();
    if (isOpen) {
        timerLabel->SetText(DateUtils::TimeSpanString(challenge->RemainingTime()));
        RemoteImage::Show(*prize, LevelChallengeManager::PictureOf(challenge->Id));
    }
    // While hidden, the label and the picture keep their old content; both are set again before
    // the button is next shown.
    Host().SetActive(isOpen);
}

void LevelChallengeButton::OnClick() { Service<LevelChallengeManager>()->ShowChallenge(); }

// --- The challenge

void LevelMark::Bind(Bindings& bind) { bind("Mark", mark)("Label", label); }
void LevelMark::SetData(int level) {
    mark->SetActive(level > 0);
    label->SetText(std::to_string(level));
}

void LevelChallengePopup::Bind(Bindings& bind) {
    bind("BubbleTextLabel", bubbleTextLabel)("TextLabel", textLabel)("StartLevelLabel", startLevelLabel);
    bind("TargetLevelLabel", targetLevelLabel)("XPTextLabel", xpTextLabel)("TimerLabel", timerLabel);
    bind("ProgressBar", progressBar)("RewardImage", rewardImage)("LevelMarks", levelMarks);
}

void LevelChallengePopup::Init() {
    Listen<LevelChallengeChangedMessage>([this] {
        // Redraws only a popup that already has its data. When the manager has no challenge for
        // the moment, the old copy stays on view.
        if (GetData() && Current()) Show();
    });
    Listen<XpChanged>(&LevelChallengePopup::ShowExperience);
    StartTimer(1);
}

void LevelChallengePopup::ProcessData(INotificationData&) {
    // The challenge may have gone between the request for this popup and its turn to be shown.
    if (!Current()) return CloseInstant();
    Service<LevelChallengeManager>()->SetRead();
    Show();
}

void LevelChallengePopup::Show() {
    // Not tested for null here: both callers have just done so.
    challenge = *Current();
    const TextTokens level{{"level", challenge.TargetLevel}};
    bubbleTextLabel->SetText(Loca::Get("level_challenge_bubble_text", level));
    textLabel->SetText(Loca::Get("level_challenge_target_level_text", level));
    startLevelLabel->SetText(std::to_string(challenge.StartLevel));
    targetLevelLabel->SetText(std::to_string(challenge.TargetLevel));
    // One entry for each part of the bar, the first without a mark. From level 10 to 13 the list
    // is 0, 11, 12: three parts for three levels.
    std::vector<int> marks{0};
    for (int each = challenge.StartLevel + 1; each < challenge.TargetLevel; ++each) marks.push_back(each);
    levelMarks.UpdateData(marks);
    RemoteImage::Show(*rewardImage, LevelChallengeManager::PictureOf(challenge.Id));
    ShowExperience();
    ShowTime();
}

// From level 10 to 14, a player halfway through level 12 gets (12 - 10 + 0.5) / 4 = 0.625. A
// challenge that spans no levels counts as full, which also keeps the division from meeting 0.
float LevelChallengePopup::Progress(const VOLevelChallenge& challenge, const ILevel& level) {
    const int levels = challenge.TargetLevel - challenge.StartLevel;
    if (levels <= 0) return 1;
    const auto done = static_cast<double>(level.Xp - level.CurrentLevelXp);
    const auto all = static_cast<double>(level.NextLevelXp - level.CurrentLevelXp);  // 0 at the highest level.
    const double ofThisLevel = all > 0 ? done / all : 0;
    return static_cast<float>(std::clamp((level.Level - challenge.StartLevel + ofThisLevel) / levels, 0.0, 1.0));
}

void LevelChallengePopup::ShowExperience() {
    const ILevel level = Service<ExecutionBatchManager>()->ShownLevel();
    xpTextLabel->SetText(StringUtils::FormatNumber(level.Xp) + " / " + StringUtils::FormatNumber(challenge.TargetXp));
    progressBar->SetValue(Progress(challenge, level));
}

void LevelChallengePopup::ShowTime() {
    timerLabel->SetText(DateUtils::TimeSpanString(std::max(0, challenge.RemainingTime())));
    // Show() ends here too, so a challenge that is already over closes at once. The time runs down
    // by itself, but RemainingXp changes only when Show() takes a new copy.
    if (!challenge.IsOpen()) CloseInstant();
}

// --- The target is reached

void LevelChallengeSuccessPopup::Bind(Bindings& bind) { bind("RewardTexture", rewardTexture)("Rewards", rewards); }

std::shared_ptr<INotificationData> LevelChallengeSuccessPopup::ExampleData() const {
    auto data = std::make_shared<LevelChallengeSuccessData>();
    data->ChallengeId = 1;
    data->Rewards = VOReward::ParseList("premium:10;booster:3");
    return data;
}

void LevelChallengeSuccessPopup::ProcessData(LevelChallengeSuccessData& data) {
    RemoteImage::Show(*rewardTexture, LevelChallengeManager::PictureOf(data.ChallengeId));
    rewards.UpdateData(data.Rewards);
}

}  // namespace Verantis::Pavilo
