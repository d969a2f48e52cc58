#pragma once

#include "backend/IUserManager.h"
#include "ui/AbstractNotification.h"

namespace Engine {
class Label;
class TextInput;
}  // namespace Engine

namespace Verantis::Core {

// Asks for a name and a password; what was typed does not outlive the popup. Its buttons stand in its layout.
class CredentialsPopup : public AbstractNotification<> {
public:
    void Bind(Engine::Bindings& bind) override;

protected:
    void RegisterServices() override;
    void OnAwake() override;
    void ProcessData(INotificationData& data) override;
    std::string Username() const;
    std::string Password() const;

    IUserManager* users = nullptr;
    Engine::Ref<Engine::TextInput> usernameInput;
    Engine::Ref<Engine::TextInput> passwordInput;
};

// Gives the player's account a name and password, to log in with them on other devices.
class SetAccountDataPopup : public CredentialsPopup {
public:
    void Bind(Engine::Bindings& bind) override;

protected:
    void ProcessData(INotificationData& data) override;

private:
    void OnSetData();
};

// Leaves for another account, or back to the one of this device.
class SwitchAccountPopup : public CredentialsPopup {
public:
    void Bind(Engine::Bindings& bind) override;

protected:
    void ProcessData(INotificationData& data) override;

private:
    void OnLogin();
    void OnOriginalAccount();

    Engine::Ref<Engine::Label> originalAccountLabel;
};

}  // namespace Verantis::Core
