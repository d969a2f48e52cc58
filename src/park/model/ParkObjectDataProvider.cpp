/*
 * Stands between an entity in the park and its record at the back end. A commit copies the
 * entity's place into the record and queues an action; the answer comes back through ActionDone or
 * ActionFailed, which update the record and settle moves. Three places have to be kept apart:
 * where the entity stands, what the record says, and confirmedPlace, the last one the back end
 * agreed to. Moves still waiting for an answer are queued in pendingMoves, oldest first.
 */
#include "park/model/ParkObjectDataProvider.h"

#include <array>

#include "backend/ILevel.h"
#include "cards/ICardManager.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "core/SoundManager.h"
#include "park/model/EffectMessages.h"
#include "park/model/EntityModules.h"
#include "park/model/ExecutionBatchManager.h"
#include "park/model/ModuleOf.h"
#include "park/model/ObjectModules.h"
#include "park/model/ParkAnswers.h"
#include "park/model/SpatialModule.h"
#include "park/objects/BabyModule.h"
#include "park/objects/Hosting.h"

namespace Verantis::Pavilo {

namespace {

// What the actions call the kinds: "createAnimal".
std::string_view ActionNoun(GameEntityType type) {
    static const std::array<std::pair<GameEntityType, std::string_view>, 9> nouns{{
        {GameEntityType::Animals, "Animal"},
        {GameEntityType::Enclosures, "Enclosure"},
        {GameEntityType::EnclosureObjects, "EnclosureObject"},
        {GameEntityType::EnclosureBuildings, "EnclosureBuilding"},
        {GameEntityType::EnclosureDecorations, "EnclosureDecoration"},
        {GameEntityType::Buildings, "Building"},
        {GameEntityType::Decorations, "Decoration"},
        {GameEntityType::Landmark, "Landmark"},
        {GameEntityType::Npcs, "Npc"},
    }};
    for (const auto& [kind, noun] : nouns) {
        if (kind == type) return noun;
    }
    // A kind without actions must not be committed; a new kind needs its noun in the list above.
    throw std::logic_error("no actions for " + std::string(type.TypeString));
}

void Publish(const ShowEffectMessage& message) {
    // Without a bus the effect is simply dropped.
    if (const Service<IMessageBus> bus; bus) bus->Publish(message);
}

}  // namespace

// RecordedPlace reads the member data, which is declared before confirmedPlace and so is already
// set. Keep that order in the class.
ParkObjectDataProvider::ParkObjectDataProvider(GameEntityType type,
                                               std::shared_ptr<VOParkObjectTemplate> objectTemplate,
                                               std::shared_ptr<VOParkObject> data, ExecutionBatchManager* batches)
    : objectTemplate(std::move(objectTemplate)),
      data(std::move(data)),
      batches(batches),
      type(type),
      confirmedPlace(RecordedPlace()) {}

CardPointer ParkObjectDataProvider::Card() const {
    const Service<ICardManager> cards;
    return cards ? cards->GetCard(CardId()) : nullptr;
}

std::string ParkObjectDataProvider::GetName() const { return Loca::Get(GameObjectType() + "_name"); }

std::string ParkObjectDataProvider::DefaultSound() const { return Sounds::PlaceBuilding; }

// --- What the player does

void ParkObjectDataProvider::CommitEntityCreation(IPlacementInputMode* placement) {
    // Must come first, since AddPlace takes the place from the record, not from the entity.
    UpdatePosition();
    PlayerAction action = About("create", placement);
    action.Data = {{"prototype_id", objectTemplate->Id}};
    AddPlace(action);
    AddCreationData(action);
    Queue(action);
    ShowPlacement();
}

void ParkObjectDataProvider::CommitUpdate(IPlacementInputMode* placement) {
    UpdatePosition();
    // One entry for one update action. FinishMove takes the front one off with each update's
    // answer, so it relies on the answers coming in the order of the moves.
    pendingMoves.push_back(RecordedPlace());
    PlayerAction action = About("update", placement);
    AddPlace(action);
    AddUpdateData(action);
    Queue(action);
    ShowPlacement();
}

// No place is sent, and nothing is added to pendingMoves.
void ParkObjectDataProvider::CommitEntityRemoval(IPlacementInputMode* placement) {
    UpdatePosition();
    PlayerAction action = About("remove", placement);
    AddRemovalData(action);
    Queue(action);
}

PlayerAction ParkObjectDataProvider::About(const char* verb, IPlacementInputMode* placement) const {
    // ActionDone and ActionFailed recognise their action by how its name starts, so the verbs here
    // and the tests there must match. The action shares the record instead of copying it.
    return {.Name = std::string(verb) += ActionNoun(type), .Placement = placement, .Subject = data};
}

void ParkObjectDataProvider::AddPlace(PlayerAction& action) const {
    action.Data.insert(action.Data.end(),
                       {{"cell_x", data->CellX}, {"cell_y", data->CellY}, {"flipped", data->Flipped}});
}

// The provider goes along as the target that hears the answer.
void ParkObjectDataProvider::Queue(const PlayerAction& action) { Need(batches).ImmediateBatch.Add(this, action); }

void ParkObjectDataProvider::RaiseDust(const CellSet& cells) {
    PlaySound(DefaultSound());
    ShowEffectMessage smoke(this, EffectType::PlacementSmokeEffect);
    smoke.EffectTarget = GetEntity();
    smoke.GameCells = cells;
    Publish(smoke);
}

void ParkObjectDataProvider::ShowPlacement() {
    if (!Owner) return;
    RaiseDust(Owner->Spatial->OccupiedCells());
    const auto* baby = Owner->GetModule<BabyModule>();
    // Only an animal that is still a baby gets the second effect.
    if (!baby || baby->IsGrownUp()) return;
    Publish(ShowEffectMessage(this, EffectType::BabyPlacementEffect, Owner->Spatial->Anchor()));
}

void ParkObjectDataProvider::PlaySound(const std::string& name) const {
    if (auto* sound = ModuleOf<SoundModule>(Owner)) sound->PlaySound(name);
}

// --- What the back end answers

GameEntityPointer ParkObjectDataProvider::GetEntity() { return Owner ? Owner->shared_from_this() : nullptr; }

void ParkObjectDataProvider::ActionDone(const ExecutionBatchResult& result) {
    // First of all, because FinishMove and the lines below read the place back from the record.
    UpdateData(result.Data);
    if (result.Action.starts_with("update")) FinishMove(true, result.Data);
    if (!result.Action.starts_with("create")) return;
    // A creation has no entry in pendingMoves, so its place is confirmed here.
    confirmedPlace = RecordedPlace();
    if (!result.GrantedXp || result.GrantedXp->XpGranted == 0) return;
    Publish(ShowEffectMessage(this, EffectType::XpGainEffect, RecordedPlace().Anchor, result.GrantedXp->XpGranted));
}

// Only a refused move is undone here; for other actions just the record is updated.
void ParkObjectDataProvider::ActionFailed(const ExecutionBatchResult& result) {
    UpdateData(result.Data);
    if (result.Action.starts_with("update")) FinishMove(false, result.Data);
}

void ParkObjectDataProvider::UpdateData(const Json& record) {
    // Filled in place, so that others who share the record see the change.
    if (record) FillFromJson(*data, record);
}

// Several moves may be under way: the answer to the last one decides where the object stands.
void ParkObjectDataProvider::FinishMove(bool accepted, const Json& record) {
    if (pendingMoves.empty()) return;
    if (accepted) confirmedPlace = pendingMoves.front();
    // A record in the answer outranks the place that was asked for. UpdateData has already written
    // it into the data.
    if (record) confirmedPlace = RecordedPlace();
    pendingMoves.erase(pendingMoves.begin());
    // Also restores the latest pending place, which the record of an older answer may have
    // overwritten.
    RecordPlace(pendingMoves.empty() ? confirmedPlace : pendingMoves.back());
    if (!pendingMoves.empty()) return;
    StandWhereConfirmed();
    if (!accepted) TellOfResidents();
}

// They stand where their home does, also when it could not follow them back to where they were left.
void ParkObjectDataProvider::TellOfResidents() const {
    if (!Owner || Owner->CurrentState() == GameEntityState::Placing) return;
    for (const auto* home : Owner->GetModules<IContainsEntities>()) {
        for (const GameEntityPointer& resident : home->ContainedEntities()) {
            auto* provider = resident->GetModule<ParkObjectDataProvider>();
            const Place place{resident->Spatial->Anchor(), resident->Spatial->Flipped()};
            // A resident with a move under way is left out, as that answer will settle it. The
            // others are reported where they now stand, if the back end has them elsewhere.
            if (provider && provider->pendingMoves.empty() && provider->confirmedPlace != place) {
                provider->CommitUpdate();
            }
        }
    }
}

// --- Places

void ParkObjectDataProvider::UpdatePosition() {
    if (Owner) RecordPlace({Owner->Spatial->Anchor(), Owner->Spatial->Flipped()});
}

void ParkObjectDataProvider::RecordPlace(const Place& place) {
    data->CellX = place.Anchor.X;
    data->CellY = place.Anchor.Y;
    data->Flipped = place.Flipped;
}

// The player holds its home.
static bool IsCarriedAlong(const GameEntity* entity) {
    const auto* resident = ModuleOf<IEnclosureObjectModule>(entity);
    const GameEntity* home = resident ? resident->EnclosureEntity() : nullptr;
    return home && home->CurrentState() == GameEntityState::Placing;
}

void ParkObjectDataProvider::StandWhereConfirmed() {
    // An object without an id from the back end has no confirmed place to go to. With moves
    // pending, the last answer comes back here. One whose home is being carried would be torn away
    // from it.
    if (IsServerKnown() && pendingMoves.empty() && !IsCarriedAlong(Owner)) StandAt(confirmedPlace);
}

void ParkObjectDataProvider::ReturnTo(const Place& place) {
    // The entity moves first, because CommitUpdate reports the place where it stands.
    StandAt(place);
    if (confirmedPlace != place) CommitUpdate();
}

void ParkObjectDataProvider::StandAt(const Place& place) {
    if (!Owner || Owner->CurrentState() == GameEntityState::Placing) return;  // The player holds it again.
    ISpatialModule& spatial = *Owner->Spatial;
    if (spatial.Anchor() != place.Anchor) spatial.MoveTo(place.Anchor);
    // Flip turns the present state round, so it may only be called when the two differ.
    if (spatial.Flipped() != place.Flipped) spatial.Flip();
}

}  // namespace Verantis::Pavilo
