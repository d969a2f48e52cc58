/*
 * Builds a bare entity from a sprite name and a layer: one renderer and one spatial module, with
 * no template, record or definition behind it. CreateEntity is the form for the GameObject layer.
 */
#include "park/definitions/GameEntityFactory.h"

#include "core/ServiceManager.h"
#include "park/model/RenderModules.h"
#include "park/model/SpatialModule.h"

namespace Verantis::Pavilo {

static const Offer<IGameEntityFactory, GameEntityFactory> offerGameEntityFactory;

GameEntityPointer GameEntityFactory::CreateEntity(const std::string& spriteName) {
    return Create(spriteName, RenderLayer::GameObject);
}

GameEntityPointer GameEntityFactory::Create(const std::string& spriteName, std::string_view layer) {
    auto entity = std::make_shared<GameEntity>();
    entity->Renderer = std::make_shared<SpriteRenderModule>();
    entity->Renderer->SpriteName = spriteName;
    entity->Renderer->Layer = layer;
    // Either spatial module takes the entity itself, so the entity has to exist first.
    if (layer == RenderLayer::Agent) {
        entity->Spatial = std::make_shared<SimpleSpatialModule>(*entity);
    } else {
        entity->Spatial = std::make_shared<SpatialModule>(*entity);
    }
    return entity;
}

}  // namespace Verantis::Pavilo
