#pragma once

#include "cards/boosters/BoosterMessages.h"
#include "ui/ViewModelBehavior.h"

namespace Verantis::Pavilo {

// Won cards fly one after the other to where the player finds them again. Each counts when it arrives; all others count
// when the effect ends.
class BoosterRedeemEffect : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;

protected:
    void Init() override;
    void DeInit() override { Finish(); }

private:
    struct FlyingCard {
        Ref<SceneObject> View;
        CardPointer Card;
        bool HasArrived = false;
    };

    void Begin(const ShowBoosterRedeemEffectMessage& message);
    Task Fly();
    void Launch(size_t index);
    void Arrive(size_t index);
    CardPointer TakeCredited(const VOCard& won);
    void Finish();
    SceneObject& TargetOf(const VOCard& card) const;

    Ref<SceneObject> partTarget, moneyTarget, cardTarget;
    Template effectCardTemplate;
    std::vector<FlyingCard> cards;
    std::vector<CardPointer> credited;  // As the back end sent them, with what the player has now; until they count.
};

}  // namespace Verantis::Pavilo
