/*
 * Loads a picture by its path and puts it on an image. The state lies in a RemoteImage view on the
 * image's own object, so repeated calls for one image share the wanted path and the time of the
 * next try.
 */
#include "ui/parts/RemoteImage.h"

#include "core/Launch.h"
#include "core/ServiceLocator.h"
#include "core/content/DownloadQueue.h"
#include "engine/data/Text.h"
#include "engine/widgets/Image.h"

namespace Verantis::Core {

void RemoteImage::Show(Image& image, const std::string& path, const std::function<void(bool loaded)>& done) {
    auto& view = image.Host().GetOrAdd<RemoteImage>();
    if (view.wanted == path && image.GetSprite()) return done ? done(true) : void();
    // Without a callback the same path waits out the 60 seconds; a caller with one is owed an
    // answer, so it loads again.
    if (view.wanted == path && !done && !view.nextTry.Passed()) return;
    view.wanted = path;
    image.SetSprite(nullptr);
    if (path.empty()) return done ? done(false) : void();
    constexpr double PauseBetweenTries = 60;
    view.nextTry = DeltaTime(PauseBetweenTries);
    // Some addresses name the folder again that the content lies in.
    const std::string url = Replace(Launch::CdnUrl + path, "assets/assets", "assets");
    const auto show = [&view, &image, path, done](const TexturePointer& texture) {
        if (view.wanted != path) return;  // A list may show another item meanwhile.
        view.nextTry = {};
        image.SetSprite(Sprite::Whole(texture));
        if (done) done(true);
    };
    const auto fail = [&view, path, done](const std::string&) {
        // Calling done needs no check, since this is handed over only when there is one.
        if (view.wanted == path) done(false);
    };
    Service<ImageLoader>()->Load(&view, url, show, done ? ImageLoader::FailCallback(fail) : nullptr);
}

}  // namespace Verantis::Core
