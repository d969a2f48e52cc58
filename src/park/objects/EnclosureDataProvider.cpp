#include "park/objects/EnclosureDataProvider.h"

#include "engine/data/Hash.h"
#include "park/model/BorderModule.h"
#include "park/model/ObjectDefinition.h"
#include "park/model/SpatialModule.h"

namespace Verantis::Pavilo {

namespace {
constexpr int CellsOfAnExtension = 16;
}

int EnclosureDataProvider::Size() const {
    auto* border = Owner ? Owner->GetModule<BorderModule>() : nullptr;
    return border ? static_cast<int>(border->InnerCells().Count()) : 0;
}

void EnclosureDataProvider::AddShape(PlayerAction& action) const {
    action.Data.emplace_back("game_object_data", Base64(Owner->Spatial->LocalCells().Serialize()));
}

void EnclosureDataProvider::AddCreationData(PlayerAction& action) { AddShape(action); }

void EnclosureDataProvider::AddUpdateData(PlayerAction& action) {
    AddShape(action);
    AddRemovalData(action);
}

void EnclosureDataProvider::AddRemovalData(PlayerAction& action) {
    action.Data.emplace_back("attachement_count", ToJson(Data().AttachmentCount));
}

void EnclosureDataProvider::CommitEnclosureExtension(int prototypeId, IPlacementInputMode* placement) {
    const auto* definition = Owner->GetModule<GameObjectDefinition>();
    const size_t grown = Owner->Spatial->LocalCells().Count() - Need(definition).Occupation.Count();
    PlayerAction action{"createEnclosureAttachement", {{"prototype_id", prototypeId}, {"enclosure_id", Id()}}};
    AddShape(action);
    action.Data.emplace_back("attachement_count", grown / CellsOfAnExtension);
    action.Placement = placement;
    Queue(action);
}

}  // namespace Verantis::Pavilo
