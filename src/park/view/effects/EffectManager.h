#pragma once

#include "engine/layout/Template.h"
#include "park/model/EffectMessages.h"
#include "ui/ViewModelBehavior.h"

namespace Verantis::Pavilo {

class IVivariumView;

// What flies over the interface when the player has earned something, or when something failed. Effects in the park
// itself are those of ParkEffects.
class EffectManager : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override { bind("GainEffect", gainEffect)("RisingText", risingText); }
    void OnFrame(float gameSeconds) override;

protected:
    void Init() override;

private:
    void Show(const ShowEffectMessage& message);
    std::optional<Vector3> PlaceOver(Cell cell) const;  // None: it is out of sight.
    Vector3 PlaceIn(const IVivariumView& tank) const;
    void Sparkle(Vector3 place, float delay);
    // From a place on the screen to one of the counters, or just upwards.
    void Fly(Vector3 from, const SpritePointer& icon, const std::string& text, std::optional<Vector3> target,
             const std::function<void()>& arrived = {});
    Vector3 FreePlaceFrom(Vector3 place);
    void FlyOn(SceneObject& flying, Vector3 target, const std::function<void()>& arrived);
    void ShowText(const ShowScrollingUITextMessage& message);
    void TellOfRefusal(const ActionRefusedMessage& message);
    bool IsParkCovered() const;

    Template gainEffect, risingText;
    std::vector<std::pair<Vector3, Ref<SceneObject>>> gainsAtStart;
    bool showEffects = false;
    bool loading = true;  // The loading screen covers everything.
};

}  // namespace Verantis::Pavilo
