#pragma once

#include <memory>
#include <typeinfo>

#include "ui/ViewModelBehavior.h"
#include "ui/windows/Navigate.h"

namespace Verantis::Core {

// A window over the park. Its layout is <BankWindow title="bank_title">…</BankWindow>; it is shown and closed by a
// Navigate message only, and its frame brings the close button.
class BaseWindow : public ViewModelBehavior {
public:
    static constexpr const char* Frame = "WindowFrame";

    virtual WindowMode Mode() const { return WindowMode::FullyModal; }
    // What a button may add to the window's name: click="OpenWindow ShopWindow library".
    virtual std::shared_ptr<BaseWindowAction> ActionFor(const std::string& /*words*/) const { return nullptr; }
    // By the navigator, before it shows the window.
    virtual void SetWindowAction(const std::shared_ptr<BaseWindowAction>& /*action*/) {}
    void PrepareOpening(bool withFadeIn);
    // For those that this one leads to: back here, to what it shows now.
    std::function<void()> WayBack();

    virtual void OnCloseClicked();  // The close button, and the back key.

    void BindFrame(Bindings& bind) final;

protected:
    virtual std::shared_ptr<BaseWindowAction> CurrentAction() const { return nullptr; }
    void FrameAwake() final;
    void FrameInit() final;
    void FrameLateInit() final;
    void FadeIn();
    void OnAnimFinished();

private:
    void PublishClose();

    bool showFadeIn = false;
    bool closing = false;
};

// A window that is told what to show: class ShopWindow : public ActionWindow<ShopWindowAction>.
template <class Action>
class ActionWindow : public BaseWindow {
public:
    void SetWindowAction(const std::shared_ptr<BaseWindowAction>& action) override {
        WindowAction = std::dynamic_pointer_cast<Action>(action);
        if (action && !WindowAction) throw std::bad_cast();
    }
    void OnCloseClicked() override {
        const std::shared_ptr<Action> action = WindowAction;
        action && action->Back ? action->Back() : BaseWindow::OnCloseClicked();
    }

protected:
    std::shared_ptr<BaseWindowAction> CurrentAction() const override { return WindowAction; }
    std::shared_ptr<Action> WindowAction;  // Null: the window was opened without one.
};

}  // namespace Verantis::Core
