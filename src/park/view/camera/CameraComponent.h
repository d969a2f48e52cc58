#pragma once

#include "core/Namespace.h"
#include "engine/scene/Component.h"

namespace Engine {
class Camera;
}

namespace Verantis::Pavilo {

// On the park's camera: how near it may come, and how near it is.
class CameraComponent : public Component {
public:
    // Half of the height of the view, in cells' edges.
    static constexpr float MinOrthographicSize = 6;
    static constexpr float MaxOrthographicSize = 20;
    static constexpr float StartOrthographicSize = 8;

    float Zoom() const;                // For what is drawn over the park and grows with it.
    void ZoomCamera(float magnifier);  // Above 1: everything gets larger.
    bool IgnoreZoomRestriction = false;

    void OnCreated() override;

private:
    Ref<Camera> mainCamera;
};

}  // namespace Verantis::Pavilo
