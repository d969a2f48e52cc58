#include "ui/parts/RemoteImage.h"

#include "core/Launch.h"
#include "core/ServiceLocator.h"
#include "core/content/DownloadQueue.h"
#include "engine/data/Text.h"
#include "engine/widgets/Image.h"

namespace Verantis::Core {

void RemoteImage::Show(Image& image, const std::string& path) {
    auto& view = image.Host().GetOrAdd<RemoteImage>();
    if (view.wanted == path && image.GetSprite()) return;
    view.wanted = path;
    image.SetSprite(nullptr);
    if (path.empty()) return;
    // Some addresses name the folder again that the content lies in.
    const std::string url = Replace(Launch::CdnUrl + path, "assets/assets", "assets");
    Service<ImageLoader>()->Load(&view, url, [&view, &image, path](const TexturePointer& texture) {
        if (view.wanted == path) image.SetSprite(Sprite::Whole(texture));  // A list may show another item meanwhile.
    });
}

}  // namespace Verantis::Core
