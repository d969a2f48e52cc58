#pragma once

#include <filesystem>

#include "core/Namespace.h"
#include "engine/scene/Component.h"
#include "engine/widgets/Input.h"

namespace Verantis::Core {

// For accounts of developers: a key saves what the screen shows, beside the settings.
class ScreenShot : public Component {
public:
    Key Trigger = Key::F12;
    std::filesystem::path Path;  // The folder.

    void OnCreated() override;
    void OnFrame(float gameSeconds) override;

private:
    int counter = 0;
};

}  // namespace Verantis::Core
