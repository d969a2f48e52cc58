/*
 * Declares the button that appears during a mini event and the popup it opens. The button follows
 * MiniEventsChangedMessage through its base, the popup follows a timer.
 */
#pragma once

#include "events/IMiniEventManager.h"
#include "events/mini/MiniEventMessages.h"
#include "ui/hud/LiveButton.h"
#include "ui/popups/AbstractNotification.h"

namespace Verantis::Pavilo {

// In the park, while an event is running: tells about it.
class MiniEventInfoButton : public LiveButton<MiniEventsChangedMessage> {
public:
    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;
    void Refresh() override;

private:
    void OnClick();
};

class MiniEventInfoNotificationData : public INotificationData {
public:
    // Held by value, so the countdown doesn't depend on the manager still having the event.
    VOMiniEvent MiniEvent;
};

class MiniEventInfoNotification : public AbstractNotification<MiniEventInfoNotificationData> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(MiniEventInfoNotificationData& data) override;
    // The ticks keep the countdown going and also close the popup once the event is over.
    void Init() override { StartTimer(1); }
    void OnTimerTick() override { ShowTime(); }

private:
    void ShowTime();

    Ref<Label> infoLabel, timerLabel;
    Ref<Image> backgroundTexture;
};

}  // namespace Verantis::Pavilo
