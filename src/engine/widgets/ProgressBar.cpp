/*
 * Keeps a share from 0 to 1 and draws the filling over the frame, cut to that share of the area
 * within the margin.
 */
#include "engine/widgets/ProgressBar.h"

#include "engine/widgets/Attributes.h"
#include "engine/widgets/Image.h"

namespace Engine {

void ProgressBar::SetValue(float newValue) {
    newValue = std::clamp(newValue, 0.0F, 1.0F);
    // Compared after clamping: at 1, a new value of 1.5 raises nothing.
    if (value == newValue) return;
    value = newValue;
    Changed(value);
}

void ProgressBar::Draw(Canvas& canvas) const {
    if (Frame) DrawInto(canvas, *this, LocalArea(), *Frame, Tint);
    if (!Fill || value <= 0) return;
    DrawInto(canvas, *this, FilledPart(*Fill, FillMargin.Inside(LocalArea()), value), *Fill, Tint * FillTint);
}

void ProgressBar::ListAttributes(Attributes& has) {
    Stack::ListAttributes(has);
    has("sprite", Frame)("fill", Fill)("fillTint", FillTint)("fillMargin", FillMargin)("value", value)("change",
                                                                                                       Changed);
}

}  // namespace Engine
