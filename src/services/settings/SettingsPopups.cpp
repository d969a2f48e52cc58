/*
 * Fills the popups of the settings window and carries what the player enters back to the managers.
 * In the forms, Bind ties widgets to names, ProcessData sets their starting values, and Save reads
 * them and hands them on. Bind has to come first, since the other two use the widgets without a
 * check. Deleting the account needs no Save: its own button asks the user manager directly.
 */
#include "services/settings/SettingsPopups.h"

#include "backend/IUserManager.h"
#include "core/IGameRestarter.h"
#include "core/SoundManager.h"
#include "engine/app/Application.h"
#include "engine/data/Text.h"
#include "engine/device/Links.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/TextInput.h"
#include "ui/account/ChangeUserNameNotification.h"
#include "ui/popups/BannerNotification.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/PopupManager.h"

namespace Verantis::Pavilo {

// SettingsForm and ProtectedForm are left out: Save is still pure in both, so neither can be
// created.
static const Views<GameSettingsNotification, ChangeEmailNotification, ChangePasswordNotification,
                   DeleteAccountNotification, PageLinks, InfoPopupNotification>
    knownSettingsPopups;

// --- The game

static constexpr const char* German = "German";

void GameSettingsNotification::Bind(Bindings& bind) {
    bind("VisitorsNone", visitorsNone)("VisitorsMedium", visitorsMedium)("VisitorsHigh", visitorsHigh);
    bind("Effects", effects)("Music", music)("AllowMiniquestsFinished", allowMiniquestsFinished);
    bind("BlockInvites", blockInvites)("English", english)("German", german);
    using enum PushNotificationsFilter;
    // operator[] creates the entry for a kind as it is bound, so the loops in ProcessData and Save
    // cover just the kinds named here.
    bind("OfferNotifications", messages[Offers])("EventNotifications", messages[Events]);
    bind("NewsNotifications", messages[News])("AnimalNotifications", messages[Animals]);
    bind("EmployeeNotifications", messages[Employees]);
}

void GameSettingsNotification::ProcessData(INotificationData&) {
    const ISettings& settings = manager->Settings();
    visitorsNone->SetValue(settings.VisitorCapLevel == VisitorCap::None);
    visitorsMedium->SetValue(settings.VisitorCapLevel == VisitorCap::Medium);
    visitorsHigh->SetValue(settings.VisitorCapLevel == VisitorCap::High);
    allowMiniquestsFinished->SetValue(settings.AllowMiniquestsFinished);
    blockInvites->SetValue(settings.AllowFriendRequests);
    effects->SetValue(SoundManager::EffectsAreOn());
    music->SetValue(SoundManager::MusicIsOn());
    for (const auto& [kind, toggle] : messages) toggle->SetValue(manager->WantsMessages(kind));
    german->SetValue(Loca::ChosenLanguage() == German);
    english->SetValue(!german->Value());
}

void GameSettingsNotification::Save() {
    ISettings& settings = manager->Settings();
    // With no toggle on, the level stays as it was; with several on, the last of these lines wins.
    if (visitorsNone->Value()) settings.VisitorCapLevel = VisitorCap::None;
    if (visitorsMedium->Value()) settings.VisitorCapLevel = VisitorCap::Medium;
    if (visitorsHigh->Value()) settings.VisitorCapLevel = VisitorCap::High;
    settings.AllowMiniquestsFinished = allowMiniquestsFinished->Value();
    settings.AllowFriendRequests = blockInvites->Value();
    SoundManager::Switch(effects->Value(), music->Value());
    for (const auto& [kind, toggle] : messages) manager->SetWantsMessages(kind, toggle->Value());
    const std::string language = german->Value() ? German : "English";
    // The choice and the language of the loaded texts are two things. If German was chosen earlier
    // but the game still runs in English, saving again changes no choice here, yet the next line
    // compares German with English and goes on towards the restart.
    if (language != Loca::ChosenLanguage()) Loca::ChooseLanguage(language);
    if (language == Loca::Language()) return manager->SaveSettings();
    // Handed to SaveSettings instead of being run here, so it judges by the state of its own
    // moment. Asked at 100 and run at 103 with free hands, it restarts the game; run at 109, which
    // is past 108, or with full hands, it only shows the banner.
    const auto begin = [this, asked = RealTime()] {
        constexpr double Patience = 8;                           // Later the player does something else,
        if (Loca::ChosenLanguage() == Loca::Language()) return;  // or has chosen theirs again.
        const bool isBusy = Need(PopupManager::Instance()).HandsAreFull();
        if (!isBusy && RealTime() < asked + Patience)
            return Service<IGameRestarter>()->RestartGame();  // All texts come anew.
        bus->Publish(NoteBanner(this, {.Title = Loca::Get("settings_title"),
                                       .Content = Loca::Get("settings_language_later"),
                                       .Icon = NotificationIcons::Success}));
    };
    manager->SaveSettings(begin);
}

// --- The account

void ProtectedForm::OnAwake() { newValue->AddFilter(VisibleLetter); }

void ProtectedForm::ProcessData(INotificationData&) {
    password->SetValue("");
    newValue->SetValue("");
}

std::string ProtectedForm::NewValue() const { return std::string(Trim(newValue->Value())); }

void ChangeEmailNotification::Bind(Bindings& bind) { bind("Password", password)("Email", newValue); }
// The new value goes first here but second in ChangePassword, so mind the order. Only the new
// value is trimmed; the present password goes out as typed.
void ChangeEmailNotification::Save() { manager->ChangeEmail(NewValue(), password->Value()); }

void ChangePasswordNotification::Bind(Bindings& bind) { bind("OldPassword", password)("NewPassword", newValue); }
void ChangePasswordNotification::Save() { manager->ChangePassword(password->Value(), NewValue()); }

void DeleteAccountNotification::Bind(Bindings& bind) {
    bind("Confirmation", confirmation)("DeleteButton", deleteButton);
    bind("OnConfirm", &DeleteAccountNotification::OnConfirm)("OnDelete", &DeleteAccountNotification::OnDelete);
}

void DeleteAccountNotification::ProcessData(INotificationData&) {
    // OnConfirm is then run by hand, so that the delete button starts out locked whatever the
    // toggle showed before.
    confirmation->SetValue(false);
    OnConfirm();
}

void DeleteAccountNotification::OnConfirm() { deleteButton->SetUsable(confirmation->Value()); }

void DeleteAccountNotification::OnDelete() {
    constexpr const char* Phrase = "DELETE MY PLAYER";  // The back end insists on it.
    if (!confirmation->Value()) return;
    Service<IUserManager>()->DeleteAccount(true, Phrase);
    CloseInstant();
}

// --- Pages

void PageLinks::Bind(Bindings& bind) {
    bind("OnSupport", &PageLinks::OnSupport)("OnTermsClick", &PageLinks::OnTermsClick);
    bind("OnPrivacyClick", &PageLinks::OnPrivacyClick)("OnImprintClick", &PageLinks::OnImprintClick);
}

// The addresses are looked up as texts at the click, so they can differ by language.
void PageLinks::OnSupport() { OpenLink(Loca::Get("url_support")); }
void PageLinks::OnTermsClick() { OpenLink(Loca::Get("url_terms")); }
void PageLinks::OnPrivacyClick() { OpenLink(Loca::Get("url_privacy")); }
void PageLinks::OnImprintClick() { OpenLink(Loca::Get("url_imprint")); }

}  // namespace Verantis::Pavilo
