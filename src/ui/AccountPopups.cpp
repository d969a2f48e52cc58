/*
 * Fills the popups for account credentials and passes what was typed to the user manager. The
 * shared base binds both input fields, filters their letters and empties them for each showing;
 * the derived popups add their own data and buttons. A button's handler reads the fields, starts
 * the action, clears the password and closes the popup.
 */
#include "ui/AccountPopups.h"

#include "engine/data/Text.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/TextInput.h"

namespace Verantis::Core {

namespace {

// Runs while the program loads. Because of the &&, the second view is registered only if the first
// call returns true.
[[maybe_unused]] const bool known =
    Engine::RegisterView<SetAccountDataPopup>() && Engine::RegisterView<SwitchAccountPopup>();

// Looks at the letter alone: one of kind Other becomes 0, any other comes back unchanged.
char32_t Validate(std::u32string_view /*text*/, size_t /*position*/, char32_t letter) {
    return Engine::KindOf(letter) == Engine::LetterKind::Other ? 0 : letter;
}

// Copies the trimmed text into a string of its own, so " anna " gives "anna" and later changes to
// the field do not touch it.
std::string Trimmed(const Engine::TextInput& input) { return std::string(Engine::Trim(input.Value())); }

}  // namespace

// --- What they share

void CredentialsPopup::Bind(Engine::Bindings& bind) {
    AbstractNotification::Bind(bind);
    bind("UsernameInput", usernameInput)("PasswordInput", passwordInput);
}

void CredentialsPopup::RegisterServices() {
    AbstractNotification::RegisterServices();
    users = ServiceLocator::Get<IUserManager>();
}

void CredentialsPopup::OnAwake() {
    AbstractNotification::OnAwake();
    usernameInput->AddFilter(Validate);
    passwordInput->AddFilter(Validate);
}

void CredentialsPopup::ProcessData(INotificationData& /*data*/) {
    usernameInput->SetValue("");
    passwordInput->SetValue("");
}

std::string CredentialsPopup::Username() const { return Trimmed(*usernameInput); }
std::string CredentialsPopup::Password() const { return Trimmed(*passwordInput); }

// --- A name for this account

void SetAccountDataPopup::Bind(Engine::Bindings& bind) {
    CredentialsPopup::Bind(bind);
    bind("OnSetData", &SetAccountDataPopup::OnSetData);
}

void SetAccountDataPopup::ProcessData(INotificationData& data) {
    // The base empties the fields, so it has to run before the name is filled in.
    CredentialsPopup::ProcessData(data);
    const IUser* user = users->User();
    // Without a user, or with a name that is not validated, the field stays empty.
    if (user && user->UsernameValidated) usernameInput->SetValue(user->Username());
}

void SetAccountDataPopup::OnSetData() {
    users->SetAccountData(Username(), Password());
    passwordInput->SetValue("");
    CloseInstant();
}

// --- Another account

void SwitchAccountPopup::Bind(Engine::Bindings& bind) {
    CredentialsPopup::Bind(bind);
    bind("OriginalAccountLabel", originalAccountLabel);
    bind("OnLogin", &SwitchAccountPopup::OnLogin)("OnOriginalAccount", &SwitchAccountPopup::OnOriginalAccount);
}

void SwitchAccountPopup::ProcessData(INotificationData& data) {
    CredentialsPopup::ProcessData(data);
    originalAccountLabel->SetText(users->GetOriginalAccountIdentifier());
}

void SwitchAccountPopup::OnLogin() {
    users->LoginWithUserdata(Username(), Password());
    // Cleared only after the login call has read it; the other way round an empty password would
    // be sent.
    passwordInput->SetValue("");
    CloseInstant();
}

void SwitchAccountPopup::OnOriginalAccount() {
    users->SwitchToOriginalAccount();
    CloseInstant();
}

}  // namespace Verantis::Core
