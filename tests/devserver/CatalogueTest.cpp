/*
 * Holds the development server's catalogue against the content that clients draw, read and play.
 * One helper class gathers object definitions from the manifest and sprite names from the bundles;
 * the tests then walk through prototypes and cards as the server sends them and look up each one's
 * footprint, picture, texts or sound. Other tests check the catalogue's balance: the space animals
 * need, prices by level, and the preview of levels. Most failures name the entry that lacks
 * something.
 */
#include <gtest/gtest.h>

#include <set>

#include "devserver/Catalogue.h"
#include "devserver/Texts.h"
#include "devserver/calls/Level.h"
#include "engine/base/Contains.h"
#include "engine/data/Archive.h"
#include "engine/data/Files.h"
#include "park/definitions/DefinitionRepository.h"
#include "tests/Folders.h"
#include "tests/devserver/ParkPlayer.h"

namespace DevServer {
using namespace Verantis::Pavilo;

namespace {

// What the content says about park objects.
class Content {
public:
    Content() {
        const std::string folder = ContentFolder("cdn/");
        // Without a manifest an empty text is parsed.
        const auto manifest = Engine::Xml::Parse(Engine::ReadFile(folder + "manifest.xml").value_or(""));
        for (const Engine::Xml& object : manifest.SelectAll("gameobjects/gameobject")) {
            kinds[object.Attribute("type")].AddDefinition(object.Attribute("id"), GameObjectDefinition::Read(object));
        }
        // Sprite names of all bundles go into one set, so it doesn't matter which bundle holds a
        // picture.
        for (const auto& bundle : Engine::ListFiles(folder + "bundles")) {
            const auto table = boost::json::parse(Engine::Archive(bundle).Read("table.json", 1 << 24));
            for (const Json& sprite : Member(table.as_object(), "sprites").as_array())
                pictures.insert(Text(sprite.at("name")));
        }
    }

    // Its footprint, or none when it can't be drawn.
    CellSet Find(const std::string& kind, const std::string& type) {
        // An exact definition wins over the generic one of its kind. The index operator adds an
        // empty repository for an unknown kind, which is why this method can't be const.
        auto definition = kinds[kind].GetDefinition(type);
        if (!definition) definition = kinds[kind].GetGenericDefinition(type);
        // Components of other types need no picture. A single missing skin makes the result empty,
        // so the caller's comparison of cells fails for a thing that can't be drawn just as for
        // one of the wrong size.
        const bool drawn = definition && std::ranges::all_of(definition->Components, [&](const auto& component) {
                               const bool isPicture = component.Type == "object" || component.Type == "animatedobject";
                               return !isPicture || pictures.contains(component.Skin);
                           });
        return drawn ? definition->Occupation : CellSet();
    }

    bool HasSite(const std::string& building) {
        const auto definition = kinds["building"].GetDefinition(building);
        // Here the generic definition doesn't help: the building itself needs a component for the
        // state of being built.
        return definition &&
               Engine::Contains(definition->Components, "under_construction", &GameObjectComponentRef::State);
    }

    // What a card shows: a picture of its own, or that of the thing that it places.
    bool HasPicture(const std::string& card) const {
        // Without "_inside" in the name, rfind() gives npos and the name stays whole. A card
        // "x_inside" is looked up as "x_card" and then as "x".
        const std::string thing = card.substr(0, card.rfind("_inside"));
        return pictures.contains(thing + "_card") || pictures.contains(thing);
    }

private:
    // By the type that the manifest gives an object, such as "building".
    std::map<std::string, GameObjectDefinitionRepository> kinds;
    std::set<std::string> pictures;
};

TEST(CatalogueTest, EverythingThatCanBePlacedCanBeDrawn) {
    Content content;
    const Json prototypes = ParkPlayer().Call("getGamePrototypes");
    // Pairs the name of a list in the server's answer with the kind used in the manifest. The two
    // spellings follow no common rule, so a new list needs its own pair. The first entry is
    // written as std::pair to give the list its element type.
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
            // A prototype without a size takes a single cell, so its drawing must cover exactly 1
            // x 1.
            const int width = size.contains("width") ? size.at("width").to_number<int>() : 1;
            const int height = size.contains("height") ? size.at("height").to_number<int>() : 1;
            EXPECT_TRUE(cells.HasSameCells(CellSet(0, 0, width, height))) << kind << " " << type;
        }
    }
}

// --- The catalogue

TEST(CatalogueTest, EveryCardCanBeSeenAndReadAndEveryAnimalHeard) {
    const Content content;
    const auto english = ReadTexts(ContentFolder("builtin/texts"), "English");
    const auto german = ReadTexts(ContentFolder("builtin/texts"), "German");
    for (const Json& card : ParkPlayer().Cards()) {
        const std::string name = Text(card.at("name"));
        EXPECT_TRUE(content.HasPicture(name)) << name;
        for (const char* ending : {"_name", "_description"}) {
            // Both languages need the name and the description; a text in just one of them fails.
            EXPECT_TRUE(english.contains(name + ending) && german.contains(name + ending)) << name << ending;
        }
        // The sound is asked of animals alone, so other cards end here.
        if (Text(card.at("type")) != "animal") continue;
        EXPECT_TRUE(std::filesystem::exists(ContentFolder("builtin/sounds/") + name + "_sound.ogg")) << name;
    }
}

// Whoever has an animal without a home is sent to the shop for one.
TEST(CatalogueTest, EveryAnimalFitsIntoANewEnclosure) {
    constexpr int64_t Room = 2 * 2;  // Within its fence.
    const Json prototypes = ParkPlayer().Call("getGamePrototypes");
    for (const Json& animal : prototypes.at("animals").as_array()) {
        EXPECT_LE(Whole(animal.at("required_space")), Room) << animal.at("game_object_type");
    }
}

TEST(CatalogueTest, EachLevelBringsSomethingWorthSavingFor) {
    std::map<int64_t, double> dearest;  // In usual prices.
    for (const Json& card : ParkPlayer().Cards()) {
        if (!card.at("in_shop").as_bool()) continue;
        const int64_t level = Whole(card.at("level"));
        // Dividing by the usual price of its level makes cards of different levels comparable: one
        // at half as much again as usual gives 1.5.
        const double times = Number(card.at("normalized")) / static_cast<double>(UsualPrice(level));
        EXPECT_GT(times, 0) << card.at("name");
        dearest[level] = std::max(dearest[level], times);
    }
    // A level without any card in the shop gets 0 from the index operator and so fails as well.
    for (int64_t level = 1; level <= 30; ++level) EXPECT_GT(dearest[level], 1) << level;
}

TEST(CatalogueTest, BuildingSitesAndChallengesHaveTheirPictures) {
    Content content;
    ParkPlayer player;
    const Json prototypes = player.Call("getGamePrototypes");
    for (const Json& building : prototypes.at("buildings").as_array()) {
        const std::string type = Text(building.at("game_object_type"));
        // Buildings that are finished at once never show a site, so they need no picture of one.
        if (Whole(building.at("build_duration")) > 0) EXPECT_TRUE(content.HasSite(type)) << type;
    }
    player.Server.Visit([](World& world) {
        for (const Json& challenge : world.Data("level-challenges").as_array()) {
            // Pictures are named by the number of the challenge: 7 needs "7.png".
            const std::string picture = std::to_string(Whole(challenge.at("id"))) + ".png";
            EXPECT_TRUE(Engine::ReadFile(ContentFolder("cdn/images/levelchallenge/") + picture)) << picture;
        }
    });
}

TEST(CatalogueTest, ShowsWhatTheNextLevelsBring) {
    ParkPlayer player;
    player.Change([](JsonObject& state) { Object(state, "level")["xp"] = ExperienceOf(20); });
    // Copied into a list of its own, as the answer is gone after this statement.
    const JsonList overview = player.CallOf("user", "getLevelOverview").as_array();
    EXPECT_GT(overview.size(), 10U);
    // The overview starts at the player's own level, so 20 itself is allowed and anything below is
    // not.
    for (const Json& each : overview) EXPECT_GE(Whole(each.at("level")), 20) << each;
}

}  // namespace

}  // namespace DevServer
