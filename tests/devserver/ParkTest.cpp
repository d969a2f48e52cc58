#include <gmock/gmock.h>

#include <set>

#include "devserver/Catalogue.h"
#include "devserver/Life.h"
#include "devserver/Server.h"
#include "devserver/Texts.h"
#include "devserver/World.h"
#include "devserver/calls/Level.h"
#include "engine/app/Application.h"
#include "engine/data/Archive.h"
#include "engine/data/Files.h"
#include "engine/data/Hash.h"
#include "park/definitions/DefinitionRepository.h"
#include "park/model/ParkAnswers.h"
#include "tests/BackEnd.h"
#include "tests/devserver/Caller.h"

using namespace DevServer;
using namespace Verantis::Pavilo;
using testing::IsEmpty;

namespace {

template <class T>
T Read(const Json& answer) {
    return Engine::ReadJson<T>(boost::json::serialize(answer));
}

// A player of the development back end with the park of that name.
class ParkPlayer {
public:
    explicit ParkPlayer(const std::string& park = "") : Server({.Park = park}) { player.LogIn(); }

    Json Call(const char* method, const JsonList& parameters = {}) { return CallOf("park", method, parameters); }
    Json CallOf(const char* source, const char* method, const JsonList& parameters = {}) {
        return player.Call(source, method, parameters);
    }
    void Change(const std::function<void(JsonObject& player)>& change) { ChangePlayer(Server, change); }
    GetCompleteParkOfUserResponse Park() { return Read<GetCompleteParkOfUserResponse>(Call("getCompleteParkOfUser")); }
    GetGamePrototypesResponse Prototypes() { return Read<GetGamePrototypesResponse>(Call("getGamePrototypes")); }
    // The result of one action.
    Json Do(const char* action, JsonObject values) {
        values["action"] = action;
        const Json answer = Call("executeBatch", {JsonList{values}, 0, "main"});
        EXPECT_EQ(answer.at("batch_id"), "main");
        EXPECT_EQ(answer.at("batch").at(0).at("action"), action);
        return answer.at("batch").at(0);
    }
    JsonList Cards() { return player.Call("Shop", "getAllCards", {nullptr, true}).as_array(); }
    double Statistic(const char* name) { return Number(CallOf("user", "getStatistics").as_object(), name); }
    int64_t Coins() { return player.Call("user", "getBalance").at("balance").as_int64(); }

    DevServer::Server Server;

private:
    Engine::Application application{{.ContentFolder = CONTENT_FOLDER "/builtin"}};
    Caller player{Server.Address()};
};

// --- The parks

// Every cell belongs to one thing at most, and everything stands inside of the park.
class Survey {
public:
    explicit Survey(ParkPlayer& player) : park(player.Park()), prototypes(player.Call("getGamePrototypes")) {
        for (const auto& [x, column] : park.Path.Park) {
            for (const auto& [y, path] : column) Take(CellSet(2 * x, 2 * y, 2, 2), "path");
        }
        for (const auto& building : park.Buildings) Take(*building, "buildings");
        for (const auto& decoration : park.Decorations) Take(*decoration, "decorations");
        for (const auto& house : park.EnclosureBuildings) Take(*house, "enclosureBuildings");
        for (const auto& enclosure : park.Enclosures) Enclose(*enclosure);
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
            EXPECT_TRUE(taken.insert({cell.X, cell.Y}).second) << what << cell.ToString();
        }
    }
    void Take(const VOParkObject& object, const char* list) {
        const Json& prototype = Prototype(object, list);
        const CellSet cells(0, 0, prototype.at("width").to_number<int>(), prototype.at("height").to_number<int>());
        Take((object.Flipped ? cells.Flipped() : cells).Translated({object.CellX, object.CellY}), list);
    }
    void Enclose(const VOEnclosure& enclosure) {
        CellSet cells = enclosure.Shape.value_or(CellSet()).Translated({enclosure.CellX, enclosure.CellY});
        if (enclosure.EnclosureBuildingInstanceId) {
            cells = CellSet(enclosure.CellX, enclosure.CellY, 2, 1);  // A tank: for males and for females.
            tanks.insert(enclosure.Id);
        } else {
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
        EXPECT_FALSE(cells.BorderingCells().Contains(cell)) << list << cell.ToString();
        EXPECT_TRUE(inside.insert({cell.X, cell.Y}).second) << list << cell.ToString();
    }

    GetCompleteParkOfUserResponse park;
    Json prototypes;
    std::set<std::pair<int, int>> taken, inside;
    std::map<int, std::pair<int64_t, CellSet>> enclosures;
    std::set<int> tanks;
};

TEST(ParksTest, NothingStandsInTheWayOfAnythingElse) {
    for (const auto& [name, objects] : {std::pair("", 227), {"small", 62}, {"empty", 0}, {"large", 3000}}) {
        SCOPED_TRACE(name);
        ParkPlayer player(name);
        size_t count = 0;
        for (const auto& package : player.Park().GetAllObjectsPackageWise()) count += package.size();
        EXPECT_EQ(count, objects);
        Survey survey(player);
        EXPECT_THAT(player.Server.Problems(), IsEmpty());
    }
}

// --- The prototypes

// What the content says about park objects.
class Content {
public:
    Content() {
        const std::string folder = CONTENT_FOLDER "/cdn/";
        const auto manifest = Engine::Xml::Parse(Engine::ReadFile(folder + "manifest.xml").value_or(""));
        for (const Engine::Xml& object : manifest.SelectAll("gameobjects/gameobject")) {
            kinds[object.Attribute("type")].AddDefinition(object.Attribute("id"), GameObjectDefinition::Read(object));
        }
        for (const auto& bundle : Engine::ListFiles(folder + "bundles")) {
            const auto table = boost::json::parse(Engine::Archive(bundle).Read("table.json", 1 << 24));
            for (const Json& sprite : Member(table.as_object(), "sprites").as_array())
                pictures.insert(Text(sprite.at("name")));
        }
    }

    // Its footprint, or none when it can't be drawn.
    CellSet Find(const std::string& kind, const std::string& type) {
        auto definition = kinds[kind].GetDefinition(type);
        if (!definition) definition = kinds[kind].GetGenericDefinition(type);
        const bool drawn = definition && std::ranges::all_of(definition->Components, [&](const auto& component) {
                               const bool isPicture = component.Type == "object" || component.Type == "animatedobject";
                               return !isPicture || pictures.contains(component.Skin);
                           });
        return drawn ? definition->Occupation : CellSet();
    }

    // What a card shows: a picture of its own, or that of the thing that it places. What guilds buy shares that of the
    // first of its kind.
    bool HasPicture(const std::string& card) const {
        std::string thing = card.substr(0, card.rfind("_inside"));
        if (card.starts_with("guild_")) thing.back() = '1';
        return pictures.contains(thing + "_card") || pictures.contains(thing);
    }

private:
    std::map<std::string, GameObjectDefinitionRepository> kinds;
    std::set<std::string> pictures;
};

TEST(ParksTest, EverythingThatCanBePlacedCanBeDrawn) {
    Content content;
    const Json prototypes = ParkPlayer().Call("getGamePrototypes");
    for (const auto& [list, kind] : {std::pair("animals", "animal"),
                                     {"buildings", "building"},
                                     {"decorations", "decoration"},
                                     {"enclosures", "enclosure"},
                                     {"enclosureDecorations", "enclosure_decoration"},
                                     {"enclosureObjects", "enclosureobject"},
                                     {"enclosureBuildings", "enclosure_building"},
                                     {"landmarks", "landmark"}}) {
        for (const Json& prototype : prototypes.at(list).as_array()) {
            const std::string type = Text(prototype.at("game_object_type"));
            const CellSet cells = content.Find(kind, type);
            const JsonObject& size = prototype.as_object();
            const int width = size.contains("width") ? size.at("width").to_number<int>() : 1;
            const int height = size.contains("height") ? size.at("height").to_number<int>() : 1;
            EXPECT_TRUE(cells.HasSameCells(CellSet(0, 0, width, height))) << kind << " " << type;
        }
    }
}

// --- The catalogue

TEST(CatalogueTest, EveryCardCanBeSeenAndReadAndEveryAnimalHeard) {
    const Content content;
    const auto english = ReadTexts(CONTENT_FOLDER "/builtin/texts", "English");
    const auto german = ReadTexts(CONTENT_FOLDER "/builtin/texts", "German");
    for (const Json& card : ParkPlayer().Cards()) {
        const std::string name = Text(card.at("name"));
        EXPECT_TRUE(content.HasPicture(name)) << name;
        for (const char* ending : {"_name", "_description"}) {
            EXPECT_TRUE(english.contains(name + ending) && german.contains(name + ending)) << name << ending;
        }
        if (Text(card.at("type")) != "animal") continue;
        EXPECT_TRUE(std::filesystem::exists(CONTENT_FOLDER "/builtin/sounds/" + name + "_sound.wav")) << name;
    }
}

// Whoever has an animal without a home is sent to the shop for one.
TEST(CatalogueTest, EveryAnimalFitsIntoANewEnclosure) {
    constexpr int64_t room = 2 * 2;  // Within its fence.
    const Json prototypes = ParkPlayer().Call("getGamePrototypes");
    for (const Json& animal : prototypes.at("animals").as_array()) {
        EXPECT_LE(Whole(animal.at("required_space")), room) << animal.at("game_object_type");
    }
}

TEST(CatalogueTest, EachLevelBringsSomethingWorthSavingFor) {
    std::map<int64_t, double> dearest;  // In usual prices.
    for (const Json& card : ParkPlayer().Cards()) {
        if (!card.at("in_shop").as_bool()) continue;
        const int64_t level = Whole(card.at("level"));
        const double times = Number(card.at("normalized")) / static_cast<double>(UsualPrice(level));
        EXPECT_GT(times, 0) << card.at("name");
        dearest[level] = std::max(dearest[level], times);
    }
    for (int64_t level = 1; level <= 30; ++level) EXPECT_GT(dearest[level], 1) << level;
}

TEST(CatalogueTest, ShowsWhatTheNextLevelsBring) {
    ParkPlayer player;
    player.Change([](JsonObject& state) { Object(state, "level")["xp"] = ExperienceOf(20); });
    const JsonList overview = player.CallOf("user", "getLevelOverview").as_array();
    EXPECT_GT(overview.size(), 10U);
    for (const Json& each : overview) EXPECT_GE(Whole(each.at("level")), 20) << each;
}

// --- What the player does

TEST(ParkActionsTest, PlacesMovesAndRemovesWithACard) {
    ParkPlayer player("empty");
    const JsonObject stall{{"prototype_id", 2}, {"cell_x", 60}, {"cell_y", 60}, {"flipped", false}};
    const Json built = player.Do("createBuilding", stall);
    ASSERT_EQ(built.at("success"), true) << boost::json::serialize(built);
    EXPECT_EQ(built.at("card").at("count"), 0);
    EXPECT_EQ(built.at("granted_xp").at("xp_granted"), 24);
    EXPECT_TRUE(Read<VOBuilding>(built.at("data")).UnderConstruction());
    EXPECT_EQ(player.Do("createBuilding", stall).at("success"), false) << "in its way, and no card left";

    const Json id = built.at("data").at("id");
    const auto move = [&](int64_t x) {
        return player.Do("updateBuilding", {{"id", id}, {"cell_x", x}, {"cell_y", 60}, {"flipped", true}});
    };
    EXPECT_EQ(move(61).at("data").at("cell_x"), 61);
    const Json refused = move(99);
    EXPECT_EQ(refused.at("success"), false);
    EXPECT_EQ(refused.at("data").at("cell_x"), 61) << "the client hears how it stands";
    EXPECT_EQ(move((int64_t{1} << 32) + 61).at("data").at("cell_x"), 61) << "what is checked is what is kept";

    EXPECT_EQ(player.Do("removeBuilding", {{"id", id}}).at("cards").at(0).at("count"), 1);
    EXPECT_THAT(player.Park().Buildings, IsEmpty());

    const Json again = player.Do("createBuilding", stall);
    EXPECT_EQ(again.at("granted_xp").at("xp_granted"), 0) << "it has stood there before";
    player.Do("removeBuilding", {{"id", again.at("data").at("id")}});
    player.Change([](JsonObject& all) {
        Object(all, "level")["xp"] = ExperienceOf(2);
        Object(all, "balance")["balance"] = 1000;
    });
    player.CallOf("Payment", "buyCard", {402, 1});
    EXPECT_EQ(player.Do("createBuilding", stall).at("granted_xp").at("xp_granted"), 24) << "a new one beside the old";
}

TEST(ParkActionsTest, KeepsAnimalsWhereTheyBelong) {
    ParkPlayer player("empty");
    const Json savanna = player.Do("createEnclosure", {{"prototype_id", 2}, {"cell_x", 60}, {"cell_y", 60}}).at("data");
    const auto create = [&](int prototype, const Json& enclosure) {
        return player.Do("createAnimal", {{"prototype_id", prototype},
                                          {"cell_x", 61},
                                          {"cell_y", 61},
                                          {"gender", "female"},
                                          {"enclosure_id", enclosure}});
    };
    EXPECT_EQ(create(5, savanna.at("id")).at("success"), false) << "a penguin in the savanna";
    EXPECT_EQ(create(3, nullptr).at("success"), false) << "a zebra at large";
    const Json zebra = create(3, savanna.at("id"));
    EXPECT_EQ(zebra.at("data").at("gender"), "female");
    EXPECT_EQ(player.Do("removeEnclosure", {{"id", savanna.at("id")}}).at("success"), false) << "not empty";

    EXPECT_EQ(create(1, savanna.at("id")).at("success"), false) << "a lion beside the zebra";
    EXPECT_EQ(create(3, savanna.at("id")).at("success"), true);
    EXPECT_EQ(create(3, savanna.at("id")).at("reason"), "The enclosure is too small.");

    const Json id = zebra.at("data").at("id");
    const auto moveBoth = [&](int x) {
        const JsonObject enclosure{
            {"action", "updateEnclosure"}, {"id", savanna.at("id")}, {"cell_x", x}, {"cell_y", 60}};
        const JsonObject animal{{"action", "updateAnimal"},
                                {"id", id},
                                {"cell_x", x + 1},
                                {"cell_y", 61},
                                {"enclosure_id", savanna.at("id")}};
        player.Call("executeBatch", {JsonList{enclosure, animal}, 0, "main"});
        return std::pair(player.Park().Enclosures.at(0)->CellX, player.Park().Animals.at(0)->CellX);
    };
    EXPECT_EQ(moveBoth(50), std::pair(50, 51));
    EXPECT_EQ(moveBoth(49), std::pair(50, 51)) << "they stay together, too";

    const std::string larger = Engine::Base64(CellSet(0, 0, 8, 4).Serialize());
    const JsonObject extension{{"prototype_id", 22},
                               {"enclosure_id", savanna.at("id")},
                               {"game_object_data", larger},
                               {"attachement_count", 1}};
    EXPECT_EQ(player.Do("createEnclosureAttachement", extension).at("card").at("count"), 1);
    EXPECT_EQ(player.Park().Enclosures.at(0)->Shape->Count(), 32);
    EXPECT_EQ(player.Statistic("enclosure_extensions"), 1);
}

TEST(ParkActionsTest, LaysPathsAndTakesThemUpAgain) {
    ParkPlayer player("empty");
    const auto set = [&](int prototype, int x) {
        return player.Do("setPath", {{"prototype_id", prototype}, {"cell_x", x}, {"cell_y", 30}});
    };
    EXPECT_EQ(set(1, 30).at("card").at("count"), 59);
    EXPECT_EQ(player.Park().Path.Park.at(30).at(30).PrototypeId, 1);
    EXPECT_EQ(set(7, 30).at("cards").at(0).at("count"), 60);
    EXPECT_FALSE(player.Park().Path.Park[30].contains(30));
    EXPECT_EQ(set(1, 3).at("success"), false) << "outside of the park";
    EXPECT_EQ(set(21, 30).at("success"), false) << "no path";
}

TEST(ParkActionsTest, PaysForLookingAfterThePark) {
    ParkPlayer player;
    player.Park();
    player.Server.AdvanceTime(5 * SecondsOfHour);
    player.Change([](auto& state) { List(Object(state, "park"), "animals").at(0).as_object()["current_food"] = 20; });
    const auto park = player.Park();
    const VOAnimal& hungry = *park.Animals.at(0);
    const VOAnimal& content = *park.Animals.at(1);
    EXPECT_LT(content.CurrentFood, 95);
    const Json unwanted = player.Do("handleManyAnimalFood", {{"instances", JsonList{{{"id", content.Id}}}}});
    EXPECT_EQ(Whole(unwanted.at("granted_xp").at("xp_granted")), 0) << "it may not be stuffed each minute";
    const Json fed = player.Do("handleManyAnimalFood", {{"instances", {{{"id", hungry.Id}}, {{"id", -1}}}}});
    EXPECT_EQ(fed.at("objects").at("animals").as_array().size(), 1);
    EXPECT_EQ(Number(fed.at("objects").at("animals").at(0).at("current_food")), 100);
    EXPECT_GT(Whole(fed.at("granted_xp").at("xp_granted")), 0);
    player.Do("handleManyAnimalFood", {{"instances", JsonList(100, {{"id", hungry.Id}})}});
    EXPECT_EQ(player.Statistic("animals_fed"), 1) << "the others found it full";

    int tills = 0;
    for (const auto& building : park.Buildings) {
        if (building->Money < 1) continue;
        ++tills;
        const int64_t before = player.Coins();
        const Json collected = player.Do("collectBuilding", {{"id", building->Id}});
        EXPECT_EQ(player.Coins(), before + static_cast<int64_t>(building->Money));
        EXPECT_EQ(collected.at("balance").at("balance_change"), player.Coins() - before);
        player.Do("collectBuilding", {{"id", building->Id}});
    }
    EXPECT_EQ(player.Statistic("collected_money"), tills) << "an empty till counts for no task";
    EXPECT_GT(Whole(player.Do("collectPark", {{"id", park.Park.Id}}).at("balance").at("balance_change")), 0);
    EXPECT_EQ(player.Do("ridePony", {}).at("success"), false);
}

TEST(ParkActionsTest, NobodyBreedsWithoutAStation) {
    ParkPlayer player("small");
    const Json places = player.CallOf("abstractSlots", "getAbstractSlots").at("breeding").at("static_building");
    const JsonList parameters{places.at(0).at("id"), 0, "", 1, "breeding", nullptr, JsonObject()};
    EXPECT_EQ(player.CallOf("abstractSlots", "start", parameters).at("detail"), "Your zoo has no breeding station.");
}

TEST(ParkActionsTest, ALandmarkIsNoFullerForBeingStored) {
    ParkPlayer player("empty");
    const auto place = [&] {
        return player.Do("createLandmark", {{"prototype_id", 1}, {"cell_x", 60}, {"cell_y", 60}}).at("data").at("id");
    };
    const auto collect = [&](const Json& id) { return player.Do("collectLandmarkReward", {{"id", id}}).at("success"); };
    const Json carousel = place();
    EXPECT_EQ(collect(carousel), true);
    player.Do("removeLandmark", {{"id", carousel}});
    EXPECT_EQ(collect(place()), false);
}

TEST(ParkActionsTest, AFeedingPlaceIsNoFullerForBeingStored) {
    static constexpr int64_t Trough = 710;
    ParkPlayer player("empty");
    player.Change([](JsonObject& all) { Object(all, "balance")["balance"] = 1000; });
    const Json home = player.Do("createEnclosure", {{"prototype_id", 2}, {"cell_x", 60}, {"cell_y", 60}}).at("data");
    const auto place = [&] {
        return player
            .Do("createEnclosureObject",
                {{"prototype_id", 10}, {"cell_x", 61}, {"cell_y", 61}, {"enclosure_id", home.at("id")}})
            .at("data");
    };
    const Json trough = place();
    EXPECT_EQ(trough.at("charges"), 10);
    const Json zebra = player.Do(
        "createAnimal", {{"prototype_id", 3}, {"cell_x", 62}, {"cell_y", 62}, {"enclosure_id", home.at("id")}});
    player.Do("handleManyAnimalFood", {{"instances", {{{"id", zebra.at("data").at("id")}}}}});
    player.Do("removeEnclosureObject", {{"id", trough.at("id")}});
    const Json stored = place();
    EXPECT_EQ(stored.at("charges"), 9) << "whether the client names what has helped or not";

    player.Do("removeEnclosureObject", {{"id", stored.at("id")}});
    EXPECT_EQ(player.CallOf("Shop", "sellCard", {Trough, 1}).at("success"), true);
    player.CallOf("Payment", "buyCard", {Trough, 1});
    EXPECT_EQ(place().at("charges"), 10) << "the new one isn't the old one";
}

TEST(ParkActionsTest, AFeedingPlaceInATankNeverRunsEmpty) {
    ParkPlayer player("vivariums");
    player.Park();
    player.Change([](JsonObject& all) {
        for (Json& animal : List(Object(all, "park"), "animals")) animal.as_object()["current_food"] = 0;
    });
    const auto park = player.Park();
    JsonList fed;
    for (const auto& animal : park.Animals) {
        for (const auto& object : park.EnclosureObjects) {
            if (animal->EnclosureInstanceId != object->EnclosureInstanceId) continue;
            fed.push_back(JsonObject{{"id", animal->Id}, {"enclosure_object_id", object->Id}});
        }
    }
    player.Do("handleManyAnimalFood", {{"instances", fed}});
    for (const auto& object : player.Park().EnclosureObjects) EXPECT_EQ(object->Charges, 10) << "Nobody can refill it.";
}

TEST(ParkActionsTest, ACharacterIsNoFresherForComingAnew) {
    static constexpr int64_t Clown = 841;
    ParkPlayer player;
    player.Park();
    player.Change([](JsonObject& all) {
        List(Object(all, "cards"), "library").push_back(JsonObject{{"id", Clown}, {"count", 1}});
    });
    const auto come = [&] { return player.Do("addNpc", {{"card_id", Clown}}).at("npc").at("id"); };
    const auto use = [&](const Json& id) { return player.Do("useNpc", {{"id", id}}).at("success"); };
    const Json clown = come();
    EXPECT_EQ(use(clown), true);
    player.Do("removeNpc", {{"id", clown}});
    EXPECT_EQ(use(come()), false);
}

TEST(ParkActionsTest, LitterLiesUntilSomebodyCollectsIt) {
    ParkPlayer player;
    player.Park();
    player.Server.AdvanceTime(SecondsOfHour);
    const float before = player.Park().Park.Waste;
    EXPECT_GT(before, 10);
    player.Do("collectWaste", {});
    EXPECT_NEAR(player.Park().Park.Waste, before - 1, 0.5);  // Visitors go on dropping some.
    for (int piece = 0; piece < 100; ++piece) player.Do("collectWaste", {});
    EXPECT_LT(player.Statistic("trash_picked"), 100) << "there wasn't so much";
}

// --- Tasks

TEST(TasksTest, CountHowTheParkGrows) {
    ParkPlayer player;
    player.CallOf("Payment", "expandPark", {"expand_park_fee0_free", "nw"});
    player.Call("getParkSimulation");
    EXPECT_EQ(player.Statistic("zoo_extensions"), 1);
    EXPECT_GT(player.Statistic("visitors_at_once"), 50);
}

TEST(TasksTest, CountEachPlacingForGood) {
    ParkPlayer player("empty");
    player.Change([](JsonObject& state) {
        constexpr int foodStall = 11;
        List(Object(state, "mini_tasks"), "held")
            .push_back(JsonObject{{"id", 1}, {"task_id", foodStall}, {"count", 0}});
    });
    const auto progress = [&] { return Whole(player.CallOf("Tasks", "getUserTasksAndProgress").at(0).at("progress")); };
    const JsonObject stall{{"prototype_id", 2}, {"cell_x", 60}, {"cell_y", 60}};
    EXPECT_EQ(progress(), 0);
    const Json built = player.Do("createBuilding", stall);
    EXPECT_EQ(progress(), 1);
    player.Do("removeBuilding", {{"id", built.at("data").at("id")}});
    EXPECT_EQ(progress(), 1);
    player.Do("createBuilding", stall);
    EXPECT_EQ(progress(), 2);
}

// It comes out of parts that new players have, long before the shop sells another.
TEST(TasksTest, AskForNoSecondGiraffe) {
    ParkPlayer player;
    player.Change([](JsonObject& state) {
        Object(state, "level")["xp"] = ExperienceOf(4);
        List(Object(state, "cards"), "library").push_back(JsonObject{{"id", 104}, {"count", 0}, {"built", 1}});
    });
    JsonObject stories = player.CallOf("tasks", "getStoryTasksInfo").as_object();
    const JsonObject* giraffe = Find(List(stories, "story_sub_tasks"), "name", Json("giraffe"));
    ASSERT_TRUE(giraffe);
    const JsonObject* held = Find(List(stories, "user_sub_tasks"), "story_sub_task_id", giraffe->at("id"));
    ASSERT_TRUE(held);
    EXPECT_EQ(player.CallOf("tasks", "evaluateUserStorySubTask", {nullptr, held->at("id")}).at("sub_task_done"), true);
}

// The names of all that come to a player of this level who does one after the other.
std::set<std::string> SmallTasksAt(ParkPlayer& player, int64_t level) {
    player.Change([level](JsonObject& state) { Object(state, "level")["xp"] = ExperienceOf(level); });
    JsonList all = player.CallOf("Tasks", "getTasks").as_array();
    std::set<std::string> came;
    for (size_t count = 0; count < all.size(); ++count) {
        const Json task = player.CallOf("Tasks", "generateTask", {0}).at(0).at("task_id");
        came.insert(Text(*DevServer::Find(all, "id", task), "task"));
        player.Change([&](JsonObject& state) {
            JsonObject& tasks = Object(state, "mini_tasks");
            List(tasks, "held").clear();
            List(tasks, "done").push_back(task);
        });
    }
    return came;
}

TEST(TasksTest, AllSmallOnesComeAtTheirLevelsIfTheyCanBeDone) {
    ParkPlayer player;
    player.Park();
    std::set<std::string> came;
    for (const int64_t level : {4, 9, 12, 19, 29}) came.merge(SmallTasksAt(player, level));
    const std::set<std::string> reached{"zebras"};
    const Json all = player.CallOf("Tasks", "getTasks");
    for (const Json& task : all.as_array()) {
        EXPECT_EQ(came.contains(Text(task.at("task"))), !reached.contains(Text(task.at("name")))) << task;
    }
    player.Change([](JsonObject& state) { Object(Object(state, "park"), "park")["expansions"] = 18; });
    EXPECT_FALSE(SmallTasksAt(player, 29).contains("expand:1")) << "the park can't grow any more";
}

TEST(ParkActionsTest, VisitorsLikeAParkThatIsLookedAfter) {
    ParkPlayer player;
    const auto simulate = [&] { return Read<GetParkSimulationResponse>(player.Call("getParkSimulation")); };
    const auto before = simulate();
    EXPECT_GT(before.Visitors, 50);
    EXPECT_GT(before.Happiness.VeryHappy, before.Happiness.Sad);
    player.Server.AdvanceTime(10 * SecondsOfHour);
    EXPECT_LT(simulate().Happiness.VeryHappy, before.Happiness.VeryHappy);
}

}  // namespace
