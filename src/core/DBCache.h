#pragma once

#include <deque>
#include <filesystem>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "core/Namespace.h"
#include "engine/base/Event.h"
#include "engine/data/JsonRecord.h"
#include "engine/scene/Component.h"

namespace Verantis::Core {

// Answers that rarely change, and downloaded content, in files that spare the next start the transfer. Ask whether the
// tables are valid before you fetch from them:
//
//     DBCache& cache = DBCache::Instance();
//     if (cache.CheckVersion()) parts = cache.Fetch<GetLocalizationTableResponse>(DBCache::Table::LocaParts, "1000_0");
//     if (parts.empty()) … and when the answer has come: cache.Insert(DBCache::Table::LocaParts, answer, "1000_0");
//
// A crash at any moment leaves each file whole or absent. A file that is broken all the same is skipped and deleted.
class DBCache : public Component {
public:
    enum class Table { LocaParts, GameConstants, Prototypes, AllCards, Assets, AbstractSlotPrototypes, AssetBundles };
    // What a file of downloaded content holds; it is only given out as the same.
    enum class Content { Text, Bytes, Picture, AssetBundle };

    static DBCache& Instance();  // The one on the start-up object.

    int CacheVersionKey = 0;                 // The back end's last re-cache value guards its answers.
    std::string AssetBundleCacheVersionKey;  // The content location guards the tables Assets and AssetBundles.

    // Whether what lies on the disk is of the current version; otherwise it is deleted. Decided once for a version, in
    // each start of the client.
    bool CheckVersion();
    bool CheckAssetBundleVersion();
    void BeginStart();

    // Records of the back end: the one under the identifier, or without one all of the table. Empty: there is none.
    template <class T>
    std::vector<T> Fetch(Table table, const std::string& identifier = "");
    template <class T>
    void Insert(Table table, const T& record, const std::string& identifier = "") {
        entriesToWrite.push_back({table, identifier, RecordKind(), WriteJson(record)});
    }

    // Downloaded files by their full address.
    std::optional<std::string> FetchFile(Table table, Content kind, const std::string& url);
    void InsertFile(Table table, Content kind, std::string file, const std::string& url);
    void RemoveFile(Table table, const std::string& url);  // For those that turn out to be unusable.
    // What an earlier version of the content had there, once. Only the content server knows whether it still holds.
    std::optional<std::string> TakeEarlierFile(Table table, Content kind, const std::string& url);

    void Clear(Table table);  // Also where something was looked up in vain: then the next start asks for all of it.

    // Insertions wait in the memory until this is called; the writing then takes as many frames as it needs, or one.
    void WriteCache(bool atOnce = false);
    Event<bool> CacheWritten;  // False when something could not be written.

    void OnCreated() override;

private:
    struct CacheEntry {
        Table table;
        std::string identifier;
        std::string kind;
        std::string content;
    };
    static constexpr const char* VersionPlayerPrefsKey = "Tamb_DBCache_";
    static constexpr const char* AssetBundleVersionPlayerPrefsKey = "Tamb_DBCache_AssetBundle_";
    // For one group of tables: which version was looked at, and with which result.
    struct Decision {
        const char* settingsKey;  // The version that is on the disk stands there.
        std::optional<std::string> version = {};
        bool valid = false;
    };

    bool Decide(Decision& decision, const std::string& version, bool current, std::span<const Table> tables);
    void SetAside(Table table);
    std::filesystem::path GetPath(Table table) const;
    std::filesystem::path EarlierPath(Table table) const;
    std::filesystem::path FileOf(Table table, const std::string& identifier) const;
    std::vector<std::filesystem::path> FilesOf(Table table, const std::string& identifier) const;
    // Of this version of the client: another one may read more of the same answer.
    static std::string RecordKind();
    // The content of a file; nothing when it is missing, broken or of another kind.
    static std::optional<std::string> Read(const std::filesystem::path& file, const std::string& kind);
    static void Discard(const std::filesystem::path& file);  // Logs the error that is being handled, deletes the file.
    Task Write(bool atOnce);
    void WriteNext();
    void StoreVersions();

    Decision data{VersionPlayerPrefsKey};
    Decision content{AssetBundleVersionPlayerPrefsKey};
    std::deque<CacheEntry> entriesToWrite;
    TaskHandle writing;
    bool complete = true;  // Everything was written and cleared as it should: what is on the disk can be trusted.
};
ENUM_NAMES(DBCache::Table, LocaParts, GameConstants, Prototypes, AllCards, Assets, AbstractSlotPrototypes, AssetBundles)
ENUM_NAMES(DBCache::Content, Text, Bytes, Picture, AssetBundle)

template <class T>
std::vector<T> DBCache::Fetch(Table table, const std::string& identifier) {
    std::vector<T> records;
    for (const std::filesystem::path& file : FilesOf(table, identifier)) {
        const auto text = Read(file, RecordKind());
        if (!text) continue;
        try {
            records.push_back(ReadJson<T>(*text));
        } catch (const std::exception&) {
            Discard(file);
        }
    }
    return records;
}

}  // namespace Verantis::Core
