#pragma once

#include "core/Namespace.h"
#include "engine/draw/Drawable.h"
#include "engine/widgets/View.h"

namespace Verantis::Core {

// Brings what lies in a panel, such as particles, right behind everything in it, or in front:
//
//     <Space view="RenderQueueModifier" inFront="true"/>
class RenderQueueModifier : public View {
public:
    static constexpr int None = -1;
    Ref<Drawable> Target;  // The nearest panel around it when nobody sets another.
    int ManualRenderQueue = None;
    int ManualRenderQueueOffset = 0;
    bool InFront = false;
    bool AffectChildren = true;

    void Bind(Bindings& bind) override;
    void OnFrame(float gameSeconds) override;

private:
    int WantedQueue();
};

}  // namespace Verantis::Core
