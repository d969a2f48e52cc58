/*
 * Runs the player's part in the picture contest: rounds, teaser, reward news, own picture and
 * votes. Simulation steps ask the back end for topic and restart time; OnRestart stores the round,
 * plans the teaser and checks whether the player has taken part. A new picture goes from
 * TakeScreenshot through the name prompt or a warning to the finder, then to the popup for words
 * and to UploadScreenshot. The settings keep the round between sessions, while pending waits and
 * flags are reset in DeInitializeSelf. Votes count at once and are taken back on failure.
 */
#include "social/voting/VotingManager.h"

#include <algorithm>

#include "backend/IGameConstants.h"
#include "backend/IUserManager.h"
#include "backend/UserService.h"
#include "core/ILocalization.h"
#include "core/ServiceManager.h"
#include "engine/app/Application.h"
#include "engine/data/Settings.h"
#include "engine/device/Clipboard.h"
#include "social/voting/PictureCache.h"
#include "social/voting/ScreenshotUtil.h"
#include "social/voting/VotingPopups.h"
#include "social/voting/VotingService.h"
#include "ui/account/ChangeUserNameNotification.h"
#include "ui/popups/Announcements.h"
#include "ui/popups/BackendNotification.h"
#include "ui/popups/BannerNotification.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

class VotingHighscoreWindow;

static const Offer<VotingManager> offerVotingManager;

namespace {

// All three refer to a round by its restart time: the teaser key as text, the others as whole
// numbers. The own image's value is 0 when the player has no picture in the round.
constexpr const char* KeystoreKeyLastTeaser = "Tamb_Voting_last_teaser";
constexpr const char* KeystoreKeyLastRestart = "Tamb_Voting_last_restart";
constexpr const char* KeystoreKeyLastOwnImage = "Tamb_Voting_last_own_voting_image";

Settings& Stored() { return Application::Current().GetSettings(); }

std::string PremiumAmount(int64_t amount) { return Loca::Get("label_premium_amount", {{"amount", amount}}); }

// A null pointer and a record with user id 0 both count as no picture.
bool IsThere(const VotingPicturePointer& picture) { return picture && picture->UserId != 0; }

}  // namespace

VotingManager::VotingManager(IMessageBus* bus, VotingService* service, ParkSimulator* simulator,
                             IBackendNotificationManager* notifications)
    : InitializableService(bus), service(service), simulator(simulator), notifications(notifications) {}

void VotingManager::InitializeSelf() {
    notifications->AddNotificationHandler(NotificationType::VotingReward, this, &VotingManager::OnReward);
    Listen(service->getRandomScreenshot.OnComplete, &VotingManager::OnRandomPicture);
    // Failures are told only if the player is waiting for a picture to open.
    Listen(service->getRandomScreenshot.OnError, [this](const WebError& error) {
        if (randomPicture.Arrives()) bus->Publish(ShowFailure(this, error));
    });
    Listen(service->getRewards.OnComplete, &VotingManager::OnRewards);
    Listen(service->getNextRestart.OnComplete, &VotingManager::OnRestart);
    Listen(service->getTopic.OnComplete, [this](const VotingTopic& answer) { topic = answer.Topic; });
    Listen<UserNameChangedMessage>(&VotingManager::OnNameChanged);
    simulator->RegisterSimulationListener(this);
}

void VotingManager::DeInitializeSelf() {
    simulator->DeregisterSimulationListener(this);
    // Makes the next simulation step after a new start count as the first one, so rewards, topic
    // and restart time are asked for again.
    enabled = false;
    nextRestart = 0;
    teaserWaitsForRewards = waitsForName = false;
    randomPicture.Forget();
    encodedScreenshot.clear();
}

// --- Rounds

double VotingManager::SecondsLeft() const {
    // Measured by the server's time, so a wrong clock on the device doesn't shift the end of the
    // round.
    const TimeSpan left = DateTime::FromUnixSeconds(nextRestart) - Service<IUserManager>()->ServerTime();
    // Both an unknown restart and one that has passed give 0, which AdvanceSimulation takes as a
    // reason to ask.
    return nextRestart == 0 ? 0 : std::max(0.0, left.TotalSeconds);
}

// The topic named "default" counts as none, and callers see an empty text.
std::string VotingManager::GetTopic() const { return topic == "default" ? "" : topic; }

std::string VotingManager::TextOfTopic(const std::string& key) const {
    // For a topic "winter" and the key "voting_teaser_description" this looks for
    // "voting_teaser_description_winter" and falls back to the plain key's text.
    return Loca::GetOr(key + "_" + GetTopic(), Loca::Get(key));
}

// Compares the stored rounds: with 1000 in both, the player has a picture. When a new round stores
// 2000 as the restart, the answer turns to false without touching the other key. Both must exist,
// so that two missing values don't pass as equal.
bool VotingManager::HasImage() const {
    const Settings& stored = Stored();
    return stored.Has(KeystoreKeyLastRestart) && stored.Has(KeystoreKeyLastOwnImage) &&
           stored.Whole(KeystoreKeyLastRestart) == stored.Whole(KeystoreKeyLastOwnImage);
}

// A round may also end while the game runs.
void VotingManager::AdvanceSimulation(const ParkState& /*state*/) {
    // Keeps the previous value to notice the step in which the level is reached. Rewards are asked
    // for only then.
    const bool wasEnabled = std::exchange(enabled, Const::HasReachedLevel("voting_min_level"));
    if (!enabled) return;
    if (!wasEnabled) service->getRewards();
    // Asks on that first step, and again while no time is left, until an answer brings a restart
    // that lies ahead.
    if (!wasEnabled || SecondsLeft() <= 0) AskForRound();
}

void VotingManager::AskForRound() {
    service->getTopic();
    service->getNextRestart();
}

void VotingManager::OnRestart(int64_t restart) {
    constexpr double PauseBeforeTeaser = 45;
    nextRestart = restart;
    // The restart time doubles as the number of the round.
    const auto round = static_cast<int>(restart);
    Settings& stored = Stored();
    // Stored before anything below, because HasImage, the teaser and uploads read the current
    // round from the settings. Saving is skipped when the round is the same.
    if (stored.Whole(KeystoreKeyLastRestart) != round) {
        stored.SetWhole(KeystoreKeyLastRestart, round);
        stored.TrySave();
    }
    if (!WasAnnounced(KeystoreKeyLastTeaser, std::to_string(round))) announcing.In(PauseBeforeTeaser);
    // Uses the round captured here, not the one current when the answer comes. A failure has no
    // handler and leaves the remembered value as it was.
    AskForOwnPicture([this, round](const auto& picture) { RememberOwnImage(IsThere(picture) ? round : 0); }, {});
}

void VotingManager::Announce() {
    constexpr double UntilAnotherTry = 6 * SecondsOfHour;  // Today something else was announced.
    const bool isFirstOfAll = LastAnnounced(KeystoreKeyLastTeaser).empty();
    // When announcing isn't allowed now, it is tried again six hours later. A player who has never
    // had this teaser doesn't have to wait.
    if (!MayAnnounce() && !isFirstOfAll) return announcing.In(UntilAnotherTry);
    OpenTeaserPopup();
}

// Cancels the planned teaser and marks the round as announced, so that another OnRestart for the
// same round doesn't plan it again.
void VotingManager::SkipTeaser() {
    announcing.Cancel();
    RememberAnnounced(KeystoreKeyLastTeaser, std::to_string(Stored().Whole(KeystoreKeyLastRestart)));
}

void VotingManager::OpenTeaserPopup() {
    // The teaser names the prize. If the amounts aren't known yet, the flag lets OnRewards show it
    // when they arrive.
    if (rewardsKnown) return ShowTeaser();
    teaserWaitsForRewards = true;
    service->getRewards();
}

void VotingManager::OnRewards(const std::vector<int>& amounts) {
    rewards = amounts;
    rewardsKnown = true;
    // Rewards are also asked for without a teaser in mind, when the level is reached. Clearing the
    // flag here keeps later answers from showing it again.
    if (std::exchange(teaserWaitsForRewards, false)) ShowTeaser();
}

void VotingManager::ShowTeaser() {
    auto data = std::make_shared<VotingTeaserData>();
    data->Title = Loca::Get("voting_window_title");
    data->Content = Loca::Get("voting_teaser_place");
    data->Icon = "icon_camera";
    // Advertises the first amount, or 0 when the list is empty.
    data->Reward = PremiumAmount(rewards.empty() ? 0 : rewards.front());
    data->Priority = PopupPriority::PriorityBuffs;
    TellOnce(KeystoreKeyLastTeaser, std::to_string(Stored().Whole(KeystoreKeyLastRestart)),
             Popup<VotingTeaserPopup>(this, data));
}

NotificationConfig VotingManager::OnReward(const VOBackendNotification& news) {
    // The balance is fetched anew, since the back end has already credited the prize.
    Service<UserService>()->getBalance();
    auto data = std::make_shared<BackendNotificationData>();
    data->Id = news.Id;
    const int64_t reward = news.Params["amount"].Whole();
    const bool hasWon = reward > 0;
    // The start of the text keys: an amount of 50 leads to "voting_reward_title", and 0 to
    // "voting_result_title".
    const std::string text = hasWon ? "voting_reward" : "voting_result";
    data->Title = Loca::Get(text + "_title");
    data->Content =
        Loca::Get(text + "_text", {{"rank", news.Params["position"].Text()}, {"reward", PremiumAmount(reward)}});
    data->InShort = data->Content;
    data->BannerSuffices = true;  // The diamonds are there already.
    data->Priority = PopupPriority::PriorityExternal;
    data->Icon = hasWon ? NotificationIcons::Diamond : "icon_camera";
    data->ShowFireworks = hasWon;
    return {TypeId::Of<StandardBackendNotification>(), {{TextButton("alert_button_ok")}}, data};
}

// --- The player's own picture

void VotingManager::OpenVotingWindow() { bus->Publish(OpenWindow<VotingHighscoreWindow>(this)); }

void VotingManager::TakeScreenshot() {
    // Without a validated name this stops at the prompt. OnNameChanged calls the method again once
    // the name is accepted, and the check then has to pass before the finder opens.
    if (!Service<IUserManager>()->User()->UsernameValidated) {
        return bus->Publish(AskForUserName(this, [this](const auto& prompt) { WaitForName(prompt); }));
    }
    // A picture in this round brings up a warning first, and the finder opens only from its
    // button.
    if (!HasImage()) return ShowFinder();
    bus->Publish(Popup(this,
                       {.Title = Loca::Get("voting_share_title"),
                        .Content = Loca::Get("voting_imagewarning"),
                        .Icon = NotificationIcons::Error,
                        .Closes = true},
                       {TextButton("alert_button_ok", [this](auto&) { ShowFinder(); })}));
}

// Who has said it goes on to the picture.
void VotingManager::WaitForName(const INotification& prompt) {
    // Closing the prompt without sending leaves the flag false, so a name changed elsewhere later
    // doesn't open the finder.
    waitsForName = dynamic_cast<const ChangeUserNameNotification&>(prompt).Sent();
}

void VotingManager::OnNameChanged(const UserNameChangedMessage& message) {
    // Name changes that weren't asked for here are ignored. The flag is cleared first; after a
    // refusal, WaitForName sets it again if the player sends another name.
    if (!std::exchange(waitsForName, false)) return;
    if (message.Response.Success) return TakeScreenshot();
    bus->Publish(TellNameChange(this, message.Response, [this](const auto& prompt) { WaitForName(prompt); }));
}

void VotingManager::ShowFinder() {
    // The manager is the receiver: the finder hands over the picture after closing, then calls
    // ScreenshotVisualEffectsDone.
    bus->Publish(OpenWindow<ScreenshotOverlay>(this, std::make_shared<ScreenshotAction>(this)));
}

void VotingManager::ScreenshotVisualEffectsDone() { AskForWords(""); }

// Called with an empty text after the finder, and with the player's earlier words when an upload
// has failed, so they needn't be typed again.
void VotingManager::AskForWords(const std::string& said) {
    auto data = std::make_shared<VotingShareData>();
    data->EncodedPicture = encodedScreenshot;
    data->Message = said;
    bus->Publish(Popup<VotingSharePopup>(this, data));
}

void VotingManager::UploadScreenshot(const std::string& message) {
    // Taken at the start of the upload. If the round changes before the answer, the picture is
    // remembered for the round it was sent in.
    const int round = Stored().Whole(KeystoreKeyLastRestart);
    const auto askAgain = [this, message] {
        bus->Publish(ShowErrorMessage(this, Loca::Get("voting_upload_failed")));
        AskForWords(message);
    };
    // Holds its own copy of the sent text, because encodedScreenshot may have changed by the time
    // of the answer.
    const auto receive = [this, round, askAgain, sent = encodedScreenshot](const UploadScreenshotResponse& answer) {
        const VotingPicturePointer& picture = answer.UserData;
        if (!answer.Success || !IsThere(picture)) return askAgain();
        // Puts the texture into the cache under its new address. This must precede ShowPicture.
        Service<PictureCache>()->Keep(picture->ScreenshotUrl, ScreenshotUtil::DecodeTexture(sent));
        RememberOwnImage(round);
        // If the player is no longer waiting for the picture, a banner reports the upload instead
        // of a popup.
        if (uploadedPicture.Arrives()) return ShowPicture(picture);  // At once: it needn't be fetched.
        bus->Publish(NoteBanner(
            this,
            {.Title = Loca::Get("voting_window_title"), .Content = Loca::Get("voting_ownzoo"), .Icon = "icon_camera"}));
    };
    // Set before the call, so that the answer finds it.
    uploadedPicture.Await();
    // The hash is made from the very text that is sent with it; encoding the picture again in
    // between could break the match.
    service->uploadScreenshot.Call(
        this, receive, [askAgain](const WebError&) { askAgain(); }, encodedScreenshot, message,
        ScreenshotUtil::GetHash(encodedScreenshot));
}

// The device may have several players, and a player several devices: the back end knows who has taken part.
void VotingManager::RememberOwnImage(int round) {
    // Avoids writing the settings when nothing has changed, as OnRestart comes here with every
    // answer.
    if (Stored().Whole(KeystoreKeyLastOwnImage) == round) return;
    Stored().SetWhole(KeystoreKeyLastOwnImage, round);
    Stored().TrySave();
}

void VotingManager::AskForOwnPicture(const std::function<void(const VotingPicturePointer&)>& receive,
                                     const std::function<void(const WebError&)>& fail) {
    service->getScreenshot.Call(this, receive, fail, Need(Service<IUserManager>()->User()).Id);
}

void VotingManager::GetOwnScreenshot() {
    const auto show = [this](const VotingPicturePointer& picture) {
        // Without a picture nothing opens.
        if (!IsThere(picture)) return;
        picture->State = VotingList::Highscore;
        ShowPicture(picture);
    };
    AskForOwnPicture(show, [this](const WebError& error) { bus->Publish(ShowFailure(this, error)); });
}

// --- Pictures of others

void VotingManager::GetRandomScreenshot(bool openPopup) {
    // Forget also drops an earlier wait, so an answer to a call with false opens no popup.
    openPopup ? randomPicture.Await() : randomPicture.Forget();
    service->getRandomScreenshot();
}

void VotingManager::OnRandomPicture(const VotingPicturePointer& picture) {
    if (!IsThere(picture) || !randomPicture.Arrives()) return;
    picture->State = VotingList::Random;
    ShowPicture(picture);
}

void VotingManager::ShowPicture(const VotingPicturePointer& picture) {
    auto data = std::make_shared<ScreenshotRatingData>();
    data->UserData = picture;
    bus->Publish(Popup<ScreenshotRatingPopup>(this, data));
}

// Changes the picture before the back end answers: a score of 10 with 3 points becomes 13 at once.
// VoteChanged lets an open list follow.
void VotingManager::Vote(const VotingPicturePointer& picture, int points) {
    picture->AlreadyVoted = true;
    picture->Score += points;
    VoteChanged(*picture);
    // Copies the picture's pointer and the points, so the vote can be taken back even if the popup
    // is long gone.
    const auto undo = [=, this](const WebError& error) { TakeVoteBack(picture, points, error); };
    service->voteScreenshot.Call(this, {}, undo, picture->UserId, points);
}

// Its round may just have ended. The picture comes back after the popup, and after those below.
void VotingManager::TakeVoteBack(const VotingPicturePointer& picture, int points, const WebError& error) {
    // The exact reverse of Vote, 13 back to 10. VoteChanged has to follow both changes, or lists
    // would keep the old score.
    picture->AlreadyVoted = false;
    picture->Score -= points;
    VoteChanged(*picture);
    // An error from the server may come from a round that is over, so topic and restart time are
    // asked for again.
    if (error.fromServer) AskForRound();
    ShowPopupMessage told = ShowFailure(this, error);
    told.Interrupts = true;
    bus->Publish(told);
}

void VotingManager::OnInfo() {
    ShowPopupMessage info = Popup(this, {.Content = Loca::Get("voting_infotext"), .Icon = NotificationIcons::Success});
    // Lets the text appear over the popup it was opened from.
    info.Interrupts = true;
    bus->Publish(info);
}

// Desktops have no sheet to share with.
void VotingManager::Share(const std::string& link) {
    // The link goes to the clipboard within the localized message, and a popup tells the player
    // so.
    WriteClipboard(Loca::Get("voting_share_message", {{"link", link}}));
    ShowPopupMessage copied = Popup(this, {.Content = Loca::Get("voting_link_copied"), .Icon = "icon_send"});
    copied.Interrupts = true;
    bus->Publish(copied);
}

}  // namespace Verantis::Pavilo
