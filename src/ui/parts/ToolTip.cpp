/*
 * Turns presses, taps and drags on a control into calls on the bubble below its Interface, and
 * splits the text that the bubble asks for. A press starts the timed display, a release or drag
 * lets go, and disabling the control takes the bubble away. The pointer handlers call PassOn
 * before any early return.
 */
#include "ui/parts/ToolTip.h"

#include "engine/data/Text.h"
#include "engine/layout/Bindings.h"
#include "engine/layout/Views.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Interface.h"
#include "ui/parts/ToolTipBubble.h"

namespace Verantis::Core {

static const Views<ToolTip> knownToolTip;

ToolTip& ToolTip::FindOrCreateToolTip(SceneObject& control) { return control.GetOrAdd<ToolTip>(); }

void ToolTip::Bind(Bindings& bind) { bind.Setting("toolTip", LocaKey); }

void ToolTip::OnCreated() { Need(Host().Get<Widget>()).HitBox = true; }

ToolTip::Parts ToolTip::GetTexts() const {
    if (Text.empty() && LocaKey.empty()) return {};
    return PartsOf(Text.empty() ? Loca::Get(LocaKey, ManualReplacements) : Text);
}

// "Rare$extend:From chests" gives the header "Rare" and the body "From chests": the keyword is
// found at 4, and the next part begins at 4 + 8 = 12. Without a keyword the whole text becomes the
// header. If the text begins with it, the header is still empty after the first round and takes
// what follows.
ToolTip::Parts ToolTip::PartsOf(const std::string& text) {
    Parts parts;
    for (size_t begin = 0; begin < text.size() && parts.Body.empty();) {
        const size_t end = std::min(text.find(ToolTipBodyKeyword, begin), text.size());
        (parts.Header.empty() ? parts.Header : parts.Body) = Trim(text.substr(begin, end - begin));
        begin = end + std::string_view(ToolTipBodyKeyword).size();
    }
    return parts;
}

void ToolTip::OnPress(const PointerState& pointer, bool down) {
    PassOn();
    if (!down) return LetGo();
    if (pointer.Target && pointer.Target->GetInParents<ToolTip>() != this) return;  // What lies in it explains itself.
    if (FindBubble()) bubble->Press(*this, pointer);
}

void ToolTip::OnClick(const PointerState& pointer) {
    PassOn();
    if (pointer.Target && pointer.Target->GetInParents<ToolTip>() != this) return;
    if (!LiesInButton()) Tell(pointer);
}

void ToolTip::Tell(const PointerState& pointer) {
    if (FindBubble()) bubble->Tap(*this, pointer);
}

// A tap on the signs of a tile chooses the tile.
bool ToolTip::LiesInButton() const {
    // Starts at the control itself, so its own Button counts too.
    for (const SceneObject* object = &Host(); object; object = object->Parent()) {
        const auto* events = object->Get<PointerEvents>();
        if (object->Get<Button>() || (events && !events->Clicked.Empty())) return true;
    }
    return false;
}

ToolTipBubble* ToolTip::FindBubble() {
    // Looked up at each press or tap; LetGo and OnDisabled use what was found last.
    bubble = Need(Host().GetInParents<Interface>()).Host().GetBelow<ToolTipBubble>();
    return bubble.Get();
}

void ToolTip::OnDragStart(const PointerState&) {
    PassOn();
    LetGo();
}

void ToolTip::LetGo() {
    if (bubble) bubble->LetGo(*this);
}

void ToolTip::OnDisabled() {
    if (bubble) bubble->Forget(*this);
}

}  // namespace Verantis::Core
