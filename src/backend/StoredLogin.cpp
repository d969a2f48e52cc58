/*
 * Keeps the logins to try as a numbered list of names and passwords in the settings. Each change
 * reads the list, alters the copy and hands it to WriteAll, which replaces what was stored and
 * saves. Nothing is held in memory between calls.
 */
#include "backend/StoredLogin.h"

#include <algorithm>

#include "backend/UniqueIdentifier.h"
#include "engine/app/Application.h"
#include "engine/base/Contains.h"
#include "engine/data/Settings.h"

namespace Verantis::Core {

namespace {

constexpr const char* PlayerPrefsNameKey = "Tambe_Acc_Name";
constexpr const char* PlayerPrefsPasswordKey = "Tambe_Acc_Pass";
constexpr const char* PlayerPrefsOriginalName = "Tambe_Origin_Name";

Settings& Store() { return Application::Current().GetSettings(); }

// The first login has the bare key; place 2 gives "Tambe_Acc_Name_2".
std::string KeyAt(size_t place, const std::string& key) { return place ? key + "_" + std::to_string(place) : key; }

void WriteAll(const std::vector<StoredLogin>& logins) {
    size_t place = 0;
    for (const StoredLogin& login : logins) {
        Store().SetSecret(KeyAt(place, PlayerPrefsNameKey), login.Name);
        Store().SetSecret(KeyAt(place++, PlayerPrefsPasswordKey), login.Password);
    }
    // Clears what a longer list left behind. When three logins shrink to one, place 1 is removed,
    // place 2 still has a name and goes too, and place 3 has none, which ends the loop.
    do {
        Store().Remove(KeyAt(place, PlayerPrefsNameKey));
        Store().Remove(KeyAt(place++, PlayerPrefsPasswordKey));
    } while (Store().Has(KeyAt(place, PlayerPrefsNameKey)));
    Store().TrySave();
}

}  // namespace

std::vector<StoredLogin> StoredLogin::ReadAll() {
    std::vector<StoredLogin> logins;
    for (;;) {
        const size_t place = logins.size();
        StoredLogin login{Store().Secret(KeyAt(place, PlayerPrefsNameKey)),
                          Store().Secret(KeyAt(place, PlayerPrefsPasswordKey))};
        // An empty half ends the list and would hide all logins behind it, so only complete pairs
        // may be written.
        if (login.Name.empty() || login.Password.empty()) return logins;
        logins.push_back(std::move(login));
    }
}

std::optional<StoredLogin> StoredLogin::Read() {
    const std::vector<StoredLogin> logins = ReadAll();
    return logins.empty() ? std::nullopt : std::optional(logins.front());
}

void StoredLogin::Write() const { WriteAll({*this}); }
void StoredLogin::Delete() { WriteAll({}); }

// Of several changes some may have worked, of one perhaps only the name: each name goes with each password.
void StoredLogin::Propose() const {
    std::vector<StoredLogin> logins = ReadAll();
    if (logins.empty()) return;  // This device goes on logging in as itself.
    // The new pairs are gathered apart, because growing logins while looping over it would break
    // the loop. With A/a known and B/b wanted, the list becomes A/a, B/b, A/b, B/a: the old login
    // stays first until an answer arrives.
    std::vector<StoredLogin> possible{*this};
    for (const StoredLogin& known : logins) {
        possible.push_back({known.Name, Password});
        possible.push_back({Name, known.Password});
    }
    for (const StoredLogin& login : possible) {
        if (!Contains(logins, login)) logins.push_back(login);
    }
    WriteAll(logins);
}

void StoredLogin::Prefer() const {
    std::vector<StoredLogin> logins = ReadAll();
    // Taken out first, so that it doesn't stand in the list twice.
    std::erase(logins, *this);
    logins.insert(logins.begin(), *this);
    WriteAll(logins);
}

void StoredLogin::Withdraw(const std::string& name) {
    std::vector<StoredLogin> logins = ReadAll();
    // The login in front is the one that counts, so its name is never withdrawn.
    if (logins.empty() || logins.front().Name == name) return;
    std::erase_if(logins, [&](const StoredLogin& login) { return login.Name == name; });
    WriteAll(logins);
}

void ForgetDeletedAccount(int userId) {
    // An identifier that leads to another account stays. It goes before StoredLogin::Delete, whose
    // save then covers this removal as well.
    if (userId == UniqueIdentifier::Owner()) UniqueIdentifier::DeleteIdentifier();
    StoredLogin::Delete();
}

std::string ReadOriginalAccount() { return Store().Text(PlayerPrefsOriginalName); }

void WriteOriginalAccount(const std::string& label) {
    Store().SetText(PlayerPrefsOriginalName, label);
    Store().TrySave();
}

}  // namespace Verantis::Core
