#pragma once

#include "cards/CardImage.h"
#include "ui/popups/AbstractNotification.h"

namespace Verantis::Pavilo {

// Stored as "true" once the player has said yes to the first film.
constexpr const char* VideoAdsActivatedKey = "Tessaly.VideoAdsActivated";

struct VideoAdsNotificationData : INotificationData {
    std::string SubTitle;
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

// What awaits the player in a film. Only asked before the first one.
class TessalyVideoAdHandler : public AbstractNotification<> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(INotificationData&) override {}

private:
    void OnClickedActivate();
};

// Asks whether the player wants to see a film right now.
class VideoAdsConfirmPopup : public AbstractNotification<> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(INotificationData& data) override;

private:
    void OnYes();

    Ref<Label> question;
};

}  // namespace Verantis::Pavilo
