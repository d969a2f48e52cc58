#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/data/OrderedMap.h"
#include "park/definitions/ParkTemplates.h"
#include "park/model/ParkRecords.h"

// The answers of the back end about a park as a whole.
namespace Verantis::Core {
struct ReceivedXp;
}

namespace Verantis::Pavilo {

template <class T>
using RecordList = std::vector<std::shared_ptr<T>>;  // Without nulls.

struct VOPathEntry {
    int PrototypeId = 0;  // Of a VOAttachmentTemplate.
    void Fields(JsonFields& json) { json("prototype_id", PrototypeId); }
};
// By x, then by y, in half the park's resolution: the entry at (30, 41) covers the cells from (60, 82) to (61, 83).
struct VOSortedPaths {
    std::map<int, std::map<int, VOPathEntry>> Park;
    void Fields(JsonFields& json) { json("Park", Park); }
};

struct GetCompleteParkOfUserResponse {
    VOPark Park;
    VOSortedPaths Path;
    RecordList<VOEnclosure> Enclosures;
    RecordList<VOBuilding> Buildings;
    RecordList<VOEnclosureObject> EnclosureObjects;
    RecordList<VODecoration> Decorations;
    RecordList<VONpc> Npcs;
    RecordList<VOAnimal> Animals;
    RecordList<VOEnclosureBuilding> EnclosureBuildings;
    RecordList<VOLandmark> Landmarks;
    RecordList<VOEnclosureDecoration> EnclosureDecorations;

    // All objects, kind by kind, in the order of the lists: what contains others comes before them.
    std::vector<RecordList<VOParkObject>> GetAllObjectsPackageWise() const;
    void Fields(JsonFields& json);
};

struct GetGamePrototypesResponse {
    RecordList<VOBuildingTemplate> Buildings;
    RecordList<VOAttachmentTemplate> Attachments;
    RecordList<VOAnimalsTemplate> Animals;
    RecordList<VOEnclosureTemplate> Enclosures;
    RecordList<VOEnclosureObjectTemplate> EnclosureObjects;
    RecordList<VONpcTemplate> Npcs;
    RecordList<VOLandmarkTemplate> Landmarks;
    RecordList<VOEnclosureDecorationTemplate> EnclosureDecorations;
    RecordList<VOEnclosureBuildingTemplate> EnclosureBuildings;
    RecordList<VODecorationTemplate> Decorations;

    bool IsComplete() const;  // There are some of each kind.
    void Fields(JsonFields& json);
};

// What became of one action. What has no record here is read by its feature: result.Data, result.Card …
struct ExecutionBatchResult {
    std::string Action;
    bool Success = false;
    Json Card;  // A changed card of the player, or null; likewise in a list.
    Json Cards;
    std::shared_ptr<ReceivedXp> GrantedXp;
    Json Balance;  // Its change.
    std::shared_ptr<VONpc> Npc;
    Json Rewards;
    Json Data;     // The new record of the object.
    Json Objects;  // Further records, by the type of their entities.

    void Fields(JsonFields& json);
};
struct ExecuteBatchResponse {
    std::vector<ExecutionBatchResult> Batch;  // One for each action, in their order.
    std::string BatchId;

    void Fields(JsonFields& json) { json("batch", Batch)("batch_id", BatchId); }
};

// What the back end made of the park's visitors, income and decay. Coverages tell how well the buildings serve a need.
struct GetParkSimulationResponse {
    double Visitors = 0;
    double UnhappyVisitorsFood = 0;
    double UnhappyVisitorsTrash = 0;
    double UnhappyVisitorsToilet = 0;
    double UnhappyVisitorsSouvenir = 0;
    double UnhappyVisitorsDecoration = 0;
    double UnhappyVisitorsAnimal = 0;
    double AlltimeMaxVisitors = 0;
    double TotalVisitors = 0;
    double NewVisitors = 0;  // Since the last time.

    double CoverageFood = 0;
    double CoverageTrash = 0;
    double CoverageToilet = 0;
    double CoverageSouvenir = 0;
    double CoverageAdministration = 0;
    double CoverageTransport = 0;
    double CoverageBreeding = 0;

    float IncomeModifier = 0;
    float ParkIncome = 0;
    float AnimalNeedModifier = 0;
    float PlantDecay = 0;
    float TrashInPark = 0;
    float TrashFillModifier = 0;
    float TrimnessFactor = 0;

    struct Moods {
        int VeryHappy = 0;
        int Happy = 0;
        int Neutral = 0;
        int Sad = 0;
        int Angry = 0;
        void Fields(JsonFields& json);
    } Happiness;

    // What the staff did while the player was away: jobs by the name of their JobType.
    OrderedMap<std::string, int> EmployeeData;
    int64_t SimulatedUntil = 0;  // In seconds of the back end's clock; 0: it doesn't say.

    void Fields(JsonFields& json);
};

// The visitors of a park.
struct GetForeignParkStateResponse {
    int ParkId = 0;
    int VisitorsTotal = 0;
    int VisitorsMax = 0;
    int VisitorsCurrent = 0;
    int VisitorsVeryHappy = 0;
    int VisitorsHappy = 0;
    int VisitorsNeutral = 0;
    int VisitorsSad = 0;
    int VisitorsAngry = 0;

    void Fields(JsonFields& json);
};

}  // namespace Verantis::Pavilo
