#pragma once

#include <deque>
#include <unordered_map>
#include <vector>

#include "engine/base/Math.h"
#include "park/view/ParkFollower.h"

namespace Verantis::Pavilo {

class GameComponentRepository;
struct ShowObstaclesMessage;
struct VisualElementDefinition;
class VisualElementComponent;

// On the scene object of an entity: leads back to it. What does not belong to its looks, such as pins, may stand below
// the same object and stays when the looks change.
class GameEntityComponent : public Component {
public:
    GameEntityPointer Entity;

    std::vector<VisualElementComponent*> Visuals() const;
    const VisualElementComponent* LargestPicture() const;  // Null: they are still loading.
};

// Draws the entities of one layer of the park: each has a scene object below the one of this component.
class EntityRenderComponent : public ParkFollower {
public:
    explicit EntityRenderComponent(std::string layer) : layer(std::move(layer)) {}
    void OnCreated() override;
    void OnLateFrame() override;  // New entities appear in the frame in which they came, large crowds over several.

    bool Finished() const { return toAdd.empty(); }
    bool HasPictures() const;                                            // Of all that a camera saw in the last frame.
    SceneObject* GetGameObjectByEntity(const GameEntity& entity) const;  // Null when it is not drawn.

    struct Hit {
        bool Beside;  // Where its picture is transparent.
        float Distance;
        GameEntityPointer Entity;
    };
    std::vector<Hit> HitTest(const Ray& ray) const;  // Of what a camera saw in the last frame.

protected:
    void Clear() override;
    void EntityAdded(const GameEntityPointer& entity) override;
    void EntityRemoved(const GameEntityPointer& entity) override;
    void EntityMoved(const EntityMovedMessage& message) override;
    void EntityFlipped(const EntityFlippedMessage& message) override { RecreateVisuals(*message.Entity); }
    void EntityDeformed(const EntityDeformedMessage& message) override { RecreateVisuals(*message.Entity); }

    virtual Vector3 PlaceOf(const GameEntity& entity) const;
    virtual void Decorate(VisualElementComponent& /*visual*/, const VisualElementDefinition& /*element*/) {}
    GameEntityComponent* Find(const GameEntity& entity) const;
    const std::unordered_map<const GameEntity*, GameEntityComponent*>& Shown() const { return shown; }

private:
    void Create(const GameEntityPointer& entity);
    void RecreateVisuals(const GameEntity& entity);
    static bool IsSeenHere(const GameEntity& entity);
    void CreateVisuals(GameEntityComponent& shownEntity);
    void Highlight(const GameEntityPointer& entity);
    void MarkObstacles(const ShowObstaclesMessage& message);
    void MarkObstacle(const GameEntity& entity, bool isObstacle, bool isHidden) const;
    void ShowInFront(const GameEntity& entity, bool value) const;
    bool IsHidden(const GameEntity& entity, const GameEntity* held) const;

    const std::string layer;
    GameComponentRepository* components = nullptr;
    std::deque<GameEntityPointer> toAdd;
    std::weak_ptr<GameEntity> highlighted;
    std::vector<GameEntityPointer> obstacles;
    std::vector<GameEntityPointer> inFront;                             // Of what the player holds.
    std::unordered_map<const GameEntity*, GameEntityComponent*> shown;  // They live below this component's object.
};

}  // namespace Verantis::Pavilo
