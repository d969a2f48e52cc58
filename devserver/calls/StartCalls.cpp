/*
 * Serves what a client needs before the game begins: version check, texts, constants, the place of
 * the content, and one large answer that bundles many calls. That bundle is made by running the
 * ordinary handlers, so it holds what single calls would return. Texts and the digest of the
 * content are read from their folders and kept in memory, and the times of the files tell when
 * they have to be read again. The numbers by which clients judge their own caches come from the
 * same files.
 */
#include <algorithm>
#include <filesystem>
#include <iostream>
#include <memory>
#include <mutex>
#include <sstream>

#include "devserver/Calls.h"
#include "devserver/Texts.h"
#include "devserver/calls/DailyGifts.h"
#include "devserver/calls/Version.h"
#include "engine/data/Files.h"
#include "engine/data/Hash.h"

namespace fs = std::filesystem;

namespace DevServer {

namespace {

// What the client is told at once after its login: the answers of these calls. How the time has passed in the park it
// asks only when all of it stands there, and needs to hear of each minute once.
struct StartAnswer {
    // The name under which the client looks for the answer. It is written out because it can't be
    // derived from the other two: their capitals differ from row to row.
    const char* Member;
    const char* Source;
    const char* Method;
};
// The calls run in this order. An entry needs a handler registered under exactly this source and
// method.
constexpr StartAnswer StartAnswers[] = {
    {"User_getAccountSettings", "user", "getAccountSettings"},
    {"User_getAnimalActions", "user", "getAnimalActions"},
    {"User_getBalance", "user", "getBalance"},
    {"User_getLevelInfo", "user", "getLevelInfo"},
    {"User_getNotifications", "user", "getNotifications"},
    {"User_getPaymentOnceConfig", "user", "getPaymentOnceConfig"},
    {"User_getStatistics", "user", "getStatistics"},
    {"User_getTutorialProgress", "User", "getTutorialProgress"},
    {"Achievements_getAchievements", "Achievements", "getAchievements"},
    {"Achievements_getUserAchievementsAndProgress", "Achievements", "getUserAchievementsAndProgress"},
    {"Bargain_getCurrentBargain", "bargain", "getCurrentBargain"},
    {"Booster_getBoosterCount", "Booster", "getBoosterCount"},
    {"Employees_getEmployees", "employees", "getEmployees"},
    {"Employees_getEmployeeSlots", "employees", "getEmployeeSlots"},
    {"Friends_getUnreadMessageCount", "friends", "getUnreadMessageCount"},
    {"Park_getCompleteParkOfUser", "park", "getCompleteParkOfUser"},
    {"Park_getForeignParkState", "park", "getForeignParkState"},
    {"Payment_getBuyOptions", "Payment", "getBuyOptions"},
    {"SeasonalEvents_getSeasonalEvents", "seasonalEvents", "getSeasonalEvents"},
    {"Shop_getLibraryCards", "Shop", "getLibraryCards"},
    {"Shop_getUnlockCardPrice", "Shop", "getUnlockCardPrice"},
    {"Tasks_getStoryTasksInfo", "tasks", "getStoryTasksInfo"},
    {"Tasks_getTasks", "Tasks", "getTasks"},
    {"Tasks_UserTasksAndProgress", "Tasks", "getUserTasksAndProgress"},
    {"Trade_getCardParts", "trade", "getCardParts"},
};

using FileTime = std::chrono::sys_time<std::chrono::file_clock::duration>;

// A folder without files gives the epoch, the value that the search starts with.
FileTime TimeOfNewest(const fs::path& folder) {
    FileTime newest{};
    for (const fs::path& file : Engine::ListFiles(folder)) {
        newest = std::max(newest, std::chrono::file_clock::to_sys(fs::last_write_time(file)));
    }
    return newest;
}

int64_t NewestChange(const fs::path& folder) {
    return std::chrono::duration_cast<std::chrono::seconds>(TimeOfNewest(folder).time_since_epoch()).count();
}

// What was read from a folder holds until one of its files changes.
template <class Content>
std::shared_ptr<const Content> ReadOnce(Content (*read)(const fs::path&, const std::string&), const fs::path& folder,
                                        const std::string& language = "") {
    struct Known {
        fs::path Folder;
        std::string Language;
        FileTime Time;
        std::shared_ptr<const Content> All;
    };
    // Both statics exist once for each type of content, so texts and digests don't displace each
    // other.
    static std::mutex access;  // Tests have several servers.
    // Only the latest result is kept. Another folder or language replaces it, so clients that
    // alternate between two languages cause a new reading each time.
    static Known last;
    // Taken before the files are read: a file that is saved during the reading has a later time,
    // and the next request reads again.
    const FileTime time = TimeOfNewest(folder);
    // Held during the reading as well, so that requests arriving together wait for one result
    // instead of each reading the folder.
    const std::lock_guard lock(access);
    if (!last.All || last.Folder != folder || last.Language != language || last.Time != time) {
        last = {folder, language, time, std::make_shared<const Content>(read(folder, language))};
    }
    // Whoever still uses older content keeps it alive through their own pointer when it is
    // replaced here.
    return last.All;
}

// Each client asks for them in many parts.
std::shared_ptr<const Texts> TextsIn(const fs::path& folder, const std::string& language) {
    return ReadOnce(&ReadTexts, folder, language);
}

// The same files are the same content, whenever they were built.
std::string DigestOf(const fs::path& folder, const std::string&) {
    std::string digests;
    for (const fs::path& file : Engine::ListFiles(folder)) {
        // The relative path counts as well as the content, so renaming a file changes the digest,
        // while moving the whole folder doesn't. A file that can't be read counts as empty.
        digests += file.lexically_relative(folder).string() + Engine::Sha256(Engine::ReadFile(file).value_or(""));
    }
    return Engine::Hex(Engine::Sha256(digests));
}

// Clients keep texts and constants while this number differs by less than 120: each second counts as so much.
int64_t LastRecacheDate(Request& request) {
    constexpr int64_t Step = 120;
    // Keeps the result within 32 bits: the largest is (17895697 - 1) * 120 = 2147483520. After
    // that many seconds the numbers start again from 0.
    constexpr int64_t Steps = INT32_MAX / Step;
    const World::Folders& folders = request.World.GetFolders();
    // The newer of both folders decides, so a change of either makes clients fetch again. One
    // second later means 120 more.
    return std::max(NewestChange(folders.Texts), NewestChange(folders.Data)) % Steps * Step;
}

JsonObject LocalizationPart(Request& request, int size, int offset, const Json&, const std::string& language) {
    const auto texts = TextsIn(request.World.GetFolders().Texts, language);
    JsonObject part;
    int place = 0;
    for (const auto& [key, text] : *texts) {
        // Offset 100 and size 50 give places 100 to 149. The sum is made in 64 bits because two
        // large numbers from a client could overflow an int. An offset behind the last text gives
        // an empty part.
        if (place >= offset && place < int64_t{offset} + size) part[key] = text;
        ++place;
    }
    return {{"Loca", part}};
}

JsonObject Localization(Request& request, const std::string& key, const std::string& language) {
    const auto texts = TextsIn(request.World.GetFolders().Texts, language);
    const auto text = texts->find(key);
    // A key without a text is answered with itself, so the client has something to show.
    return {{"hash", key}, {"value", text == texts->end() ? key : text->second}};
}

JsonObject GameConstants(Request& request) {
    JsonObject table;
    // Each constant is wrapped in a list of one: 5 becomes [5].
    for (const auto& [name, value] : request.World.Data("constants").as_object()) table[name] = JsonList{value};
    return table;
}

JsonObject ContentLocation(Request& request, const std::string&) {
    // The key is the digest of all content, so it stays the same as long as the files do, even
    // when they are built again.
    return {{"url", request.World.Address + "/assets/"},
            {"cachekey", *ReadOnce(&DigestOf, request.World.GetFolders().Content)}};
}

// In kilobytes, as text. Never 0, which would mean that there is no content.
std::string DownloadSize(Request& request, const std::string&) {
    uintmax_t bytes = 0;
    for (const fs::path& file : Engine::ListFiles(request.World.GetFolders().Content)) bytes += fs::file_size(file);
    // Rounds down and adds one: 5000 bytes give 4 + 1 = 5, and an empty folder gives 1.
    return std::to_string(bytes / 1024 + 1);
}

JsonObject StartData(Request& request, const Calls& calls) {
    // Comes first because the calls below read the player's state as it is then, so what the gifts
    // change is already in their answers.
    GiveDailyGifts(request);
    JsonObject data{{"Breeding_getBreedingSlots", JsonList()}};  // Clients ask for the slots themselves.
    for (const StartAnswer& answer : StartAnswers) {
        data[answer.Member] = calls.Run(request, answer.Source, answer.Method);
    }
    return data;
}

// A client reports its errors here.
void ReportError(Request&, int, const JsonObject& report) {
    std::cerr << "client: " + Text(report, "Message") + "\n" + Text(report, "FullMessage") + "\n";
}

}  // namespace

// Versions compare number by number: 1.10 is newer than 1.9.
bool AcceptsVersion(World& world, const std::string& clientVersion) {
    // Reading stops at the first part that is no number, so "1.2b" gives 1 and 2.
    const auto numbers = [](std::string version) {
        std::replace(version.begin(), version.end(), '.', ' ');
        std::istringstream stream(version);
        return std::vector<int>(std::istream_iterator<int>(stream), {});
    };
    // Lists compare from the front: 1, 10 is more than 1, 9. When one is the beginning of the
    // other, the shorter counts as older, so "1.9" comes before "1.9.0", and an empty version
    // before all others.
    return numbers(clientVersion) >= numbers(Text(world.Data("client").as_object(), "oldest_version"));
}

static const Answers knownStartCalls([](Calls& calls) {
    calls.Add("util", "getLastRecacheDate", LastRecacheDate);
    calls.Add("util", "getLocalizationPart", LocalizationPart);
    calls.Add("util", "getLocalization", Localization);
    calls.Add("util", "getGameConstantsTable", GameConstants);
    calls.Add("util", "getDownloadableAssetSize", DownloadSize);
    calls.Add("user", "validateVersion",
              [](Request& request, const std::string& version) { return AcceptsVersion(request.World, version); });
    calls.Add("user", "getAppSettings", [](Request& request) { return request.World.Data("client").at("settings"); });
    calls.Add("user", "getContentLocation", ContentLocation);
    // Keeps a reference, so the calls must outlive this handler. The others are looked up only
    // when a request comes, so it doesn't matter which file registers first.
    calls.Add("user", "getStartData", [&calls](Request& request) { return StartData(request, calls); });
    calls.Add("Util", "throwException", ReportError);
    calls.Add("Time", "track", [](Request&, const std::string& identifier, const Json& content) {
        std::cerr << "client: " + identifier + " " + Text(content) + "\n";
    });
});

}  // namespace DevServer
