/*
 * Loads pictures by URL and keeps the latest used in memory up to a limit of bytes. A known
 * picture goes to the receiver within Load itself; otherwise the request waits until Fetch has the
 * answer. The entries are ordered from last used to longest unused, and bytes has to match their
 * sum.
 */
#include "social/voting/PictureCache.h"

#include <algorithm>

#include "core/Logger.h"
#include "core/ServiceManager.h"
#include "engine/app/Application.h"
#include "engine/app/Library.h"
#include "engine/device/Http.h"

namespace Verantis::Pavilo {

static const Offer<PictureCache> offerPictureCache;

// Counts four bytes a pixel: 1024 x 512 gives 2,097,152. Starting with size_t keeps the product
// from overflowing an int.
static size_t SizeOf(const Texture& picture) { return size_t{4} * picture.Width() * picture.Height(); }

void PictureCache::Load(const Object* owner, const std::string& url, Receiver receiver) {
    if (url.empty()) return;
    if (const auto known = std::ranges::find(entries, url, &Entry::Url); known != entries.end()) {
        // Moves the entry to the front without copying, and known stays valid for the next line.
        entries.splice(entries.begin(), entries, known);
        return receiver(TexturePointer(known->Picture));
    }
    // Has to be asked before the next line, which creates the key. Later requests for the same URL
    // then join the one fetch.
    const bool isUnderWay = waiting.contains(url);
    waiting[url].push_back({Reference(owner), std::move(receiver)});
    if (!isUnderWay) Start(Fetch(url));
}

Task PictureCache::Fetch(std::string url) {
    constexpr size_t LargestFile = size_t{8} << 20;
    const auto request = Application::Current().GetHttp().Send({.Url = url, .MaxAnswerSize = LargestFile});
    co_await Answered(request);
    TexturePointer picture;
    if (!request->Failed()) {
        Logger::Attempt("[Contest]" + url, [&] {
            picture = Application::Current().GetLibrary().Adopt(std::make_shared<Texture>(url, request->Bytes()));
        });
    }
    // Taken out before any receiver is called, as one may call Load again and change the map.
    // Erasing also after a failure lets a later Load try anew; the receivers of a failed one
    // aren't called.
    const std::vector<Request> receivers = std::move(waiting[url]);
    waiting.erase(url);
    if (!picture) co_return;
    Keep(url, picture);
    for (const Request& receiver : receivers) {
        if (receiver.Owner.Alive()) receiver.Call(picture);
    }
}

void PictureCache::Keep(const std::string& url, const TexturePointer& picture) {
    entries.push_front({url, picture});
    // Drops from the unused end, but keeps the newest picture even if it alone exceeds MostBytes.
    // The size is subtracted before pop_back removes the entry.
    for (bytes += SizeOf(*picture); bytes > MostBytes && entries.size() > 1; entries.pop_back()) {
        bytes -= SizeOf(*entries.back().Picture);
    }
}

void PictureCache::DeInitializeSelf() {
    entries.clear();
    bytes = 0;
    waiting.clear();
}

}  // namespace Verantis::Pavilo
