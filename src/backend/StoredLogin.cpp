#include "backend/StoredLogin.h"

#include "engine/app/Application.h"
#include "engine/data/Settings.h"

namespace Verantis::Core {

namespace {

constexpr const char* PlayerPrefsNameKey = "Tambe_Acc_Name";
constexpr const char* PlayerPrefsPasswordKey = "Tambe_Acc_Pass";
constexpr const char* PlayerPrefsOriginalName = "Tambe_Origin_Name";

Settings& Store() { return Application::Current().GetSettings(); }

}  // namespace

std::optional<StoredLogin> StoredLogin::Read() {
    StoredLogin login{Store().Secret(PlayerPrefsNameKey), Store().Secret(PlayerPrefsPasswordKey)};
    if (login.Name.empty() || login.Password.empty()) return std::nullopt;
    return login;
}

void StoredLogin::Write() const {
    Store().SetSecret(PlayerPrefsNameKey, Name);
    Store().SetSecret(PlayerPrefsPasswordKey, Password);
    Store().TrySave();
}

void StoredLogin::Delete() {
    Store().Remove(PlayerPrefsNameKey);
    Store().Remove(PlayerPrefsPasswordKey);
    Store().TrySave();
}

std::string ReadOriginalAccount() { return Store().Text(PlayerPrefsOriginalName); }

void WriteOriginalAccount(const std::string& label) {
    Store().SetText(PlayerPrefsOriginalName, label);
    Store().TrySave();
}

}  // namespace Verantis::Core
