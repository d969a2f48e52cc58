/*
 * Declares the popup for a finished breeding and its data, on top of the general back-end
 * notification, whose template hands ProcessData() the matching type.
 */
#pragma once

#include "ui/popups/BackendNotification.h"

namespace Verantis::Core {
// Enough for the Ref below; the full type is needed where its methods are called.
class PopupDisplay;
}

namespace Verantis::Pavilo {

class BreedingFinishedNotificationData : public BackendNotificationData {
public:
    bool Success = false;
};

// Celebrates a baby.
class BreedingFinishedNotification : public BackendNotification<BreedingFinishedNotificationData> {
public:
    void Bind(Bindings& bind) override;
    void OnAwake() override;

protected:
    void ProcessData(BreedingFinishedNotificationData& data) override;

private:
    Ref<Image> baby;
    Ref<SceneObject> hearts;
    Ref<Label> welcome;
    Ref<Label> content;
    Ref<PopupDisplay> experience;
};

}  // namespace Verantis::Pavilo
