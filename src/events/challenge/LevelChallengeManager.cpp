/*
 * Fetches the current level challenge, invites the player to read it, and tells how it ended.
 * Start, level-up and return to the game all ask the back end; Receive takes the answer, checks
 * for a defeat, publishes the change and announces. Two marks prevent repetition: announced lasts
 * for the session, while the stored name is set by SetRead and later lets TellOfDefeat recognize a
 * lost challenge. A win comes separately, as a back-end notification that HandleSuccess turns into
 * rewards and a popup.
 */
#include "events/challenge/LevelChallengeManager.h"

#include "backend/IGameConstants.h"
#include "backend/UserMessages.h"
#include "backend/UserService.h"
#include "core/GamePausedMessage.h"
#include "core/ServiceManager.h"
#include "engine/data/Text.h"
#include "events/challenge/LevelChallengeMessages.h"
#include "events/challenge/LevelChallengeViews.h"
#include "progress/IRewardManager.h"
#include "ui/popups/Announcements.h"
#include "ui/popups/IBackendNotificationManager.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

static const Offer<LevelChallengeManager> offerLevelChallengeManager;

static constexpr const char* Announced = "level_challenge_announced";

// Id 7 with target level 12 becomes 7/12. TellOfDefeat reads the target back from the part after
// the slash, so it must stay last.
static std::string NameOf(const VOLevelChallenge& challenge) {
    return std::to_string(challenge.Id) + "/" + std::to_string(challenge.TargetLevel);
}

LevelChallengeManager::LevelChallengeManager(IMessageBus* bus, UserService* userService,
                                             IBackendNotificationManager* notifications, IRewardManager* rewards)
    : InitializableService(bus), userService(userService), notifications(notifications), rewards(rewards) {
    notifications->AddNotificationHandler(NotificationType::LevelChallengeDone, this,
                                          &LevelChallengeManager::HandleSuccess);
}

void LevelChallengeManager::InitializeSelf() {
    Listen(userService->getLevelChallenge.OnComplete, &LevelChallengeManager::Receive);
    Listen<LevelUp>(&LevelChallengeManager::GetLevelChallenge);
    Listen<GameResumedMessage>(&LevelChallengeManager::GetLevelChallenge);
    GetLevelChallenge();
}

void LevelChallengeManager::DeInitializeSelf() {
    challenge.reset();
    announced.clear();
}

void LevelChallengeManager::GetLevelChallenge() {
    if (!Const::HasReachedLevel("level_challenge_min_level")) return;
    challenge.reset();
    userService->getLevelChallenge();  // Until it answers, the button stays.
}

void LevelChallengeManager::Receive(const Json& answer) {
    const auto challenges =
        answer.IsList() ? answer.As<std::vector<VOLevelChallenge>>() : std::vector<VOLevelChallenge>();
    // Only an empty list means that there is no challenge. Any other answer without one must stop
    // here, or TellOfDefeat would take a running challenge for a lost one.
    if (challenges.empty() && answer != Json::List()) throw JsonError("there is no challenge to be read");
    challenge = challenges.empty() ? std::nullopt : std::optional(challenges.front());
    if (challenge && challenge->IsOpen()) awaitingEnd.In(challenge->RemainingTime() + 1);
    // Comes before a new challenge is announced, since SetRead would overwrite the name that this
    // looks up.
    TellOfDefeat();
    bus->Publish(LevelChallengeChangedMessage(this));
    Announce();
}

// Nobody should win one that they never heard of: until the player has read it, each start tells of it. So it doesn't
// wait for another day: the others do.
void LevelChallengeManager::Announce() {
    constexpr double SecondsForNews = 10;  // Who comes back hears first what has happened.
    // Each level-up and resume can bring another answer, so without the second check the popup
    // would come again for a challenge left unread.
    if (!MustBeRead() || announced == NameOf(*challenge)) return;
    // Set before ShowChallenge, which copies it to notice later when another challenge has taken
    // over.
    announced = NameOf(*challenge);
    MayAnnounce();
    ShowChallenge(SecondsForNews);
}

bool LevelChallengeManager::MustBeRead() const {
    return challenge && challenge->IsOpen() && !WasAnnounced(Announced, NameOf(*challenge));
}

void LevelChallengeManager::SetRead() {
    if (MustBeRead()) RememberAnnounced(Announced, NameOf(*challenge));
}

// The back end only tells who has won.
void LevelChallengeManager::TellOfDefeat() {
    const std::string last = LastAnnounced(Announced);
    // A stored 7/12 gives 12: at level 11 with that challenge gone it was lost, at level 12 the
    // target is reached and nothing is said. Without a number the target is 0, which counts as
    // reached from level 0 up.
    const int target = static_cast<int>(ParseWhole(Split(last, '/').back()).value_or(0));
    const bool isRunning = challenge && challenge->IsOpen() && NameOf(*challenge) == last;
    if (isRunning || Service<IUserLevelProvider>()->Level().Level >= target) return;
    // Cleared so that the same defeat is told only once.
    RememberAnnounced(Announced, "");
    bus->Publish(ClientNews(this, {.Title = Loca::Get("level_challenge_lost_title"),
                                   .Content = Loca::Get("level_challenge_lost_text", {{"level", target}}),
                                   .Icon = "icon_star",
                                   .Priority = PopupPriority::PriorityEmployees}));
}

void LevelChallengeManager::ShowChallenge(double delay) {
    const auto data = std::make_shared<INotificationData>();
    data->Title = Loca::Get("level_challenge_title");
    if (challenge) data->Content = Loca::Get("level_challenge_target_level_text", {{"level", challenge->TargetLevel}});
    data->Icon = "icon_star";
    if (delay > 0) {  // Nobody has asked for it.
        data->Priority = PopupPriority::PriorityBuffs;
        const auto isKnown = [this] { return !userService->getLevelChallenge.IsUnderWay(); };
        // GetLevelChallenge empties challenge while it asks, which makes MustBeRead false for a
        // moment; without isKnown a waiting popup would count as over then.
        data->IsOver = [=, this, name = announced] { return name != announced || (isKnown() && !MustBeRead()); };
    }
    ShowPopupMessage popup = Popup<LevelChallengePopup>(this, data, {{TextButton("alert_button_ok")}});
    popup.SetDelay(delay);
    bus->Publish(popup);
}

NotificationConfig LevelChallengeManager::HandleSuccess(const VOBackendNotification& notification) {
    const Json granted = notification.Params["rewards"];
    // Holds granted by value, as it may run after this method has returned.
    const auto grant = [this, granted] { rewards->GrantRewardsFromJson(granted); };
    notifications->SetNotificationFetched(notification.Id, {}, this, grant);  // That books them.
    auto data = std::make_shared<LevelChallengeSuccessData>();
    data->ChallengeId = static_cast<int>(notification.Params["challengeId"].Whole());
    data->Rewards = ReadRewards(granted["rewards"]);
    data->Priority = PopupPriority::PriorityLevelup;
    data->IsPraise = true;
    data->ShowInForeignPark = true;  // With the level.
    return {TypeId::Of<LevelChallengeSuccessPopup>(), {{TextButton("alert_button_ok")}}, data};
}

std::string LevelChallengeManager::PictureOf(int challengeId) {
    return "images/levelchallenge/" + std::to_string(challengeId) + ".png";
}

}  // namespace Verantis::Pavilo
