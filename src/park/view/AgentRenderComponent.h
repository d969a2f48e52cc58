#pragma once

#include "park/view/EntityRenderComponent.h"

namespace Verantis::Pavilo {

// Draws visitors, staff and characters, and follows them wherever they walk.
class AgentRenderComponent : public EntityRenderComponent {
public:
    AgentRenderComponent();
    void OnFrame(float gameSeconds) override;
    void OnLateFrame() override;

protected:
    Vector3 PlaceOf(const GameEntity& entity) const override;
    void Decorate(VisualElementComponent& visual, const VisualElementDefinition& element) override;
};

}  // namespace Verantis::Pavilo
