#include "park/view/camera/CameraComponent.h"

#include <algorithm>

#include "engine/draw/Camera.h"

namespace Verantis::Pavilo {

void CameraComponent::OnCreated() {
    mainCamera = Host().Get<Camera>();
    mainCamera->SetSize(StartOrthographicSize);
}

float CameraComponent::Zoom() const { return 10 / mainCamera->Size(); }

void CameraComponent::ZoomCamera(float magnifier) {
    constexpr float Smallest = 0.1F;  // Nothing could be seen below it.
    const float size = mainCamera->Size() / magnifier;
    mainCamera->SetSize(IgnoreZoomRestriction ? std::max(size, Smallest)
                                              : std::clamp(size, MinOrthographicSize, MaxOrthographicSize));
}

}  // namespace Verantis::Pavilo
