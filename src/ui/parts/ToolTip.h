#pragma once

#include <string>

#include "core/ILocalization.h"
#include "engine/widgets/Pointer.h"
#include "engine/widgets/View.h"

namespace Verantis::Core {

class ToolTipBubble;

// Explains a control to players who hold a finger on it, or tap it when it does nothing else: <Image
// sprite="icon_rarity" view="ToolTip" toolTip="card_rarity_tip"/> A text may have a second part after "$extend:", which
// follows when they hold on.
class ToolTip : public View, public IPointerReceiver {
public:
    static constexpr const char* ToolTipBodyKeyword = "$extend:";
    // Of any control, for views that explain what they have put together themselves.
    static ToolTip& FindOrCreateToolTip(SceneObject& control);

    std::string LocaKey;
    TextTokens ManualReplacements;  // For the placeholders of that text.
    std::string Text;               // Ready to show; wins over the key.

    struct Parts {
        std::string Header, Body;
    };
    Parts GetTexts() const;
    static Parts PartsOf(const std::string& text);
    void Tell(const PointerState& pointer);  // All at once, beside the finger.

    void Bind(Bindings& bind) override;
    void OnCreated() override;
    void OnDisabled() override;
    // The control below it does its work all the same.
    void OnPress(const PointerState& pointer, bool down) override;
    void OnClick(const PointerState& pointer) override;
    void OnDragStart(const PointerState& pointer) override;

private:
    ToolTipBubble* FindBubble();
    bool LiesInButton() const;
    void LetGo();
    Ref<ToolTipBubble> bubble;  // That it was shown in.
};

}  // namespace Verantis::Core
