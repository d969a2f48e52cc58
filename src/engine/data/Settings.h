#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>

#include "engine/data/JsonRecord.h"

namespace Engine {

// Small values that outlive the run, by key. A key keeps the kind of value that it was last set to: reading it as
// another kind gives the default.
//
//     Settings settings(dataFolder / "settings.json");
//     settings.SetWhole("tambm_sound", 1);  settings.Save();        settings.Whole("tambm_sound", 0)
class Settings {
public:
    // Reads the file; when it is broken, the one saved before. Whatever is in the way keeps lying beside it.
    explicit Settings(std::filesystem::path file);
    ~Settings();
    Settings(const Settings&) = delete;

    bool Has(std::string_view key) const { return values.Has(key); }
    std::string Text(std::string_view key, std::string_view otherwise = "") const;
    int32_t Whole(std::string_view key, int32_t otherwise = 0) const;
    float Number(std::string_view key, float otherwise = 0) const;
    // What was stored as a text of JSON. A new one when there is none, or when a disk has broken it.
    template <class T>
    T Record(std::string_view key) const;

    void SetText(std::string_view key, std::string_view text) { values.Set(key, text); }
    void SetWhole(std::string_view key, int32_t number) { values.Set(key, number); }
    void SetNumber(std::string_view key, float number) { values.Set(key, number); }

    // Texts that must not lie readable on the disk. The key to them lies in two files beside the settings that only
    // their owner can read. A text that was stored in the clear is read as it is, and sealed from then on. One that no
    // key opens stays under another name when a new one takes its place.
    std::string Secret(std::string_view key, std::string_view otherwise = "");
    void SetSecret(std::string_view key, std::string_view text);

    void Remove(std::string_view key) { values.Remove(key); }
    void RemoveAll() { values = Json::Object(); }
    void Save();                       // Throws std::system_error.
    void TrySave();                    // A failure is only logged: a full disk need not end the game.
    void SaveSoon() { waits = true; }  // For what changes often: a save takes time.
    bool MustSaveAgain() const { return saveFailed || waits; }

private:
    const std::string& SealKey();
    void SaveSealKey();
    static void LogBroken(std::string_view key, const JsonError& problem);
    std::string FreeName(std::string name) const;
    std::filesystem::path Beside(const char* ending) const;

    std::filesystem::path file;
    Json values;
    std::string sealKey;
    bool sealKeyIsNew = false;  // Not in both of its files.
    bool saveFailed = false;
    bool waits = false;  // For whoever saves again.
};

template <class T>
T Settings::Record(std::string_view key) const {
    const std::string text = Text(key);
    if (text.empty()) return T();
    try {
        return ReadJson<T>(text);
    } catch (const JsonError& problem) {
        LogBroken(key, problem);
        return T();
    }
}

}  // namespace Engine
