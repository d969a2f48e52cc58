#pragma once

#include "engine/base/Math.h"
#include "engine/scene/Component.h"
#include "park/model/Cell.h"
#include "park/model/IEntityManager.h"

namespace Verantis::Pavilo {

struct EntitiesTappedMessage;
class AgentRenderComponent;
class EntityRenderComponent;
class GroundRenderComponent;
class HazeRenderComponent;
class ScatterRenderComponent;

// A park on the screen: its ground, what stands and walks on it, and the land around it. It follows by
// itself what comes, goes and changes there.
class ParkView : public Component {
public:
    void OnCreated() override;

    void Show(IEntityManager* newPark);          // Null: none. What was shown before is gone at once.
    void SetArea(const Rectangle2D& parkCells);  // Where the park ends and the plants around it begin.
    bool Finished() const;                       // All that has come so far is drawn.
    bool HasPictures() const;                    // Nothing that is seen waits for its picture.

    // What a ray of the camera meets, the foremost first.
    std::vector<GameEntityPointer> EntitiesAt(const Ray& ray) const;
    SceneObject* GetGameObjectByEntity(const GameEntity& entity) const;  // Null when it is not drawn.

private:
    void AnswerTap(const EntitiesTappedMessage& message);

    Ref<IEntityManager> park;
    Ref<GroundRenderComponent> ground;
    Ref<ScatterRenderComponent> scatter;
    Ref<HazeRenderComponent> haze;
    Ref<EntityRenderComponent> objects;
    Ref<AgentRenderComponent> agents;
};

}  // namespace Verantis::Pavilo
