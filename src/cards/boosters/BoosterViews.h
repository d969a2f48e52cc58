#pragma once

#include "ui/parts/LightChaserComponent.h"
#include "ui/popups/BackendNotification.h"

namespace Verantis::Pavilo {

// Lets the booster button sparkle and count while there is something to open.
class BoosterAvailableEffect : public LightChaserComponent {
public:
    void Bind(Bindings& bind) override;
    void OnCreated() override;

private:
    void Show(int boosters);

    Ref<SceneObject> badge;
    Ref<Label> count;
};

// Everybody finds a booster once a day.
class DailyBoosterBackendNotification : public BackendNotification<> {
public:
    void Bind(Bindings& bind) override { bind("Content", content); }

protected:
    void ProcessData(BackendNotificationData& data) override;

private:
    Ref<StandardContent> content;
};

}  // namespace Verantis::Pavilo
