/*
 * Looks at whole development parks: whether things overlap or stand outside, how content visitors
 * are and how fast animals get hungry. `Survey` does the geometry in its constructor, which reads
 * the park and the prototypes once and then enters thing after thing into shared sets of cells.
 * The other tests compare a park before and after time has passed.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <set>

#include "devserver/Life.h"
#include "tests/devserver/ParkPlayer.h"

namespace DevServer {
using namespace Verantis::Pavilo;
using testing::IsEmpty;

namespace {

// Every cell belongs to one thing at most, and everything stands inside of the park.
class Survey {
public:
    // The order matters: enclosures have to be entered before animals and plants, because `Inside`
    // looks them up and throws for an unknown one.
    explicit Survey(ParkPlayer& player) : park(player.Park()), prototypes(player.Call("getGamePrototypes")) {
        for (const auto& [x, column] : park.Path.Park) {
            // Paths are kept in tiles of 2 * 2 cells: tile 30, 30 covers the cells from 60, 60 to
            // 61, 61.
            for (const auto& [y, path] : column) Take(CellSet(2 * x, 2 * y, 2, 2), "path");
        }
        for (const auto& building : park.Buildings) Take(*building, "buildings");
        for (const auto& decoration : park.Decorations) Take(*decoration, "decorations");
        for (const auto& house : park.EnclosureBuildings) Take(*house, "enclosureBuildings");
        for (const auto& enclosure : park.Enclosures) Enclose(*enclosure);
        // An animal without an enclosure is looked up under 0, which throws unless an enclosure
        // has that id.
        for (const auto& animal : park.Animals) Inside(*animal, "animals", animal->EnclosureInstanceId.value_or(0));
        for (const auto& plant : park.EnclosureDecorations)
            Inside(*plant, "enclosureDecorations", plant->EnclosureInstanceId);
    }

private:
    const Json& Prototype(const VOParkObject& object, const char* list) {
        for (const Json& prototype : prototypes.at(list).as_array()) {
            if (prototype.at("id") == object.TemplateId()) return prototype;
        }
        throw std::runtime_error("no prototype");
    }
    void Take(const CellSet& cells, const std::string& what) {
        for (const Cell cell : cells) {
            EXPECT_TRUE(park.Park.Area().Contains(cell)) << what << cell.ToString();
            // `taken` is shared by paths, buildings and enclosures, so a cell that comes up twice
            // shows an overlap across kinds, too.
            EXPECT_TRUE(taken.insert({cell.X, cell.Y}).second) << what << cell.ToString();
        }
    }
    void Take(const VOParkObject& object, const char* list) {
        const Json& prototype = Prototype(object, list);
        const CellSet cells(0, 0, prototype.at("width").to_number<int>(), prototype.at("height").to_number<int>());
        // Flipped while still at the origin and then moved to its place.
        Take((object.Flipped ? cells.Flipped() : cells).Translated({object.CellX, object.CellY}), list);
    }
    void Enclose(const VOEnclosure& enclosure) {
        CellSet cells = enclosure.Shape.value_or(CellSet()).Translated({enclosure.CellX, enclosure.CellY});
        if (enclosure.EnclosureBuildingInstanceId) {
            // Isn't entered in `taken`, because the house of the tank has taken its ground
            // already.
            cells = CellSet(enclosure.CellX, enclosure.CellY, 2, 1);  // A tank: for males and for females.
            tanks.insert(enclosure.Id);
        } else {
            // One attachment makes 16 * 2 = 32 cells. A missing count becomes -1 and expects 0
            // cells, so it fails for any real shape.
            EXPECT_EQ(cells.Count(), 16 * (1 + enclosure.AttachmentCount.value_or(-1)));
            Take(cells, "enclosure");
        }
        enclosures[enclosure.Id] = {Prototype(enclosure, "enclosures").at("enclosure_types").as_int64(), cells};
    }
    void Inside(const VOParkObject& object, const char* list, int enclosure) {
        const Cell cell{object.CellX, object.CellY};
        const auto& [types, cells] = enclosures.at(enclosure);
        EXPECT_TRUE(Prototype(object, list).at("allowed_enclosure_types").as_int64() & types) << list << object.Id;
        EXPECT_TRUE(cells.Contains(cell)) << list << cell.ToString();
        if (tanks.contains(enclosure)) return;  // There they share their cells.
        // The bordering cells are where the fence stands, so nothing may be put there.
        EXPECT_FALSE(cells.BorderingCells().Contains(cell)) << list << cell.ToString();
        EXPECT_TRUE(inside.insert({cell.X, cell.Y}).second) << list << cell.ToString();
    }

    GetCompleteParkOfUserResponse park;
    Json prototypes;
    std::set<std::pair<int, int>> taken, inside;
    // The types of an enclosure as bits, and its cells in the park, by its id.
    std::map<int, std::pair<int64_t, CellSet>> enclosures;
    std::set<int> tanks;
};

TEST(ParksTest, NothingStandsInTheWayOfAnythingElse) {
    // The numbers are the objects each park has in all its packages together. Whoever changes a
    // development park has to change them as well.
    for (const auto& [name, objects] : {std::pair("", 226), {"small", 62}, {"empty", 0}, {"large", 3000}}) {
        SCOPED_TRACE(name);
        ParkPlayer player(name);
        size_t count = 0;
        for (const auto& package : player.Park().GetAllObjectsPackageWise()) count += package.size();
        EXPECT_EQ(count, objects);
        EXPECT_EQ(player.Statistic("zoo_extensions"), player.Park().Park.Expansions) << "for tasks that count them";
        // Checks everything while it is made; nothing is called on it afterwards.
        Survey survey(player);
        EXPECT_THAT(player.Server.Problems(), IsEmpty());
    }
}

TEST(ParksTest, VisitorsLikeAParkThatIsLookedAfter) {
    ParkPlayer player;
    const auto simulate = [&] { return Read<GetParkSimulationResponse>(player.Call("getParkSimulation")); };
    const auto before = simulate();
    EXPECT_GT(before.Visitors, 50);
    EXPECT_GT(before.Happiness.VeryHappy, before.Happiness.Sad);
    player.Server.AdvanceTime(10 * SecondsOfHour);
    // Nobody feeds or cleans during the ten hours, so fewer visitors may be very happy than
    // before.
    EXPECT_LT(simulate().Happiness.VeryHappy, before.Happiness.VeryHappy);
}

TEST(ParksTest, AnimalsSleepWellForANightButNotForDays) {
    for (const auto& [hours, getHungry] : {std::pair(8, false), std::pair(96, true)}) {
        ParkPlayer player;
        player.Call("getParkSimulation");  // The park begins.
        // All begin with 100, so the result depends on the hours alone: after 8 none may be at 0,
        // after 96 at least one must be.
        player.Change([](JsonObject& state) {
            for (Json& animal : List(Object(state, "park"), "animals")) animal.as_object()["current_food"] = 100;
        });
        player.Server.AdvanceTime(hours * SecondsOfHour);
        player.Call("getParkSimulation");
        const Json park = player.Call("getCompleteParkOfUser");
        EXPECT_EQ(std::ranges::any_of(park.at("animals").as_array(),
                                      [](const Json& animal) { return Number(animal.at("current_food")) == 0; }),
                  getHungry)
            << hours;
    }
}

}  // namespace

}  // namespace DevServer
