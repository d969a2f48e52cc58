#pragma once

#include <functional>
#include <map>
#include <string>

#include "core/DBCache.h"
#include "core/MessageBus.h"
#include "core/TaskQueue.h"
#include "core/content/Resource.h"

namespace Verantis::Core {

class IErrorLogger;

// Single files of the content server, by their full address. One comes at a time, each only once:
//
//     Service<ImageLoader>()->Load(this, Launch::CdnUrl + "images/news.png",
//                                              [this](const TexturePointer& picture) { Image->SetTexture(picture); });
template <class TResult>
class DownloadQueue : public Object {
public:
    using Callback = std::function<void(const TResult& result)>;
    using FailCallback = std::function<void(const std::string& url)>;

    // What was loaded before is answered inside the call. Nobody is called back once the owner has died. Without
    // callbacks the file is only loaded ahead. The content server does not count a download without log.
    void Load(const Object* owner, const std::string& url, Callback callback = {}, FailCallback failCallback = {},
              bool noLog = false);

protected:
    DownloadQueue(IErrorLogger* errors, std::string kindName, DBCache::Table table, DBCache::Content kind)
        : errors(errors), kindName(std::move(kindName)), table(table), kind(kind) {}
    virtual TResult Read(const std::string& content, const std::string& url) const = 0;  // Throws what is broken.

private:
    struct Request {
        Reference owner;
        std::string url;
        Callback callback;
        FailCallback failCallback;
        bool noLog;
    };
    bool AnswerFromMemory(const Request& request);
    Task Fetch(Request request);
    void Remember(const std::string& content, const std::string& url);

    IErrorLogger* const errors;
    const std::string kindName;
    const DBCache::Table table;
    const DBCache::Content kind;
    std::map<std::string, TResult> loadedResources;
    std::string contentVersion;  // Of these.
    TaskQueue queue;
};

class ImageLoader : public DownloadQueue<TexturePointer> {
public:
    ImageLoader(IMessageBus*, IErrorLogger* errors)
        : DownloadQueue(errors, "Image", DBCache::Table::Assets, DBCache::Content::Picture) {}

protected:
    TexturePointer Read(const std::string& content, const std::string& url) const override;
};

class TextLoader : public DownloadQueue<std::string> {
public:
    TextLoader(IMessageBus*, IErrorLogger* errors)
        : DownloadQueue(errors, "Text Asset", DBCache::Table::Assets, DBCache::Content::Text) {}

protected:
    std::string Read(const std::string& content, const std::string& url) const override;
};

class AssetbundleLoader : public DownloadQueue<AssetBundlePointer> {
public:
    AssetbundleLoader(IMessageBus*, IErrorLogger* errors)
        : DownloadQueue(errors, "Asset bundle", DBCache::Table::AssetBundles, DBCache::Content::AssetBundle) {}
    static std::string AssetBundlePlatform();  // The folder of this device's bundles on the content server.

protected:
    AssetBundlePointer Read(const std::string& content, const std::string& url) const override;
};

}  // namespace Verantis::Core
