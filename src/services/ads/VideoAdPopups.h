#pragma once

#include "cards/CardImage.h"
#include "ui/popups/AbstractNotification.h"

namespace Verantis::Pavilo {

// Stored as "true" once the player has said yes to the first film.
constexpr const char* VideoAdsActivatedKey = "Tessaly.VideoAdsActivated";

struct VideoAdsNotificationData : INotificationData {
    CardPointer Card;  // The part that films bring; may be null.
};

// Offers a film, or tells when there will be one, and how many parts the player has.
class VideoAdsPopup : public AbstractNotification<VideoAdsNotificationData> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(VideoAdsNotificationData& data) override;

private:
    Ref<Label> descriptionText, descriptionLower, progressBarLabel;
    Ref<ProgressBar> progressBar;
    Ref<CardImage> picture;
    Ref<Widget> reward;
};

// Tells why there are no films yet.
class VideoAdsLevelPopup : public AbstractNotification<> {
public:
    static int MinimumLevel();  // 0: everybody may watch films.
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(INotificationData& data) override;

private:
    Ref<Label> descriptionText, levelLabel;
    Ref<Widget> level;
};

// What awaits the player in a film. Only asked before the first one.
class TessalyVideoAdHandler : public AbstractNotification<> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(INotificationData&) override {}
    void OnShown() override;

private:
    void OnClickedActivate();
};

// Asks whether the player wants to see a film right now. The content server has the words, in the languages of devices.
class VideoAdsConfirmPopup : public AbstractNotification<> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(INotificationData& data) override;

private:
    void ShowTexts(const std::string& languages);
    void OnYes();

    Ref<Label> upperLabel, middleLabel, lowerLabel, yesButtonLabel, noButtonLabel;
};

}  // namespace Verantis::Pavilo
