/*
 * Lays out the settings window: the overrides for its life, the handlers that Bind gives names,
 * and the managers and widgets they share. Open and OpenForm are templates defined in the source
 * file, so only code there can use them.
 */
#pragma once

#include "backend/IUserManager.h"
#include "cards/CardViewModel.h"
#include "services/IGooglePlayGamesManager.h"
#include "services/settings/ISettingsManager.h"
#include "ui/parts/ChoiceList.h"
#include "ui/parts/SwipeList.h"
#include "ui/popups/NotificationButton.h"
#include "ui/windows/BaseWindow.h"

namespace Verantis::Pavilo {

// An animal that may be the player's picture.
class AvatarViewModel : public CardViewModel {};

// The player's account: who they are, and everything that they can set.
class SettingsWindow : public BaseWindow {
public:
    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;
    void Init() override;
    void DeInit() override;

private:
    void RefreshSettings();
    void AskWhetherVerified();
    bool IsUnverified() const;
    void RefreshGooglePlayButton();
    void OnAvatarSelected(SceneObject& control);

    // The buttons may be left out for popups that bring their own, such as the one that deletes
    // the account.
    template <class View>
    void Open(std::vector<std::shared_ptr<NotificationButton>> buttons = {});
    // Form needs a public Save and has to be a popup that Open can show.
    template <class Form>
    void OpenForm(const std::string& saveButton);
    void OnGameSettingsClicked();
    void OnSetAccountData();
    void OnSwitchAccount();
    void OnChangeEmail();
    void OnChangePassword();
    void OnDeleteAccount();
    void OnResendVerificationEmail() { manager->ResendVerificationEmail(); }
    void OnGooglePlayClicked();
    void OpenConsentSettings();
    void OpenDataPrivacyURL();

    Service<ISettingsManager> manager;
    Service<IUserManager> users;
    Service<IGooglePlayGamesManager> games;
    Ref<Label> userName, userId, gameVersion;
    Ref<Widget> changeEmail, changePassword, verifyEmail;
    Ref<Image> googlePlayBadge, picture;
    // What is chosen here and avatarBefore may differ while the window is open; DeInit compares
    // the two and sends the change.
    ChoiceList<SwipeListContentProvider<AvatarViewModel, CardPointer>> avatars;
    int avatarBefore = 0;  // When the window opened.
};

}  // namespace Verantis::Pavilo
