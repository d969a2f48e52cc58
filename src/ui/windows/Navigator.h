#pragma once

#include <vector>

#include "ui/windows/BaseWindow.h"

namespace Verantis::Core {

// Shows one window at a time over the park, as Navigate messages ask, with an overlay behind it that keeps taps from
// the park. Features read from here what is open; they never open or close anything by a call.
class Navigator : public ViewModelBehavior {
public:
    static Navigator* Instance();  // Null until the interface stands.
    static bool IsWindowOpen();
    static bool IsOpen(TypeId window);  // Also while another one covers it.

    BaseWindow* CurrentBaseWindow() const { return currentBaseWindow.Get(); }  // Null when none is open.
    // Shown and not yet closed, in the order of their first showing: one window may have covered others.
    const std::vector<TypeId>& OpenWindows() const { return openWindows; }
    TypeId GetOpenWindowType() const { return openWindows.empty() ? TypeId() : openWindows.front(); }
    bool IsOverlayShown() const;
    static std::function<void()> WayBack();  // To the window that is open now; without one, none.
    void CloseCurrentWindow();               // As if its close button had been pressed.
    void TellThatItIsClosed();               // That a button leads to a window which nobody has made yet.

    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;

private:
    void Forget();
    void HandleNavigation(const Navigate& target);
    void ShowWindow(const Navigate& target);
    void MakeRoomFor(const BaseWindow& window);
    void ShowCovered();
    void CloseWindow(TypeId type);
    void ShowOverlay(WindowMode mode);

    Ref<Widget> modalOverlay;
    Ref<Widget> windows;
    Ref<BaseWindow> currentBaseWindow;
    std::vector<Ref<BaseWindow>> covered;  // The last one comes back first.
    std::vector<TypeId> openWindows;
};

}  // namespace Verantis::Core
