/*
 * Sets the render queue of its own Drawable, and on request those of the direct children, anew in
 * each frame. WantedQueue derives the number from a target, or takes the manual one.
 */
#include "ui/parts/RenderQueueModifier.h"

#include "engine/layout/Bindings.h"
#include "engine/layout/Views.h"
#include "engine/scene/SceneObject.h"
#include "engine/widgets/Containers.h"

namespace Verantis::Core {

static const Views<RenderQueueModifier> knownRenderQueueModifier;

void RenderQueueModifier::Bind(Bindings& bind) {
    bind.Setting("queue", ManualRenderQueue)
        .Setting("queueOffset", ManualRenderQueueOffset)
        .Setting("inFront", InFront)
        .Setting("affectChildren", AffectChildren);
}

int RenderQueueModifier::WantedQueue() {
    if (!Target && ManualRenderQueue == None) Target = Host().GetInParents<Panel>(false);
    // With a target at 10 and no offset this gives 11 in front and 9 behind. A target goes before
    // the manual queue.
    return Target ? Target->RenderQueue() + ManualRenderQueueOffset + (InFront ? 1 : -1) : ManualRenderQueue;
}

void RenderQueueModifier::OnFrame(float) {
    const int queue = WantedQueue();
    auto* own = Host().Get<Drawable>();
    if (queue == None || !own) return;
    own->SetRenderQueue(queue);
    for (size_t index = 0; AffectChildren && index < Host().ChildCount(); ++index) {
        if (auto* drawable = Host().Child(index).Get<Drawable>()) drawable->SetRenderQueue(queue);
    }
}

}  // namespace Verantis::Core
