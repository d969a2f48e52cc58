/*
 * Keeps an animal's place in the tank, its cell in the park and its gender in agreement by odd and
 * even numbers, and shows its gains at its figure. TakePlace derives gender and cell from a chosen
 * place; InitView goes the other way and finds a place for the gender that the animal has, then
 * corrects the cell. Both get the column from CellInTank.
 */
#include "vivarium/VivariumAnimalDataProvider.h"

#include "core/ServiceLocator.h"
#include "engine/scene/SceneObject.h"
#include "park/model/EffectMessages.h"
#include "park/model/ModuleOf.h"
#include "park/model/ObjectModules.h"
#include "park/model/SpatialModule.h"
#include "vivarium/IVivariumView.h"
#include "vivarium/VivariumEnclosureContainerModul.h"

namespace Verantis::Pavilo {

// Compares with 0 rather than 1, since -3 % 2 is -1 in C++.
static bool IsOdd(int number) { return number % 2 != 0; }

void VivariumAnimalDataProvider::SetGameObjectDefinition(const GameObjectDefinition& definition) {
    components = definition.Components;
    component = definition.GetComponent("base");
    for (const LayerObjectDefinition& set : component->Layers) {
        const auto layers = set.InOrder();
        sortedLayers.insert(sortedLayers.end(), layers.begin(), layers.end());
    }
}

// --- Place, column and gender

AnimalGender VivariumAnimalDataProvider::GetGenderForStartPosition(int position) {
    return IsOdd(position) ? AnimalGender::Male : AnimalGender::Female;
}

void VivariumAnimalDataProvider::TakeGenderOf(int positionOrColumn) {
    Data().Gender = AnimalGender::None;
    SetTempGender(GetGenderForStartPosition(positionOrColumn));
}

Cell VivariumAnimalDataProvider::CellInTank(Cell tank) const {
    // A tank at X = 6 puts a male in column 7 and a female in 6; at X = 7 the male gets 7 and the
    // female 8.
    return {IsOdd(tank.X) == IsOdd(FirstPlace()) ? tank.X : tank.X + 1, tank.Y};
}

void VivariumAnimalDataProvider::TakePlace(const GameEntity& tank, int position) {
    StartPosition = position;
    // The gender comes first, as CellInTank chooses the column by it.
    TakeGenderOf(position);
    Owner->Spatial->MoveTo(CellInTank(tank.Spatial->Anchor()));
}

int VivariumAnimalDataProvider::GetGenderPosition() const {
    const auto* tank = ModuleOf<VivariumEnclosureContainerModul>(EnclosureEntity());
    // Steps over the places of the other gender: with four roommates a female tries 2, then 4.
    // Without a container the first is taken as free.
    for (int position = FirstPlace(); position <= MaxRoommates(); position += 2) {
        if (!tank || !tank->GetAnimalPosition(position)) return position;
    }
    return 1;
}

int VivariumAnimalDataProvider::FirstPlace() const { return Gender() == AnimalGender::Female ? 2 : 1; }

void VivariumAnimalDataProvider::InitView() {
    if (StartPosition == 0) StartPosition = GetGenderPosition();
    UpdatePositionFix();
}

void VivariumAnimalDataProvider::UpdatePositionFix() {
    const GameEntity* tank = EnclosureEntity();
    if (!tank || !tank->Spatial) return;
    const Cell place = tank->Spatial->Anchor();
    const Cell own = Owner->Spatial->Anchor();
    // Both columns of the tank are accepted, so an animal that already stands in one is neither
    // moved nor committed.
    if (own.Y == place.Y && (own.X == place.X || own.X == place.X + 1)) return;
    Owner->Spatial->MoveTo(CellInTank(place));
    CommitUpdate();
}

// --- In the window

SceneObject* VivariumAnimalDataProvider::Visual() const {
    const auto* binding = ModuleOf<VisualElementBinding>(Owner);
    return binding ? binding->BoundObject.Get() : nullptr;
}

void VivariumAnimalDataProvider::OnContextMenu(bool isOpen) {
    auto* figure = Visual() ? Visual()->Get<IVivariumFigure>() : nullptr;
    if (figure) isOpen ? figure->StopAnimation() : figure->ContinueAnimation();
}

void VivariumAnimalDataProvider::ShowGain(Cell place, int amount, const ExecutionBatch::Unanswered& action) {
    // Without a figure the base class shows the gain at the cell; with one, the cell isn't used.
    if (!Visual()) return AnimalDataProvider::ShowGain(place, amount, action);
    ShowEffectMessage gain(this, EffectType::XpGainVivariumEffect);
    gain.Place = Visual()->Position();
    gain.Amount = amount;
    gain.Action = action;
    Service<IMessageBus>()->Publish(gain);
}

}  // namespace Verantis::Pavilo
