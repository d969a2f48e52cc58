#pragma once

#include "engine/draw/Sprite.h"
#include "engine/widgets/Containers.h"

namespace Engine {

// A frame that a second sprite fills from the left. What lies in it, like a text, stands on top.
class ProgressBar : public Stack {
public:
    float Value() const { return value; }
    void SetValue(float newValue);  // From 0 to 1; others are brought into that range.
    Event<float> Changed;           // Only when the value changes.

    SpritePointer Frame, Fill;
    Color FillTint{1, 1, 1, 1};
    Edges FillMargin;  // Between the frame's edge and the filling.

    void ListAttributes(Attributes& has) override;
    void Draw(Canvas& canvas) const override;

private:
    float value = 0;
};

}  // namespace Engine
