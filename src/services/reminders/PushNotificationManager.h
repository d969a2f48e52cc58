#pragma once

#include "core/Initializer.h"
#include "core/PushNotificationMessage.h"
#include "engine/device/Reminders.h"
#include "services/settings/ISettingsManager.h"

namespace Verantis::Pavilo {

// Hands on to the device what shall call the player back, if they want to hear of it.
class PushNotificationManager : public InitializableService {
public:
    PushNotificationManager(IMessageBus* bus, Reminders* device, ISettingsManager* settings)
        : InitializableService(bus), device(device), settings(settings) {}

    InitPriority Priority() const override { return InitPriority::Done; }

protected:
    void InitializeSelf() override;

private:
    void OnPushNotificationMessage(const PushNotificationMessage& message);
    void AddNotification(const PushNotificationMessage& message);

    Reminders* device;
    ISettingsManager* settings;
};

}  // namespace Verantis::Pavilo
