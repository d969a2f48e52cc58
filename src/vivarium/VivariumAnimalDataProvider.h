#pragma once

#include <memory>
#include <string>
#include <vector>

#include "park/definitions/ObjectDefinition.h"
#include "park/objects/AnimalDataProvider.h"
#include "vivarium/VivariumDataProvider.h"

namespace Engine {
class SceneObject;
}

namespace Verantis::Pavilo {

// An animal of a tank. Where it is, its cell in the park and its gender agree: males have odd places and stand in odd
// columns, females in even ones. The back end keeps the cell only.
class VivariumAnimalDataProvider : public AnimalDataProvider, public IContextMenuListener {
public:
    using AnimalDataProvider::AnimalDataProvider;

    void SetGameObjectDefinition(const GameObjectDefinition& definition);
    const std::vector<GameObjectComponentRef>& Components() const { return components; }  // Its skins by gender.
    const GameObjectComponentDefinition& GOComponentDef() const { return *component; }    // That of its "base".
    const std::string& SpeciesType() const { return GameObjectType(); }
    const std::string& VivariumType() const { return component->EnclosureType; }  // The habitat that it likes.
    const std::vector<LayerElementDefinition>& SortedLayers() const { return sortedLayers; }
    const std::vector<PositionElementDefinition>& PositionDefinition() const { return component->Positions; }
    const std::vector<AnimationClipElement>& AnimationClipElements() const {
        return component->AnimationClips.AnimationClips;
    }
    int MaxRoommates() const { return Template().MaxRoommates; }

    int StartPosition = 0;  // Its place in the tank; 0: none yet. The back end doesn't know it.
    static AnimalGender GetGenderForStartPosition(int position);  // Of a column, too.
    void TakeGenderOf(int positionOrColumn);
    void TakePlace(const GameEntity& tank, int position);  // With the cell and the gender that go with it.
    Cell CellInTank(Cell tank) const;                      // In the column of its gender.
    void InitView();  // Takes a place, if it has none, and stands in the right column.

    void OnContextMenu(bool isOpen) override;  // The animal waits meanwhile.
    std::vector<ContextMenuBaseButtonConfig> GetBaseButtonConfigs() override {
        return OnlyRemoval(AnimalDataProvider::GetBaseButtonConfigs());
    }
    std::vector<FriendTask> GetPotentialFriendJobs() override { return {}; }  // Friends see no tanks.

protected:
    void ShowGain(Cell place, int amount, const ExecutionBatch::Unanswered& action) override;

private:
    SceneObject* Visual() const;    // In the window; null: it isn't seen.
    int FirstPlace() const;         // For its gender.
    int GetGenderPosition() const;  // The first free one of those; 1 when there is none.
    void UpdatePositionFix();

    std::vector<GameObjectComponentRef> components;
    ComponentDefinitionPointer component = std::make_shared<GameObjectComponentDefinition>();
    std::vector<LayerElementDefinition> sortedLayers;
};

}  // namespace Verantis::Pavilo
