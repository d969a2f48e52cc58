/*
 * Fills a panel with the rarity, breeding chance, favoring visitors and habitats of an animal
 * card, and switches the panel off for other cards. Show turns the given card into the whole
 * animal, then passes it to ShowBreeding and its category bits to ShowHomes. ShowChance writes the
 * same label as ShowBreeding, so a caller with a chance of its own has to call it after Show.
 */
#include "cards/AnimalInfoComponent.h"

#include "cards/BreedingCardInfo.h"
#include "cards/CardUtils.h"
#include "core/ILocalization.h"
#include "core/StringUtils.h"
#include "engine/layout/Bindings.h"
#include "engine/layout/Views.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "ui/parts/ToolTip.h"

namespace Verantis::Pavilo {

static const Views<AnimalInfoComponent> knownAnimalInfoComponent;

namespace {

struct Home {
    int Category;
    const char* Sprite;
    const char* ToolTip;
};
// The order here is the order of the icons on the panel. When an animal has more habitats than
// there are icons, the later entries are the ones left out.
constexpr Home Homes[] = {
    {AnimalsEnclosuresCategory::Grass, "icon_gras_a", "tt_shop_card_selection_category_grass"},
    {AnimalsEnclosuresCategory::Forrest, "icon_wood_a", "tt_shop_card_selection_category_forrest"},
    {AnimalsEnclosuresCategory::Rocks, "icon_rocks_a", "tt_shop_card_selection_category_rocks"},
    {AnimalsEnclosuresCategory::Savanna, "icon_savanna_a", "tt_shop_card_selection_category_savanna"},
    {AnimalsEnclosuresCategory::Water, "icon_water_enclosure_a", "tt_shop_card_selection_category_water"},
    {AnimalsEnclosuresCategory::Jungle, "icon_jungle_a", "tt_shop_card_selection_category_jungle"},
    {AnimalsEnclosuresCategory::Ice, "icon_ice_a", "tt_shop_card_selection_category_ice"},
    {AnimalsEnclosuresCategory::Terrarium, "icon_terrarium", "tt_shop_card_selection_category_terrarium"},
    {AnimalsEnclosuresCategory::Aquarium, "icon_aquarium", "tt_shop_card_selection_category_aquarium"},
    {AnimalsEnclosuresCategory::Aviary, "icon_aviary", "tt_shop_card_selection_category_aviary"},
};

// The bounds are uneven: 10 is still "low", 10.5 is "normal" and 30 is already "high". The word
// ends a text key, so a new word needs a text of its own.
const char* ChanceInWords(float percent) {
    if (percent <= 0) return "none";
    if (percent <= 10) return "low";
    return percent < 30 ? "normal" : "high";
}

void Explain(SceneObject& control, const std::string& text) { ToolTip::FindOrCreateToolTip(control).Text = text; }

}  // namespace

void AnimalInfoComponent::Bind(Bindings& bind) {
    bind("Rarity", rarity)("Breeding", breeding)("Favored", favored)("Type", types);
}

bool AnimalInfoComponent::Show(const CardPointer& card) {
    const CardPointer whole = card ? CardUtils::WholeCard(card) : nullptr;
    const bool isAnimal = whole && whole->Type == CardType::Animal;
    Host().SetActive(isAnimal);
    if (!isAnimal) return false;
    if (whole->Rarity) {
        const std::string level = std::to_string(static_cast<int>(*whole->Rarity));
        rarity->SetText(level);
        // The tooltip hangs on the parent of the label, so the layout has to put the label inside
        // another control.
        Explain(*rarity->Host().Parent(), Loca::Get("tt_card_rarity", {{"level", level}}));
    }
    ShowBreeding(*whole);
    ShowHomes(whole->Category);
    return true;
}

void AnimalInfoComponent::ShowBreeding(const VOCard& card) {
    const auto info = card.GetCardInfo<BreedingCardInfo>();
    if (!info) return;
    favored->SetSpriteName("popularity_icon_" + info->FavoredBy);
    Explain(favored->Host(), Loca::Get("tt_card_popularity_" + info->FavoredBy));
    ShowChance(StringUtils::FormatPercent(info->BreedingProb));
    Explain(*breeding->Host().Parent(),
            Loca::Get(std::string("tt_card_breeding_") + ChanceInWords(info->BreedingProb)));
}

void AnimalInfoComponent::ShowChance(const std::string& percent) { breeding->SetText(percent); }

// An animal with the bits of Grass and Water on a panel with three icons fills the first two and
// hides the third.
void AnimalInfoComponent::ShowHomes(int categories) {
    size_t shown = 0;
    for (const Home& home : Homes) {
        // The second test keeps the index below within the icons that the layout bound.
        if ((categories & home.Category) == 0 || shown == types.size()) continue;
        Image& icon = *types[shown++];
        icon.SetSpriteName(home.Sprite);
        icon.Host().SetActive(true);
        Explain(icon.Host(), Loca::Get(home.ToolTip));
    }
    // Icons may still be on from the card shown before.
    for (; shown < types.size(); ++shown) types[shown]->Host().SetActive(false);
}

}  // namespace Verantis::Pavilo
