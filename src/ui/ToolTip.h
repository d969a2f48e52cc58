#pragma once

#include <string>

#include "backend/ILocalization.h"
#include "engine/widgets/Pointer.h"
#include "engine/widgets/View.h"

namespace Verantis::Core {

class ToolTipBubble;

// Explains a control to players who hold a finger on it: <Image sprite="icon_rarity" view="ToolTip"
// toolTip="card_rarity_tip"/> A text may have a second part after "$extend:", which follows when they hold on.
class ToolTip : public Engine::View, public Engine::IPointerReceiver {
public:
    static constexpr const char* ToolTipBodyKeyword = "$extend:";
    // Of any control, for views that explain what they have put together themselves.
    static ToolTip& FindOrCreateToolTip(Engine::SceneObject& control);

    std::string LocaKey;
    TextTokens ManualReplacements;  // For the placeholders of that text.
    std::string Text;               // Ready to show; wins over the key.

    struct Parts {
        std::string Header, Body;
    };
    Parts GetTexts() const;

    void Bind(Engine::Bindings& bind) override;
    void OnCreated() override;
    void OnDisabled() override;
    // The control below it does its work all the same.
    void OnPress(const Engine::PointerState& pointer, bool down) override;
    void OnDragStart(const Engine::PointerState& pointer) override;

private:
    void LetGo();
    Engine::Ref<ToolTipBubble> bubble;  // That it was shown in.
};

}  // namespace Verantis::Core
