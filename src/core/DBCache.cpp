/*
 * Keeps records and downloaded files on disk under the version they belong to, so that a later
 * start can read them back. A version check comes first: it compares the stored version with the
 * current one and empties a group of tables that no longer fits. Insertions wait in entriesToWrite
 * until WriteCache has them written. The flag complete ties these steps together: one failed write
 * or deletion keeps the versions from being stored until BeginStart sets it again.
 */
#include "core/DBCache.h"

#include <algorithm>
#include <array>
#include <chrono>

#include "core/Logger.h"
#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "engine/data/Files.h"
#include "engine/data/Hash.h"
#include "engine/data/Settings.h"

namespace Verantis::Core {

namespace fs = std::filesystem;

namespace {

constexpr const char* CacheFolderName = "DataCache";
// Exclusive, and in either direction: with 1000 stored, a key of 1119 still counts as current,
// 1120 does not.
constexpr int CacheTolerance = 120;

// Of a frame, for writing: the rest waits for the next one.
constexpr std::chrono::milliseconds WritingTime(10);

constexpr std::array DataTables{DBCache::Table::LocaParts, DBCache::Table::GameConstants, DBCache::Table::Prototypes,
                                DBCache::Table::AllCards, DBCache::Table::AbstractSlotPrototypes};
constexpr std::array ContentTables{DBCache::Table::Assets, DBCache::Table::AssetBundles};

Ref<DBCache>& TheCache() {
    static Ref<DBCache> cache;
    return cache;
}

// The first line of a file tells its kind and the digest of the rest.
std::string HeaderOf(const std::string& kind, std::string_view content) {
    return kind + " " + Hex(Sha256(content)) + "\n";
}

void LogFailure(const std::string& what) { Logger::Log(what + DescribeException(), LogLevel::Warning); }

}  // namespace

DBCache& DBCache::Instance() { return *TheCache(); }

void DBCache::OnCreated() { TheCache() = this; }

fs::path DBCache::GetPath(Table table) const {
    return Application::Current().DataFolder / CacheFolderName / EnumName(table);
}

// The += lengthens the folder's name without a separator, so Assets gets a sibling AssetsEarlier,
// which Clear doesn't touch.
fs::path DBCache::EarlierPath(Table table) const { return GetPath(table) += "Earlier"; }

// Hashing turns an address of any length into a plain file name without an extension, which the
// filter in FilesOf relies on.
fs::path DBCache::FileOf(Table table, const std::string& identifier) const {
    return GetPath(table) / UpperHex(Md5(identifier));
}

bool DBCache::CheckVersion() {
    const Settings& settings = Application::Current().GetSettings();
    const int64_t difference = int64_t{settings.Whole(VersionPlayerPrefsKey)} - CacheVersionKey;
    const bool current = settings.Has(VersionPlayerPrefsKey) && std::abs(difference) < CacheTolerance;
    return Decide(data, std::to_string(CacheVersionKey), current, DataTables);
}

bool DBCache::CheckAssetBundleVersion() {
    if (AssetBundleCacheVersionKey.empty()) return false;  // Asked too early: that says nothing about the files.
    const Settings& settings = Application::Current().GetSettings();
    const bool current = settings.Has(AssetBundleVersionPlayerPrefsKey) &&
                         settings.Text(AssetBundleVersionPlayerPrefsKey) == AssetBundleCacheVersionKey;
    return Decide(content, AssetBundleCacheVersionKey, current, ContentTables);
}

// The last one may have filled the disk.
void DBCache::BeginStart() {
    data.version.reset();
    content.version.reset();
    complete = true;
}

// A restart of the client may bring another version: what was right for the earlier one says nothing about it.
bool DBCache::Decide(Decision& decision, const std::string& version, bool current, std::span<const Table> tables) {
    if (decision.version == version) return decision.valid;
    decision.version = version;
    decision.valid = current;
    if (current) return true;
    // What is there counts as of no version until the new one is complete: the back end may return to the old one.
    Settings& settings = Application::Current().GetSettings();
    // The old version goes before the files: if a crash interrupts the deletion, the next check
    // finds no version and clears the rest.
    settings.Remove(decision.settingsKey);
    settings.TrySave();
    for (const Table table : tables) {
        // Only content moves aside, for TakeEarlierFile; records are simply deleted. Clear must
        // come second, as it removes the folder.
        if (&decision == &content) SetAside(table);
        Clear(table);
    }
    return false;
}

// An update changes few of the files. The others need not be transferred again.
void DBCache::SetAside(Table table) try {
    fs::create_directories(EarlierPath(table));
    for (const fs::path& file : FilesOf(table, "")) fs::rename(file, EarlierPath(table) / file.filename());
} catch (const fs::filesystem_error&) {
    LogFailure("Error while clearing outdated cache: ");
}

void DBCache::Clear(Table table) {
    // Waiting entries of the table go too, or the next writing would bring them back.
    std::erase_if(entriesToWrite, [table](const CacheEntry& entry) { return entry.table == table; });
    try {
        fs::remove_all(GetPath(table));
    } catch (const fs::filesystem_error&) {
        // Files of the old version may remain, so the new version must not be stored for them.
        complete = false;
        LogFailure("Error while clearing outdated cache: ");
    }
}

std::vector<fs::path> DBCache::FilesOf(Table table, const std::string& identifier) const {
    if (!identifier.empty()) return {FileOf(table, identifier)};
    std::vector<fs::path> files = ListFiles(GetPath(table));
    std::erase_if(files, [](const fs::path& file) { return file.has_extension(); });  // Left over by a crash.
    return files;
}

std::string DBCache::RecordKind() { return "Record-" + Application::Current().Device.Version; }

std::optional<std::string> DBCache::Read(const fs::path& file, const std::string& kind) {
    std::optional<std::string> text = ReadFile(file);
    if (!text) return std::nullopt;
    try {
        // Without a line break find gives npos, and npos + 1 wraps to 0: the header is then empty,
        // can't equal what HeaderOf builds, and the file is discarded as broken.
        const std::string header = text->substr(0, text->find('\n') + 1);
        const std::string actualKind = header.substr(0, header.find(' '));
        text->erase(0, header.size());
        // The check uses the kind that the file itself names. So an intact file of another kind is
        // told from a broken one: it is logged and left in place.
        if (header != HeaderOf(actualKind, *text)) throw std::runtime_error("the file is broken");
        if (actualKind == kind) return text;
        Logger::Log("Error while fetching cache data: " + actualKind + " in place of " + kind);
    } catch (const std::runtime_error&) {
        Discard(file);
    }
    return std::nullopt;
}

void DBCache::Discard(const fs::path& file) {
    LogFailure("Error while fetching cache data: ");
    std::error_code ignored;
    fs::remove(file, ignored);
}

std::optional<std::string> DBCache::FetchFile(Table table, Content kind, const std::string& url) {
    return Read(FileOf(table, url), EnumName(kind));
}

void DBCache::InsertFile(Table table, Content kind, std::string file, const std::string& url) {
    entriesToWrite.push_back({table, url, EnumName(kind), std::move(file)});
}

void DBCache::RemoveFile(Table table, const std::string& url) {
    std::error_code ignored;
    fs::remove(FileOf(table, url), ignored);
}

std::optional<std::string> DBCache::TakeEarlierFile(Table table, Content kind, const std::string& url) {
    const fs::path file = EarlierPath(table) / FileOf(table, url).filename();
    std::optional<std::string> content = Read(file, EnumName(kind));
    std::error_code ignored;
    // Deleted whether or not it could be read, so a second call finds nothing.
    fs::remove(file, ignored);
    return content;
}

void DBCache::WriteCache(bool atOnce) {
    if (entriesToWrite.empty()) return;
    // The task pauses only between entries, so stopping it loses none; the new one takes over what
    // is left in the queue.
    if (atOnce) writing.Stop();
    // A task that is still running needs no second one: its loop also picks up entries added
    // meanwhile.
    if (!writing.Running()) writing = Start(Write(atOnce));
}

Task DBCache::Write(bool atOnce) {
    using Clock = std::chrono::steady_clock;
    for (Clock::time_point begin = Clock::now(); !entriesToWrite.empty();) {
        WriteNext();
        // The time is checked after an entry, so a frame writes at least one: at 4 ms apiece,
        // three are written before the pause, at 12 ms.
        if (atOnce || Clock::now() - begin < WritingTime) continue;
        co_await NextFrame();
        begin = Clock::now();
    }
    if (complete) StoreVersions();
    CacheWritten(complete);
}

void DBCache::WriteNext() {
    // Taken off the queue before the writing: an entry that fails is dropped, not tried again.
    const CacheEntry entry = std::move(entriesToWrite.front());
    entriesToWrite.pop_front();
    try {
        WriteFile(FileOf(entry.table, entry.identifier), HeaderOf(entry.kind, entry.content) + entry.content);
    } catch (const std::exception&) {
        complete = false;
        LogFailure("Error while writing cache: ");
    }
}

// Of the groups that were looked at: the version of the others is not known yet.
void DBCache::StoreVersions() {
    Settings& settings = Application::Current().GetSettings();
    if (content.version) settings.SetText(AssetBundleVersionPlayerPrefsKey, *content.version);
    // The text came from std::to_string of an int in CheckVersion, so stoi can read it back.
    if (data.version) settings.SetWhole(VersionPlayerPrefsKey, std::stoi(*data.version));
    try {
        settings.Save();
    } catch (const std::exception&) {
        LogFailure("Error while writing cache: ");
    }
}

}  // namespace Verantis::Core
