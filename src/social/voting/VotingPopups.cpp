/*
 * Shows a picture of the contest for rating, announces a new round, and takes a message for a new
 * picture. ProcessData fills each popup from its data, and the buttons hand the work on to the
 * VotingManager. The teaser closes before it leads elsewhere, while the rating popup stays open
 * and changes its picture in place when the service delivers another. The popup reads the vote
 * from the shared picture record, so SetupVoting has to run again after that record has changed.
 */
#include "social/voting/VotingPopups.h"

#include "backend/IUserManager.h"
#include "core/DateUtils.h"
#include "engine/data/Text.h"
#include "engine/device/Http.h"
#include "engine/scene/Tween.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/TextInput.h"
#include "social/voting/PictureCache.h"
#include "social/voting/ScreenshotUtil.h"
#include "social/voting/VotingManager.h"
#include "social/voting/VotingService.h"
#include "ui/parts/RemoteImage.h"

namespace Verantis::Pavilo {

static const Views<ScreenshotRatingPopup, VotingTeaserPopup, VotingSharePopup> knownVotingPopups;

// --- A picture

void ScreenshotRatingPopup::Bind(Bindings& bind) {
    bind("ScreenshotPreviewTexture", preview)("VotingTitleLabel", votingTitle)("VotingTextLabel", votingText);
    bind("UpperInfoLabel", upperInfo)("LowerInfoLabel", lowerInfo)("MessageLabel", message);
    bind("MessageBubble", messageBubble)("RatingArea", ratingArea)("VoteButton", voteButtons);
    bind("GetRandomScreenshotButton", randomButton)("FullscreenPanel", fullscreenPanel);
    bind("FullscreenImage", fullscreenImage);
    bind("Vote1", &ScreenshotRatingPopup::Vote1)("Vote2", &ScreenshotRatingPopup::Vote2);
    bind("Vote3", &ScreenshotRatingPopup::Vote3)("OnShare", &ScreenshotRatingPopup::OnShare);
    bind("OnRandomScreenshot", &ScreenshotRatingPopup::OnRandomScreenshot)("OnInfo", &ScreenshotRatingPopup::OnInfo);
    bind("OnFullscreen", &ScreenshotRatingPopup::OnFullscreen);
    bind("OnDisableFullscreen", &ScreenshotRatingPopup::OnDisableFullscreen);
}

std::shared_ptr<INotificationData> ScreenshotRatingPopup::ExampleData() const {
    auto data = std::make_shared<ScreenshotRatingData>();
    data->UserData = std::make_shared<VotingUserData>();
    return data;
}

void ScreenshotRatingPopup::ProcessData(ScreenshotRatingData& data) {
    // The first picture after opening comes without the scaling; ReceiveScreenshot sets the flag
    // for the ones after it.
    playCrossfade = false;
    fullscreenPanel->SetActive(false);
    // Without a sprite OnFullscreen does nothing, so the picture of an earlier opening can't be
    // enlarged while the new one loads.
    preview->SetSprite(nullptr);
    // GetRandomScreenshot(false) returns nothing: its picture arrives here, through the event of
    // the service. The data is held by reference and must last as long as this connection.
    Listen(Service<VotingService>()->getRandomScreenshot.OnComplete, [this, &data](const VotingPicturePointer& next) {
        // No record, or one with user 0, means that there is no picture; the present one stays.
        if (!next || next->UserId == 0) return;
        // The state isn't among the JSON fields, so a record fresh from the back end says
        // Highscore until it is set here.
        next->State = VotingList::Random;
        data.UserData = next;  // Which it shows when it comes back.
        Show(next);
    });
    Show(data.UserData);
}

// The player may have gone on to another picture before this one arrives.
void ScreenshotRatingPopup::Show(const VotingPicturePointer& shown) {
    picture = shown;
    // Texts and buttons change at once, while the preview keeps the old sprite until the new
    // texture has come.
    SetupVoting();
    Service<PictureCache>()->Load(this, shown->ScreenshotUrl, [this, shown](const TexturePointer& texture) {
        if (picture == shown) ReceiveScreenshot(texture);
    });
}

void ScreenshotRatingPopup::SetupVoting() {
    const bool isWinner = picture->State == VotingList::HallOfFame;
    const bool isOwn = picture->UserId == Need(Service<IUserManager>()->User()).Id;
    upperInfo->SetText(Loca::Get("voting_numberofvotes", {{"amount", picture->Score}}));
    // Name and message were written by a player, so markup is taken out before a label gets them.
    lowerInfo->SetText(Loca::Get("voting_zooofplayer", {{"user", WithoutMarkup(picture->UserName)}}));
    message->SetText(picture->Message.empty() ? Loca::Get("voting_nomessage") : WithoutMarkup(picture->Message));
    // The first match decides. A winner keeps the general title even if the player has voted for
    // it or owns it, and a vote already given counts before ownership.
    const char* title = isWinner                ? "label_sharevotetitle"
                        : picture->AlreadyVoted ? "voting_alreadydone"
                        : isOwn                 ? "voting_ownzoo"
                                                : "label_sharevotetitle";
    votingTitle->SetText(Loca::Get(title));
    // The date arrives as a floating point number of seconds; the cast drops any fraction.
    const auto date = DateTime::FromUnixSeconds(static_cast<int64_t>(picture->Date));
    votingText->SetText(isWinner ? Loca::Get("voting_halloffamedate", {{"date", DateUtils::DateOnlyString(date)}})
                                 : "");
    votingText->SetShown(isWinner);
    messageBubble->SetActive(!isWinner);
    ratingArea->SetActive(!isWinner);
    // Going on to a random picture is offered neither from the hall of fame nor from the player's
    // own picture.
    randomButton->SetActive(!isWinner && !isOwn);
    for (const Ref<Button>& button : voteButtons) button->SetUsable(!picture->AlreadyVoted && !isOwn);
}

void ScreenshotRatingPopup::ReceiveScreenshot(const TexturePointer& texture) {
    preview->SetSprite(Sprite::Whole(texture));
    fullscreenImage->SetSprite(preview->GetSprite());
    // The exchange returns the old value: the first texture only sets the flag, and from the
    // second on the preview grows from 0.9 to its full size.
    if (!std::exchange(playCrossfade, true)) return;
    TweenFrom(preview->Host(), TweenProperty::Scale, {0.9F, 0.9F, 1}, {.Duration = 0.25F, .Shape = Ease::BackOut});
}

void ScreenshotRatingPopup::Vote(int points) {
    if (picture->AlreadyVoted) return;
    manager->Vote(picture, points);
    // Reads the record once more, so that the buttons lock as soon as the manager has marked it as
    // voted.
    SetupVoting();
}

void ScreenshotRatingPopup::OnRandomScreenshot() { manager->GetRandomScreenshot(false); }
void ScreenshotRatingPopup::OnShare() { manager->Share(picture->ShareUrl); }
void ScreenshotRatingPopup::OnInfo() { manager->OnInfo(); }

void ScreenshotRatingPopup::OnFullscreen() {
    // Until a texture has arrived there is nothing to enlarge.
    if (!preview->GetSprite()) return;
    fullscreenPanel->SetActive(true);
    TweenFrom(fullscreenImage->Host(), TweenProperty::Scale, {0.6F, 0.6F, 1},
              {.Duration = 0.2F, .Shape = Ease::CubicOut});
}
void ScreenshotRatingPopup::OnDisableFullscreen() { fullscreenPanel->SetActive(false); }

// --- A new round

void VotingTeaserPopup::Bind(Bindings& bind) {
    bind("ImageTexture", topicImage)("VotingTitleLabel", title);
    bind("VotingDescriptionLabel", description)("CurrencyLabel", reward);
    bind("OnNewScreenshot", &VotingTeaserPopup::OnNewScreenshot)("OnShowRanking", &VotingTeaserPopup::OnShowRanking);
    bind("OnVote", &VotingTeaserPopup::OnVote);
}

void VotingTeaserPopup::ProcessData(VotingTeaserData& data) {
    const std::string topic = manager->GetTopic();
    reward->SetText(data.Reward);
    title->SetText(manager->TextOfTopic("voting_teaser_headline"));
    description->SetText(manager->TextOfTopic("voting_teaser_description"));
    // An empty topic takes the picture default.png. A named one is escaped, since it becomes part
    // of the address.
    RemoteImage::Show(*topicImage, "images/voting/topic/" + EscapeUrl(topic.empty() ? "default" : topic) + ".png");
}

void VotingTeaserPopup::OnNewScreenshot() {
    CloseInstant();
    manager->TakeScreenshot();
}
void VotingTeaserPopup::OnShowRanking() {
    CloseInstant();
    manager->OpenVotingWindow();
}
void VotingTeaserPopup::OnVote() {
    CloseInstant();
    // This popup is gone by now, so the manager has to open one for the picture; the rating popup
    // passes false because it shows the next one itself.
    manager->GetRandomScreenshot(true);
}

// --- A new picture

void VotingSharePopup::Bind(Bindings& bind) {
    bind("ScreenshotPreviewTexture", preview)("Input", input)("Share", &VotingSharePopup::Share);
}

std::shared_ptr<INotificationData> VotingSharePopup::ExampleData() const {
    auto data = std::make_shared<VotingShareData>();
    // Encoded like a real picture, because ProcessData decodes whatever it gets.
    data->EncodedPicture = ScreenshotUtil::EncodeTexture(ScreenshotUtil::TakeScreenshot());
    return data;
}

void VotingSharePopup::ProcessData(VotingShareData& data) {
    input->SetValue(data.Message);
    // The preview is decoded from the very text that is uploaded, so the player sees the picture
    // as it is sent.
    preview->SetSprite(Sprite::Whole(ScreenshotUtil::DecodeTexture(data.EncodedPicture)));
}

void VotingSharePopup::Share() {
    // Another tap while the popup is closing must not send the picture twice.
    if (Closing()) return;
    // Only the message goes along, without the spaces around it; the manager holds the encoded
    // picture from its own ReceiveScreenshot.
    Service<VotingManager>()->UploadScreenshot(std::string(Trim(input->Value())));
    Close();
}

}  // namespace Verantis::Pavilo
