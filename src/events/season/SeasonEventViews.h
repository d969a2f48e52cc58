#pragma once

#include "events/season/SeasonEventMessages.h"
#include "events/season/SeasonEventNotifications.h"
#include "ui/hud/LiveButton.h"
#include "ui/parts/ListProvider.h"

namespace Verantis::Pavilo {

class CardImage;
class RewardViewModel;

// In the park: leads to the event, or to the card that is for sale, and tells how long that lasts.
class SeasonEventButton : public LiveButton<SeasonEventChangedMessage> {
public:
    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;
    void Refresh() override;

private:
    void OnClick();

    Ref<Image> icon;
    Ref<CardImage> saleCard;
    Ref<SceneObject> timer;
    Ref<Label> timerLabel;
    Ref<LightChaserComponent> sparkle;
    double quietUntil = 0;  // Of the game's time: who has just looked need not be reminded.
};

class CalendarEventButton : public LiveButton<CalendarChangedMessage> {
public:
    void Bind(Bindings& bind) override;

protected:
    void Refresh() override;

private:
    void OnClick();

    Ref<Image> icon;
    Ref<SceneObject> badge;
    Ref<Label> door;
};

// The event is over.
class SeasonEventFinishedNotification : public BackendNotification<SeasonEventFinishedNotificationData> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(SeasonEventFinishedNotificationData& data) override;

private:
    Ref<Label> content;
    ListProvider<RewardViewModel, VOReward> rewards;
};

}  // namespace Verantis::Pavilo
