/*
 * Declares the popups for news, for adverts and for store events that fill the screen. Each takes
 * its content in ProcessData and has a handler of its own for the confirming button. The first two
 * share NewsNotificationData, the last has its own data type and a different base.
 */
#pragma once

#include "events/news/NewsNotifications.h"
#include "store/PaymentNotifications.h"

namespace Verantis::Pavilo {

// Declaring it is enough here, since the header just holds a Ref to it.
class GameEntityPreview;

class NewsPopup : public BackendNotification<NewsNotificationData> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(NewsNotificationData& data) override;

private:
    void OnOkay();
    Ref<Image> backgroundTexture;
    Ref<Label> bodyText, buttonText;
    Ref<Button> closeButton;
    Ref<GameEntityPreview> preview;
    // Starts out false for each new popup.
    bool opensPayment = false;
};

// A picture with a button on it, both from the content server.
class AdvertPopup : public BackendNotification<NewsNotificationData> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(NewsNotificationData& data) override;

private:
    void ShowEnd(const NewsNotificationData& data);
    void OnOkay();
    Ref<SceneObject> background;
    Ref<Image> backgroundColorSprite, backgroundTexture, buttonTexture;
    Ref<Button> pictureButton, advertButton;
    Ref<Label> endDateLabel;
    // A string of the popup's own, so it stays valid whatever becomes of the data it was shown
    // with.
    std::string target;
};

// An event of the store, as large as the screen.
class FullscreenPaymentEventNotification : public AbstractNotification<FullscreenPaymentEventNotificationData> {
public:
    static constexpr const char* Frame = "FullscreenFrame";
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(FullscreenPaymentEventNotificationData& data) override;

private:
    void OnClickOkay();
    Ref<Image> spriteBackground, advertTexture;
    Ref<Label> labelDate;
};

}  // namespace Verantis::Pavilo
