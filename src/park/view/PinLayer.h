#pragma once

#include <deque>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/draw/Renderers.h"
#include "engine/scene/Component.h"
#include "park/model/IEntityManager.h"
#include "park/model/PinModule.h"

namespace Verantis::Pavilo {

struct HitTestMessage;
class ParkView;

// The player has tapped a pin.
struct PinClickedMessage : MessageBase {
    std::string PinType;
};

// The signs over the objects of the park that is shown. Each object has one at most: its oldest pin; the others follow.
// Of several equal ones side by side, one stands for all: the next takes its place.
class PinLayer : public Component {
public:
    void OnCreated() override;
    void OnFrame(float gameSeconds) override;
    void Show(IEntityManager* newPark, const ParkView& view);
    SceneObject* SignOf(const GameEntity& entity) const;  // Null when there is none.

private:
    struct Pin {
        Ref<IPinProvider> Provider;
        std::string Type;
        bool operator==(const Pin& other) const { return Provider == other.Provider && Type == other.Type; }
    };
    struct Sign {
        std::vector<Pin> Pins;  // The oldest first.
        Ref<SceneObject> Object;
        Ref<SpriteRenderer> Base, Icon;
        std::string Shown;
    };

    void AddPinsOf(const GameEntity& entity);
    void Add(IPinProvider& provider, const std::string& type);
    void Remove(const HidePinMessage& message);
    void Forget(const GameEntity& entity);
    void Refresh(const GameEntity* entity);
    void ShowNext();
    bool IsCrowded(const GameEntity& entity, const std::string& type) const;
    void Place(const Sign& sign, const GameEntity& entity) const;
    void Build(Sign& sign);
    void AnswerTap(const HitTestMessage& message);
    void Click(const GameEntity* entity);

    Ref<IEntityManager> park;
    Ref<const ParkView> view;
    std::unordered_map<const GameEntity*, Sign> signs;
    std::deque<const GameEntity*> waiting;  // For their sign, a few in each frame.
    float sinceCheck = 0;
};

}  // namespace Verantis::Pavilo
