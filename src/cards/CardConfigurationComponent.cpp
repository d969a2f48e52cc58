/*
 * Turns the names that a layout gives a filter button into a CardFilter. Bind collects the
 * settings as plain text, and OnCreated parses them, so Filter has its real value only after
 * OnCreated. Each kind of card has its own table of category names, because the category bits mean
 * different things for different types.
 */
#include "cards/CardConfigurationComponent.h"

#include "engine/layout/Bindings.h"
#include "engine/layout/Views.h"
#include "ui/parts/ToolTip.h"

namespace Verantis::Pavilo {

static const Views<CardConfigurationComponent> knownCardConfigurationComponent;

namespace {

// The types whose category bits are read with the animal table.
constexpr CardType WithAnimalCategories =
    CardType::Animal | CardType::Enclosure | CardType::EnclosureObject | CardType::EnclosureBuilding | CardType::Baby;

const EnumTable& AnimalCategories() {
    using namespace AnimalsEnclosuresCategory;
    // Names and values pair up by position, so both lists have to change together.
    static const EnumTable table("Grass, Forrest, Savanna, Jungle, Rocks, Ice, Water, Terrarium, Aquarium, Aviary",
                                 {Grass, Forrest, Savanna, Jungle, Rocks, Ice, Water, Terrarium, Aquarium, Aviary});
    return table;
}
const EnumTable& DecorationCategories() {
    using namespace DecorationsCategory;
    static const EnumTable table("Bushes, Flowers, Boundaries, Trees, Special, Temporary",
                                 {Bushes, Flowers, Boundaries, Trees, Special, Temporary});
    return table;
}
const EnumTable& FacilityCategories() {
    using namespace FacilitiesCategory;
    static const EnumTable table("Shop, Buildings, Misc, Paths", {Shop, Buildings, Misc, Paths});
    return table;
}

// No names give 0, which CardFilter takes as no limit. An unknown name throws, so that a typing
// error in a layout doesn't pass for a button without categories.
int64_t Read(const EnumTable& table, const std::string& names) {
    if (names.empty()) return 0;
    const auto value = table.Parse(names, IgnoreCase);
    if (!value) throw std::invalid_argument("a filter button has an unknown name in \"" + names + "\"");
    return *value;
}

}  // namespace

void CardConfigurationComponent::Bind(Bindings& bind) {
    bind.Setting("toolTip", toolTip).Setting("cardTypes", cardTypes).Setting("animalCategories", animalCategories);
    bind.Setting("decorationCategories", decorationCategories).Setting("facilityCategories", facilityCategories);
}

void CardConfigurationComponent::OnCreated() {
    const auto types = static_cast<CardType>(Read(EnumTableOf(CardType{}), cardTypes));
    int64_t categories = 0;
    // Names count only if the button has a type they belong to: with cardTypes="animal" the
    // decorationCategories aren't even parsed.
    const auto add = [&](CardType owners, const EnumTable& table, const std::string& names) {
        if (Overlaps(types, owners)) categories |= Read(table, names);
    };
    add(WithAnimalCategories, AnimalCategories(), animalCategories);
    add(CardType::Decoration, DecorationCategories(), decorationCategories);
    add(CardType::Building, FacilityCategories(), facilityCategories);
    Filter = CardFilter(types, static_cast<int>(categories));
    ToolTip::FindOrCreateToolTip(Host()).LocaKey = toolTip;
}

}  // namespace Verantis::Pavilo
