#include "engine/data/Settings.h"

#include "engine/base/Log.h"
#include "engine/data/Files.h"
#include "engine/data/Hash.h"
#include "engine/data/Seal.h"

namespace Engine {

namespace fs = std::filesystem;

namespace {

constexpr std::string_view SealMark = "sealed:";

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

Settings::Settings(fs::path path) : file(std::move(path)), values(ReadValues(file)) {
    if (values) return;
    fs::remove(file);  // Otherwise the next save would keep it in place of the last good one.
    values = ReadValues(Beside(".last"));
    if (!values) values = Json::Object();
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

void Settings::Save() {
    if (sealKeyIsNew) WriteFile(Beside(".key"), sealKey, FileReaders::Owner);  // Before anything that it seals.
    sealKeyIsNew = false;
    const fs::path last = Beside(".last");
    std::error_code error;
    fs::rename(file, last, error);  // The first save has nothing to keep.
    WriteFile(file, values.Indented(), FileReaders::Owner);
}

void Settings::TrySave() {
    try {
        Save();
    } catch (const std::exception& error) {
        LogWarning(std::string("Settings could not be saved: ") + error.what());
    }
}

const std::string& Settings::SealKey() {
    if (!sealKey.empty()) return sealKey;
    sealKey = ReadFile(Beside(".key")).value_or("");
    sealKeyIsNew = sealKey.size() != SealKeySize;
    if (sealKeyIsNew) sealKey = SecureBytes(SealKeySize);
    return sealKey;
}

std::string Settings::Secret(std::string_view key, std::string_view otherwise) {
    std::string stored = Text(key, otherwise);
    if (!Has(key)) return stored;
    if (!stored.starts_with(SealMark)) {
        SetSecret(key, stored);
        return stored;
    }
    const auto sealed = FromBase64(std::string_view(stored).substr(SealMark.size()));
    const auto text = sealed ? Unseal(SealKey(), key, *sealed) : std::nullopt;
    if (!text) LogWarning("The protected setting " + std::string(key) + " can't be read with this device's key");
    return text.value_or(std::string(otherwise));
}

void Settings::SetSecret(std::string_view key, std::string_view text) {
    SetText(key, std::string(SealMark) + Base64(Seal(SealKey(), key, text)));
}

}  // namespace Engine
