#pragma once

#include <vector>

#include "core/content/Resource.h"
#include "social/voting/VotingRecords.h"
#include "ui/popups/AbstractNotification.h"

namespace Verantis::Pavilo {

class VotingManager;

class ScreenshotRatingData : public INotificationData {
public:
    VotingPicturePointer UserData;
};

// A picture of the contest in full, and what the player gives it.
class ScreenshotRatingPopup : public AbstractNotification<ScreenshotRatingData> {
public:
    void Bind(Bindings& bind) override;
    std::shared_ptr<INotificationData> ExampleData() const override;

protected:
    void ProcessData(ScreenshotRatingData& data) override;

private:
    void Show(const VotingPicturePointer& shown);
    void SetupVoting();
    void ReceiveScreenshot(const TexturePointer& texture);
    void Vote(int points);
    void Vote1() { Vote(1); }
    void Vote2() { Vote(2); }
    void Vote3() { Vote(3); }
    void OnRandomScreenshot();
    void OnShare();
    void OnInfo();
    void OnFullscreen();
    void OnDisableFullscreen();

    Service<VotingManager> manager;
    VotingPicturePointer picture;
    bool playCrossfade = false;  // A picture was shown already.
    Ref<Image> preview, fullscreenImage;
    Ref<Label> votingTitle, votingText, upperInfo, lowerInfo, message;
    Ref<SceneObject> messageBubble, ratingArea, randomButton, fullscreenPanel;
    std::vector<Ref<Button>> voteButtons;
};

// It disturbs nobody who is doing something else.
class VotingTeaserData : public INotificationData {
public:
    std::string Reward;
    bool ShowWhenWindowOpen() const override { return false; }
};

// A new round has begun.
class VotingTeaserPopup : public AbstractNotification<VotingTeaserData> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(VotingTeaserData& data) override;

private:
    void OnNewScreenshot();
    void OnShowRanking();
    void OnVote();

    Service<VotingManager> manager;
    Ref<Image> topicImage;
    Ref<Label> title, description, reward;
};

class VotingShareData : public INotificationData {
public:
    std::string EncodedPicture;  // As it is uploaded.
    std::string Message;         // That the player has written already.
};

// The picture that the player has just taken, and what they say about it.
class VotingSharePopup : public AbstractNotification<VotingShareData> {
public:
    std::shared_ptr<INotificationData> ExampleData() const override;
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(VotingShareData& data) override;

private:
    void Share();

    Ref<Image> preview;
    Ref<TextInput> input;
};

}  // namespace Verantis::Pavilo
