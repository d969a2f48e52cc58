#pragma once

#include <vector>

#include "cards/Card.h"
#include "park/model/EntityMessages.h"
#include "ui/ViewModelBehavior.h"

namespace Verantis::Pavilo {

class CardImage;
class ParkObjectDataProvider;

// Introduces each species that comes to the zoo for the first time, by its picture and name, and likewise houses for
// animals, landmarks and rare decorations. It takes no taps.
class NewSpeciesBanner : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;
    void OnFrame(float gameSeconds) override;

protected:
    void OnAwake() override;

private:
    void Meet(const GameEntityBuiltMessage& message);
    bool IsNew(const ParkObjectDataProvider& thing, const VOCard& card) const;
    struct Newcomer {
        CardPointer Card;
        bool HasFemaleLook = false;
    };
    void Show(const Newcomer& newcomer);
    void Hide();

    Ref<SceneObject> content, female;
    Ref<CardImage> picture;
    Ref<Label> name;
    std::vector<Newcomer> newcomers;  // The first one is shown.
    float shownFor = 0;               // Seconds.
    double areNewUntil = 0;           // On the real-time clock.
};

}  // namespace Verantis::Pavilo
