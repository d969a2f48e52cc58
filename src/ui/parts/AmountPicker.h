#pragma once

#include "core/Namespace.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Slider.h"
#include "engine/widgets/TextInput.h"
#include "engine/widgets/View.h"

namespace Verantis::Core {

// How many of something: to be tapped, typed or pulled along a line. <AmountPicker name="Amount"/>
class AmountPicker : public View {
public:
    void Setup(int lowest, int highest, int amount);
    void SetAmount(int64_t value);         // The nearest that is possible.
    void EndSliderAt(int value);           // More than that can still be typed.
    int Amount() const { return amount; }  // 0 while the player has deleted one and not typed another.
    int Highest() const { return highest; }
    Event<> OnAmountChanged;  // By the player or by code, perhaps more than once.

    void Bind(Bindings& bind) override;

private:
    void OnIncrease() { SetAmount(int64_t{amount} + 1); }
    void OnDecrease() { SetAmount(int64_t{amount} - 1); }
    void OnValueSet();
    void OnSliderMoved();
    void MoveSlider();
    void Refresh();

    int lowest = 0, highest = 0, sliderEnd = 0, amount = 0;
    Ref<TextInput> input;
    Ref<Button> decreaseButton, increaseButton;
    Ref<Slider> slider;
};

}  // namespace Verantis::Core
