/*
 * Hides its host object while picture mode is on and shows it again afterwards.
 */
#include "core/ServiceLocator.h"
#include "engine/layout/Views.h"
#include "ui/hud/PictureModeMessages.h"

namespace Verantis::Core {

class HiddenInPictures : public View {
public:
    // Subscribes at creation, not at each showing, because the hidden host must still hear the
    // message that brings it back.
    void OnCreated() override {
        if (const Service<IMessageBus> bus; bus) {
            bus->Subscribe<PictureModeMessage>(this, [this](const auto& mode) { Host().SetActive(!mode.IsOn); });
        }
    }
};

static const Views<HiddenInPictures> knownHiddenInPictures;

}  // namespace Verantis::Core
