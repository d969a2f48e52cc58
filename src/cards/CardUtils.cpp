/*
 * Finds the picture of a card and the homes for what it places. For a picture, a list of names is
 * built from the card, its template and its skin, and tried until the repository knows one. Homes
 * come from the cards of the shop and from the enclosures in the player's park. Nothing is kept
 * between calls. The search for pictures copes with missing services, while the functions about
 * homes need them.
 */
#include "cards/CardUtils.h"

#include <algorithm>
#include <tuple>

#include "backend/ILevel.h"
#include "cards/CardFilter.h"
#include "cards/ICardManager.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "engine/data/Text.h"
#include "park/definitions/IFactoryManager.h"
#include "park/model/IInstanceManager.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/objects/EnclosureDataProvider.h"
#include "park/view/animation/AnimationRepository.h"

namespace Verantis::Pavilo {

namespace {

using Names = std::vector<std::string>;

std::string Without(const std::string& text, const char* piece) { return Replace(text, piece, ""); }

// Babies may look like their parents, and objects may lack a card of their own: then it shows what stands in the park.
Names NamesInPark(const std::string& name) { return {Replace(name, "_card", "_1"), Without(name, "_card")}; }

// Cards of a guild share the picture of the first: abcdefghijklmnop7_card becomes
// abcdefghijklmnop1_card. The second name is made from the original one, so a baby falls back on
// its parent. For others it may repeat the first, which costs one more lookup.
Names NamesOf(const VOCard& card, const std::string& name) {
    constexpr size_t GuildName = 16;  // Letters, behind which its cards are numbered.
    std::string wanted = name;
    if (card.Type == CardType::Npc) wanted = "npc_" + name;
    if (card.Type == CardType::Guild) wanted = name.substr(0, GuildName) + "1_card";
    return {wanted, Without(name, "_baby")};
}

// In the order in which they are tried.
Names PictureNames(const VOCard& card, const std::string& suffix) {
    const Service<IFactoryManager> factories;
    auto* factory = factories ? factories->GetFactoryByCard(card.Type) : nullptr;
    // Without a factory there is no template to ask, so the card's own name has to do.
    if (!factory || card.Name.starts_with("ground_path")) return NamesOf(card, card.Name + suffix);
    const TemplatePointer placed = factory->GetTemplateByCardID(card.Id);
    if (!placed) return {};
    Names names = NamesOf(card, placed->GameObjectType + suffix);
    // Other suffixes get no further names, as GetContextMenuImageSprite falls back on the card's
    // picture by itself.
    if (suffix != "_card") return names;
    const std::string skin = factory->GetCardImageName(card.Id);
    // For lion_baby the list begins with lion_baby_card and lion_card, then come lion_baby_1 and
    // lion_baby from the park, then the skin and its own two names from the park.
    for (const Names& more : {NamesInPark(names.front()), Names{skin}, NamesInPark(skin)}) {
        names.insert(names.end(), more.begin(), more.end());
    }
    return names;
}

// The part must have a RedeemCardId, which both callers check. Null if the whole isn't in the
// catalogue.
CardPointer FindWhole(const VOCard& part) {
    const Service<ICardManager> cards;
    return cards ? cards->GetCard(*part.RedeemCardId) : nullptr;
}

SetAnimationFrame* FindPicture(const VOCard& card, const std::string& suffix) {
    // A part shows the picture of the card it becomes, so the search starts over with that one.
    if (card.RedeemCardId) {
        const CardPointer whole = FindWhole(card);
        return whole ? FindPicture(*whole, suffix) : nullptr;
    }
    for (const std::string& name : PictureNames(card, suffix)) {
        if (SetAnimationFrame* picture = CardUtils::GetImageSpriteByName(name)) return picture;
    }
    return nullptr;
}

}  // namespace

SetAnimationFrame* CardUtils::GetCardImageSprite(const VOCard& card) { return FindPicture(card, "_card"); }

SetAnimationFrame* CardUtils::GetContextMenuImageSprite(const VOCard& card) {
    SetAnimationFrame* closeUp = FindPicture(card, "_closeup");
    return closeUp ? closeUp : GetCardImageSprite(card);
}

SetAnimationFrame* CardUtils::GetImageSpriteByName(const std::string& name) {
    const Service<AnimationRepository> pictures;
    // HasImage is asked first, so an unknown name gives null. The picture stays in the repository,
    // and the caller must not delete it.
    return pictures && pictures->HasImage(name) ? &pictures->GetImage(name) : nullptr;
}

SetAnimationFrame* CardUtils::GetFemaleImageSprite(const VOCard& card) {
    return GetImageSpriteByName(card.Name + "_female_card");
}

Color CardUtils::GetCardImageColor(const VOCard& card) {
    const Service<IFactoryManager> factories;
    auto* factory = factories ? factories->GetFactoryByCard(card.Type) : nullptr;
    const auto definition = factory ? factory->GetGameObjectDefinition(card.Name) : nullptr;
    return definition ? definition->GetColorForCardImage() : Color{1, 1, 1, 1};
}

CardPointer CardUtils::WholeCard(const CardPointer& card) { return card->RedeemCardId ? FindWhole(*card) : card; }

// With 10 parts needed, 10 or 12 are enough and 9 are not. A null card, or one without a number of
// parts, has never all of them.
bool CardUtils::HasAllParts(const CardPointer& part) { return part && part->Parts && part->Count() >= *part->Parts; }

int CardUtils::GetDefaultEnclosureCategoryForAnimal(const VOAnimalsTemplate& animal) {
    // Sets the bit of Aviary and those below it. If Aviary were 8, this would be 2 * 8 - 1 = 15,
    // and higher bits would be dropped.
    constexpr uint32_t Enclosures = 2 * AnimalsEnclosuresCategory::Aviary - 1;
    return static_cast<int>(animal.AllowedEnclosureTypes & Enclosures);
}

// Gives an empty list for cards that need no home, which the callers below take as nothing to say
// or to buy.
static std::vector<CardPointer> HomesOf(const VOCard& card) {
    constexpr CardType Residents =
        CardType::Animal | CardType::Baby | CardType::EnclosureObject | CardType::EnclosureDecoration;
    if (!Overlaps(card.Type, Residents)) return {};
    const CardFilter filter(CardType::Enclosure | CardType::EnclosureBuilding, card.Category);
    std::vector<CardPointer> homes = filter.Filter(Service<ICardManager>()->GetShopCards());
    // GetShopCards also returns cards that aren't on sale.
    std::erase_if(homes, [](const CardPointer& home) { return !home->InShop; });
    return homes;
}

std::string CardUtils::HomesText(const VOCard& card) {
    Names names;
    for (const CardPointer& home : HomesOf(card)) names.push_back(home->Translation());
    return names.empty() ? "" : Loca::Get("card_homes", {{"homes", Join(names, ", ")}});
}

// Null has two meanings: the player already has a suitable home, or none is sold.
CardPointer CardUtils::HomeToBuy(const VOCard& card) {
    const std::vector<CardPointer> homes = HomesOf(card);
    const bool isOwned = std::ranges::any_of(homes, [](const CardPointer& home) { return home->Count() > 0; });
    return isOwned ? nullptr : FirstSold(homes);
}

CardPointer CardUtils::NextHome(const VOCard& card) { return Nearest(HomesOf(card)); }

std::vector<EnclosureContainerModule*> CardUtils::HomesInPark(const VOCard& card) {
    const auto& park = *Service<IInstanceManager>()->Own().EntityManager;
    auto homes = park.GetModules<EnclosureContainerModule>(GameEntityType::Enclosures);
    std::erase_if(homes, [&card](const EnclosureContainerModule* home) {
        const auto& data = Need(home->Owner->GetModule<EnclosureDataProvider>());
        // Both numbers are sets of bits, and one in common is enough: 4 and 6 share the 4 and the
        // home stays, 1 and 6 share nothing and it goes.
        return (static_cast<int>(data.Template().EnclosureTypes) & card.Category) == 0;
    });
    return homes;
}

bool CardUtils::HasHomeInPark(const VOCard& card) {
    const auto* factory = Service<IFactoryManager>()->GetFactoryByCard(card.Type);
    const TemplatePointer resident = factory->GetTemplateByCardID(card.Id);
    const auto definition = resident ? factory->GetGameObjectDefinition(resident->GameObjectType) : nullptr;
    const CellSet footprint = definition ? definition->Occupation : CellSet();
    const auto species = std::dynamic_pointer_cast<VOAnimalsTemplate>(resident);
    return std::ranges::any_of(HomesInPark(card), [&](const EnclosureContainerModule* home) {
        // Animals need a home that suits their species. For other residents the cast gave null,
        // and just the room counts.
        return species ? home->Suits(*species, footprint) : !home->IsCrowdedFor(footprint);
    });
}

std::string CardUtils::LaterHomeText(const VOCard& card) {
    const CardPointer home = HomeToBuy(card);
    // Says nothing if no home has to be bought, if it can be had at the present level, or if one
    // in the park has room. The search through the park comes last, so it is skipped when the
    // others decide.
    if (!home || !IsForLater(*home) || HasHomeInPark(card)) return "";
    return Loca::Get("placement_home_comes_later", {{"level", home->Price.MinLevel}});
}

bool CardUtils::IsPathShovel(const VOCard& card) { return LowerCase(card.Name).ends_with("none"); }

bool CardUtils::IsForLater(const VOCard& card) {
    // A card of exactly the player's level is not for later, nor is one unlocked by hand.
    return !card.ManuallyUnlocked && card.Price.MinLevel > Service<IUserLevelProvider>()->Level().Level;
}

CardPointer CardUtils::FirstSold(const std::vector<CardPointer>& ofThese) {
    CardPointer first;
    const auto rank = [](const VOCard& card) {
        const VOPrice& price = card.Price;
        // Tuples compare from left to right. What can be had now counts as level 0 and so beats
        // what comes later, whatever it costs: at level 5, a card for 500 wins over one of level 9
        // for 100. Then the currency decides, then the amount.
        return std::tuple(IsForLater(card) ? price.MinLevel : 0, price.Kind, price.Price);
    };
    for (const CardPointer& card : ofThese) {
        // The comparison is strict, so of equal cards the earlier one stays.
        if (card->InShop && (!first || rank(*card) < rank(*first))) first = card;
    }
    return first;
}

CardPointer CardUtils::Nearest(const std::vector<CardPointer>& ofThese) {
    const auto nearest = std::ranges::min_element(ofThese, {}, [](const CardPointer& card) {
        const VOPrice& price = card->Price;
        // False sorts before true, so cards the player has come first, then those on sale. Unlike
        // FirstSold, this drops no card: one that isn't on sale is still found if there is nothing
        // better. Here the currency counts before the level.
        return std::tuple(card->Count() == 0, !card->InShop, price.Kind, price.MinLevel, price.Price);
    });
    return nearest == ofThese.end() ? nullptr : *nearest;
}

}  // namespace Verantis::Pavilo
