#pragma once

#include "ui/popups/BackendNotification.h"

namespace Verantis::Pavilo {

class BreedingFinishedNotificationData : public BackendNotificationData {
public:
    bool Success = false;
};

// Tells how a breeding went. Rays shine behind a baby.
class BreedingFinishedNotification : public BackendNotification<BreedingFinishedNotificationData> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(BreedingFinishedNotificationData& data) override;

private:
    Ref<StandardContent> content;
    Ref<SceneObject> rays;
};

}  // namespace Verantis::Pavilo
