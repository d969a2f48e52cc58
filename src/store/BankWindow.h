#pragma once

#include "ui/windows/CoveringWindow.h"

namespace Verantis::Pavilo {

// For something that the player can't pay yet.
class BankWindowAction : public BaseWindowAction {
public:
    explicit BankWindowAction(int64_t price) : Price(price) {}
    const int64_t Price;  // In coins.
};

// Gives coins for diamonds, and leads to where there are more of these.
class BankWindow : public CoveringWindow {
public:
    WindowMode Mode() const override { return WindowMode::ResourcesUsable; }
    void SetWindowAction(const std::shared_ptr<BaseWindowAction>& action) override;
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
    int64_t MissingCoins() const;
    int64_t MissingDiamonds() const;  // For these coins.

    Ref<TextInput> input;
    Ref<Label> heading, exchangeLabel;
    Ref<Button> exchangeButton, increaseButton, decreaseButton;
    int64_t price = 0;   // Of what the player wants.
    int64_t amount = 0;  // Of diamonds.
};

}  // namespace Verantis::Pavilo
