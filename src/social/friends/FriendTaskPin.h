#pragma once

#include "park/life/FriendJobs.h"
#include "park/model/PinModule.h"

namespace Verantis::Pavilo {

// A job for the player in a friend's park, on the object that it is about: a tap on its pin does it.
class FriendTaskPin : public Object, public IGameEntityModule, public IPinProvider {
public:
    FriendTaskPin(IMessageBus* bus, const FriendTask& task)
        : bus(bus), job(task.Job), effect(task.Effect), onDone(task.OnDone) {}

    Event<> DoneChanged;
    bool Done() const { return done; }
    void SetDone(bool value);

    const std::string& Job() const { return job; }
    void Show();
    void Hide(const EffectConfig& with = {{}, EffectType::None});
    void Focus();  // The camera looks at it.

    void PinClicked(const std::string& type) override;
    Vector2 GetOffset() const override { return {}; }
    std::optional<Cell> GetPinCell() const override;
    GameEntity* Entity() const override { return Owner; }
    const std::vector<std::string>& VisiblePins() const override { return visiblePins; }

private:
    IMessageBus* bus;
    const std::string job;
    const EffectConfig effect;
    const std::function<void()> onDone;
    bool done = false;
    std::vector<std::string> visiblePins;  // One at most.
};

}  // namespace Verantis::Pavilo
