/*
 * Clicks a button on behalf of a key, but only if the widget found at the button's centre on the
 * screen belongs to it.
 */
#include "ui/parts/ClickByKey.h"

#include "engine/app/Application.h"
#include "engine/draw/Camera.h"
#include "engine/scene/SceneObject.h"
#include "engine/widgets/Input.h"
#include "engine/widgets/Interface.h"

namespace Verantis::Core {

void ClickByKey(Button& button) {
    const Input& input = Need(Input::Current());
    const Camera& eye = Application::Current().GetInterface().GetCamera();
    const SceneObject* hit = input.WidgetAt(eye.WorldToScreen(button.WorldBounds().center));
    if (hit && hit->IsBelow(&button.Host())) button.OnClick(input.Main());
}

}  // namespace Verantis::Core
