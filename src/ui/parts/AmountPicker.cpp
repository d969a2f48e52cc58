/*
 * Keeps one amount that buttons, a text field and an optional slider can change. Their changes go
 * through SetAmount, which limits the value, writes it back to the controls and announces it; only
 * an emptied field bypasses it.
 */
#include "ui/parts/AmountPicker.h"

#include <algorithm>
#include <cmath>

#include "engine/data/Text.h"
#include "engine/layout/Bindings.h"
#include "engine/layout/Views.h"

namespace Verantis::Core {

static const Views<AmountPicker> knownAmountPicker;

void AmountPicker::Bind(Bindings& bind) {
    bind("AmountInput", input)("DecreaseAmountButton", decreaseButton)("IncreaseAmountButton", increaseButton);
    bind.Optional("AmountSlider", slider);
    bind("OnIncrease", &AmountPicker::OnIncrease)("OnDecrease", &AmountPicker::OnDecrease);
    bind("OnValueSet", &AmountPicker::OnValueSet)("OnSliderMoved", &AmountPicker::OnSliderMoved);
}

void AmountPicker::Setup(int newLowest, int newHighest, int newAmount) {
    lowest = newLowest;
    // Never below the lowest, as std::clamp needs ordered bounds: 5 and 3 give the range 5 to 5.
    // The slider's end is reset too, so EndSliderAt has to come after Setup.
    highest = sliderEnd = std::max(newLowest, newHighest);
    SetAmount(newAmount);
}

// The controls tell their changes, too: by then the amount is theirs already.
void AmountPicker::SetAmount(int64_t value) {
    amount = static_cast<int>(std::clamp<int64_t>(value, lowest, highest));
    input->SetValue(std::to_string(amount));
    MoveSlider();
    Refresh();
}

void AmountPicker::EndSliderAt(int value) {
    sliderEnd = std::clamp(value, lowest, highest);
    if (amount >= lowest) MoveSlider();
}

void AmountPicker::MoveSlider() {
    if (!slider) return;
    const int steps = sliderEnd - lowest;
    slider->Steps = steps + 1;
    // From 1 to 5 there are five positions, and an amount of 2 stands at 0.25. A range of one
    // value would divide by zero, so it shows a full slider.
    slider->SetValue(steps > 0 ? static_cast<float>(amount - lowest) / static_cast<float>(steps) : 1);
}

// Who deletes the number is about to type another one.
void AmountPicker::OnValueSet() {
    if (!input->Value().empty()) return SetAmount(ParseWhole(input->Value()).value_or(0));
    amount = 0;
    Refresh();
}

void AmountPicker::OnSliderMoved() {
    const int chosen = lowest + static_cast<int>(std::lround(slider->Value() * static_cast<float>(sliderEnd - lowest)));
    // A typed amount beyond the slider's end survives: with 80 typed and the end at 50, a slider
    // at its end chooses 50 and the 80 stays.
    chosen == std::min(amount, sliderEnd) ? MoveSlider() : SetAmount(chosen);
}

void AmountPicker::Refresh() {
    decreaseButton->SetUsable(amount > lowest);
    increaseButton->SetUsable(amount < highest);
    OnAmountChanged();
}

}  // namespace Verantis::Core
