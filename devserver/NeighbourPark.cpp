/*
 * Lays out a neighbour's park from a plan of letters, a landscape and their level. Build goes
 * through its steps once and in a fixed order: paths, enclosures, shops and sights, large
 * buildings, then furniture and plants on the ground that is left. The steps share two sets of
 * cells, `paths` for what has to stand near a path and `inFront` for ground where something tall
 * would block a view, and one random generator seeded with the neighbour's id. They draw from it
 * in turn, so one draw more or less changes what comes after it.
 */
#include "devserver/NeighbourPark.h"

#include <algorithm>
#include <array>
#include <map>
#include <random>
#include <set>

#include "devserver/Catalogue.h"
#include "devserver/Gardener.h"

namespace DevServer {

namespace {

// A plan has a letter for two by two cells: "+" paths and "=" paved ones, a capital letter an enclosure and the small
// one the path that leads there, "s" a shop, nine "*" a sight among flowers, "." nature. Enclosures are built in the
// order of the alphabet, level by level.
class Planner {
public:
    // The members are initialised in the order of their declaration, and some need earlier ones:
    // `landscape` reads through `world`, `area` counts expansions from `level`, and `gardener`
    // takes `area`. With three expansions, 3 / 2 = 1 lies to the left and the other two to the
    // right.
    Planner(World& world, const JsonObject& neighbour, int64_t level)
        : world(world),
          neighbour(neighbour),
          landscape(Data().at("landscapes").at(neighbour.at("landscape").as_string()).as_object()),
          level(level),
          random(static_cast<uint32_t>(Whole(neighbour, "id"))),
          area{UsualArea.X - Expansion * (Expansions() / 2), UsualArea.Y, UsualArea.Width + Expansion * Expansions(),
               UsualArea.Height},
          gardener(world, area, Expansions()) {
        const JsonList& layouts = Data().at("layouts").as_array();
        const auto id = static_cast<size_t>(Whole(neighbour, "id"));
        for (const Json& row : layouts[id % layouts.size()].as_array()) rows.emplace_back(row.as_string());
        // Each round through the layouts switches between plain and mirrored. With 3 layouts, id 1
        // gets layout 1 as drawn and id 4 the same one mirrored, as 4 / 3 is odd.
        if (id / layouts.size() % 2 == 1) {
            for (std::string& row : rows) std::ranges::reverse(row);
        }
    }

    JsonObject Build() {
        LayPaths();
        BuildEnclosures();
        // Both ends are copied before Expand adds cells to `paths`. They are the first and last
        // cell in the order of the set, so the plan must have at least one path. Expand also needs
        // the species that BuildEnclosures has chosen.
        const Place first = *paths.begin();
        const Place last = *paths.rbegin();
        Expand(last, UsualArea.X + UsualArea.Width, 1);
        Expand(first, UsualArea.X, -1);
        ForEachUnit([this](char letter, Place place) {
            if (letter == 's') PutShop(place);
            if (letter == '*') PutSight(place);
        });
        // After the shops and sights, because it keeps off the cells that they have added to
        // `inFront`. The groves come last for the same reason: they read both sets when these are
        // complete.
        PutBuildings();
        LinePaths();
        PlantGroves();
        return gardener.Finish();
    }

private:
    using Types = std::vector<std::string>;
    static constexpr int Unit = 2;
    static constexpr int Expansion = 20;

    // None below level 12, one from 12, two from 18 and four from 30 on: 30 / 6 - 1 = 4.
    int Expansions() const { return static_cast<int>(std::clamp(level / 6 - 1, int64_t{0}, int64_t{4})); }

    const Json& Data() const { return world.Data("neighbour-parks"); }

    template <class Visit>
    void ForEachUnit(Visit visit) {
        for (size_t y = 0; y < rows.size(); ++y) {
            for (size_t x = 0; x < rows[y].size(); ++x) {
                visit(rows[y][x],
                      Place{UsualArea.X + Unit * static_cast<int>(x), UsualArea.Y + Unit * static_cast<int>(y)});
            }
        }
    }

    // `count` must not be 0, so OneOf needs a list that has something in it.
    int Random(size_t count) { return static_cast<int>(random() % count); }
    template <class Values>
    const auto& OneOf(const Values& values) {
        return values[static_cast<size_t>(Random(values.size()))];
    }

    // --- What the neighbour can have

    int64_t LevelOf(const JsonObject& prototype) const {
        // What has no card counts as level 0, and so every neighbour can have it.
        const JsonObject* card = FindCard(world, Whole(prototype, "card_id"));
        return card ? Whole(*card, "level") : 0;
    }
    bool CanHave(const ObjectKind& kind, std::string_view type) const {
        const JsonObject* prototype = FindPrototype(world, kind, type);
        return prototype && LevelOf(*prototype) <= level;
    }
    Types Available(const ObjectKind& kind, const Types& types) const {
        Types available;
        std::ranges::copy_if(types, std::back_inserter(available),
                             [&](const std::string& type) { return CanHave(kind, type); });
        // The result is never empty: when the level allows nothing, the first type is taken all
        // the same. Callers divide by the size of this list or take its front, so `types` itself
        // must have an entry.
        return available.empty() ? Types{types.front()} : available;
    }
    Types Plants(std::string_view group) const {
        return Available(Decorations, boost::json::value_to<Types>(landscape.at(group)));
    }

    // --- Paths

    char LastLot() const { return static_cast<char>('A' + std::min(int64_t{7}, 1 + level / 4)); }

    void LayPaths() {
        ForEachUnit([this](char letter, Place place) {
            // A small letter becomes a path together with its enclosure. LastLot is 'B' up to
            // level 3, 'C' from level 4 and 'H' from level 24 on, so at level 5 "a" to "c" are
            // paths and "d" is still left out. The "s" of a shop lies behind 'h' and is never
            // taken for a path.
            const bool isPath = letter == '+' || letter == '=' || (letter >= 'a' && letter <= LastLot() - 'A' + 'a');
            if (!isPath) return;
            // The gardener counts paths in tiles of two by two cells, while `paths` holds the
            // single cells, so that distances can be measured in cells.
            gardener.Path(place.X / Unit, place.Y / Unit, Whole(landscape, letter == '=' ? "plaza" : "path"));
            for (const Place& cell : Rectangle(place.X, place.Y, Unit, Unit)) paths.insert(cell);
        });
    }

    // Lamps, benches and flowers beside them, now and then.
    void LinePaths() {
        const Types flowers = Plants("flowers");
        const Types lowPlants = Plants("bushes");
        int distance = 0;
        for (const Place& path : paths) {
            for (const Place& step : {Place{-1, 0}, Place{1, 0}, Place{0, -1}, Place{0, 1}}) {
                const Place side{path.X + step.X, path.Y + step.Y};
                // The count goes up last in the condition, so only free sides are counted and
                // every fourth of them gets something. A cell between two paths can be counted
                // twice.
                if (side.Y >= LastRow - 1 || !gardener.IsFree({side}) || ++distance % 4 != 0) continue;
                const std::array<std::string, 6> furniture{"lamp",           OneOf(flowers), "bench",
                                                           OneOf(lowPlants), OneOf(flowers), "wastebin"};
                // The count is 4, 8, 12 and so on here, which gives the entries 1, 2, 3: flowers
                // first, then a bench. The lamp, entry 0, comes at 24.
                gardener.Put(furniture[static_cast<size_t>(distance / 4) % furniture.size()], side.X, side.Y,
                             step.X != 0);
            }
        }
    }

    // --- Enclosures

    void BuildEnclosures() {
        // A map, because its order is that of the letters: species are handed out in this order,
        // so the favourite lives in the first lot.
        std::map<char, Places> lots;
        ForEachUnit([&](char letter, Place place) {
            if (letter < 'A' || letter > LastLot()) return;
            for (const Place& cell : Rectangle(place.X, place.Y, Unit, Unit)) lots[letter].push_back(cell);
        });
        species = ChooseSpecies();
        for (const auto& [letter, places] : lots) BuildEnclosure(places);
    }

    // Beside the usual ground a path goes on, with an enclosure at both sides of it for each expansion.
    void Expand(Place end, int edge, int direction) {
        constexpr int Width = 12;
        constexpr int Height = 8;
        // Back to the first row of the two that a path tile covers, since `end` may be either of
        // them.
        const int y = end.Y - end.Y % Unit;
        for (int x = end.X - end.X % Unit + Unit * direction; x > area.X + 4 && x < area.X + area.Width - 6;
             x += Unit * direction) {
            const Places cells = Rectangle(x, y, Unit, Unit);
            // Something in the way ends the path, and then this side gets no enclosures either, as
            // nothing would lead to them.
            if (!gardener.IsFree(cells)) return;
            gardener.Path(x / Unit, y / Unit, Whole(landscape, "path"));
            paths.insert(cells.begin(), cells.end());
        }
        // An expansion of 20 cells holds one enclosure of 12 on each side of the path, beginning 2
        // cells behind the usual edge. Without an expansion on this side the first `x` already
        // fails the test: to the right, edge + 2 + 12 is beyond the area.
        for (int x = direction > 0 ? edge + 2 : edge - 2 - Width; x > area.X && x + Width < area.X + area.Width;
             x += Expansion * direction) {
            // The upper one ends right above the path and the lower one begins right below its two
            // rows.
            for (const int top : {y - Height, y + Unit}) {
                const Places places = Rectangle(x, top, Width, Height);
                if (top + Height <= LastRow && gardener.IsFree(places)) BuildEnclosure(places);
            }
        }
    }

    // The favourite first, then what belongs into the landscape.
    Types ChooseSpecies() {
        // The favourite is taken whatever its level. It is then removed from the others, so that
        // it does not come twice in a round.
        Types chosen{Text(neighbour, "avatar")};
        Types others = Available(Animals, boost::json::value_to<Types>(landscape.at("animals")));
        std::erase(others, chosen.front());
        std::shuffle(others.begin(), others.end(), random);
        chosen.insert(chosen.end(), others.begin(), others.end());
        return chosen;
    }

    // The enclosure types are bits, and one in common is enough. The first that fits is taken even
    // above the neighbour's level, so there is a choice as long as any fits at all; later ones
    // have to be within the level. At level 5, fitting ones of levels 9, 3 and 12 leave the first
    // two to choose from.
    const JsonObject& EnclosureFor(const JsonObject& animal) {
        std::vector<const JsonObject*> fitting;
        for (const Json& each : Prototypes(world).at(Enclosures.Prototypes).as_array()) {
            const bool fits = (Whole(each.at("enclosure_types")) & Whole(animal, "allowed_enclosure_types")) != 0;
            if (fits && (fitting.empty() || LevelOf(each.as_object()) <= level)) fitting.push_back(&each.as_object());
        }
        return *OneOf(fitting);
    }

    // Species are taken in turn, and the count goes on from the lots of the plan to those of the
    // expansions, so one comes again only when the list has been used up.
    void BuildEnclosure(const Places& places) {
        const std::string& inhabitants = species[speciesCount++ % species.size()];
        const JsonObject& animal = *FindPrototype(world, Animals, inhabitants);
        const JsonObject& enclosure = EnclosureFor(animal);
        const int64_t id = gardener.Enclose(Text(enclosure, "game_object_type"), places);
        // The front is towards larger X and Y. The cell (10, 10) marks (11, 10), (10, 11), (11,
        // 11) and the same at two steps; marks that fall on the enclosure itself do no harm, as
        // its ground is taken anyway.
        for (const Place& place : places) {
            for (int step = 1; step <= 2; ++step) {
                for (const Place& front : {Place{step, 0}, Place{0, step}, Place{step, step}}) {
                    inFront.insert({place.X + front.X, place.Y + front.Y});
                }
            }
        }
        // Having both diagonal neighbours in the enclosure leaves out its border. Of 12 by 8
        // cells, 10 by 6 remain.
        const std::set<Place> all(places.begin(), places.end());
        Places inside;
        std::ranges::copy_if(places, std::back_inserter(inside), [&all](const Place& place) {
            return all.contains({place.X - 1, place.Y - 1}) && all.contains({place.X + 1, place.Y + 1});
        });
        std::ranges::sort(inside, {}, [](const Place& place) { return place.X + place.Y; });  // The back first.
        // PlantInside takes the cells it uses out of `inside`, so the animals that follow get the
        // rest. The sorting above must come first, because PlantInside picks front and back by
        // position.
        PlantInside(id, Whole(enclosure, "enclosure_types"), inside);
        Populate(id, inhabitants, animal, inside);
    }

    // Trees at the back and something low at the front, so that the animals stay in view.
    void PlantInside(int64_t enclosure, int64_t habitat, Places& inside) {
        Types trees;
        Types low;
        for (const Json& each : Prototypes(world).at(Decorations.Prototypes).as_array()) {
            const std::string type = Text(each.at("game_object_type"));
            const JsonObject* plant = FindPrototype(world, EnclosureDecorations, type + "_inside");
            // The form with "_inside" tells which habitats suit the plant, but the level is that
            // of the plain decoration.
            if (!plant || (Whole(*plant, "allowed_enclosure_types") & habitat) == 0 || !CanHave(Decorations, type))
                continue;
            (type.starts_with("tree_") || type == "bamboo" ? trees : low).push_back(type);
        }
        const auto plant = [&](const Types& types, size_t place) {
            if (types.empty()) return;
            gardener.PutInside(enclosure, OneOf(types), inside[place]);
            inside.erase(inside.begin() + static_cast<std::ptrdiff_t>(place));
        };
        // The positions are not checked against the size: two trees go first, then position 11 can
        // be asked for, so an enclosure needs at least 14 cells inside. The last plant takes the
        // foremost cell that is left.
        plant(trees, 0);
        plant(trees, size_t{1} + static_cast<size_t>(Random(5)));
        plant(low, size_t{6} + static_cast<size_t>(Random(6)));
        plant(low, inside.size() - 1);
    }

    // A herd with room between its members.
    void Populate(int64_t enclosure, const std::string& inhabitants, const JsonObject& animal, Places inside) {
        const int64_t space = std::max(int64_t{1}, Whole(animal, "required_space"));
        const int64_t most = std::min(Whole(animal, "max_roommates"), static_cast<int64_t>(inside.size()) / space);
        // For an animal that needs 4 cells, with 56 free and 6 roommates allowed, `most` is min(6,
        // 14) = 6 and the herd 2 to 4. The lower limit of 1 for the space keeps the division from
        // failing on 0.
        const int64_t herd = std::min(most, (space > 3 ? 2 : 4) + int64_t{Random(3)});
        const int width = space > 3 ? 4 : 2;
        for (int64_t count = 0; count < herd && !inside.empty(); ++count) {
            const Place place = OneOf(inside);
            // The last of a herd of three or more is a baby; a pair has none. When the cells run
            // out early, the herd stays smaller and the baby is missing.
            const bool isBaby = count > 1 && count + 1 == herd;
            gardener.PutInside(enclosure, isBaby ? inhabitants + "_baby" : inhabitants, place);
            std::erase_if(inside, [&](const Place& each) { return Cover(each, place, width); });
        }
    }

    // --- Shops and sights

    void PutShop(Place place) {
        // A shop whose path is not open yet is left out until the level brings the path.
        if (!IsNearPath(place, 3)) return;
        static const Types order{"toilet",        "icecream_stand", "food_stall",
                                 "balloon_stand", "souvenir_shop",  "restaurant"};
        const Types shops = Available(Buildings, order);
        const std::string& shop = shops[shopCount++ % shops.size()];
        const JsonObject& building = *FindPrototype(world, Buildings, shop);
        const auto width = static_cast<int>(Whole(building, "width"));
        const bool fits = gardener.IsFree(Rectangle(place.X, place.Y, width, width));
        // The turn has moved on even when the shop had no room, so the next "s" gets the next kind
        // and not the same one again.
        PutInView(fits ? shop : "icecream_stand", place);
    }

    // Large buildings stand beside the paths, wherever there is room.
    void PutBuildings() {
        static const Types order{"office", "breeding_station", "museum", "zoo_train"};
        for (const std::string& type : order) {
            if (!CanHave(Buildings, type)) continue;
            const JsonObject& building = *FindPrototype(world, Buildings, type);
            const auto width = static_cast<int>(Whole(building, "width"));
            Places choice;
            for (const Place& place : Rectangle(UsualArea.X + 1, UsualArea.Y + 1, 44, 36)) {
                // One cell more on every side, so that a building does not touch its surroundings.
                const Places ground = Rectangle(place.X - 1, place.Y - 1, width + 2, width + 2);
                const bool hides =
                    std::ranges::any_of(ground, [this](const Place& each) { return inFront.contains(each); });
                // Measured from the middle: a building of width 4 looks 2 + 2 = 4 cells around it.
                // All suitable places are collected before one is drawn; if there are none, the
                // building is left out.
                if (!hides && gardener.IsFree(ground) &&
                    IsNearPath({place.X + width / 2, place.Y + width / 2}, width / 2 + 2)) {
                    choice.push_back(place);
                }
            }
            if (!choice.empty()) PutInView(type, OneOf(choice));
        }
    }

    void PutInView(const std::string& type, Place place) {
        gardener.Put(type, place.X, place.Y);
        for (const Place& front : Rectangle(place.X, place.Y, 7, 7)) inFront.insert(front);
    }

    // The plan has nine letters for it; the first one finds the ground free.
    void PutSight(Place place) {
        constexpr int Size = 3 * Unit;
        if (!gardener.IsFree(Rectangle(place.X, place.Y, Size, Size))) return;
        struct Sight {
            const char* Type;
            const ObjectKind& Kind;
            int Width;
        };
        static constexpr std::array Sights{Sight{"fountain", Decorations, 3},   Sight{"carousel", Landmarks, 3},
                                           Sight{"pond", Decorations, 3},       Sight{"lion_statue", Decorations, 2},
                                           Sight{"ferris_wheel", Landmarks, 4}, Sight{"gazebo", Decorations, 3}};
        std::vector<const Sight*> available;
        for (const Sight& sight : Sights) {
            if (CanHave(sight.Kind, sight.Type)) available.push_back(&sight);
        }
        // At a level too low for any sight, a tree stands in the middle of the flowers.
        if (available.empty()) {
            gardener.Put(Plants("trees").front(), place.X + Size / 2, place.Y + Size / 2);
        } else {
            // Starting from the id gives neighbours different first sights. With 4 to choose from,
            // id 7 gets entry 3 first and entry 0 for a second sight.
            const Sight& sight =
                *available[(static_cast<size_t>(Whole(neighbour, "id")) + sightCount++) % available.size()];
            // Centres the sight on its 6 cells: 1 free beside a width of 3 or 4, and 2 beside a
            // width of 2.
            const int margin = (Size - sight.Width) / 2;
            gardener.Put(sight.Type, place.X + margin, place.Y + margin);
        }
        const Types flowers = Plants("flowers");
        gardener.PutFlowerBed(place, Size, {Plants("bushes").front(), flowers.front(), flowers.back()});
        for (const Place& front : Rectangle(place.X, place.Y, Size + 4, Size + 4)) inFront.insert(front);
    }

    // --- Nature

    // Groves of one kind each: thick at the edge of the park and where nothing is built yet.
    void PlantGroves() {
        for (int grove = 0; grove < 24 + 22 * Expansions(); ++grove) {
            const int anywhere = area.X + Random(static_cast<size_t>(area.Width));
            // `anywhere` stands twice, so half of the groves are spread over the width and a
            // quarter is at either edge.
            const std::array edges{area.X + 2, area.X + area.Width - 3, anywhere, anywhere};
            PlantGrove({OneOf(edges), area.Y + Random(42)}, 3);
        }
        ForEachUnit([this](char letter, Place place) {
            // Lots that the level has not opened yet, at level 4 those from "D" to "H", grow wild
            // here and there.
            if (letter > LastLot() && letter <= 'H' && Random(7) == 0) PlantGrove(place, 3);
            if (letter == '.' && Random(5) == 0) PlantGrove(place, 1);
        });
    }
    void PlantGrove(Place centre, int radius) {
        const std::string tree = OneOf(Plants("trees"));
        const std::string low = OneOf(Plants(Random(2) == 0 ? "flowers" : "bushes"));
        for (int count = radius + Random(4); count > 0; --count) {
            const size_t width = 2 * static_cast<size_t>(radius) + 1;
            const Place place{centre.X + Random(width) - radius, centre.Y + Random(width) - radius};
            // Something low is also used for every third plant, so that a grove has undergrowth:
            // of six, those with count 4 and 1. What Put finds no room for is not tried again, so
            // groves get thinner on built ground.
            const bool hides = inFront.contains(place) || IsNearPath(place, 1);
            if (place.Y < LastRow) gardener.Put(hides || count % 3 == 1 ? low : tree, place.X, place.Y);
        }
    }
    // A square around the place, not a circle: distance 1 looks at nine cells.
    bool IsNearPath(Place place, int distance) const {
        return std::ranges::any_of(
            Rectangle(place.X - distance, place.Y - distance, 2 * distance + 1, 2 * distance + 1),
            [this](const Place& each) { return paths.contains(each); });
    }

    World& world;
    const JsonObject& neighbour;
    const JsonObject& landscape;
    int64_t level;
    std::mt19937 random;
    const Area area;
    Gardener gardener;
    std::vector<std::string> rows;
    std::set<Place> paths;
    std::set<Place> inFront;  // Of enclosures and sights: trees would hide them.
    Types species;
    size_t speciesCount = 0;
    size_t shopCount = 0;
    size_t sightCount = 0;
};

}  // namespace

JsonObject NeighbourPark(World& world, const JsonObject& neighbour, int64_t level) {
    return Planner(world, neighbour, level).Build();
}

}  // namespace DevServer
