#pragma once

#include <memory>
#include <string>
#include <vector>

#include "park/definitions/ParkTemplates.h"
#include "park/model/EntityManager.h"
#include "park/model/ExecutionBatch.h"
#include "park/model/GameEntity.h"
#include "park/model/ParkRecords.h"

namespace Verantis::Pavilo {

class ExecutionBatchManager;
class VOCard;

// Knows a park object as the back end does: it holds its template and its record, and tells the back end what the
// player does with it. Each kind adds what it needs to the actions.
class ParkObjectDataProvider : public Object,
                               public IGameEntityModule,
                               public IExecutionBatchTarget,
                               public ITemplateNameProviderModule {
public:
    ParkObjectDataProvider(GameEntityType type, std::shared_ptr<VOParkObjectTemplate> objectTemplate,
                           std::shared_ptr<VOParkObject> data, ExecutionBatchManager* batches);

    int Id() const { return data->Id; }
    bool IsServerKnown() const { return Id() > 0; }  // Placed, and confirmed.
    int CardId() const { return objectTemplate->CardId; }
    std::shared_ptr<VOCard> Card() const;  // Null: the catalogue has none.
    const std::string& GameObjectType() const { return objectTemplate->GameObjectType; }
    std::string_view TemplateName() const override { return type.TypeString; }
    virtual std::string GetName() const;  // As the player reads it.

    // The entity stands where the player wants it. The placement hears whether the back end agrees. If it refuses a
    // move, the entity returns.
    void CommitEntityCreation(IPlacementInputMode* placement = nullptr);
    virtual void CommitUpdate(IPlacementInputMode* placement = nullptr);
    virtual void CommitEntityRemoval(IPlacementInputMode* placement = nullptr);

    GameEntityPointer GetEntity() override;
    void ActionDone(const ExecutionBatchResult& result) override;
    void ActionFailed(const ExecutionBatchResult& result) override;
    virtual void UpdateData(const Json& record);  // What it lacks stays as it is.

    struct Place {
        Cell Anchor;
        bool Flipped = false;
        bool operator==(const Place&) const = default;
    };
    Place ConfirmedPlace() const { return confirmedPlace; }  // According to the back end.
    void StandWhereConfirmed();                              // Once nobody holds the entity any more.
    void StandAt(const Place& place);                        // For the player's eyes only.
    void ReturnTo(const Place& place);                       // The back end hears of it when it thinks otherwise.
    void PlaySound(const std::string& name) const;
    void RaiseDust(const CellSet& cells);  // Where something has just been built.

protected:
    virtual std::string DefaultSound() const;  // Of its placement.
    virtual void AddCreationData(PlayerAction& /*action*/) {}
    virtual void AddUpdateData(PlayerAction& /*action*/) {}
    virtual void AddRemovalData(PlayerAction& /*action*/) {}
    void Queue(const PlayerAction& action);  // For placing, moving and removing.

    const std::shared_ptr<VOParkObjectTemplate> objectTemplate;
    const std::shared_ptr<VOParkObject> data;
    ExecutionBatchManager* const batches;

private:
    Place RecordedPlace() const { return {{data->CellX, data->CellY}, data->Flipped}; }
    void RecordPlace(const Place& place);
    void UpdatePosition();  // Of the record: where the entity stands.
    void FinishMove(bool accepted, const Json& record);
    void TellOfResidents() const;

    PlayerAction About(const char* verb, IPlacementInputMode* placement) const;
    void AddPlace(PlayerAction& action) const;
    void ShowPlacement();

    const GameEntityType type;
    Place confirmedPlace;
    std::vector<Place> pendingMoves;  // Not answered yet.
};

// The same with the records of its kind.
template <class TTemplate, class TData>
class KindDataProvider : public ParkObjectDataProvider {
public:
    using ParkObjectDataProvider::ParkObjectDataProvider;
    const TTemplate& Template() const { return static_cast<const TTemplate&>(*objectTemplate); }
    TData& Data() const { return static_cast<TData&>(*data); }
};

}  // namespace Verantis::Pavilo
