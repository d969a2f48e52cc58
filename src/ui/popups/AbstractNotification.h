#pragma once

#include "core/ILocalization.h"
#include "ui/ViewModelBehavior.h"
#include "ui/popups/NotificationButton.h"

namespace Verantis::Core {

// What all popups do, whatever they show: build their buttons, open, and close themselves through the queue.
// Derive from AbstractNotification below.
class NotificationView : public ViewModelBehavior, public INotification {
public:
    static constexpr const char* Frame = "PopupFrame";

    void AddButtons(const NotificationButtons& buttons) override;
    void SetData(std::shared_ptr<INotificationData> data) final;
    INotificationData* GetData() const override { return data.get(); }
    float Delay() const override { return 0; }

    void Close() override;         // A button or close element: the close callback, then the closing animation.
    void CloseInstant() override;  // Likewise without the animation.
    bool Closing() const { return closing; }              // By a button or otherwise; it may still fade out.
    bool Answered() const { return answered; }            // A button does its work just now.
    virtual bool CoversPark() const { return true; }      // Otherwise the player goes on while it is there.
    virtual bool CanBeDismissed() const { return true; }  // By the device's back key: otherwise it needs an answer.
    // What it shows when somebody only wants to look at it: see OpenView.h.
    virtual std::shared_ptr<INotificationData> ExampleData() const = 0;
    void HideButtons() { SetButtonsShown(false); }
    void ShowButtons() { SetButtonsShown(true); }

    void BindFrame(Bindings& bind) final;

protected:
    void FrameAwake() final;
    void FrameInit() final;
    void FrameDeInit() final;

    virtual void ShowData(INotificationData& shown) = 0;
    void ShowTitle(const std::string& title);  // In place of that of the data.
    virtual float SecondsToStand(const INotificationData& shown) const { return shown.ClosesAfter; }
    virtual bool IsBeingRead() const { return false; }          // Then it stands somewhat longer.
    virtual std::optional<Bounds> Place() const { return {}; }  // None: it covers the screen.
    virtual void OnShown() {}                                   // After the opening animation.
    virtual void OnClosed() {}                                  // Before the queue hears of it.
    // The device's back key, or a feature that leads elsewhere. The close callback only runs when the data insist on
    // it.
    virtual void OnCloseMessage();

    const std::vector<std::shared_ptr<NotificationButton>>& Buttons() const { return buttons; }

private:
    void AddButton(const std::shared_ptr<NotificationButton>& button);
    void Press(const std::shared_ptr<NotificationButton>& button);
    void Confirm();  // The green button, by the keyboard.
    void SetButtonsShown(bool shown);
    bool RunCloseCallback();
    bool StillShownAfter(const std::function<void()>& callback);
    void OnAnimFinished();
    void Finish();
    void CloseAfter(float seconds);

    Ref<Label> titleLabel;
    Ref<SceneObject> titleBanner;
    Ref<Image> titlePlate;
    std::string layoutTitle;  // A key.
    std::string layoutPlate;
    Ref<Widget> buttonContainer;
    Template buttonPrefab;
    std::vector<std::shared_ptr<NotificationButton>> buttons;
    std::shared_ptr<INotificationData> data;  // Of the current showing; null when there is none.
    int showing = 0;                          // Counts them.
    bool closing = false;
    bool answered = false;
};

// The base of every popup; T is what it shows. Its layout is <LevelUpNotification title="…">…</LevelUpNotification>;
// the data may bring another title. It is shown by a ShowPopupMessage only, which also brings its buttons.
template <class T = INotificationData>
class AbstractNotification : public NotificationView {
public:
    std::shared_ptr<INotificationData> ExampleData() const override {
        auto data = std::make_shared<T>();
        data->Content = Loca::Get("loading_screen_tipp_1");
        return data;
    }

protected:
    virtual void ProcessData(T& data) = 0;  // Shows it. The view may have shown something else before.

private:
    void ShowData(INotificationData& shown) final { ProcessData(dynamic_cast<T&>(shown)); }
};

}  // namespace Verantis::Core
