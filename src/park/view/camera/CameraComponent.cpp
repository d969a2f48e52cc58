/*
 * Sets the camera's view size when the component is created and changes it on zooming. Each zoom
 * is stored in the settings, and OnCreated reads it back at the next start.
 */
#include "park/view/camera/CameraComponent.h"

#include <algorithm>

#include "core/ViewSizeSetting.h"
#include "engine/app/Application.h"
#include "engine/data/Settings.h"
#include "engine/draw/Camera.h"

namespace Verantis::Pavilo {

void CameraComponent::OnCreated() {
    mainCamera = Host().Get<Camera>();
    const float size = Application::Current().GetSettings().Number(ViewSizeSetting, StartOrthographicSize);
    // The stored size may come from a zoom without restriction, so it is clamped again here.
    mainCamera->SetSize(std::clamp(size, MinOrthographicSize, MaxOrthographicSize));
}

float CameraComponent::Zoom() const { return 10 / mainCamera->Size(); }

void CameraComponent::ZoomCamera(float magnifier) {
    constexpr float Smallest = 0.1F;  // Nothing could be seen below it.
    // A size of 8 magnified by 2 becomes 4: clamped to 6, or kept at 4 without the restriction.
    const float size = mainCamera->Size() / magnifier;
    mainCamera->SetSize(IgnoreZoomRestriction ? std::max(size, Smallest)
                                              : std::clamp(size, MinOrthographicSize, MaxOrthographicSize));
    Settings& settings = Application::Current().GetSettings();
    settings.SetNumber(ViewSizeSetting, mainCamera->Size());  // The next start begins with it.
    settings.SaveSoon();
}

}  // namespace Verantis::Pavilo
