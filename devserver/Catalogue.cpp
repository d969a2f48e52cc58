/*
 * Turns the compact tables of the catalogue into the prototypes and cards that clients get. Rows
 * become objects keyed by column; a builder then goes through the tables, adjusts a copy of a row
 * where needed and derives from it a card, a prototype or both, tied together by the card number.
 * Rare cards of some kinds also yield a card for their parts. Both stages are reached through
 * World::Data under names of their own, and the lookups at the end hand out references and
 * pointers into that data.
 */
#include "devserver/Catalogue.h"

#include <algorithm>
#include <array>
#include <map>
#include <stdexcept>

#include "devserver/World.h"
#include "engine/base/Contains.h"
#include "engine/data/DateTime.h"
#include "engine/data/Text.h"

namespace DevServer {

namespace {

// --- Tables

// Clients read habitats as a set of bits.
int64_t Habitats(const std::string& names) {
    // No names give 0, which AddDecoration takes to mean that a decoration suits no enclosure.
    if (names.empty()) return 0;
    // The position is the bit, so a new habitat belongs at the end: "forest ice" gives 2 + 32 =
    // 34, and an insertion further up would shift the bits that clients know.
    static constexpr std::string_view Habitats[] = {"grass", "forest", "savanna",   "jungle",   "rocks",
                                                    "ice",   "water",  "terrarium", "aquarium", "aviary"};
    int64_t bits = 0;
    for (const std::string& name : Engine::Split(names, ' ')) {
        const auto* habitat = std::ranges::find(Habitats, name);
        if (habitat == std::end(Habitats)) throw std::runtime_error("the catalogue knows no habitat \"" + name + "\"");
        bits |= int64_t{1} << (habitat - Habitats);
    }
    return bits;
}

// Columns whose name ends in "_types" hold habitat names and become bits here; other values are
// taken as they are. A row that is too short or too long throws, since its values would land under
// the wrong columns.
JsonObject ReadRow(const JsonList& columns, const JsonList& values) {
    if (values.size() != columns.size()) throw std::runtime_error("a row of the catalogue doesn't fill its columns");
    JsonObject row;
    for (size_t i = 0; i < columns.size(); ++i) {
        const boost::json::string& column = columns[i].as_string();
        row[column] = column.ends_with("_types") ? Json(Habitats(Text(values[i]))) : values[i];
    }
    return row;
}

// The first line names the columns.
JsonList ReadRows(const JsonList& lines) {
    JsonList rows;
    // A table with no line after the column names gives an empty list.
    for (size_t row = 1; row < lines.size(); ++row) {
        rows.push_back(ReadRow(lines[0].as_array(), lines[row].as_array()));
    }
    return rows;
}

Json ReadTables(World& world) {
    JsonObject tables;
    for (const auto& [name, lines] : world.Data("catalogue").as_object()) tables[name] = ReadRows(lines.as_array());
    return tables;
}

// --- What follows from a row

// Cards are numbered like what they place, from the first card of their kind.
struct Kind {
    // Name of the list that the prototypes go to. It is empty for kinds that get cards alone,
    // through AddCard.
    std::string_view Prototypes;
    std::string_view CardType;
    // The card number is this plus the id of the row: animal 7 has card 107, and its baby, with id
    // 57, has card 157.
    int64_t FirstCard;
    bool IsCollected = false;  // Comes out of boosters too, can be given away and, if it is rare, gathered in parts.
};
// The distance to the next first card limits the ids of a kind: a character with id 20 would get
// 860, where the numbers of fodder begin.
constexpr Kind AnimalCards{"animals", "animal", 100, true};
constexpr Kind BabyCards{"animals", "baby", 100};
constexpr Kind EnclosureCards{"enclosures", "enclosure", 200};
constexpr Kind PathCards{"attachments", "building", 300};
constexpr Kind ExtensionCards{"attachments", "enclosure_attachment", 300};
constexpr Kind BuildingCards{"buildings", "building", 400};
constexpr Kind DecorationCards{"decorations", "decoration", 500, true};
constexpr Kind EnclosureDecorationCards{"enclosureDecorations", "enclosure_decoration", 600, true};
constexpr Kind EnclosureObjectCards{"enclosureObjects", "enclosure_object", 700, true};
constexpr Kind HouseCards{"enclosureBuildings", "enclosure_building", 800};
constexpr Kind LandmarkCards{"landmarks", "landmark", 820};
constexpr Kind CharacterCards{"Npcs", "npc", 840, true};
constexpr Kind FodderCards{"", "fodder", 860, true};
constexpr Kind MoneyCards{"", "money", 880};
constexpr Kind EmployeeCards{"", "employee", 890};
constexpr Kind GuildCards{"", "guild", 920};

constexpr int64_t FirstBaby = 50;       // Plus the animal.
// Paths and extensions share both their list and their first card, so the ids of paths must stay
// clear of these: path 21 and the extension of enclosure 1 would both be card 321.
constexpr int64_t FirstExtension = 20;  // Plus the enclosure.
constexpr int64_t FirstPart = 1000;     // Plus the card that the parts make up.

// The groups are bits, so one building can stand in two of them: food gives 1 + 2 = 3, a toilet 4
// + 2 = 6.
int64_t GroupOfBuilding(const std::string& type) {
    enum : int64_t { Shops = 1, Buildings = 2, Misc = 4 };
    if (type == "food" || type == "souvenir") return Shops | Buildings;
    if (type == "toilet") return Misc | Buildings;  // Where a visitor's wish for one leads.
    return type == "trash" ? Misc : Buildings;
}
// The next free bit after those of GroupOfBuilding, because the cards of paths have the type
// "building" too.
constexpr int64_t GroupOfPaths = 8;
// An unknown group throws from at(), which stops the making of the catalogue.
int64_t GroupOfDecoration(const std::string& name) {
    const std::map<std::string, int64_t> groups{{"bushes", 1}, {"flowers", 2},  {"boundaries", 4},
                                                {"trees", 8},  {"special", 16}, {"temporary", 32}};
    return groups.at(name);
}

// Collects prototypes and cards in its members while Make runs. A second call of Make on the same
// object would append everything again.
class Catalogue {
public:
    explicit Catalogue(World& world) : world(world) {}

    Json Make() {
        AddAll("animals", &Catalogue::AddAnimal);
        AddAll("enclosures", &Catalogue::AddEnclosure);
        AddAll("paths", &Catalogue::AddPath);
        AddAll("buildings", &Catalogue::AddBuilding);
        AddAll("decorations", &Catalogue::AddDecoration);
        AddAll("houses", &Catalogue::AddHouse);
        AddAll("landmarks", &Catalogue::AddLandmark);
        AddAll("characters", &Catalogue::AddCharacter);
        AddAll("fodder", &Catalogue::AddFodder);
        AddAll("money", &Catalogue::AddMoney);
        AddAll("employees", &Catalogue::AddEmployee);
        AddAll("guildCards", &Catalogue::AddGuildCard);
        return JsonObject{{"prototypes", prototypes}, {"cards", cards}};
    }

private:
    // Puts both currencies on one scale, in coins: if a diamond counted 100 coins, 50 coins and 3
    // diamonds would be worth 350.
    int64_t Worth(const JsonObject& row) const {
        return Whole(row, "coins") + Whole(row, "diamonds") * CoinsPerDiamond(world);
    }

    template <class Row>  // A copy for those that change it.
    void AddAll(std::string_view table, void (Catalogue::*add)(Row row)) {
        // The type of Row follows from the method passed: one that takes JsonObject gets its own
        // copy, one that takes a const reference reads the table in place.
        for (const Json& row : Table(world, table)) (this->*add)(row.as_object());
    }

    // --- Animals

    void AddAnimal(JsonObject row) {
        row["animal_id"] = row.at("id");
        row["species"] = row.at("name");
        row["need_xp"] = 1.0;
        AddAnimalOf(AnimalCards, row);

        // The same copy now turns into the baby, so the adult has to be added before this. The
        // parent is noted before the id is replaced.
        row["parent_id"] = row.at("id");
        row["grow_up_time"] = Engine::SecondsOfDay;
        row["id"] = row["animal_id"] = FirstBaby + Whole(row, "id");
        row["name"] = Text(row, "name") + "_baby";
        // Rounded up, so that an animal that needs 3 has a baby that needs 2, and 1 stays 1.
        row["required_space"] = (Whole(row, "required_space") + 1) / 2;
        row["popularity"] = Whole(row, "popularity") + 10;
        row["breeding_prob"] = row["breeding_duration"] = 0;
        // Worth reads coins and diamonds, so the diamonds are cleared afterwards. Level 0 makes
        // AddCard treat the baby as not for sale: its price is 0, and half the worth of the adult
        // remains as "normalized".
        row["coins"] = Worth(row) / 2;
        row["diamonds"] = row["level"] = 0;
        AddAnimalOf(BabyCards, row);
    }
    // Whole division drops the rest: a worth of 4500 gives a breeding price of 450 and 2 + 4 = 6
    // for the premium fodder.
    void AddAnimalOf(const Kind& kind, const JsonObject& row) {
        Add(kind, row,
            {{"category", row.at("allowed_enclosure_types")},
             {"required_space", std::to_string(Whole(row, "required_space"))},
             {"favored_by", row.at("favored_by")},
             {"breeding_prob", row.at("breeding_prob")},
             {"breeding_price", Worth(row) / 10},
             {"breeding_fodder_premium", 2 + Worth(row) / 1000}});
    }

    // --- Enclosures

    void AddEnclosure(JsonObject row) {
        // Runs before the row is changed, as the objects take their landscape and number from the
        // enclosure's own name and id.
        for (const Json& object : Table(world, "enclosureObjects")) AddEnclosureObject(object.as_object(), row);
        const bool isTank = Whole(row, "level") == 0;
        row["width"] = row["height"] = isTank ? 2 : 4;         // In a tank males and females have a column each.
        if (isTank) return AddPrototype(EnclosureCards, row);  // Their house brings them along.
        Add(EnclosureCards, row, {{"category", row.at("enclosure_types")}, {"free_space", "2 x 2"}});
        // From here on the copy describes the extension; Add has already stored the enclosure.
        // Enclosure 3 becomes attachment 23 with card 323.
        row["id"] = FirstExtension + Whole(row, "id");
        row["name"] = "enc_" + LandscapeOf(row) + "_attachment";
        // The name was replaced just above, so this is the name of the attachment, not that of the
        // enclosure.
        row["ground_type"] = row.at("name");
        row["attachment_type"] = "enclosure";
        row["type_flags"] = row.at("enclosure_types");
        row["coins"] = Whole(row, "coins") * 3 / 4;
        Add(ExtensionCards, row, {{"category", row.at("enclosure_types")}});
    }

    // Each landscape has its own: "enclitem_forest_toy".
    void AddEnclosureObject(JsonObject row, const JsonObject& enclosure) {
        // Each enclosure has a block of five ids, so object 3 of enclosure 2 gets id 13 and card
        // 713. More kinds of objects need a larger number here, or the blocks overlap.
        constexpr int64_t Kinds = 5;
        // An object isn't sold at a lower level than its enclosure; for a tank, which has level 0,
        // its own level counts.
        const int64_t level = std::max(Whole(row, "level"), Whole(enclosure, "level"));
        const std::string type = Text(row, "type");
        row["id"] = Kinds * Whole(enclosure, "id") + Whole(row, "id");
        row["name"] = "enclitem_" + LandscapeOf(enclosure) + "_" + type;
        row["enclosure_object_type"] = type;
        row["allowed_enclosure_types"] = enclosure.at("enclosure_types");
        for (const char* bonus : {"bonus_food", "bonus_care", "bonus_fun"}) row[bonus] = Whole(row, "bonus");
        // Scales the price with the level, multiplying before dividing to lose less, then cuts it
        // to tens. In whole numbers, 50 coins at usual prices of 350 and 100 give 175, and so 170.
        row["coins"] = Whole(row, "coins") * UsualPrice(level) / UsualPrice(1) / 10 * 10;
        row["level"] = level;
        Add(EnclosureObjectCards, row, {{"category", enclosure.at("enclosure_types")}, {"dimension", "1 x 1"}});
    }

    // "enc_forest_small": "forest".
    static std::string LandscapeOf(const JsonObject& enclosure) {
        return Engine::Split(Text(enclosure, "name"), '_').at(1);
    }

    // --- Buildings and decorations

    void AddPath(JsonObject row) {
        row["ground_type"] = row.at("name");
        row["attachment_type"] = "path";
        Add(PathCards, row, {{"category", GroupOfPaths}});
    }
    // A second one of those that lead to a window would show the same.
    void AddBuilding(const JsonObject& row) {
        static constexpr std::array<std::string_view, 4> OneIsEnough{"breeding", "museum", "administration",
                                                                     "transport"};
        const std::string type = Text(row, "building_type");
        Add(BuildingCards, row, {{"category", GroupOfBuilding(type)}, {"unique", Engine::Contains(OneIsEnough, type)}});
    }
    void AddHouse(JsonObject row) { Add(HouseCards, row, {{"category", row.at("enclosure_building_types")}}); }

    // Plants need water. Some decorations also suit animals: these are things of their own.
    void AddDecoration(JsonObject row) {
        const std::string group = Text(row, "group");
        const bool isPlant = group == "trees" || group == "bushes" || group == "flowers";
        row["decoration_type"] = isPlant ? "plant" : "object";
        row["need_xp"] = isPlant ? 4 : 0;
        Add(DecorationCards, row, {{"category", GroupOfDecoration(group)}});
        const int64_t types = Whole(row, "allowed_enclosure_types");
        // What suits no enclosure has just the card for outside.
        if (types == 0) return;
        // The id stays the same and the kind tells the two apart: decoration 12 has card 512
        // outside and 612 inside.
        row["name"] = Text(row, "name") + "_inside";
        row["bonus_xp"] = 1 + Whole(row, "popularity") / 20;
        Add(EnclosureDecorationCards, row, {{"category", types}});
    }

    void AddLandmark(JsonObject row) {
        row["rewards_active"] = true;
        row["chargeable"] = Whole(row, "charge_price") > 0;
        row["charge_currency"] = "premium";
        // Level 0 keeps the landmark out of the shop and puts it into the group of temporary
        // things.
        const bool isOfEvent = Whole(row, "level") == 0;
        Add(LandmarkCards, row, {{"category", isOfEvent ? GroupOfDecoration("temporary") : 0}});
    }

    // --- Cards without a place

    void AddCharacter(const JsonObject& row) { Add(CharacterCards, row, {{"name", "npc_" + Text(row, "name")}}); }
    void AddFodder(const JsonObject& row) { AddCard(FodderCards, row, {}); }
    // AddCard keeps an "in_booster" that is already there. Without it the card would get false,
    // because money isn't a collected kind.
    void AddMoney(const JsonObject& row) { AddCard(MoneyCards, row, {{"in_booster", true}}); }
    void AddEmployee(JsonObject row) {
        AddCard(EmployeeCards, row, {{"in_booster", true}, {"employee_id", row.at("employee_id")}});
    }

    // Guilds have a shop of their own. The level is theirs.
    void AddGuildCard(JsonObject row) {
        const bool forAnimals = Text(row, "name").starts_with("guild_inventory");
        AddCard(GuildCards, row,
                {{"category", int64_t{forAnimals ? GroupOfAnimals : GroupOfMembers}}, {"places", row.at("places")}});
        // AddCard sets "in_shop" from the level, so this has to follow it. The last card is the
        // right one because guild cards aren't collected and hence get no card for parts after
        // them.
        cards.back().as_object()["in_shop"] = false;
    }

    // --- Prototypes and cards

    void Add(const Kind& kind, const JsonObject& row, JsonObject card) {
        AddCard(kind, row, std::move(card));
        AddPrototype(kind, row);
    }
    void AddPrototype(const Kind& kind, JsonObject row) {
        // The same sum as in AddCard, which is what links a prototype to its card. Change both
        // together.
        row["card_id"] = kind.FirstCard + Whole(row, "id");
        // Has to precede the loop below, which erases the name.
        row["game_object_type"] = row.at("name");
        for (const char* column : {"name", "rarity", "level", "coins", "diamonds", "stack"}) row.erase(column);
        List(prototypes, kind.Prototypes).push_back(std::move(row));
    }

    void AddCard(const Kind& kind, const JsonObject& row, JsonObject card) {
        const int64_t diamonds = Whole(row, "diamonds");
        const bool isSold = Whole(row, "level") > 0;
        // Level 0 means not sold, and such a card is neither in boosters nor in the gift shop
        // unless the caller has set "in_booster" itself.
        const bool isPresent = isSold && kind.IsCollected && !Flag(card, "unique");
        const int64_t id = kind.FirstCard + Whole(row, "id");
        // emplace leaves alone what the caller has set, such as the "npc_" name of a character.
        // The assignments below replace it.
        card.emplace("name", row.at("name"));
        card.emplace("in_booster", isPresent);
        card["id"] = card["price_id"] = id;
        card["type"] = kind.CardType;
        card["rarity"] = row.at("rarity");
        card["stack_size"] = std::max(int64_t{1}, Whole(row, "stack"));
        card["in_shop"] = isSold;
        card["in_giftshop"] = isPresent && diamonds == 0;
        // Diamonds go before coins: a row with 200 coins and 3 diamonds costs 3 in premium
        // currency, while "normalized" counts both.
        card["price"] = !isSold ? 0 : diamonds > 0 ? diamonds : Whole(row, "coins");
        card["currency"] = diamonds > 0 ? "premium" : "default";
        card["level"] = row.at("level");
        card["normalized"] = Worth(row);
        cards.push_back(card);
        if (kind.IsCollected) AddPart(std::move(card));
    }

    // What is rare can also be put together from parts.
    void AddPart(JsonObject card) {
        const int64_t parts = PartsOf(Text(card, "rarity"));
        // Zero parts in the table of rarities means that a card of this rarity isn't split.
        if (parts == 0) return;
        // The whole card's number is kept before the part gets its own: parts with number 1107
        // make up card 107.
        card["redeem_card_id"] = card.at("id");
        card["id"] = FirstPart + Whole(card, "id");
        card["price_id"] = card.at("id");
        card["type"] = "part";
        card["parts"] = parts;
        // Half of the parts, rounded up: 3 of 5.
        card["min_parts"] = (parts + 1) / 2;
        card["completable"] = 1;
        for (const char* worth : {"price", "normalized"}) card[worth] = Whole(card, worth) / parts;
        // Reads "in_shop" of the whole card, so it has to come before the line that clears it.
        card["in_booster"] = card["in_trade"] =
            Flag(card, "in_shop") && !Flag(card, "unique");  // Of others, those who give them decide.
        card["in_shop"] = card["in_giftshop"] = false;
        cards.push_back(std::move(card));
    }
    // An unknown rarity throws, so a misspelt one doesn't pass for a card without parts.
    int64_t PartsOf(const std::string& rarity) const {
        for (const Json& row : Table(world, "rarities")) {
            if (Text(row.at("name")) == rarity) return Whole(row.at("parts"));
        }
        throw std::runtime_error("the catalogue knows no rarity \"" + rarity + "\"");
    }

    World& world;
    JsonObject prototypes;
    JsonList cards;
};

// The builder reads its tables through World::Data while this call of World::Data is still
// running, so that function must allow nested calls.
const JsonObject& Made(World& world) {
    return world.Data("what follows from the catalogue", [](World& data) { return Catalogue(data).Make(); })
        .as_object();
}

}  // namespace

// For a table in a file of its own. The rows are converted at each call and returned by value,
// unlike those of Table.
JsonList ReadTable(World& world, const std::string& file) { return ReadRows(world.Data(file).as_array()); }

int64_t CoinsPerDiamond(World& world) { return WholeConstant(world, "premium_to_dollar_factor"); }

// A name that isn't among the constants throws from at().
float Constant(World& world, const std::string& name) {
    return static_cast<float>(Number(world.Data("constants").at(name)));
}
int64_t WholeConstant(World& world, const std::string& name) { return Whole(world.Data("constants").at(name)); }

const JsonList& Table(World& world, std::string_view name) {
    return world.Data("tables of the catalogue", ReadTables).at(name).as_array();
}

const JsonObject& Prototypes(World& world) { return Made(world).at("prototypes").as_object(); }
const JsonList& Cards(World& world) { return Made(world).at("cards").as_array(); }

// Goes through the cards one by one, and gives null if none has the number.
const JsonObject* FindCard(World& world, int64_t id) {
    const JsonList& cards = Cards(world);
    const auto card = std::ranges::find(cards, id, [](const Json& each) { return Whole(each.at("id")); });
    return card == cards.end() ? nullptr : &card->get_object();
}
// Null also when the number exists but belongs to another type: card 107 asked for as a "part"
// isn't found.
const JsonObject* FindCard(World& world, int64_t id, std::string_view type) {
    const JsonObject* card = FindCard(world, id);
    return card && Text(*card, "type") == type ? card : nullptr;
}

}  // namespace DevServer
