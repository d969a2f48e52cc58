#pragma once

#include "cards/boosters/BoosterMessages.h"
#include "ui/ViewModelBehavior.h"

namespace Verantis::Pavilo {

// Won cards fly one after the other to where the player finds them again. They count already.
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
    };

    void Begin(const ShowBoosterRedeemEffectMessage& message);
    Task Fly();
    void Launch(size_t index);
    void Finish();
    SceneObject& TargetOf(const VOCard& card) const;

    Ref<SceneObject> partTarget, moneyTarget, cardTarget;
    Template effectCardTemplate;
    std::vector<FlyingCard> cards;
};

}  // namespace Verantis::Pavilo
