#pragma once

#include <memory>
#include <optional>
#include <string>

#include "core/DeltaTime.h"
#include "engine/data/DateTime.h"
#include "engine/data/JsonRecord.h"
#include "park/definitions/ObjectKinds.h"
#include "park/model/CellSet.h"

// What the back end knows about each object that stands in a park. The data provider of an entity holds its record and
// fills it again from later answers: FillFromJson(*record, result.Data).
namespace Verantis::Pavilo {

struct VOParkObject {
    int Id = 0;  // 0: placed, but not confirmed yet.
    int CellX = 0;
    int CellY = 0;
    bool Flipped = false;

    VOParkObject() = default;
    VOParkObject(const VOParkObject&) = default;
    VOParkObject& operator=(const VOParkObject&) = default;
    virtual ~VOParkObject() = default;
    virtual int TemplateId() const { return 0; }
    virtual bool OnOpenGround() const { return false; }  // Of the park, not inside of something that stands there.
    virtual void Fields(JsonFields& json);
};

// A need of an object, for those who don't ask what kind of object it is. Changes go to the record.
struct NeedData {
    VOParkObject& Record;
    float& CurrentNeed;
};

struct VOAnimal : VOParkObject {
    int AnimalId = 0;
    std::optional<int> EnclosureInstanceId;
    std::optional<int> EnclosureBuildingInstanceId;  // The vivarium house it lives in; none in the open park.
    AnimalGender Gender = AnimalGender::None;
    float CurrentFood = 0;  // Needs go from 100 down to 0.
    float CurrentCare = 0;
    float CurrentFun = 0;
    std::optional<DateTime> AdultDate;   // Of a baby.
    std::optional<DeltaTime> AdultTime;  // The same moment.

    NeedData FoodData() { return {*this, CurrentFood}; }
    NeedData CareData() { return {*this, CurrentCare}; }
    NeedData FunData() { return {*this, CurrentFun}; }
    int TemplateId() const override { return AnimalId; }
    void Fields(JsonFields& json) override;
};

struct VOBuilding : VOParkObject {
    static constexpr int AccelerationBonus = 600;     // Seconds that one acceleration takes off the construction.
    static constexpr int AccelerationInterval = 600;  // Seconds until the next one.

    int BuildingId = 0;
    std::optional<int> EnclosureBuildingInstanceId;
    std::optional<DeltaTime> CompletionTime;    // Of its construction.
    std::optional<DeltaTime> AccelerationTime;  // From which the construction can be accelerated again.
    float Money = 0;                            // Earned, but not collected yet.
    float Fillage = 0;                          // Of a wastebin.

    bool UnderConstruction() const { return CompletionTime && !CompletionTime->Passed(); }
    bool MayAccelerate() const { return AccelerationTime && AccelerationTime->Passed(); }
    bool IsNearlyDone() const { return CompletionTime && CompletionTime->Remaining() <= AccelerationBonus; }
    int TemplateId() const override { return BuildingId; }
    bool OnOpenGround() const override { return !EnclosureBuildingInstanceId; }
    void Fields(JsonFields& json) override;
};

struct VODecoration : VOParkObject {
    int DecorationId = 0;
    std::optional<int> EnclosureBuildingInstanceId;
    float CurrentWater = 0;  // Of a plant: 100 when it is watered, and dry from 0 on down.

    NeedData WaterData() { return {*this, CurrentWater}; }
    int TemplateId() const override { return DecorationId; }
    bool OnOpenGround() const override { return !EnclosureBuildingInstanceId; }
    void Fields(JsonFields& json) override;
};

// Stands inside an enclosure.
struct VOEnclosureDecoration : VODecoration {
    int EnclosureInstanceId = 0;
    bool OnOpenGround() const override { return false; }
    void Fields(JsonFields& json) override;
};

struct VOEnclosure : VOParkObject {
    static constexpr int Preview = -1;  // The attachment count of an enclosure that is only shown.

    int EnclosureId = 0;
    std::optional<int> AttachmentCount;              // How often it was extended.
    std::optional<int> EnclosureBuildingInstanceId;  // Of a tank in a vivarium house.
    std::optional<CellSet> Shape;                    // None: the smallest one.

    int TemplateId() const override { return EnclosureId; }
    bool OnOpenGround() const override { return !EnclosureBuildingInstanceId; }
    void Fields(JsonFields& json) override;
};

struct VOEnclosureObject : VOParkObject {
    int EnclosureObjectId = 0;
    int EnclosureInstanceId = 0;
    int Charges = 0;  // Uses that are left.

    int TemplateId() const override { return EnclosureObjectId; }
    void Fields(JsonFields& json) override;
};

// A vivarium house.
struct VOEnclosureBuilding : VOParkObject {
    int BuildingId = 0;

    int TemplateId() const override { return BuildingId; }
    bool OnOpenGround() const override { return true; }
    void Fields(JsonFields& json) override;
};

struct VOLandmark : VOParkObject {
    int LandmarkId = 0;
    int ParkId = 0;
    DeltaTime RewardTime;        // From which its reward can be collected.
    std::optional<int> Charges;  // Collections that are left; none: no end.

    int TemplateId() const override { return LandmarkId; }
    void Fields(JsonFields& json) override;
};

struct VONpc : VOParkObject {
    int NpcId = 0;
    std::optional<DeltaTime> CooldownTime;  // From which the character can be used again.

    int TemplateId() const override { return NpcId; }
    void Fields(JsonFields& json) override;
};

// The park itself.
struct VOPark : VOParkObject {
    int CellWidth = 0;
    int CellHeight = 0;
    int UserId = 0;
    int Money = 0;  // Entrance money, not collected yet.
    int Expansions = 0;
    float Waste = 0;  // Litter that lay in the park when it was loaded.
    std::string Name;
    int64_t SimulatedUntil = 0;  // In seconds of the back end's clock; 0: it doesn't say.

    Rectangle2D Area() const { return {CellX, CellY, CellWidth, CellHeight}; }
    void Fields(JsonFields& json) override;
};

}  // namespace Verantis::Pavilo
