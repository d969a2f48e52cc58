/*
 * Runs a park inside a full game and lets a test act on it from both sides: the server's world can
 * be edited before the park is played, and the entities can then be operated through their context
 * menu. Start has to come first, because the other helpers take their services and views from the
 * running game. From there a test looks up a module with First, hands an entity to Open and calls
 * Press with the icon of a menu button.
 */
#pragma once

#include <gtest/gtest.h>

#include "devserver/World.h"
#include "engine/widgets/Button.h"
#include "park/model/IInstanceManager.h"
#include "park/model/SpatialModule.h"
#include "park/view/menu/ContextMenuBase.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"

namespace Verantis::Pavilo {

using DevServer::JsonObject;

// A park in a running game. Its objects are found by their modules, and used by their menus as a player does.
class PlayedPark : public testing::Test {
protected:
    using Change = std::function<void(JsonObject& park, DevServer::World& world)>;

    // Logs in, lets the test prepare the park, and begins with it.
    void Start(const Change& prepare = {}) {
        game.Start();
        if (!prepare) return;
        // The game is already running when the world is edited, so it restarts afterwards to begin
        // with the changed park.
        game.Server.Visit(
            [&](DevServer::World& world) { prepare(DevServer::Object(LastPlayer(world), "park"), world); });
        game.Restart();
    }
    IEntityManager& Park() { return *game.Service<IInstanceManager>().Own().EntityManager; }
    // Entities of the type that lack the module are skipped. A failed search throws, so callers
    // can use the reference without a check.
    template <class Module>
    Module& First(
        GameEntityType type, const std::function<bool(Module&)>& fits = [](auto&) { return true; }) {
        for (const GameEntityPointer& entity : Park().GetEntitiesOfType(type)) {
            auto* module = entity->template GetModule<Module>();
            if (module && fits(*module)) return *module;
        }
        throw std::logic_error("there is none");
    }
    void Open(const GameEntity* entity) {
        // The message wants a shared pointer to a mutable entity, hence the cast; shared_from_this
        // requires that a shared pointer already owns the entity.
        game.Service<IMessageBus>().Publish(ShowContextMenuMessage(
            &game.Get<ContextMenuBase>("ContextMenuBase"),
            std::const_pointer_cast<GameEntity>(entity->shared_from_this()), entity->Spatial->Anchor()));
        game.Step();
    }
    ContextMenuButton* Button(const std::string& icon) {
        for (auto* button : game.Get<ContextMenuBase>("ContextMenuBase").Host().GetAllBelow<ContextMenuButton>()) {
            // A matching icon on an inactive button does not count, so asking for a hidden action
            // ends in the exception below.
            if (button->Host().Active() && button->Config().Icon == icon) return button;
        }
        throw std::logic_error("no button " + icon);
    }
    void Press(const std::string& icon) {
        Button(icon)->Host().GetBelow<Engine::Button>()->Clicked();
        game.Step();
    }

    Game game;
};

}  // namespace Verantis::Pavilo
