/*
 * Logs players in and lets them change their names, password and e-mail address or delete the
 * account. The shared table "accounts" leads from hashed device identities, hashed login names and
 * plain user names to player ids, while the salt and the password hash lie under "login" in the
 * player's own tree. Both ways of logging in first find an id and then meet in LogIn, which alone
 * ties the request to the player. A change of name touches the shared table and the player's tree,
 * and the two have to stay in step.
 */
#include <openssl/crypto.h>
#include <openssl/evp.h>

#include <cstdlib>

#include "devserver/Calls.h"
#include "devserver/Players.h"
#include "devserver/calls/Level.h"
#include "devserver/calls/Version.h"
#include "engine/data/Hash.h"

namespace DevServer {

namespace {

// The bare number is the answer to a login. An unknown name and a wrong password both give
// CredentialsInvalid, so the client can't tell which of them it was.
enum LoginAnswer {
    LoggedIn = 1,
    IdentityNotFound = -1,
    CredentialsInvalid = -3,
    AccountDeleted = -6,
    AccountBanned = -7,
    VersionInvalid = -8
};

// Roles from here on are refused as banned. LogIn asks for DeletedRole before it compares with
// this number, so that a deleted account gets its own answer.
constexpr int FirstBannedRole = 5;
// In bytes, not letters, as it is compared with the size of the string: "abc" is refused, but two
// umlauts in UTF-8 make four bytes and pass.
constexpr size_t ShortestPassword = 4;
constexpr const char* DeletionPhrase = "DELETE MY PLAYER";

// Identities and names are only ever looked up, so a plain hash will do.
std::string Hash(const std::string& text) { return Engine::Hex(Engine::Sha256(text)); }

// The salt goes in as the hex text that is stored, not as the bytes behind it. Neither the number
// of rounds nor the digest's length is kept beside a password, so changing one of them here makes
// all stored passwords fail.
std::string HashPassword(const std::string& password, const std::string& salt) {
    constexpr int Rounds = 100'000;
    std::string digest(32, '\0');
    PKCS5_PBKDF2_HMAC(password.data(), static_cast<int>(password.size()),
                      reinterpret_cast<const unsigned char*>(salt.data()), static_cast<int>(salt.size()), Rounds,
                      EVP_sha256(), static_cast<int>(digest.size()), reinterpret_cast<unsigned char*>(digest.data()));
    return Engine::Hex(digest);
}

bool IsPassword(const JsonObject& login, const std::string& password) {
    const std::string hash = HashPassword(password, Text(login, "salt"));
    const std::string expected = Text(login, "password");
    // The sizes come first because CRYPTO_memcmp reads the same number of bytes from both texts.
    // It takes equally long wherever they differ.
    return hash.size() == expected.size() && CRYPTO_memcmp(hash.data(), expected.data(), hash.size()) == 0;
}

// Who logs in with this identity or name; 0 for nobody.
int64_t FindAccount(World& world, const char* table, const std::string& key) {
    // Read() instead of Change(), so that looking somebody up doesn't count as a change. Before
    // the first entry there is no such table, hence the question whether it is an object.
    const Json& players = Member(world.GetShared("accounts").Read(), table);
    return players.is_object() ? Whole(players.get_object(), Hash(key)) : 0;
}

// An entry with the same key is overwritten. LogInByIdentity and ChangeLoginName therefore look
// the key up first, and RegisterTutorialUser relies on its random name.
void SetPlayer(World& world, const char* table, const std::string& key, int64_t player) {
    Object(world.GetShared("accounts").Change(), table)[Hash(key)] = player;
}

// Phones begin names with a capital letter by themselves.
int64_t FindPlayerByLoginName(World& world, const std::string& name) {
    // ChangeLoginName stores names without case, so "Anna" is missed here and found by the second
    // look. An exact match wins over one without case.
    const int64_t exactly = FindAccount(world, "names", name);
    return exactly ? exactly : FindAccount(world, "names", WithoutCase(name));
}

// The order matters: version and role are checked before anything is written to the account, and
// request.LogIn comes last, so that a refused player is not logged in. An empty device skips the
// version check; validateLogin comes that way.
int LogIn(Request& request, int64_t player, const std::string& language, const JsonObject& device) {
    if (!device.empty() && !AcceptsVersion(request.World, Text(device, "gameVersion"))) return VersionInvalid;
    JsonObject& state = request.World.GetPlayer(player).Change();
    JsonObject& account = Object(state, "account");
    const int64_t role = Whole(account, "role");
    if (role == DeletedRole) return AccountDeleted;
    if (role >= FirstBannedRole) return AccountBanned;
    // Just the exact word "German" gives "de"; any other text, the empty one too, gives "en".
    account["language_code"] = language == "German" ? "de" : "en";
    KeepLevel(state);
    request.LogIn(player);
    return LoggedIn;
}

int LogInByIdentity(Request& request, const std::string& identity, const std::string& language,
                    const JsonObject& device) {
    // Without this, all devices that send no identity would share one account.
    if (identity.empty()) return IdentityNotFound;
    int64_t player = FindAccount(request.World, "identities", identity);
    // The first login of a device is also its registration. The new id is entered at once, so that
    // the next login finds the same player.
    if (!player) {
        player = request.World.AddPlayer();
        SetPlayer(request.World, "identities", identity, player);
    }
    return LogIn(request, player, language, device);
}

int LogInByName(Request& request, const std::string& name, const std::string& password, const std::string& language,
                const JsonObject& device) {
    const int64_t player = FindPlayerByLoginName(request.World, name);
    // The id is tested first, because 0 stands for nobody and must not reach GetPlayer.
    if (!player || !IsPassword(Object(request.World.GetPlayer(player).Change(), "login"), password)) {
        return CredentialsInvalid;
    }
    return LogIn(request, player, language, device);
}

JsonObject AccountSettings(Request& request) {
    // A copy: the id and the time go to the client but are not stored in the account.
    JsonObject settings = Object(request.State(), "account");
    settings["id"] = request.Player();
    settings["now_timestamp"] = request.World.Now();
    return settings;
}

// The name that others see. No two players have the same.
JsonObject ChangeUserName(Request& request, const std::string& text) {
    constexpr size_t Longest = 20;
    const std::string name = PlainText(text, Longest);
    JsonObject& account = Object(request.State(), "account");
    JsonObject& names = Object(request.World.GetShared("accounts").Change(), "user_names");
    const std::string former = Text(account, "username");
    const auto refused = [&](const char* state) {
        return JsonObject{{"username", former}, {"success", false}, {"state", state}};
    };
    if (name == former) return refused("same_name");
    const int64_t owner = PlayerCalled(request.World, name);
    // A name that leads to the player who asks is no obstacle; one that leads to somebody else is.
    if (NameAsSeen(name).empty() || (owner != 0 && owner != request.Player())) return refused("user_exists");
    // The former name is freed before the new one is entered, so the player doesn't keep two.
    names.erase(former);
    names[name] = request.Player();
    account["username"] = name;
    account["username_validated"] = true;
    account["friend_feature_enabled"] = true;
    return {{"username", name}, {"success", true}, {"state", ""}};
}

JsonObject ChangeLoginName(Request& request, const std::string& name) {
    const int64_t owner = FindPlayerByLoginName(request.World, name);
    if (owner == request.Player()) return {{"success", false}, {"state", "same_name"}};
    const std::string kept = WithoutCase(name);
    if (owner || kept.empty()) return {{"success", false}, {"state", "user_exists"}};
    JsonObject& login = Object(request.State(), "login");
    // "name" in the login is already a hash, so it is the key of the old entry as it stands.
    // Hashing it again would miss that entry and leave the old name working.
    Object(request.World.GetShared("accounts").Change(), "names").erase(Text(login, "name"));
    login["name"] = Hash(kept);
    SetPlayer(request.World, "names", kept, request.Player());
    return {{"success", true}, {"state", ""}};
}

// A password that is too short leaves the login as it was. Otherwise the whole object is replaced,
// with a fresh salt each time; the name is carried over because ChangeLoginName needs it to find
// the old entry.
bool SetPassword(JsonObject& login, const std::string& password) {
    if (password.size() < ShortestPassword) return false;
    const std::string salt = Engine::Hex(Engine::SecureBytes(16));
    login = {{"name", Text(login, "name")}, {"salt", salt}, {"password", HashPassword(password, salt)}};
    return true;
}

bool ChangePassword(Request& request, const std::string& password) {
    return SetPassword(Object(request.State(), "login"), password);
}

// Somebody who plays the tutorial anew. Nobody can guess the name; the password is the deployment's. Without one there
// are no guests.
std::string RegisterTutorialUser(Request& request) {
    const char* password = std::getenv("ZOO_GUEST_PASSWORD");
    JsonObject login;
    // The password is tried on a loose object before a player is added, so a missing or too short
    // one gives an empty name and leaves no player behind.
    if (!password || !SetPassword(login, password)) return "";
    std::string name = "guest-" + Engine::Hex(Engine::SecureBytes(16));
    const int64_t player = request.World.AddPlayer();
    SetPlayer(request.World, "names", name, player);
    login["name"] = Hash(name);
    request.World.GetPlayer(player).Change()["login"] = login;
    return name;
}

// "same_name" is no success but still goes on to the password, so that a player can keep the name
// and change the password alone. An answer without "password" means that it was not touched.
JsonObject ChangeLogin(Request& request, const std::string& name, const std::string& password) {
    const JsonObject login = ChangeLoginName(request, name);
    // A password set beside a refused name would lock the player out of the account that they know.
    if (!Flag(login, "success") && Text(login, "state") != "same_name") return {{"login", login}};
    return {{"login", login}, {"password", {{"result", ChangePassword(request, password)}}}};
}

// Players who log in by their device only have none.
bool IsOwnPassword(Request& request, const std::string& password) {
    const JsonObject& login = Object(request.State(), "login");
    // Where no password was ever set, just an empty text is accepted as the right one.
    return login.contains("password") ? IsPassword(login, password) : password.empty();
}

bool ReplacePassword(Request& request, const std::string& oldPassword, const std::string& newPassword) {
    return IsOwnPassword(request, oldPassword) && ChangePassword(request, newPassword);
}

JsonObject ChangeEmail(Request& request, const std::string& password, const std::string& address) {
    const size_t at = address.find('@');
    // There must be something on both sides of the first @: "a@b" passes, "@b" and "a@" don't.
    const bool isAddress = at != 0 && at != std::string::npos && at + 1 < address.size();
    const bool accepted = isAddress && IsOwnPassword(request, password);
    if (accepted) {
        JsonObject& account = Object(request.State(), "account");
        account["email"] = address;
        account["is_verified"] = false;
    }
    return {{"Result", accepted}, {"Email", address}};
}

// There is no post here: the letter counts as read.
bool SendVerification(Request& request) {
    JsonObject& account = Object(request.State(), "account");
    const bool sent = !Text(account, "email").empty();
    account["is_verified"] = sent;
    return sent;
}

void Forget(JsonObject& table, int64_t player) {
    for (auto entry = table.begin(); entry != table.end();) {
        // erase returns the place to go on from, so the loop steps forward by itself just when it
        // keeps an entry. It runs to the end, as a player can have several.
        entry = Whole(entry->value()) == player ? table.erase(entry) : std::next(entry);
    }
}

// Nothing of the player remains. The device starts a new account with its next login.
bool DeleteAccount(Request& request, bool confirmed, const std::string& phrase) {
    if (!confirmed || phrase != DeletionPhrase) return false;
    // The other features take their leave first, while the player's tree is still whole.
    for (const Farewell::Leave leave : Farewell::All()) leave(request.World, request.Player());
    JsonObject& accounts = request.World.GetShared("accounts").Change();
    // Searched by player and not by key, because the player's tree doesn't say which identities
    // lead to it.
    for (const char* table : {"identities", "names", "user_names"}) Forget(Object(accounts, table), request.Player());
    // The id and the role stay, so that LogIn can still answer AccountDeleted for this id.
    request.State() = {{"id", request.Player()}, {"account", {{"role", DeletedRole}}}};
    return true;
}

}  // namespace

static const Answers knownAccountCalls([](Calls& calls) {
    calls.Add("user", "loginAction", LogInByIdentity);
    calls.Add("user", "loginWithUserDataAction", LogInByName);
    calls.Add("user", "validateLogin", [](Request& request, const std::string& name, const std::string& password) {
        return LogInByName(request, name, password, "", {});
    });
    calls.Add("user", "getAccountSettings", AccountSettings);
    calls.Add("user", "changeUserName", ChangeUserName);
    calls.Add("user", "changeLoginAndPassword", ChangeLogin);
    calls.Add("user", "changePassword", ReplacePassword);
    calls.Add("user", "changeEmail", ChangeEmail);
    calls.Add("user", "resendVerificationEmail", SendVerification);
    calls.Add("user", "privacyDeleteAccount", DeleteAccount);
    // Here the password takes the place of the typed phrase, so both confirmations are filled in.
    calls.Add("user", "deleteAccount", [](Request& request, const std::string& password) {
        return IsOwnPassword(request, password) && DeleteAccount(request, true, DeletionPhrase);
    });
    calls.Add("User", "registerTutorialUser", RegisterTutorialUser);
});

}  // namespace DevServer
