/*
 * Runs the two popups that take a name and a password: one gives the current account its login
 * data, the other changes to a different account. Their base class binds, filters and empties the
 * inputs and hands out trimmed values. The actions pass these to the user manager and close the
 * popup at once, without waiting for an answer here.
 */
#include "ui/account/AccountPopups.h"

#include "backend/StoredLogin.h"
#include "engine/data/Text.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/TextInput.h"
#include "ui/account/ChangeUserNameNotification.h"

namespace Verantis::Core {

namespace {

// Applies to passwords too: blanks around one are dropped both when it is set and when it is used
// to log in, so the two agree.
std::string Trimmed(const TextInput& input) { return std::string(Trim(input.Value())); }

}  // namespace

static const Views<SetAccountDataPopup, SwitchAccountPopup> knownAccountPopups;

// --- What they share

void CredentialsPopup::Bind(Bindings& bind) { bind("UsernameInput", usernameInput)("PasswordInput", passwordInput); }

void CredentialsPopup::OnAwake() {
    // Added once at creation and not with each data, which would add the same filter again.
    usernameInput->AddFilter(VisibleLetter);
    passwordInput->AddFilter(VisibleLetter);
}

void CredentialsPopup::ProcessData(INotificationData& /*data*/) {
    // Emptied for each new data, so nothing typed for an earlier request shows up again.
    usernameInput->SetValue("");
    passwordInput->SetValue("");
}

std::string CredentialsPopup::Username() const { return Trimmed(*usernameInput); }
std::string CredentialsPopup::Password() const { return Trimmed(*passwordInput); }

// --- A name for this account

void SetAccountDataPopup::Bind(Bindings& bind) {
    CredentialsPopup::Bind(bind);
    bind("OnSetData", &SetAccountDataPopup::OnSetData);
}

void SetAccountDataPopup::ProcessData(INotificationData& data) {
    // Must come first: it empties the inputs and would wipe the name filled in below.
    CredentialsPopup::ProcessData(data);
    const IUser* user = users->User();
    // A name that is not validated is not offered; the input then stays empty.
    if (user && user->UsernameValidated) usernameInput->SetValue(user->Username());
}

void SetAccountDataPopup::OnSetData() {
    users->SetAccountData(Username(), Password());
    // Only after the password was read for the call above. The name stays until the next
    // ProcessData.
    passwordInput->SetValue("");
    CloseInstant();
}

// --- Another account

void SwitchAccountPopup::Bind(Bindings& bind) {
    CredentialsPopup::Bind(bind);
    bind("OriginalAccountLabel", originalAccountLabel)("BackButton", backButton);
    bind("OnLogin", &SwitchAccountPopup::OnLogin)("OnOriginalAccount", &SwitchAccountPopup::OnOriginalAccount);
}

void SwitchAccountPopup::ProcessData(INotificationData& data) {
    CredentialsPopup::ProcessData(data);
    originalAccountLabel->SetText(users->GetOriginalAccountIdentifier());
    // Shown only when a stored login exists.
    backButton->SetShown(StoredLogin::Read().has_value());  // Otherwise the player is there already.
}

void SwitchAccountPopup::OnLogin() {
    users->LoginWithUserdata(Username(), Password());
    passwordInput->SetValue("");
    CloseInstant();
}

void SwitchAccountPopup::OnOriginalAccount() {
    users->SwitchToOriginalAccount();
    CloseInstant();
}

}  // namespace Verantis::Core
