#pragma once

#include "core/Namespace.h"
#include "engine/widgets/Pointer.h"
#include "engine/widgets/View.h"

namespace Verantis::Core {

// Lets any control call operations for what the pointer does with it:
//
//     <Image sprite="icon_star" view="BubblingAction" onMouseOver="ShowStars" onMouseOut="HideStars"/>
class BubblingAction : public View, public IPointerReceiver {
public:
    void Bind(Bindings& bind) override;
    void OnCreated() override;

    void OnHover(const PointerState&, bool over) override { Send(over ? mouseOver : mouseOut); }
    void OnPress(const PointerState&, bool down) override { Send(down ? press : release); }
    void OnClick(const PointerState&) override { Send(click); }
    void OnDoubleClick(const PointerState&) override { Send(doubleClick); }

private:
    void Send(const Event<>& event) { event.Empty() ? PassOn() : event(); }

    Event<> click, mouseOver, mouseOut, press, release, doubleClick;
};

}  // namespace Verantis::Core
