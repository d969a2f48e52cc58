#include "backend/StoredLogin.h"

#include "engine/app/Application.h"
#include "engine/data/Settings.h"

namespace Verantis::Core {

namespace {

struct Keys {
    const char* Name;
    const char* Password;
};
constexpr const char* PlayerPrefsNameKey = "Tambe_Acc_Name";
constexpr const char* PlayerPrefsPasswordKey = "Tambe_Acc_Pass";
constexpr Keys Current{PlayerPrefsNameKey, PlayerPrefsPasswordKey};
constexpr Keys Proposed{"Tambe_Acc_Next_Name", "Tambe_Acc_Next_Pass"};
constexpr const char* PlayerPrefsOriginalName = "Tambe_Origin_Name";

Settings& Store() { return Application::Current().GetSettings(); }

std::optional<StoredLogin> ReadFrom(const Keys& keys) {
    StoredLogin login{Store().Secret(keys.Name), Store().Secret(keys.Password)};
    if (login.Name.empty() || login.Password.empty()) return std::nullopt;
    return login;
}

void WriteTo(const Keys& keys, const StoredLogin& login) {
    Store().SetSecret(keys.Name, login.Name);
    Store().SetSecret(keys.Password, login.Password);
}

void Remove(const Keys& keys) {
    Store().Remove(keys.Name);
    Store().Remove(keys.Password);
}

}  // namespace

std::optional<StoredLogin> StoredLogin::Read() { return ReadFrom(Current); }

void StoredLogin::Write() const {
    WriteTo(Current, *this);
    Withdraw();
}

void StoredLogin::Delete() {
    Remove(Current);
    Withdraw();
}

void StoredLogin::Propose() const {
    WriteTo(Proposed, *this);
    Store().TrySave();
}

void StoredLogin::Withdraw() {
    Remove(Proposed);
    Store().TrySave();
}

std::optional<StoredLogin> StoredLogin::ReadProposed() { return ReadFrom(Proposed); }

bool StoredLogin::UseProposed() {
    const auto proposed = ReadProposed();
    if (proposed) proposed->Write();
    return proposed.has_value();
}

std::string ReadOriginalAccount() { return Store().Text(PlayerPrefsOriginalName); }

void WriteOriginalAccount(const std::string& label) {
    Store().SetText(PlayerPrefsOriginalName, label);
    Store().TrySave();
}

}  // namespace Verantis::Core
