/*
 * Gives placement tests a park without homes or animals, and helpers for what they share: where an
 * animal is seen, as opposed to the cell it is anchored to, and the way from an animal without
 * room to the purchase of a piece.
 */
#pragma once

#include "park/view/EntityRenderComponent.h"
#include "park/view/InputManager.h"
#include "park/view/VisualElementComponent.h"
#include "tests/park/placement/PlacingPlayer.h"

namespace Verantis::Pavilo {

// In a park without anything, so that there is room.
class EmptyPark : public PlacingPlayer {
protected:
    EmptyPark() : PlacingPlayer("empty") {}

    static Vector3 PlaceInView(const GameEntity& animal) {  // It walks about.
        const auto* view = Application::Current().Scene.FindComponent<EntityRenderComponent>();
        return view->GetGameObjectByEntity(animal)->GetBelow<VisualElementComponent>()->WorldPosition();
    }
    static Cell Seen(const GameEntity& animal) { return Cell::At(PlaceInView(animal)); }
    void BuyRoomFor(const std::string& animal, const std::string& piece) {  // As the game proposes.
        Take(animal);
        game.Until("the way to a larger home",
                   [&] { return game.ShowsTextWith("pieces to enlarge it") || (game.ClosePopup() && false); });
        game.TapText(Card(piece)->Translation() + ": " + std::to_string(Card(piece)->Price.Price));
    }
};

}  // namespace Verantis::Pavilo
