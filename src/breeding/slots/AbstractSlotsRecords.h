#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "backend/ILevel.h"
#include "backend/Price.h"
#include "cards/Card.h"
#include "core/DeltaTime.h"
#include "store/PriceConditions.h"

// The breeding station and the museum have places in which something takes its time: breedings, the search for fossils,
// work in the laboratory, and the exhibits of an era.
namespace Verantis::Pavilo {

enum class AbstractSlotType { Breeding = 0, Era = 1, Dna = 2, Fossil = 3, None = 4 };
inline const EnumTable& EnumTableOf(AbstractSlotType) {  // As the back end calls them.
    using enum AbstractSlotType;
    static const EnumTable table("breeding, era, dna, fossil, none", {Breeding, Era, Dna, Fossil, None});
    return table;
}

// A place, whether the player has it or not.
struct VOAbstractSlotPrototype {
    virtual ~VOAbstractSlotPrototype() = default;

    AbstractSlotType Type = AbstractSlotType::None;
    int SlotId = 0;
    int Number = 0;                                // Within its building, or within its era.
    std::string Group;                             // The era.
    std::optional<VOPrice> Price, AlternatePrice;  // None: it is free, or there is no choice.
    std::vector<PriceCondition> Conditions, AlternateConditions;
    int BreedingChance = 0;         // What it adds to all breedings, in percent.
    std::optional<int> LocationId;  // Of a place in the station.

    virtual void Fields(JsonFields& json);
    void AfterRead();

private:
    struct PriceText {
        std::optional<int> Id, Amount, MinLevel, Normalized;
        std::string Currency;
        std::string Conditions;  // "staticbuildinglevel:building_museum:3;…"
        std::optional<VOPrice> Read() const;
        std::vector<PriceCondition> ReadConditions() const;
    };
    PriceText price, alternate;
};
using SlotPrototypePointer = std::shared_ptr<const VOAbstractSlotPrototype>;

// An exhibit of the museum: a fossil, and perhaps an animal that comes from its genes.
struct VOExhibit {
    std::optional<int> CardId, CardIdFossil, CardIdDna;
    int DurationFossil = 0;  // Seconds, like the rest after it.
    int DurationDna = 0;
    int CooldownFossil = 0;
    int CooldownDna = 0;
    int XpFossil = 0;  // For the museum.
    int XpDna = 0;
    std::optional<int> PriceFossilId, PriceDnaId;
    VOPrice PriceFossil, PriceDna;
    std::vector<int> DnaAnimalIds;  // Cards of the relatives whose genes are needed.
    int DnaPinPerHourMin = 0;       // How many samples they carry, for how long, and what each of them saves.
    int DnaPinPerHourMax = 0;
    int DnaPinLivetimeMinute = 0;
    int DnaPinReductionMinute = 0;
    void Fields(JsonFields& json);
};
struct VOAbstractEraSlotTemplate : VOAbstractSlotPrototype, VOExhibit {
    void Fields(JsonFields& json) override;
};
using EraSlotTemplatePointer = std::shared_ptr<const VOAbstractEraSlotTemplate>;

// What happens in a place that the player has.
struct VOAbstractSlot {
    AbstractSlotType Type = AbstractSlotType::None;
    int Id = 0;
    int OwnerId = 0;  // The building.
    int SlotId = 0;   // Of its prototype.
    int Number = 0;   // Likewise.
    int Active = 0;   // 1: something is going on.
    bool Unlocked = false;
    std::optional<DeltaTime> End;  // Of that, or of the rest after it.
    std::string TimeString;        // The same by the calendar of the back end.
    // Of a breeding:
    std::optional<int> EnclosureInstanceId, AnimalId;
    int Fodder = 0;
    bool IsSure = false;  // To bring a baby, whatever the chance is otherwise.
    // Of the museum's staff: the exhibit that they work for.
    std::optional<int> EraSlotId;
    // Of the laboratory: the last sample that a relative had for it, and how many seconds ago.
    std::string LastPinCreated;
    std::optional<int> LastPinDelta;
    VOExhibit Exhibit;  // Of an exhibit: what its prototype tells as well.

    std::optional<float> TimeDelta() const;  // Seconds until then; negative afterwards.
    bool IsActive() const { return Active == 1; }
    bool IsOnCooldown() const { return Active == 0 && TimeDelta().value_or(0) > 0; }
    void Fields(JsonFields& json);
};

// What the end of a job brought.
struct GrantedData {
    CardPointer GrantedCard;
    int GrantedCardAmount = 0;
    std::shared_ptr<ReceivedXp> GrantedXp;
    void Fields(JsonFields& json) {
        json("granted_card", GrantedCard)("granted_card_count", GrantedCardAmount)("granted_xp", GrantedXp);
    }
};

namespace SlotGroup {  // The eras, the latest first.
inline constexpr const char* All[] = {"modern_era", "ice_age", "tertiary", "cretaceous", "jurassic"};
}

}  // namespace Verantis::Pavilo
