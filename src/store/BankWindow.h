#pragma once

#include "ui/windows/CoveringWindow.h"

namespace Verantis::Pavilo {

// Gives coins for diamonds, and leads to where there are more of these.
class BankWindow : public CoveringWindow {
public:
    WindowMode Mode() const override { return WindowMode::ResourcesUsable; }
    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;
    void Init() override;

private:
    void IncreaseMoney() { Write(amount + 1); }
    void DecreaseMoney() { Write(amount - 1); }
    void CalcMoney();  // The input is another one.
    void Write(int64_t value);
    void Exchange();
    void BuyPremium();

    Ref<TextInput> input;
    Ref<Label> exchangeLabel;
    Ref<Button> exchangeButton, increaseButton, decreaseButton;
    int64_t amount = 0;  // Of diamonds.
};

}  // namespace Verantis::Pavilo
