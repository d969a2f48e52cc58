/*
 * Keeps the values as one JSON object in memory and writes it out whole on Save. The setters
 * change only memory, and the destructor saves only if a save had failed or SaveSoon was called.
 * Beside the file lie the previous save (.last), a file that could not be read (.broken) and the
 * seal key in two files. Secrets are sealed under their setting's name and stored as marked Base64
 * text.
 */
#include "engine/data/Settings.h"

#include <algorithm>
#include <array>
#include <utility>

#include "engine/base/Log.h"
#include "engine/data/Files.h"
#include "engine/data/Hash.h"
#include "engine/data/Seal.h"

namespace Engine {

namespace fs = std::filesystem;

namespace {

constexpr std::string_view SealMark = "sealed:";
constexpr const char* KeyFile = ".key";
constexpr const char* KeyCopy = ".key2";

// The setting's name is the purpose, so a sealed text moved to another name no longer opens there.
std::optional<std::string> Open(const std::string& sealKey, std::string_view key, const std::string& stored) {
    if (!stored.starts_with(SealMark)) return std::nullopt;
    const auto sealed = FromBase64(std::string_view(stored).substr(SealMark.size()));
    return sealed ? Unseal(sealKey, key, *sealed) : std::nullopt;
}

bool OpensAny(const std::string& sealKey, const Json& values) {
    return std::ranges::any_of(values.Members(), [&](const Json::Member& member) {
        return Open(sealKey, member.first, member.second.Text()).has_value();
    });
}

// Null when the file is missing or broken.
Json ReadValues(const fs::path& file) {
    const auto text = ReadFile(file);
    if (!text) return {};
    try {
        Json values = Json::Parse(*text);
        if (values.IsObject()) return values;
    } catch (const JsonError&) {
        // Reported below.
    }
    LogWarning("Settings file " + file.filename().string() + " is broken");
    return {};
}

}  // namespace

// The values are read through the member file, so file must stay declared before them. An
// unreadable file is moved aside before a later Save could overwrite it; if .last is of no use
// either, the settings begin empty.
Settings::Settings(fs::path path) : file(std::move(path)), values(ReadValues(file)) {
    if (values) return;
    std::error_code ignored;  // The game also starts where nothing can be written.
    fs::rename(file, Beside(".broken"), ignored);
    values = ReadValues(Beside(".last"));
    if (!values) values = Json::Object();
}

Settings::~Settings() {
    if (MustSaveAgain()) TrySave();
}

fs::path Settings::Beside(const char* ending) const { return file.string() + ending; }

std::string Settings::Text(std::string_view key, std::string_view otherwise) const {
    const Json value = values[key];
    return value.GetType() == Json::Type::Text ? value.Text() : std::string(otherwise);
}

int32_t Settings::Whole(std::string_view key, int32_t otherwise) const {
    const Json value = values[key];
    return value.GetType() == Json::Type::Whole ? static_cast<int32_t>(value.Whole()) : otherwise;
}

float Settings::Number(std::string_view key, float otherwise) const {
    const Json value = values[key];
    return value.GetType() == Json::Type::Number ? static_cast<float>(value.Number()) : otherwise;
}

void Settings::LogBroken(std::string_view key, const JsonError& problem) {
    LogWarning("The setting " + std::string(key) + " is broken: " + problem.what());
}

void Settings::Save() {
    if (sealKeyIsNew) SaveSealKey();  // Before anything that it seals.
    std::error_code ignored;          // The first save has nothing to keep.
    fs::copy_file(file, Beside(".last"), fs::copy_options::overwrite_existing, ignored);
    WriteFile(file, values.Indented(), FileKind::Precious);
    // Reached only when nothing threw, so after a failed write the flags still ask for another
    // save.
    saveFailed = waits = false;
}

void Settings::TrySave() {
    try {
        Save();
    } catch (const std::exception& error) {
        if (std::exchange(saveFailed, true)) return;  // It is known already.
        LogWarning(std::string("Settings could not be saved: ") + error.what());
    }
}

// --- Secrets

// One file of the two will do.
void Settings::SaveSealKey() {
    WriteFile(Beside(KeyFile), sealKey, FileKind::Precious);
    sealKeyIsNew = false;
    // The first file must succeed, but the copy may fail: in a later run SealKey finds the two
    // unequal and marks the key for saving again.
    try {
        WriteFile(Beside(KeyCopy), sealKey, FileKind::Precious);
    } catch (const std::exception& error) {
        LogWarning(std::string("There is no copy of the settings' key: ") + error.what());
    }
}

// The one that opens what is sealed here. One that opens nothing stays all the same: it may fit what lies elsewhere.
const std::string& Settings::SealKey() {
    if (!sealKey.empty()) return sealKey;
    const std::array stored{ReadFile(Beside(KeyFile)).value_or(""), ReadFile(Beside(KeyCopy)).value_or("")};
    for (const std::string& key : stored) {
        if (key.size() != SealKeySize) continue;
        // The first key of the right size is taken; the second replaces it only if it opens some
        // value here. With .key cut to 10 bytes, .key2 is used.
        if (sealKey.empty() || OpensAny(key, values)) sealKey = key;
    }
    if (sealKey.empty()) sealKey = SecureBytes(SealKeySize);
    // True when either file lacks this key, so the next Save writes both.
    sealKeyIsNew = stored != std::array{sealKey, sealKey};
    return sealKey;
}

std::string Settings::Secret(std::string_view key, std::string_view otherwise) {
    std::string stored = Text(key, otherwise);
    if (!Has(key)) return stored;
    if (!stored.starts_with(SealMark)) {
        // Sealed only in memory: the disk keeps the clear text until the next save.
        SetSecret(key, stored);
        return stored;
    }
    if (const auto text = Open(SealKey(), key, stored)) return *text;
    // The save before may still hold a sound version, which opens if the same key sealed it under
    // the same name.
    const std::string earlier = ReadValues(Beside(".last"))[key].Text();
    if (const auto text = Open(SealKey(), key, earlier)) {  // It was damaged since.
        SetText(key, earlier);
        return *text;
    }
    LogWarning("The protected setting " + std::string(key) + " can't be read with this device's key");
    return std::string(otherwise);
}

void Settings::SetSecret(std::string_view key, std::string_view text) {
    // An old text that can't be opened is moved, not lost. It would have to return to its old name
    // to open, as the name is part of the seal.
    const std::string old = Text(key);
    if (old.starts_with(SealMark) && !Open(SealKey(), key, old))
        SetText(FreeName(std::string(key) + "_unreadable"), old);
    SetText(key, std::string(SealMark) + Base64(Seal(SealKey(), key, text)));
}

// With "login_unreadable" taken, the next one becomes "login_unreadable_", so earlier leftovers
// are not overwritten.
std::string Settings::FreeName(std::string name) const {
    while (Has(name)) name += "_";
    return name;
}

}  // namespace Engine
