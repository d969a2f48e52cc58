#pragma once

#include <optional>
#include <string>

#include "core/Namespace.h"
#include "engine/data/JsonRecord.h"

// Prices of the breeding station and the museum can depend on something. The back end sends that with the prototype of
// a slot, as a text: StringUtils::StringToJson(text).As<std::vector<PriceCondition>>()
namespace Verantis::Pavilo {

// A building that every park has, and that is extended instead of being built again.
class IStaticBuildings {
public:
    virtual ~IStaticBuildings() = default;
    // Of "building_museum" or "breeding"; none when the park lacks it.
    virtual std::optional<int> GetLevel(const std::string& buildingId) const = 0;
};

enum class PriceConditionType { None = 0, StaticBuildingLevel = 1, DynamicPrice = 2 };
inline const EnumTable& EnumTableOf(PriceConditionType) {
    using enum PriceConditionType;
    static const EnumTable table("staticbuildinglevel, dynamicprice", {StaticBuildingLevel, DynamicPrice});
    return table;
}
struct PriceCondition {
    PriceConditionType Type = PriceConditionType::None;
    std::string Value;  // The id of the building. Of a dynamic price: by which rule it grows.
    int Amount = 0;     // The least level of the building.
    float Data = 0;

    bool IsMet() const;
    void Fields(JsonFields& json) { json("type", Type)("value", Value)("amount", Amount)("data", Data); }
};

}  // namespace Verantis::Pavilo
