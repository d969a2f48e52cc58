#pragma once

#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "ui/ViewModelBehavior.h"
#include "ui/popups/Popups.h"

namespace Verantis::Core {

// Queues the requests for popups and shows one at a time: the most important of those that are due and fit to where the
// player is. Popups that close tell it.
class PopupManager : public ViewModelBehavior {
public:
    static PopupManager* Instance();  // Null until the interface stands.

    void CloseCurrentPopup();  // And shows the next.
    bool HasOpenPopup() const { return active.has_value(); }
    bool CanDismissPopup() const;  // The open one, by the device's back key.
    bool HasNext() const;          // Soon, as long as the player stays where they are.
    bool IsOverlayShown() const;
    void SetHandsAreFull(bool value) { handsAreFull = value; }  // News wait until the player has placed what they hold.

    void Bind(Bindings& bind) override;
    void OnFrame(float gameSeconds) override;

protected:
    void OnAwake() override;

private:
    struct Active {
        ShowPopupMessage Request;
        Ref<View> View;
    };

    void Request(const ShowPopupMessage& message);
    void Follow(bool isOwnPark);
    void Interrupt();
    void ShowNextFromQueue();
    bool Fits(const ShowPopupMessage& request) const;
    void SpreadOthers();
    void Build(const ShowPopupMessage& request);
    void ShowLate();
    void Show(View& view, const NotificationConfig& config);
    void Forget();

    Ref<Widget> modalOverlay;
    std::vector<ShowPopupMessage> queue;
    std::optional<Active> active;
    std::set<int> knownIds;  // Since the game began.
    bool inOwnPark = true;
    bool handsAreFull = false;
    int greetings = 0;     // News of the side that were read since the game began.
    double busyUntil = 0;  // The player taps, or has just read something: on the real-time clock.
};

}  // namespace Verantis::Core
