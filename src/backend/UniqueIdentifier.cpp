/*
 * Makes and keeps the identifier by which this device logs in, together with the account that it
 * leads to. Both live in the settings, the identifier as a secret. An identifier is handed out
 * only once it has been saved.
 */
#include "backend/UniqueIdentifier.h"

#include <array>
#include <string_view>

#include "engine/app/Application.h"
#include "engine/base/Contains.h"
#include "engine/data/DateTime.h"
#include "engine/data/Hash.h"
#include "engine/data/Settings.h"
#include "engine/data/Text.h"

namespace Verantis::Core {

namespace {

constexpr const char* KeystoreIdentifier = "TambMobile_SSID";
constexpr const char* KeystoreOwner = "TambMobile_SSID_Owner";
constexpr const char* Salt =
    "动物园的大门每天清晨都会打开狮子长颈鹿大象和企鹅已经在等待客人来参观了请大家带上朋友一起散，！Opens daily,9to18h!";

// Many devices once got the same ones.
constexpr std::array<std::string_view, 4> CorruptedIdentifiers{
    "6FE188876307F977CF3CA9B28DB52F24B10D2FE1509A746D69245EF2D6AA8587"
    "12070983C9D85DD37FCFD4B76A86FECB1544A74D6E4EF68D5696B34CDE054E7E",
    "B32E3A64905F935B1BCEC9BE515946D374BC539BC7682636E121D1D5594D6AE9"
    "68AA63BFCBCB8E5F79EEB82C761B82551CA1BF5B8214B0C6EB0145479C4C9D7E",
    "D9D7F10802FF70B5F72AA815B434DDBE0845378EDE33002C10599FEE4E266DAF"
    "58AB9CA409EAE224E7B26687900C6FD8D6F253E84CD5E755820733E7626B51BB",
    "973E0D00D6CBB64F9B4DE0B13D511BB0051046645EFC86822ABC65364F4DC1CF"
    "7C7C5F09A0419CA53A41F9783D64DD0A4624497311D43F70A2F27077B77BD483"};

Settings& Keystore() { return Application::Current().GetSettings(); }

std::string RandomNumber() { return std::to_string(SecureNumber(1, 99'999'998)); }

// Hashes the joined parts to 128 hexadecimal digits. The random numbers let devices with the same
// description differ, and give a device a new identifier after the old one was deleted.
std::string GenerateNewIdentifier() {
    const Platform& device = Application::Current().Device;
    const std::string source =
        Join({device.DeviceId, device.DeviceModel, device.SystemName, std::to_string(DateTime::Local().Millisecond()),
              RandomNumber() + RandomNumber(), Salt},
             "|");
    return UpperHex(Sha512(AsciiText(source)));
}

// A known duplicate counts like none at all, so the caller replaces it.
bool IsUsable(const std::string& identifier) {
    return !identifier.empty() && !Contains(CorruptedIdentifiers, identifier);
}

}  // namespace

std::string UniqueIdentifier::GetUniqueDeviceIdentifier() {
    std::string known = Keystore().Secret(KeystoreIdentifier);
    if (IsUsable(known)) return known;
    std::string identifier = GenerateNewIdentifier();
    Keystore().SetSecret(KeystoreIdentifier, identifier);
    Keystore().TrySave();
    // If the settings still need saving, the identifier didn't reach the disk. It is taken back,
    // so that a later call doesn't find it and treat it as kept.
    if (!Keystore().MustSaveAgain()) return identifier;
    Keystore().Remove(KeystoreIdentifier);
    return "";
}

void UniqueIdentifier::DeleteIdentifier() {
    // The owner describes the identifier, so both go together. Nothing is saved here;
    // ForgetDeletedAccount gets that from StoredLogin::Delete.
    Keystore().Remove(KeystoreIdentifier);
    Keystore().Remove(KeystoreOwner);
}

int UniqueIdentifier::Owner() { return Keystore().Whole(KeystoreOwner); }
void UniqueIdentifier::SetOwner(int userId) { Keystore().SetWhole(KeystoreOwner, userId); }

}  // namespace Verantis::Core
