/*
 * Shows the player's account, opens the popups that change it, and lets the player pick an animal
 * as their picture. OnAwake fills the list of animals, which Init then needs to find the present
 * one. Init also subscribes to the messages that later refresh the buttons, so the click handlers
 * change no button themselves. A picked animal shows at once but is sent only in DeInit.
 */
#include "services/settings/SettingsWindow.h"

#include "backend/UserMessages.h"
#include "backend/UserService.h"
#include "cards/CardImage.h"
#include "cards/ICardManager.h"
#include "core/GamePausedMessage.h"
#include "core/Logger.h"
#include "engine/app/Application.h"
#include "engine/device/Analytics.h"
#include "engine/device/Links.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "services/consent/SDKAndroidDefaultPopup.h"
#include "services/settings/SettingsPopups.h"
#include "ui/account/AccountPopups.h"

namespace Verantis::Pavilo {

static const Views<SettingsWindow, AvatarViewModel> knownSettingsWindow;

void SettingsWindow::Bind(Bindings& bind) {
    bind("OwnPicture", picture)("UserName", userName)("UserId", userId)("GameVersion", gameVersion);
    bind("ChangeEmail", changeEmail)("ChangePassword", changePassword)("Avatars", avatars);
    bind("VerifyEmail", verifyEmail)("GooglePlayBadge", googlePlayBadge);
    bind("OnAvatarSelected", &SettingsWindow::OnAvatarSelected);
    bind("OnGameSettingsClicked", &SettingsWindow::OnGameSettingsClicked);
    bind("OnSetAccountData", &SettingsWindow::OnSetAccountData)("OnSwitchAccount", &SettingsWindow::OnSwitchAccount);
    bind("OnChangeEmail", &SettingsWindow::OnChangeEmail)("OnChangePassword", &SettingsWindow::OnChangePassword);
    bind("OnDeleteAccount", &SettingsWindow::OnDeleteAccount);
    bind("OnResendVerificationEmail", &SettingsWindow::OnResendVerificationEmail);
    bind("OnGooglePlayClicked", &SettingsWindow::OnGooglePlayClicked);
    bind("OpenConsentSettings", &SettingsWindow::OpenConsentSettings);
    bind("OpenDataPrivacyURL", &SettingsWindow::OpenDataPrivacyURL);
}

void SettingsWindow::OnAwake() {
    std::vector<CardPointer> animals = Service<ICardManager>()->GetCards();
    std::erase_if(animals, [](const CardPointer& card) { return !card->InShop || card->Type != CardType::Animal; });
    avatars.UpdateData(std::move(animals));
}

void SettingsWindow::Init() {
    Listen<SettingsChangedMessage>(&SettingsWindow::RefreshSettings);
    // The player may have left the game to read the letter, so a resume is the moment to ask
    // again.
    Listen<GameResumedMessage>(&SettingsWindow::AskWhetherVerified);
    Listen<GooglePlayAuthMessage>(&SettingsWindow::RefreshGooglePlayButton);
    const IUser& user = *users->User();
    // A name is free text; without this step, markup in it could shape the label.
    userName->SetText(Loca::Get("settings_username", {{"username", WithoutMarkup(user.Username())}}));
    userId->SetText(Loca::Get("settings_user_id", {{"userID", std::to_string(user.Id)}}));
    gameVersion->SetText(Loca::Get("settings_game_version", {{"version", Application::Current().Device.Version}}));
    RefreshSettings();
    AskWhetherVerified();
    RefreshGooglePlayButton();
    // Set before the jump, as the search below reads it through this.
    avatarBefore = user.AvatarId;
    CardImage::ShowAvatar(*picture, avatarBefore);
    avatars.Choose(avatars.JumpToItem([this](const CardPointer& card) { return card->Id == avatarBefore; }));
}

void SettingsWindow::DeInit() {
    const CardPointer avatar = avatars.Chosen();
    // Compared with the avatar at opening, so a change and back sends nothing: from 12 to 15 to 12
    // makes no call, from 12 to 15 to 20 makes one, with 20. Without a choice nothing is sent
    // either.
    if (avatar && avatar->Id != avatarBefore) manager->ChangeAvatar(avatar->Id);
}

// The letter with the link is read elsewhere.
void SettingsWindow::AskWhetherVerified() {
    // The answer isn't taken here: the buttons follow once SettingsChangedMessage arrives.
    if (IsUnverified()) Service<UserService>()->getAccountSettings();
}

bool SettingsWindow::IsUnverified() const {
    // An account without an e-mail has nothing to verify, so it doesn't count as unverified.
    return !manager->Settings().IsVerified && !manager->Settings().Email.empty();
}

void SettingsWindow::RefreshSettings() {
    changeEmail->SetShown(manager->Settings().ChangeEmailEnabled());
    changePassword->SetShown(manager->Settings().ChangePasswordEnabled());
    verifyEmail->SetShown(IsUnverified());
}

void SettingsWindow::RefreshGooglePlayButton() {
    googlePlayBadge->SetSpriteName(games->Auth() ? "ic_play_games_badge_green" : "ic_play_games_badge_white");
}

// --- The player's picture

void SettingsWindow::OnAvatarSelected(SceneObject& control) {
    // Choose has to come first, as the next line shows whatever is chosen by then.
    avatars.Choose(avatars.ItemOf(control));
    CardImage::ShowAvatar(*picture, avatars.Chosen()->Id);
}

// --- Popups

template <class View>
void SettingsWindow::Open(std::vector<std::shared_ptr<NotificationButton>> buttons) {
    // The data stays empty, since the settings popups ignore what they are given.
    auto data = std::make_shared<INotificationData>();
    bus->Publish(Popup<View>(this, std::move(data), std::move(buttons)));
}

template <class Form>
void SettingsWindow::OpenForm(const std::string& saveButton) {
    // The button hands over a plain INotification, so it is cast back to the form that Open has
    // asked for. A popup of another type would make the cast throw std::bad_cast.
    const auto save = [](INotification& popup) { dynamic_cast<Form&>(popup).Save(); };
    Open<Form>({TextButton(saveButton, save), TextButton("alert_button_cancel")});
}

void SettingsWindow::OnGameSettingsClicked() { OpenForm<GameSettingsNotification>("alert_button_save"); }
void SettingsWindow::OnChangeEmail() { OpenForm<ChangeEmailNotification>("alert_button_change"); }
void SettingsWindow::OnChangePassword() { OpenForm<ChangePasswordNotification>("alert_button_change"); }
void SettingsWindow::OnSetAccountData() { Open<SetAccountDataPopup>(); }
void SettingsWindow::OnSwitchAccount() { Open<SwitchAccountPopup>(); }
void SettingsWindow::OnDeleteAccount() { Open<DeleteAccountNotification>(); }
void SettingsWindow::OpenConsentSettings() { bus->Publish(AskForConsent(this)); }

// --- Elsewhere

void SettingsWindow::OnGooglePlayClicked() {
    // The same button logs in and out. The badge isn't touched here; it changes when
    // GooglePlayAuthMessage comes.
    if (games->Auth()) return games->LogOut();
    games->ForceAuthenticate();
}

void SettingsWindow::OpenDataPrivacyURL() {
    // The lambda captures nothing of the window, so the answer may come after it has closed. A
    // failure is only logged, and no page opens.
    Service<DeviceAnalytics>()->FindPrivacyPage([](const std::string& address, const std::string& problem) {
        if (problem.empty()) return OpenLink(address);
        Logger::Log("Failed to get data privacy page URL: " + problem, LogLevel::Warning);
    });
}

}  // namespace Verantis::Pavilo
