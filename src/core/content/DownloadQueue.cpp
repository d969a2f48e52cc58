/*
 * Loads single files through one queue per loader and keeps the results in memory by address. Load
 * answers from memory when it can; otherwise it queues a Fetch, which goes through FetchContent.
 * There the bytes reach Remember, and the Read of the concrete loader turns them into a picture, a
 * text or a bundle. All requests of one loader share these results, which belong to one content
 * version.
 */
#include "core/content/DownloadQueue.h"

#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "core/content/ContentFile.h"
#include "core/content/IErrorLogger.h"
#include "engine/app/Application.h"
#include "engine/app/Library.h"
#include "engine/device/Http.h"

namespace Verantis::Core {

static const Offer<ImageLoader> offerImageLoader;
static const Offer<TextLoader> offerTextLoader;
static const Offer<AssetbundleLoader> offerAssetbundleLoader;

namespace {

// With the version in the address, nothing on the way delivers an older file.
std::string QueryFor(bool noLog) {
    // An empty key is sent as 0|0. The query stays out of the Url, so the cache name is the same
    // with and without nolog.
    const std::string& version = DBCache::Instance().AssetBundleCacheVersionKey;
    return "?" + EscapeUrl(version.empty() ? "0|0" : version) + (noLog ? "&nolog=1" : "");
}

}  // namespace

template <class TResult>
void DownloadQueue<TResult>::Load(const Object* owner, const std::string& url, Callback callback,
                                  FailCallback failCallback, bool noLog) {
    const Request request{Reference(owner), url, std::move(callback), std::move(failCallback), noLog};
    if (!AnswerFromMemory(request)) queue.Add([this, request] { return Fetch(request); });
}

template <class TResult>
bool DownloadQueue<TResult>::AnswerFromMemory(const Request& request) {
    const std::string& current = DBCache::Instance().AssetBundleCacheVersionKey;
    // exchange stores the current version and returns the old one, so a change clears the results
    // once and the next call finds both equal.
    if (std::exchange(contentVersion, current) != current) loadedResources.clear();  // After a restart of the client.
    const auto known = loadedResources.find(request.url);
    if (known == loadedResources.end()) return false;
    if (request.callback && request.owner.Alive()) request.callback(known->second);
    return true;
}

template <class TResult>
void DownloadQueue<TResult>::Remember(const std::string& content, const std::string& url) try {
    // The right side runs first: when Read throws, no empty entry is left behind that
    // AnswerFromMemory would take for a loaded file.
    loadedResources[url] = Read(content, url);
} catch (const std::exception& error) {
    errors->LogDownloadError("[" + kindName + " Loading Error] " + error.what(), url);
    // FetchContent has to see the error, or it would keep the broken file in the cache.
    throw;
}

template <class TResult>
Task DownloadQueue<TResult>::Fetch(Request request) {
    if (AnswerFromMemory(request)) co_return;  // Somebody else had asked for it meanwhile.
    std::string problem;
    co_await FetchContent(
        {.Url = request.url, .Query = QueryFor(request.noLog), .Table = table, .Kind = kind},
        [this, url = request.url](const std::string& content) { Remember(content, url); }, problem);
    // Remember has stored the result if the reader took the file, so this lookup tells success
    // from failure.
    if (AnswerFromMemory(request)) co_return;
    // Who asks to be told of it may do without the file.
    const LogLevel level = request.failCallback ? LogLevel::Log : LogLevel::Warning;
    Logger::Log(kindName + " loading Failed: " + request.url + ": " + problem, level);
    if (request.failCallback && request.owner.Alive()) request.failCallback(request.url);
}

// The member templates are defined in this file only, so each result type that a loader uses needs
// its line here.
template class DownloadQueue<TexturePointer>;
template class DownloadQueue<std::string>;
template class DownloadQueue<AssetBundlePointer>;

TexturePointer ImageLoader::Read(const std::string& content, const std::string& url) const {
    return Application::Current().GetLibrary().Adopt(std::make_shared<Texture>(url, content));
}

std::string TextLoader::Read(const std::string& content, const std::string&) const { return content; }

AssetBundlePointer AssetbundleLoader::Read(const std::string& content, const std::string& url) const {
    auto bundle = Bundle::Read(content, url);
    Application::Current().GetLibrary().AdoptTogether(bundle->Textures);
    return bundle;
}

std::string AssetbundleLoader::AssetBundlePlatform() {
    switch (Application::Current().Device.System) {
        case OperatingSystem::Ios:
            return "ios";
        case OperatingSystem::Android:
            return "android";
        case OperatingSystem::Web:
            return "webgl";
        default:
            return "win";
    }
}

}  // namespace Verantis::Core
