/*
 * Takes from the layout which operation belongs to which pointer event, and makes the host widget
 * a hit box. An event without an operation is passed on.
 */
#include "ui/parts/BubblingAction.h"

#include "engine/layout/Bindings.h"
#include "engine/layout/Views.h"
#include "engine/widgets/Widget.h"

namespace Verantis::Core {

static const Views<BubblingAction> knownBubblingAction;

void BubblingAction::Bind(Bindings& bind) {
    bind.Setting("onClick", click).Setting("onDoubleClick", doubleClick);
    bind.Setting("onMouseOver", mouseOver).Setting("onMouseOut", mouseOut);
    bind.Setting("onPress", press).Setting("onRelease", release);
}

void BubblingAction::OnCreated() { Need(Host().Get<Widget>()).HitBox = true; }

}  // namespace Verantis::Core
