#include "engine/widgets/ProgressBar.h"

#include "engine/widgets/Attributes.h"
#include "engine/widgets/Image.h"

namespace Engine {

void ProgressBar::SetValue(float newValue) {
    newValue = std::clamp(newValue, 0.0F, 1.0F);
    if (value == newValue) return;
    value = newValue;
    Changed(value);
}

void ProgressBar::Draw(Canvas& canvas) const {
    if (Frame) DrawInto(canvas, *this, LocalArea(), *Frame, Tint);
    if (!Fill || value <= 0) return;
    Rectangle filled = FillMargin.Inside(LocalArea());
    const float ends = (Fill->Border[0] + Fill->Border[2]) / Fill->PixelsPerUnit;  // A little shows its round ends.
    filled.width = std::min(std::max(filled.width * value, ends), filled.width);
    DrawInto(canvas, *this, filled, *Fill, Tint * FillTint);
}

void ProgressBar::ListAttributes(Attributes& has) {
    Stack::ListAttributes(has);
    has("sprite", Frame)("fill", Fill)("fillTint", FillTint)("fillMargin", FillMargin)("value", value)("change",
                                                                                                       Changed);
}

}  // namespace Engine
