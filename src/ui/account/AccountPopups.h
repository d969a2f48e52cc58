#pragma once

#include "backend/IUserManager.h"
#include "ui/popups/AbstractNotification.h"

namespace Verantis::Core {

// Asks for a name and a password; what was typed does not outlive the popup. Its buttons stand in its layout.
class CredentialsPopup : public AbstractNotification<> {
public:
    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;
    void ProcessData(INotificationData& data) override;
    std::string Username() const;
    std::string Password() const;

    Service<IUserManager> users;
    Ref<TextInput> usernameInput;
    Ref<TextInput> passwordInput;
};

// Gives the player's account a name and password, to log in with them on other devices.
class SetAccountDataPopup : public CredentialsPopup {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(INotificationData& data) override;

private:
    void OnSetData();
};

// Leaves for another account, or back to the one of this device.
class SwitchAccountPopup : public CredentialsPopup {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(INotificationData& data) override;

private:
    void OnLogin();
    void OnOriginalAccount();

    Ref<Label> originalAccountLabel;
    Ref<Widget> backButton;
};

}  // namespace Verantis::Core
