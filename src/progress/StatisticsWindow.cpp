/*
 * Fills the window that sums up the park: its visitors, animals, enclosures, other objects and the
 * species on sale. Init writes the headlines and then calls one Show method for each section. Each
 * of these reads the present state from the services, counts, and hands a list to its provider,
 * whose entries draw themselves through SetData. After Init only the visitors may be shown again,
 * as long as their number isn't known.
 */
#include "progress/StatisticsWindow.h"

#include <algorithm>
#include <array>

#include "backend/ILevel.h"
#include "backend/IUserManager.h"
#include "backend/Statistics.h"
#include "cards/CardImage.h"
#include "cards/ICardManager.h"
#include "core/ILocalization.h"
#include "core/Logger.h"
#include "core/StringUtils.h"
#include "engine/data/Random.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "park/life/VisitorManager.h"
#include "park/model/IInstanceManager.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/BuildingDataProvider.h"
#include "park/objects/EnclosureDataProvider.h"
#include "ui/parts/ToolTip.h"

namespace Verantis::Pavilo {

static const Views<StatisticsWindow, FigureViewModel, StatisticsAnimalRenderer> knownStatisticsWindow;

// --- A number

void FigureViewModel::Bind(Bindings& bind) { bind("Icon", icon)("Name", name)("Amount", amount); }

void FigureViewModel::SetData(const Figure& figure) {
    icon->SetSpriteName(figure.Icon);
    // Figure.Name is a localization key and Figure.Icon a sprite name, so the tables further down
    // hold keys and no finished text.
    name->SetText(Loca::Get(figure.Name));
    amount->SetText(StringUtils::FormatNumber(figure.Amount));
}

// --- A species

void StatisticsAnimalRenderer::Bind(Bindings& bind) { bind("Picture", picture)("DarkOverlay", darkOverlay); }

void StatisticsAnimalRenderer::SetData(const ShopCard& species) {
    picture->SetCard(species.Card);
    // A species that isn't in the park is darkened; its tooltip still gives the name, with a count
    // of 0.
    darkOverlay->SetShown(species.InPark == 0);
    // Finding the tooltip first lets an entry that is filled again change its text without adding
    // a second one.
    ToolTip::FindOrCreateToolTip(Host()).Text =
        Loca::Get("tt_statistics_animal_species", {{"name", species.Card->Translation()}, {"count", species.InPark}});
}

// --- The window

void StatisticsWindow::Bind(Bindings& bind) {
    bind("Visitors", visitors)("Animals", animals)("Enclosures", enclosures)("Objects", objects)("Species", species);
    bind("ZooSize", zooSize)("Level", level)("VisitorsTitle", visitorsTitle)("VisitorsTotal", visitorsTotal);
    bind("AnimalsTitle", animalsTitle)("EnclosuresTitle", enclosuresTitle)("EnclosureObjects", enclosureObjects);
    bind("SpeciesTitle", speciesTitle)("PrevSpecies", previousSpecies)("NextSpecies", nextSpecies);
    bind("ShowPreviousSpecies", &StatisticsWindow::ShowPreviousSpecies);
    bind("ShowNextSpecies", &StatisticsWindow::ShowNextSpecies);
}

void StatisticsWindow::OnAwake() {
    species.OnSubsetChanged.Connect(this, [this] {
        // Both buttons are set on every change of the page, because turning one page can change
        // either of them.
        previousSpecies->SetUsable(species.HasPreviousPage());
        nextSpecies->SetUsable(species.HasNextPage());
    });
}

static std::string TitleWithAmount(const char* key, int64_t amount) { return Loca::Get(key, {{"amount", amount}}); }

void StatisticsWindow::Init() {
    Listen(Service<ParkSimulator>()->GetCurrentParkState().OnDataReceived, [this] {
        // ShowVisitors sets knowsVisitors once the count is above 0. Until then, each arrival of
        // data tries again.
        if (!knowsVisitors) ShowVisitors();  // Once: who they are is partly made up, and would jump.
    });
    constexpr int Titles = 7;
    // A park without expansions has size 1. The titles end at 7, so a park of size 9 gets the
    // title of size 7 but still shows the number 9.
    const int size = Service<IInstanceManager>()->Current().Park->ParkData().Expansions + 1;
    const std::string title = Loca::Get("zoo_title_size_" + std::to_string(std::min(size, Titles)));
    zooSize->SetText(Loca::Get("zoo_size_label") + " " + std::to_string(size) + " " +
                     Loca::Get("zoo_title_label", {{"title", title}}));
    const ILevel& reached = Service<IUserLevelProvider>()->Level();
    level->SetText(Loca::Get("statistics_level_label", {{"rank", reached.Level}}) + " " +
                   Loca::Get("statistics_points_label", {{"points", reached.Xp}}));
    ShowVisitors();
    ShowAnimals();
    ShowEnclosures();
    ShowObjects();
    ShowSpecies();
}

// Only some of the visitors are to be seen in the park. The others may be anybody, but the same all day.
static std::array<int, 4> SpreadOverFour(int number) {
    // The number of the day on the server's clock is the seed. The same number of visitors is
    // therefore split the same way until the day changes, however often the window is opened.
    const int64_t today = Service<IUserManager>()->ServerTime().UnixSeconds() / SecondsOfDay;
    Random random{static_cast<uint64_t>(today)};
    // The draws must keep their order, or the same seed would give another split. Each is bounded
    // by what is left: of 10, with 4 young, 1 child among them and 5 men, the result is {1, 3, 5,
    // 1}, which adds up to 10 again.
    const int young = random.Between(0, number);
    const int children = random.Between(0, young);
    const int men = random.Between(0, number - young);
    // Children, women, men, elders: the same order as in the array seen of ShowVisitors.
    return {children, young - children, men, number - young - men};
}

void StatisticsWindow::ShowVisitors() {
    const ParkState& state = Service<ParkSimulator>()->GetCurrentParkState();
    const Service<VisitorManager> shown;
    const int all = state.CountVisitors();
    // Remains false for an empty count, so that Init's listener calls again when data arrives.
    knowsVisitors = all > 0;
    const std::array seen{shown->CountOf("boy") + shown->CountOf("girl"), shown->CountOf("woman"),
                          shown->CountOf("man"), shown->CountOf("grandma") + shown->CountOf("grandpa")};
    // With 100 visitors in the simulation and 60 to be seen, the other 40 are spread over the four
    // groups, and the figures add up to 100.
    const int others = all - seen[0] - seen[1] - seen[2] - seen[3];
    if (others < 0) Logger::Log("[VisitorCount] I cannot count!", LogLevel::Warning);
    // More visitors may be seen than the simulation counts. Nothing is spread then, because
    // SpreadOverFour needs a number that isn't negative, and the figures show those seen.
    const std::array spread = SpreadOverFour(std::max(0, others));
    // The moods come from the simulation as they are; the spreading doesn't touch them.
    const auto& moods = state.Data().Happiness;
    visitors.UpdateData({{"icon_children", "statistics_children", seen[0] + spread[0]},
                         {"icon_woman", "statistics_women", seen[1] + spread[1]},
                         {"icon_man", "statistics_men", seen[2] + spread[2]},
                         {"icon_elders", "statistics_elders", seen[3] + spread[3]},
                         {"icon_face_very_happy", "statistics_very_happy", moods.VeryHappy},
                         {"icon_face_happy", "statistics_happy", moods.Happy},
                         {"icon_face_neutral", "statistics_neutral", moods.Neutral},
                         {"icon_face_sad", "statistics_sad", moods.Sad}});
    const auto highscore = static_cast<int64_t>(state.Data().AlltimeMaxVisitors);
    visitorsTitle->SetText(StringUtils::FormatNumber(all) + " " +
                           Loca::Get("statistics_window_current_visitors_label", {{"highscore", highscore}}));
    visitorsTotal->SetText(StringUtils::FormatNumber(static_cast<int64_t>(state.Data().TotalVisitors)) + " " +
                           Loca::Get("archievements_window_visitors_counter"));
}

static const IEntityManager& ShownPark() { return *Service<IInstanceManager>()->Current().EntityManager; }

static int64_t Statistic(const char* name) {
    // A statistic that isn't known shows as 0, and fractions are cut off.
    const Service<IStatistics> statistics;
    return statistics->HasStat(name) ? static_cast<int64_t>(statistics->GetStatValue(name)) : 0;
}

void StatisticsWindow::ShowAnimals() {
    // The moods, rarities and babies are counted from the animals now in the park. Released,
    // traded and bred come from the statistics, as those deeds can't be read from the animals.
    const auto all = ShownPark().GetModules<AnimalDataProvider>(GameEntityType::Animals);
    const auto count = [&all](auto test) { return std::ranges::count_if(all, test); };
    const auto feeling = [&count](Happiness mood) {
        return count([mood](const auto* animal) { return animal->GetMood() == mood; });
    };
    const auto ofRarity = [&count](CardRarity rarity) {
        return count([rarity](const auto* animal) {
            const CardPointer card = animal->Card();
            // An animal without a card, or whose card has no rarity, counts as Unique. The minimum
            // in the next line puts any rarity above Unique there as well, so such animals don't
            // drop out of the figures.
            const CardRarity own = card && card->Rarity ? *card->Rarity : CardRarity::Unique;
            return std::min(own, CardRarity::Unique) == rarity;
        });
    };
    using enum Happiness;
    // Sad is worked out as the rest, so an animal in any other mood is counted there and the four
    // figures add up to the title's number: of 10 animals with 7 contented, 3 are sad.
    const int64_t contented = feeling(VeryHappy) + feeling(Happy) + feeling(Neutral);
    animalsTitle->SetText(TitleWithAmount("statistics_window_animals", static_cast<int64_t>(all.size())));
    animals.UpdateData({{"icon_face_very_happy", "statistics_very_happy", feeling(VeryHappy)},
                        {"icon_face_happy", "statistics_happy", feeling(Happy)},
                        {"icon_face_neutral", "statistics_neutral", feeling(Neutral)},
                        {"icon_face_sad", "statistics_sad", static_cast<int64_t>(all.size()) - contented},
                        {"card_common", "statistics_common", ofRarity(CardRarity::Common)},
                        {"card_uncommon", "statistics_uncommon", ofRarity(CardRarity::Uncommon)},
                        {"card_rare", "statistics_rare", ofRarity(CardRarity::Rare)},
                        {"card_unique", "statistics_unique", ofRarity(CardRarity::Unique)},
                        {"icon_release", "statistics_released", Statistic(StatisticTypes::Releases)},
                        {"icon_trade", "statistics_traded", Statistic(StatisticTypes::Traded)},
                        {"icon_breeding", "statistics_bred", Statistic(StatisticTypes::Breed)},
                        {"icon_baby", "statistics_babies", count([](const auto* each) { return each->IsBaby(); })}});
}

// An enclosure counts for the first of its kinds in this order; one without any, as ice.
void StatisticsWindow::ShowEnclosures() {
    struct Kind {
        uint32_t Bit;
        const char* Name;
    };
    using namespace AnimalsEnclosuresCategory;
    // The order decides: an enclosure for both forest and water counts as forest. The entry with
    // Bit 0 matches everything and has to stay last, or the kinds after it would never be reached.
    static constexpr std::array Kinds{
        Kind{Grass, "grass"},   Kind{Forrest, "forest"}, Kind{Rocks, "rocks"},       Kind{Savanna, "savanna"},
        Kind{Water, "water"},   Kind{Jungle, "jungle"},  Kind{Aquarium, "aquarium"}, Kind{Terrarium, "terrarium"},
        Kind{Aviary, "aviary"}, Kind{0, "ice"}};
    std::vector<Figure> figures;
    for (const Kind& kind : Kinds) {
        // Water has an icon name of its own; the other kinds use their name, as in "icon_grass".
        const std::string icon = std::string("icon_") + (kind.Bit == Water ? "water_enclosure" : kind.Name);
        figures.push_back({icon, std::string("statistics_") + kind.Name});
    }
    const auto all = ShownPark().GetModules<EnclosureDataProvider>(GameEntityType::Enclosures);
    for (const EnclosureDataProvider* enclosure : all) {
        const auto* kind =
            std::ranges::find_if(Kinds, [types = enclosure->Template().EnclosureTypes](const Kind& each) {
                return each.Bit == 0 || (each.Bit & types) != 0;
            });
        // figures was filled in the order of Kinds, so the place of the kind is also the place of
        // its figure.
        ++figures[static_cast<size_t>(kind - Kinds.begin())].Amount;
    }
    enclosures.UpdateData(figures);
    enclosuresTitle->SetText(TitleWithAmount("statistics_window_enclosures", static_cast<int64_t>(all.size())));
    const auto things = static_cast<int64_t>(ShownPark().GetEntitiesOfType(GameEntityType::EnclosureObjects).size());
    enclosureObjects->SetText(TitleWithAmount("statistics_window_enclosure_objects_label", things));
}

void StatisticsWindow::ShowObjects() {
    const auto buildings = ShownPark().GetModules<BuildingDataProvider>(GameEntityType::Buildings);
    // Any of the given types will do: food stalls, shops and souvenir stands make one figure.
    // Buildings of types not named below appear in none of them.
    const auto count = [&buildings](std::vector<BuildingType> types) {
        return std::ranges::count_if(buildings,
                                     [&](const auto* each) { return std::ranges::count(types, each->Type()); });
    };
    using enum BuildingType;
    // Decorations are counted as entities of their own type, not among the buildings.
    const auto decorations = static_cast<int64_t>(ShownPark().GetEntitiesOfType(GameEntityType::Decorations).size());
    objects.UpdateData({{"icon_tree", "statistics_decorations", decorations},
                        {"icon_food", "statistics_shops", count({Food, Shop, Souvenir})},
                        {"icon_toilet", "statistics_toilets", count({Toilet})},
                        {"icon_wastebin", "statistics_dustbins", count({Trash})}});
}

void StatisticsWindow::ShowSpecies() {
    std::vector<CardPointer> sold = Service<ICardManager>()->GetCards();
    // Only animals that are in the shop make up the list and the total. A species that isn't sold
    // is left out, even if it lives in the park.
    std::erase_if(sold, [](const CardPointer& card) { return card->Type != CardType::Animal || !card->InShop; });
    const std::vector<ShopCard> all = MakeShopCards(sold, Service<IInstanceManager>()->Current());
    // Counts species, not animals: five of one species add 1. The title sets this against the
    // number of species on sale.
    const auto held = std::ranges::count_if(all, [](const ShopCard& each) { return each.InPark > 0; });
    species.UpdateData(all);
    speciesTitle->SetText(Loca::Get("statistics_window_species_label", {{"amount", held}, {"total", all.size()}}));
}

}  // namespace Verantis::Pavilo
