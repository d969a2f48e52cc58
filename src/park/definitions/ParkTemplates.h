#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/data/JsonRecord.h"
#include "park/definitions/ObjectKinds.h"

// The catalogue of what can be placed. Factories build an entity from a record and the template with the id that the
// record names; entities and others keep templates, which stay the same objects when the back end sends new values.
// Enclosure types are sets of bits: who may live or stand somewhere shares a bit with the enclosure.
namespace Verantis::Pavilo {

struct VOParkObjectTemplate {
    int Id = 0;
    int CardId = 0;              // The card that places it.
    std::string GameObjectType;  // The definition that draws it; its name's text is this and "_name".

    VOParkObjectTemplate() = default;
    VOParkObjectTemplate(const VOParkObjectTemplate&) = default;
    VOParkObjectTemplate& operator=(const VOParkObjectTemplate&) = default;
    virtual ~VOParkObjectTemplate() = default;
    virtual void Fields(JsonFields& json);
};

struct VOAnimalsTemplate : VOParkObjectTemplate {
    int AnimalId = 0;             // The species.
    std::optional<int> ParentId;  // Of a baby: the species of its parents.
    float NeedFood = 0;           // What a need loses with each simulation of the park.
    float NeedFun = 0;
    float NeedCare = 0;
    float NeedXp = 0;  // For looking after it.
    uint32_t AllowedEnclosureTypes = 0;
    int RequiredSpace = 0;  // Cells.
    int MaxRoommates = 0;   // Together with it.
    int BreedingProb = 0;
    int BreedingDuration = 0;
    int Popularity = 0;

    void Fields(JsonFields& json) override;
};

struct VOBuildingTemplate : VOParkObjectTemplate {
    BuildingType Type = BuildingType::None;
    int BuildDuration = 0;  // Seconds.
    float Income = 0;       // With each simulation of the park.
    int MaxIncome = 0;      // What a wastebin can hold.

    void Fields(JsonFields& json) override;
    float FullTill() const;
};

struct VODecorationTemplate : VOParkObjectTemplate {
    DecorationType Type = DecorationType::None;
    int Popularity = 0;
    int NeedXp = 0;  // For watering it.

    void Fields(JsonFields& json) override;
};

struct VOEnclosureDecorationTemplate : VODecorationTemplate {
    uint32_t AllowedEnclosureType = 0;
    int BonusXp = 0;        // For looking after a need of the animals around it.
    std::string BonusType;  // That need: "food", "care" or "fun".

    void Fields(JsonFields& json) override;
};

// Of a path, or of a piece that extends an enclosure.
struct VOAttachmentTemplate {
    int Id = 0;
    int CardId = 0;
    uint32_t TypeFlags = 0;      // The types of enclosures that it extends.
    std::string GroundType;      // "ground_path_sand"; for an extension "enc_ice_attachment".
    std::string AttachmentType;  // "enclosure" for extensions.

    void Fields(JsonFields& json);
};

struct VOEnclosureTemplate : VOParkObjectTemplate {
    uint32_t EnclosureTypes = 0;
    int XpFactor = 0;                                          // For looking after the animals inside.
    std::shared_ptr<VOAttachmentTemplate> AttachmentTemplate;  // What extends it. Not from the back end.

    void Fields(JsonFields& json) override;
};

struct VOEnclosureObjectTemplate : VOParkObjectTemplate {
    EnclosureObjectType Type = EnclosureObjectType::None;
    int BonusFood = 0;  // Percent of the experience for this need.
    int BonusFun = 0;
    int BonusCare = 0;
    uint32_t AllowedEnclosureTypes = 0;

    void Fields(JsonFields& json) override;
};

struct VOEnclosureBuildingTemplate : VOParkObjectTemplate {};

struct VOLandmarkTemplate : VOParkObjectTemplate {
    bool Chargeable = false;
    int ChargePrice = 0;
    std::string ChargeCurrency;  // "premium", or coins.
    std::optional<int> Charges;  // That a recharge restores.
    bool RewardsActive = false;
    int RewardDuration = 0;  // Seconds between two collections.

    void Fields(JsonFields& json) override;
};

struct VONpcTemplate : VOParkObjectTemplate {
    const std::string& Skin() const { return GameObjectType; }
};

// Brings a list of templates to the newer state, found by their ids. Those that remain stay the same objects.
template <class T>
void UpdateOrExtendTemplates(std::vector<std::shared_ptr<T>>& templates,
                             const std::vector<std::shared_ptr<T>>& newTemplates) {
    const auto find = [](const auto& list, int id) {
        return std::ranges::find_if(list, [id](const auto& entry) { return entry->Id == id; });
    };
    std::erase_if(templates, [&](const auto& old) { return find(newTemplates, old->Id) == newTemplates.end(); });
    for (const auto& old : templates) {
        const auto& newer = *find(newTemplates, old->Id);
        if (newer != old) *old = *newer;
    }
    const auto kept = templates;
    for (const auto& newer : newTemplates) {
        if (find(kept, newer->Id) == kept.end()) templates.push_back(newer);
    }
}

}  // namespace Verantis::Pavilo
