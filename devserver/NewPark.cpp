/*
 * Builds the park that a player starts with from a named plan in the data. Without a "seed" the
 * plan is drawn by hand: its enclosures come first, then its letters are put down cell by cell,
 * and levels and earnings are written into the finished record. With a "seed" it is the large
 * park: paths divide the ground into squares, each gets a theme by chance, and scattered plants
 * fill up to the wanted number of objects. Both let a Gardener place things and hand out what its
 * Finish returns.
 */
#include "devserver/NewPark.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <random>
#include <stdexcept>

#include "devserver/Gardener.h"
#include "devserver/World.h"

namespace DevServer {

namespace {

// --- Parks drawn by hand

// A plan has a letter for each cell. Digits are paths, by their prototype, four cells each; "#" and "_" the cells of an
// enclosure; "." is grass. All other letters stand at the first cell of what the legend names. "levels" are how fed,
// clean, busy and watered they are, in turns, so that there is always something to do, "needs" those of the animals
// where that matters; "earned" lies in each till.
// "tanks" says who is in the tanks of its vivarium houses, from the first row on, and "owner" what its player has in
// place of what lies in data/new-player.
class Plan {
public:
    Plan(World& world, const JsonObject& plan) : world(world), plan(plan), gardener(world, UsualArea, 0) {}

    JsonObject Build() {
        // Enclosures before the letters, because Put looks up in `enclosureAt` whether a letter
        // stands inside of one. The tanks are filled after the letters, when everything that can
        // be a tank has been placed.
        for (const Json& enclosure : ReadList(plan, "enclosures")) Enclose(enclosure.as_object());
        int y = 0;
        for (const Json& row : ReadList(plan, "plan")) {
            int x = 0;
            // A cell is one char, so the letters of a plan must be single bytes.
            for (const char letter : row.as_string()) Put(letter, {UsualArea.X + x++, UsualArea.Y + y});
            ++y;
        }
        FillTanks();
        JsonObject park = gardener.Finish();
        if (plan.contains("levels")) SetLevels(park);
        if (plan.contains("earned")) SetEarned(park);
        return park;
    }

private:
    void Enclose(const JsonObject& enclosure) {
        Places places;
        // An area is x, y, width and height, counted from the corner of the usual ground. Several
        // together make one enclosure that need not be a rectangle.
        for (const Json& area : enclosure.at("areas").as_array()) {
            const auto number = [&area](size_t index) { return static_cast<int>(Whole(area.at(index))); };
            const Places more = Rectangle(UsualArea.X + number(0), UsualArea.Y + number(1), number(2), number(3));
            places.insert(places.end(), more.begin(), more.end());
        }
        const int64_t id = gardener.Enclose(Text(enclosure, "type"), places);
        // A plan that does not fit stops the building with an error, so that a mistake in the data
        // shows at once and not as a park with gaps.
        if (id == 0) throw std::runtime_error("an enclosure of a plan has no room");
        for (const Place& place : places) enclosureAt[place] = id;
    }

    void FillTanks() {
        const JsonList& tanks = ReadList(plan, "tanks");
        size_t next = 0;
        for (Json& enclosure : gardener.Records(Enclosures)) {
            // Enclosures that are no tanks use up no entry. Tanks beyond the last entry stay as
            // they are, and entries beyond the last tank are ignored.
            if (!IsTank(enclosure.as_object()) || next == tanks.size()) continue;
            gardener.FillTank(enclosure.as_object(), tanks[next++].as_array());
        }
    }

    void SetLevels(JsonObject& park) const {
        // Goes on over all records and kinds and never starts again: with five levels and two per
        // record, the first record gets entries 0 and 1, the second 2 and 3, the third 4 and 0.
        size_t next = 0;
        for (const std::string records : {"animals", "decorations", "enclosure_decoration"}) {
            // "needs" takes effect only in a plan that has "levels" too, as Build does not come
            // here otherwise. Neither list may be empty, because its size is divided by.
            const bool hasOwn = records == "animals" && plan.contains("needs");
            const JsonList& levels = ReadList(plan, hasOwn ? "needs" : "levels");
            for (Json& record : List(park, records)) {
                for (const char* level : {"current_food", "current_care", "current_fun", "current_water"}) {
                    // A record keeps to the levels it already has; none is added, and one that is
                    // missing takes no turn.
                    if (!record.as_object().contains(level)) continue;
                    record.as_object()[level] = Number(levels[next++ % levels.size()]);
                }
            }
        }
    }
    void SetEarned(JsonObject& park) const {
        Object(park, "park")["money"] = Whole(plan, "earned");
        for (Json& building : List(park, "buildings")) {
            JsonObject& record = building.as_object();
            // A building without income has no till and stays as it is.
            if (Number(PrototypeOf(world, Buildings, record), "income") > 0) record["money"] = Number(plan, "earned");
        }
    }

    void Put(char letter, Place place) {
        if (letter == '.' || letter == '#' || letter == '_') return;
        if (letter >= '1' && letter <= '9') {
            // A path tile covers four cells, and the one with even coordinates lays it. A "3" at
            // (10, 6), (11, 6), (10, 7) and (11, 7) gives a single Path(5, 3, 3); a block of
            // digits that starts at an odd cell would be torn apart.
            if (place.X % 2 == 0 && place.Y % 2 == 0) gardener.Path(place.X / 2, place.Y / 2, letter - '0');
            return;
        }
        std::string type = Text(plan.at("legend").as_object(), std::string_view(&letter, 1));
        // Inside an enclosure the name from the legend is used whole: the ending " flipped" is
        // understood only for what stands outside.
        if (const auto enclosure = enclosureAt.find(place); enclosure != enclosureAt.end()) {
            return gardener.PutInside(enclosure->second, type, place);
        }
        // Without the ending this is npos, and substr(0, npos) keeps the whole name. "bench
        // flipped" gives 5 and so "bench".
        const size_t flipped = type.find(" flipped");
        if (gardener.Put(type.substr(0, flipped), place.X, place.Y, flipped != std::string::npos) == 0) {
            throw std::runtime_error("no room for a " + type + " of a plan");
        }
    }

    World& world;
    const JsonObject& plan;
    Gardener gardener;
    std::map<Place, int64_t> enclosureAt;
};

// --- The largest park

// Paths divide it into squares, and each square has a theme.
class LargePark {
public:
    LargePark(World& world, const JsonObject& plan)
        : objects(static_cast<size_t>(Whole(plan, "objects"))),
          random(static_cast<uint32_t>(Whole(plan, "seed"))),
          gardener(world, LargestArea, 18) {}

    // The paths leave out the plaza, and the plaza is finished before the squares are filled, so
    // that these find its ground taken. The scattering at the end brings the count up to
    // `objects`, which must be a number that the garden has room for: nothing else ends that loop.
    JsonObject Build() {
        LayPaths();
        LayPlaza();
        for (int x = LargestArea.X; x + Square < LargestArea.X + LargestArea.Width; x += Square) {
            // The first two cells of a square, to the left and above, are path; 16 by 16 cells
            // remain.
            for (int y = LargestArea.Y; y < LastRow; y += Square) FillSquare(x + 2, y + 2);
        }
        const Area garden{LargestArea.X, LargestArea.Y, LargestArea.Width, LastRow - LargestArea.Y};
        while (gardener.Count() < objects) Scatter(trees, garden, 1);
        return gardener.Finish();
    }

private:
    using Types = std::vector<std::string_view>;
    struct Landscape {  // Of one species.
        std::string_view Enclosure;
        Types Animals;
        Types Plants;
        int Width = 2;  // Of the animals, in cells.
    };
    static constexpr int Square = 18;  // Cells, the path at two of its sides included.

    int Random(size_t count) { return static_cast<int>(random() % count); }
    std::string_view OneOf(const Types& types) { return types[static_cast<size_t>(Random(types.size()))]; }

    void LayPaths() {
        constexpr int Step = Square / 2;
        const int left = LargestArea.X / 2;
        const int top = LargestArea.Y / 2;
        for (int x = left; x < left + LargestArea.Width / 2; ++x) {
            for (int y = top; 2 * y < LastRow; ++y) {
                const bool column = (x - left) % Step == 0;
                const bool row = (y - top) % Step == 0;
                // Crossings have a prototype of their own, and the stretches between them change
                // from 1 to 3 from square to square. Adding 16 keeps the remainder from turning
                // negative left of or above 0: at x = -9 and y = 0 it is 15 % 3 = 0, so prototype
                // 1.
                if ((column || row) && !IsPlaza(x, y))
                    gardener.Path(x, y, column && row ? 6 : 1 + (x / Step + y / Step + 16) % 3);
            }
        }
        // The way to the gate goes on below the last row, where the grid has ended.
        for (int y = LastRow / 2; y <= GateEnd; ++y) gardener.Path(Gate, y, 3);
    }

    // Right behind the gate, between two enclosures: the first that a visitor sees.
    static constexpr Place Plaza{2 * (Gate - 3), 76};
    static constexpr int PlazaSize = 14;
    // Takes path tiles, while Plaza is given in cells; hence the doubling. The 14 cells are 7
    // tiles, three on either side of the gate's column.
    static bool IsPlaza(int pathX, int pathY) {
        return 2 * pathX >= Plaza.X && 2 * pathX < Plaza.X + PlazaSize && 2 * pathY >= Plaza.Y &&
               2 * pathY < Plaza.Y + PlazaSize;
    }
    void LayPlaza() {
        const Place bed{Plaza.X + 4, Plaza.Y + 4};
        for (const Place& tile : Rectangle(Plaza.X / 2, Plaza.Y / 2, PlazaSize / 2, PlazaSize / 2)) {
            // Leaves 3 by 3 tiles in the middle unpaved for the bed of 6 by 6 cells. With bed.Y =
            // 80 the rows 40, 41 and 42 pass, as 2 * 39 - 82 = -4 and 2 * 43 - 82 = 4 are just
            // outside.
            const bool isBed = std::abs(tile.X - Gate) < 2 && std::abs(2 * tile.Y - bed.Y - 2) < 4;
            if (!isBed) gardener.Path(tile.X, tile.Y, 6);
        }
        for (const int corner : {0, 5}) {
            gardener.Put("lamp", bed.X + corner, bed.Y);
            gardener.Put("lamp", bed.X + corner, bed.Y + 5);
        }
        for (const int seat : {2, 3}) {
            gardener.Put("bench", bed.X + seat, bed.Y + 5);
            gardener.Put("bench", bed.X + 5, bed.Y + seat, /*flipped=*/true);
        }
        gardener.PutFlowerBed(bed, 6, {"bush_round", "flowers_red", "flowers_yellow"});
        gardener.Put("fountain", bed.X + 1, bed.Y + 1);
        gardener.Put("souvenir_shop", Plaza.X - 3, Plaza.Y + PlazaSize - 3);
        gardener.Put("icecream_stand", Plaza.X + PlazaSize, Plaza.Y + PlazaSize - 2);
        // The enclosures take the upper 8 rows beside the plaza, and the two shops stand further
        // down, from row 11 and 12 on.
        Enclose(Plaza.X - 10, Plaza.Y, 8);
        Enclose(Plaza.X + PlazaSize + 1, Plaza.Y, 8);
    }

    void FillSquare(int x, int y) {
        const Area inside{x, y, Square - 2, Square - 2};
        // Where something already stands, a square gets flowers in its gaps and no theme.
        if (!gardener.IsFree(Rectangle(x, y, Square - 2, Square - 2))) return Scatter(flowers, inside, 14);
        const int theme = Random(8);
        if (theme == 0) {
            gardener.Put("fountain", x + 6, y + 6);
            Scatter(flowers, inside, 14);
        } else if (theme == 1) {
            Scatter(shops, {x, y, Square - 4, Square - 4}, 5);  // They are up to three cells wide.
        } else if (theme == 2) {
            Scatter(trees, inside, 10);
        } else {
            // Five of the eight themes end here, so enclosures are the most frequent. A size of 12
            // still leaves two cells free all around: 2 + 12 + 2 = 16.
            Enclose(x + 2, y + 2, 8 + 4 * Random(2));
        }
        Scatter(furniture, inside, 3);
        Scatter(trees, inside, 5);
    }

    // The ground has to be free, since the id is used without a look at it; FillSquare tests this
    // before it calls.
    void Enclose(int x, int y, int size) {
        const Landscape& landscape = landscapes[static_cast<size_t>(Random(landscapes.size()))];
        const int64_t id = gardener.Enclose(landscape.Enclosure, Rectangle(x, y, size, size));
        // Without the border, a size of 8 has 36 cells inside. The first of them goes to the plant
        // and is taken out, so that no animal is put on it.
        Places inside = Rectangle(x + 1, y + 1, size - 2, size - 2);
        gardener.PutInside(id, landscape.Plants.front(), inside.front());  // At the back.
        inside.erase(inside.begin());
        // Six animals, then four plants. Each takes the cells around it out of the choice, so
        // large animals may use up the room before ten are placed, and then the plants are fewer
        // or missing.
        for (int i = 0; i < 10 && !inside.empty(); ++i) {
            const Place place = inside[static_cast<size_t>(Random(inside.size()))];
            gardener.PutInside(id, OneOf(i < 6 ? landscape.Animals : landscape.Plants), place);
            std::erase_if(inside, [&](const Place& each) { return Cover(each, place, landscape.Width); });
        }
    }

    void Scatter(const Types& types, const Area& area, int count) {
        // Only what found room counts, while every attempt uses up a try. After 200 of them it
        // gives up quietly, so a crowded area may get less than `count`.
        for (int tries = 0; count > 0 && tries < 200; ++tries) {
            const int x = area.X + Random(static_cast<size_t>(area.Width));
            const int y = area.Y + Random(static_cast<size_t>(area.Height));
            if (gardener.Put(OneOf(types), x, y, Random(2) == 0) != 0) --count;
        }
    }

    const Types trees{"tree_oak",       "tree_birch", "tree_pine",  "tree_cherry", "tree_poplar",
                      "tree_oak_small", "bush_round", "bush_berry", "rock_grey"};
    const Types flowers{"flowers_red", "flowers_yellow", "flowers_blue", "flowers_mixed", "bush_hibiscus"};
    const Types shops{"food_stall", "icecream_stand", "toilet", "souvenir_shop"};
    const Types furniture{"lamp", "bench", "wastebin"};
    // An animal named twice is drawn twice as often: of the zebras one in three is a baby, of the
    // bears one in two. The first plant is the one that Enclose sets at the back, so it should be
    // something tall.
    const std::vector<Landscape> landscapes{
        {"enc_savanna_small", {"zebra", "zebra", "zebra_baby"}, {"tree_acacia", "rock_sand", "bush_round"}},
        {"enc_savanna_small", {"giraffe", "giraffe", "giraffe_baby"}, {"tree_acacia", "rock_sand"}, 4},
        {"enc_savanna_small", {"elephant", "elephant", "elephant_baby"}, {"tree_acacia", "bush_round"}, 4},
        {"enc_rocks_small", {"lion", "lion", "lion_baby"}, {"rock_grey", "tree_pine", "bush_round"}, 3},
        {"enc_forest_small", {"bear", "bear_baby"}, {"tree_oak", "tree_birch", "tree_pine", "rock_grey"}, 3},
        {"enc_forest_small", {"panda", "panda_baby"}, {"bamboo", "bush_fern"}, 3},
        {"enc_jungle_small", {"monkey", "monkey", "monkey_baby"}, {"tree_jungle", "tree_palm", "bush_hibiscus"}},
        {"enc_water_small", {"flamingo", "flamingo", "flamingo_baby"}, {"tree_palm", "bush_hibiscus"}},
        {"enc_sand_small", {"tortoise", "tortoise", "tortoise_baby"}, {"cactus", "rock_sand", "tree_palm"}},
        {"enc_ice_small", {"penguin", "penguin", "penguin_baby"}, {"tree_snowpine", "rock_ice"}}};

    // The least number of objects in the finished park, not a limit: the squares may already bring
    // more.
    size_t objects;
    std::mt19937 random;
    Gardener gardener;
};

}  // namespace

JsonObject NewPark(World& world, const std::string& name) {
    const JsonObject& plan = world.Data("parks/" + (name.empty() ? "usual" : name)).as_object();
    // "seed" alone decides which kind of plan it is, so a plan drawn by hand must not have a
    // member of this name.
    return plan.contains("seed") ? LargePark(world, plan).Build() : Plan(world, plan).Build();
}

}  // namespace DevServer
