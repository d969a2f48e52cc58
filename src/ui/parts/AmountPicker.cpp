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
    highest = std::max(newLowest, newHighest);
    if (slider) slider->Steps = highest - lowest + 1;
    SetAmount(newAmount);
}

// The controls tell their changes, too: by then the amount is theirs already.
void AmountPicker::SetAmount(int64_t value) {
    amount = static_cast<int>(std::clamp<int64_t>(value, lowest, highest));
    input->SetValue(std::to_string(amount));
    const float way = highest > lowest ? static_cast<float>(amount - lowest) / static_cast<float>(highest - lowest) : 1;
    if (slider) slider->SetValue(way);
    Refresh();
}

// Who deletes the number is about to type another one.
void AmountPicker::OnValueSet() {
    if (!input->Value().empty()) return SetAmount(ParseWhole(input->Value()).value_or(0));
    amount = 0;
    Refresh();
}

void AmountPicker::OnSliderMoved() {
    SetAmount(lowest + std::lround(slider->Value() * static_cast<float>(highest - lowest)));
}

void AmountPicker::Refresh() {
    decreaseButton->SetUsable(amount > lowest);
    increaseButton->SetUsable(amount < highest);
    OnAmountChanged();
}

}  // namespace Verantis::Core
