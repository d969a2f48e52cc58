#pragma once

#include <functional>
#include <string>

#include "core/DeltaTime.h"
#include "engine/widgets/View.h"

namespace Verantis::Core {

// Fills an image with a picture of the content server, as soon as that is there.
class RemoteImage : public View {
public:
    // By its address below that of the content: "images/news.png". Empty: nothing is drawn. Views may call this each
    // second.
    static void Show(Image& image, const std::string& path) { Show(image, path, nullptr); }
    // Tells whether it has come, unless another picture is wanted by then.
    static void Show(Image& image, const std::string& path, const std::function<void(bool loaded)>& done);

private:
    std::string wanted;
    DeltaTime nextTry;  // While the picture is on its way, and after a failure.
};

}  // namespace Verantis::Core
