/*
 * Gets one content file and passes it to a reader that the caller supplies. The local database is
 * tried first, then the server, up to the file's number of attempts. The reader is the judge of
 * the content: if it throws, the content is not kept. At the end the problem is empty on success,
 * or else tells what was wrong with the last attempt.
 */
#include "core/content/ContentFile.h"

#include "engine/app/Application.h"
#include "engine/data/Hash.h"
#include "engine/device/Http.h"

namespace Verantis::Core {

namespace {

// Returns what is wrong with the content.
std::string TryToRead(const FileReader& read, const std::string& content) {
    try {
        read(content);
        return "";
    } catch (const std::exception& error) {
        return error.what();
    }
}

bool ReadFromCache(const ContentFile& file, const FileReader& read) {
    DBCache& cache = DBCache::Instance();
    if (!file.Cached || !cache.CheckAssetBundleVersion()) return false;
    const auto content = cache.FetchFile(file.Table, file.Kind, file.Url);
    if (!content) return false;
    if (TryToRead(read, *content).empty()) return true;
    // Stored content that the reader refuses would fail at every start, so it is removed and the
    // caller goes on to the server.
    cache.RemoveFile(file.Table, file.Url);
    return false;
}

// The server sends only what differs from the earlier content.
HttpCall CallFor(const ContentFile& file, const std::optional<std::string>& earlier) {
    HttpCall call{.Url = file.Url + file.Query};
    // The header takes the tag in quotes; here it is the hash of the content that is already at
    // hand.
    if (earlier) call.Headers = {{"If-None-Match", '"' + Hex(Sha256(*earlier)) + '"'}};
    return call;
}

// A restart may have brought newer content while this came.
void Keep(const ContentFile& file, const std::string& version, const std::string& content) {
    DBCache& cache = DBCache::Instance();
    const bool current = version == cache.AssetBundleCacheVersionKey;
    if (file.Cached && current) cache.InsertFile(file.Table, file.Kind, content, file.Url);
}

}  // namespace

// The problem and the progress belong to the caller and must outlive the task, which writes to
// them after it was suspended. The progress may be null.
Task FetchContent(ContentFile file, FileReader read, std::string& problem, float* progress) {
    problem.clear();
    if (ReadFromCache(file, read)) co_return;
    constexpr int NotModified = 304;
    std::optional<std::string> earlier;
    if (file.Cached) earlier = DBCache::Instance().TakeEarlierFile(file.Table, file.Kind, file.Url);
    for (int attempt = 1;; ++attempt) {
        // Noted before the request is sent, so that Keep can tell whether the version has changed
        // in the meantime.
        const std::string version = DBCache::Instance().AssetBundleCacheVersionKey;
        const auto request = Application::Current().GetHttp().Send(CallFor(file, earlier));
        co_await Until([&] {
            if (progress) *progress = request->Progress();
            return request->Done();
        });
        const bool isKnown = earlier && request->Status() == NotModified;
        // An answer of 304 carries no content, so the earlier one is read in its place.
        const std::string& content = isKnown ? *earlier : request->Bytes();
        problem = request->Error();
        if (problem.empty()) problem = TryToRead(read, content);
        if (problem.empty()) {
            Keep(file, version, content);
            co_return;
        }
        // The earlier content was of no use, so the next attempt asks without its hash and gets
        // the whole file.
        if (isKnown) earlier.reset();
        if (attempt == file.Attempts) co_return;
        if (request->IsNetworkError()) co_await PauseAfter(attempt);  // Waiting mends no broken file.
    }
}

}  // namespace Verantis::Core
