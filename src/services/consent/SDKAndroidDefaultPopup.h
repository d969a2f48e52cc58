#pragma once

#include <functional>
#include <vector>

#include "services/consent/SDKConsentManagementModule.h"
#include "ui/parts/ListProvider.h"
#include "ui/popups/AbstractNotification.h"

namespace Verantis::Pavilo {

struct ConsentNotificationData : INotificationData {
    std::vector<Tessaly::SDKIdentifier> Highlighted;  // What the player needs for what they have just wanted.
    bool WasShown = false;                            // Before something interrupted it.
};

// Asks what the player allows. Afterwards, whatever the answer, it calls back.
ShowPopupMessage AskForConsent(Object* sender, std::vector<Tessaly::SDKIdentifier> highlighted = {},
                               std::function<void()> answered = {});

// One piece of software with its switch.
class SDKToggleHelper : public ViewModelBehavior {
public:
    void SetData(Tessaly::SDKIdentifier software);
    void ShowHeading(bool shown);  // Of the group that begins with it.
    void Highlight();
    void Switch(bool allowed);  // Nothing happens to what is necessary.
    void Save();
    void Bind(Bindings& bind) override;

private:
    Service<Tessaly::SDKConsentManagementModule> module;
    Tessaly::SDKIdentifier software{};
    Ref<Toggle> toggle;
    Ref<Label> heading, text;
};

// Two buttons that look alike, one for "yes" and one for "no", and a page on which the player decides one by one.
class SDKAndroidDefaultPopup : public AbstractNotification<ConsentNotificationData> {
public:
    void Bind(Bindings& bind) override;
    bool CanBeDismissed() const override { return !module->AndroidPopupNeedsToBeDisplayed(); }

protected:
    void ProcessData(ConsentNotificationData& data) override;

private:
    void Configure(bool oneByOne);
    void SwitchAll(bool allowed);
    void CloseWindow();
    void OnAccept();
    void OnRefuse();
    void OnAndroidConfigureButtonClicked() { Configure(true); }
    void OnAndroidToggleAllButtonClicked();
    void OnAndroidInfoButtonClicked();

    Service<Tessaly::SDKConsentManagementModule> module;
    std::vector<Ref<Widget>> startView, configureView;
    Ref<Widget> highlightText;
    Ref<Toggle> toggleAll;
    ListProvider<SDKToggleHelper, Tessaly::SDKIdentifier> software;
};

}  // namespace Verantis::Pavilo
