#pragma once

#include <functional>
#include <string>
#include <vector>

#include "backend/UserMessages.h"
#include "core/Later.h"
#include "park/model/ParkSimulator.h"
#include "social/voting/ScreenshotOverlay.h"
#include "social/voting/VotingRecords.h"
#include "ui/popups/IBackendNotificationManager.h"
#include "ui/windows/AwaitedView.h"

namespace Verantis::Core {
struct WebError;
}

namespace Verantis::Pavilo {

class VotingService;

// The picture contest: its rounds, the player's picture on its way into one, and votes for those of others. The windows
// and popups ask the VotingService for pictures by themselves.
class VotingManager : public InitializableService, public IScreenshotReceiver, public ISimulationListener {
public:
    VotingManager(IMessageBus* bus, VotingService* service, ParkSimulator* simulator,
                  IBackendNotificationManager* notifications);

    Event<const VotingUserData&> VoteChanged;  // Given, or taken back.

    bool VotingEnabled() const { return enabled; }  // The player has the level for it.
    bool HasImage() const;                          // In this round.
    std::string GetTopic() const;                   // Empty: any picture will do.
    int64_t Round() const { return nextRestart; }   // Another number: another round. 0: not known yet.
    double SecondsLeft() const;                     // 0: it is over, or not known yet.
    std::string TextOfTopic(const std::string& key) const;

    void OpenVotingWindow();
    void OpenTeaserPopup();
    void SkipTeaser();      // The player has found the new round already.
    void TakeScreenshot();  // Leads over the finder and the share popup to the upload.
    void UploadScreenshot(const std::string& message);
    void GetRandomScreenshot(bool openPopup);  // Otherwise whoever listens to the service shows it.
    void GetOwnScreenshot();
    void Vote(const VotingPicturePointer& picture, int points);
    void ShowPicture(const VotingPicturePointer& picture);
    void OnInfo();  // Explains the contest over the picture that is open.
    void Share(const std::string& link);

    InitPriority Priority() const override { return InitPriority::Done; }
    void ReceiveScreenshot(const std::string& base64) override { encodedScreenshot = base64; }
    void ScreenshotVisualEffectsDone() override;
    void AdvanceSimulation(const ParkState& state) override;
    void UpdateSimulation() override {}

private:
    void InitializeSelf() override;
    void DeInitializeSelf() override;
    void AskForRound();
    void OnRestart(int64_t restart);
    void OnRewards(const std::vector<int>& amounts);
    void OnRandomPicture(const VotingPicturePointer& picture);
    void AskForOwnPicture(const std::function<void(const VotingPicturePointer&)>& receive,
                          const std::function<void(const WebError&)>& fail);
    void RememberOwnImage(int round);
    void AskForWords(const std::string& said);
    NotificationConfig OnReward(const VOBackendNotification& news);
    void Announce();
    void TakeVoteBack(const VotingPicturePointer& picture, int points, const WebError& error);
    void ShowTeaser();
    void WaitForName(const INotification& prompt);
    void OnNameChanged(const UserNameChangedMessage& message);
    void ShowFinder();

    VotingService* service;
    ParkSimulator* simulator;
    IBackendNotificationManager* notifications;
    bool enabled = false;
    int64_t nextRestart = 0;
    std::string topic;
    std::vector<int> rewards;
    bool rewardsKnown = false;
    bool teaserWaitsForRewards = false;
    Later announcing{this, [this] { Announce(); }};
    AwaitedView randomPicture{bus};
    bool waitsForName = false;
    AwaitedView uploadedPicture{bus};
    std::string encodedScreenshot;
};

}  // namespace Verantis::Pavilo
