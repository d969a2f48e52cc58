#pragma once

#include "cards/boosters/BoosterRecords.h"
#include "engine/draw/Particles.h"
#include "engine/scene/Tween.h"
#include "ui/ViewModelBehavior.h"

namespace Verantis::Pavilo {

class CardViewModel;

// A card on the table, face down until it is turned over.
class BoosterCardViewModel : public ViewModelBehavior {
public:
    static constexpr const char* Frame = "Stack";
    static constexpr float TurnTime = 0.4F;  // Seconds.

    int SlotId = 0;
    void SetData(const VOBoosterCard& value);  // As it lies.
    void Reveal(const VOBoosterCard& value);   // Turns it over.
    const VOBoosterCard& BoosterCard() const { return card; }
    bool IsRevealed() const { return card.Revealed; }
    bool Revealing() const { return revealing; }
    void StopAllAnimations();

    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;

private:
    void Refresh();
    void ShowFace();
    void FinishTurn();

    VOBoosterCard card;
    bool revealing = false;
    Ref<Tween> turn;
    Ref<CardViewModel> revealedState;
    Ref<SceneObject> unrevealedState;
    Ref<ParticleSystem> revealEffect;
};

}  // namespace Verantis::Pavilo
