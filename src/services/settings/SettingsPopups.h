#pragma once

#include <map>

#include "services/settings/ISettingsManager.h"
#include "ui/popups/AbstractNotification.h"
#include "ui/popups/Popups.h"

namespace Verantis::Pavilo {

// A form: the first of its buttons saves what the player has filled in.
class SettingsForm : public AbstractNotification<> {
public:
    virtual void Save() = 0;

protected:
    Service<ISettingsManager> manager;
};

// Sound, language, visitors, messages, and what others may do.
class GameSettingsNotification : public SettingsForm {
public:
    void Save() override;
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(INotificationData& data) override;

private:
    Ref<Toggle> visitorsNone, visitorsMedium, visitorsHigh;
    Ref<Toggle> effects, music, allowMiniquestsFinished;
    Ref<Toggle> blockInvites;  // On while they are allowed.
    Ref<Toggle> english, german;
    std::map<PushNotificationsFilter, Ref<Toggle>> messages;
};

// Something of the account that only its password can change.
class ProtectedForm : public SettingsForm {
protected:
    void OnAwake() override;
    void ProcessData(INotificationData& data) override;
    std::string NewValue() const;  // Without what nobody sees: logins leave that out, too.
    Ref<TextInput> password, newValue;
};

class ChangeEmailNotification : public ProtectedForm {
public:
    void Save() override;
    void Bind(Bindings& bind) override;
};

class ChangePasswordNotification : public ProtectedForm {
public:
    void Save() override;
    void Bind(Bindings& bind) override;
};

// Only who has confirmed it can delete the account.
class DeleteAccountNotification : public AbstractNotification<> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(INotificationData& data) override;

private:
    void OnConfirm();
    void OnDelete();

    Ref<Toggle> confirmation;
    Ref<Button> deleteButton;
};

// Buttons for the pages about the game: support, terms, privacy, imprint.
class PageLinks : public View {
public:
    void Bind(Bindings& bind) override;

private:
    void OnSupport();
    void OnTermsClick();
    void OnPrivacyClick();
    void OnImprintClick();
};

class InfoPopupNotification : public AbstractNotification<> {
protected:
    void ProcessData(INotificationData&) override {}
};

}  // namespace Verantis::Pavilo
