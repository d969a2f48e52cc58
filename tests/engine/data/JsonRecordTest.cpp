/*
 * Checks how records pass to and from JSON through one Fields method that names their keys.
 * Everything holds members of many kinds, and ReadAndWrite sends a single value through reading
 * and writing, so a table of short texts covers the conversions. Further tests separate input that
 * is refused with an exception from items that are logged and skipped, then cover filling an
 * existing record, copying between types and the Json value itself.
 */
#include "engine/data/JsonRecord.h"

#include <gmock/gmock.h>

#include "engine/base/Log.h"
#include "engine/data/OrderedMap.h"

namespace Engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// Written as its number, but read from a number, a number in quotes or a name without regard to
// case: "DIAMONDS" and 2 both come back as 2.
enum class Currency { None = 0, Money = 1, Diamonds = 2 };
ENUM_NAMES(Currency, None, Money, Diamonds)

struct Price {
    // Differs from what an empty number would give, so a cost read from [] shows that the defaults
    // were kept: its id comes back as -1.
    int Id = -1;
    Currency Kind{};
    void Fields(JsonFields& json) { json("id", Id)("currency", Kind); }
    bool operator==(const Price&) const = default;
};

struct Reward {
    virtual ~Reward() = default;
    // Virtual, since a list holds its items through Reward pointers and writing must still reach
    // the fields of the derived type.
    virtual void Fields(JsonFields& json) { json("amount", Amount); }
    static std::unique_ptr<Reward> Create(const Json& shape);
    int Amount = 0;
};
struct CardReward : Reward {
    void Fields(JsonFields& json) override {
        // The base goes first, which puts "amount" before "card" in the text that is written; the
        // expected strings depend on that order.
        Reward::Fields(json);
        json("card", Card);
    }
    std::string Card;
};
// Picks the type by the keys that are present, while the fields themselves are filled afterwards:
// {"card":"lion"} becomes a CardReward with Amount 0, {"amount":2} a plain Reward.
std::unique_ptr<Reward> Reward::Create(const Json& shape) {
    return shape.Has("card") ? std::make_unique<CardReward>() : std::make_unique<Reward>();
}

// Stands between the JSON value and the member, so a "delta" of 4 arrives in Deadline as 8.
double Doubled(const Json& json) { return json.Number() * 2; }

struct Everything {
    int Count = 7;
    uint8_t Small = 0;
    float Share = 0.5F;
    bool Open = false;
    std::string Name = "unnamed";
    std::optional<int> Level;
    std::optional<Price> Offer;
    Price Cost;
    std::vector<Price> Prices;
    std::vector<int> Numbers;
    OrderedMap<std::string, int> ByName;
    OrderedMap<int, Price> ById;
    std::vector<std::shared_ptr<Reward>> Rewards;
    Json Params;
    double Deadline = 0;
    int Setter = 0, Reads = 0;

    void Fields(JsonFields& json) {
        json("count", Count)("small", Small)("share", Share)("open", Open)("name", Name)("level", Level);
        json("offer", Offer)("cost", Cost)("prices", Prices)("numbers", Numbers)("byName", ByName)("byId", ById);
        json("rewards", Rewards)("params", Params)("delta", Deadline, Doubled);
        // Takes the whole record instead of one member, so a key can be stored wherever the
        // function decides: {"rank":{"place":9}} sets Setter to 9.
        json("rank", *this, [](const Json& rank, Everything& record) { record.Setter = int(rank["place"].Whole()); });
    }
    // Runs once for each completed read of the record, which lets a test count them.
    void AfterRead() { ++Reads; }
};

// Wraps the value in an object with this one key, reads it into a fresh record, writes the whole
// record and picks the key out again. The other members stay at their defaults and do not disturb
// the comparison.
std::string ReadAndWrite(const std::string& key, const std::string& value) {
    const auto record = ReadJson<Everything>("{\"" + key + "\":" + value + "}");
    return Json::Parse(WriteJson(record))[key].Compact();
}

// Null depends on the type: count keeps its default 7, while name becomes empty. An empty list
// stands for a missing object, so offer becomes null, cost keeps its defaults and byName is empty.
// Fractions are cut for whole members, and as a bool neither 2 nor the quoted word "true" counts
// as true.
TEST(JsonRecord, TakesValuesInTheFormsThatTheBackEndSends) {
    const struct {
        const char *key, *value, *expected;
    } cases[] = {
        {"count", "5", "5"},
        {"count", "\"17\"", "17"},
        {"count", "2.5", "2"},
        {"count", "null", "7"},
        {"Count", "3", "3"},  // Read without regard to case, both as a record and by its key.
        {"share", "\"55.5\"", "55.5"},
        {"share", "3", "3.0"},
        {"open", "true", "true"},
        {"open", "1", "true"},
        {"open", "\"1\"", "true"},
        {"open", "\"true\"", "false"},
        {"open", "2", "false"},
        {"name", "\"Zo\\u00eb \\\"Z\\\"\"", "\"Zoë \\\"Z\\\"\""},
        {"name", "12", "\"12\""},
        {"name", "null", "\"\""},
        {"level", "\"4\"", "4"},
        {"level", "\"\"", "null"},
        {"offer", "[]", "null"},
        {"offer", "{\"id\":1,\"currency\":\"DIAMONDS\"}", "{\"id\":1,\"currency\":2}"},
        {"cost", "[]", "{\"id\":-1,\"currency\":0}"},
        {"cost", "{\"currency\":\"1\",\"id\":3}", "{\"id\":3,\"currency\":1}"},
        {"numbers", "[1,\"2\"]", "[1,2]"},
        {"numbers", "{}", "[]"},
        {"byName", "{\"z\":1,\"a\":2}", "{\"z\":1,\"a\":2}"},
        {"byName", "[]", "{}"},
        {"byId", "{\"12\":{\"id\":5}}", "{\"12\":{\"id\":5,\"currency\":0}}"},
        {"rewards", "[{\"amount\":2},{\"card\":\"lion\"}]", "[{\"amount\":2},{\"amount\":0,\"card\":\"lion\"}]"},
        {"params", "{\"b\":[1,2.0],\"a\":null}", "{\"b\":[1,2.0],\"a\":null}"},
    };
    for (const auto& test : cases) {
        EXPECT_EQ(ReadAndWrite(test.key, test.value), test.expected) << test.key << ": " << test.value;
    }
    EXPECT_EQ(Json::Parse(R"({"Count":3,"count":4})")["count"].Whole(), 4) << "the one that matches exactly";
    // Has asks for the key and not for a value, so null counts as present.
    EXPECT_TRUE(Json::Parse(R"({"Count":null})").Has("count"));
    EXPECT_EQ(ReadJson<std::vector<int>>("[4]"), std::vector{4});
    // Create would choose a plain Reward for an object without "card"; here the pointer type asks
    // for the derived one.
    EXPECT_EQ(ReadJson<std::unique_ptr<CardReward>>(R"({"amount":5})")->Amount, 5);
    EXPECT_EQ(ReadJson<std::unique_ptr<Reward>>("[]"), nullptr);
}

TEST(JsonRecord, RefusesWhatDoesNotFitAndNamesThePlace) {
    // Small is a uint8_t, so 256 and -1 lie just outside its range. Positions count from 0: the
    // text with the missing brace has 10 characters and fails at 10, its end, while in "{} {}" the
    // second object starts at 3.
    const std::pair<const char*, const char*> cases[] = {
        {"{\"cost\":{\"id\":\"abc\"}}", "$.cost.id: "},
        {"{\"small\":256}", "$.small: "},
        {"{\"small\":-1}", "$.small: "},
        {"{\"numbers\":{\"a\":1}}", "$.numbers: "},
        {"{\"cost\":5}", "$.cost: "},
        {"{\"cost\":{}", "No JSON at character 10"},
        {"", "No JSON"},
        {"{} {}", "No JSON at character 3"},
    };
    for (const auto& [text, message] : cases) {
        try {
            ReadJson<Everything>(std::string_view(text));
            // Reached only if the text was accepted; without this line such a case would pass
            // unnoticed.
            ADD_FAILURE() << text;
        } catch (const JsonError& error) {
            EXPECT_THAT(error.what(), HasSubstr(message)) << text;
        }
    }
}

// The bad id that refuses a whole record inside "cost" costs only one entry inside a list or map.
// The second price and the key "a", which is no int, are dropped and logged with their place, and
// what follows them is still read.
TEST(JsonRecord, ABrokenItemCostsOnlyItself) {
    std::vector<std::string> entries;
    SetLogSilent(true);
    Connection connection =
        Logged().Connect([&](LogType, const std::string& text, const std::string&) { entries.push_back(text); });
    const auto record = ReadJson<Everything>(
        R"({"prices":[{"id":1},{"id":"x"},{"id":3}],"byId":{"a":{"id":1},"2":{"id":2}},"count":4,"cost":{"currency":"Gold","id":5}})");
    // The function holds a reference to the local entries, so it is detached as soon as the read
    // is over.
    connection.Disconnect();
    SetLogSilent(false);

    EXPECT_THAT(record.Prices, ElementsAre(Price{1}, Price{3}));
    EXPECT_EQ(record.ById.Size(), 1);
    EXPECT_EQ(record.Count, 4);
    EXPECT_EQ(record.Cost, (Price{5, Currency::None})) << "an unknown word reads as the first one";
    EXPECT_THAT(entries, ElementsAre(HasSubstr("$.prices[1].id"), HasSubstr("$.byId.a"), HasSubstr("$.cost.currency")));
}

TEST(JsonRecord, FillsWhatExists) {
    auto record = ReadJson<Everything>(R"({"numbers":[1,2],"cost":{"id":5,"currency":2},"name":"old","count":1})");
    const Json news = Json::Parse(R"({"numbers":[3],"cost":{"id":6},"delta":4,"rank":{"place":9}})");
    // By default lists grow, nested records are filled member by member and absent keys change
    // nothing: Numbers becomes 1, 2, 3, and Cost takes the new id but keeps Diamonds.
    FillFromJson(record, news);
    EXPECT_THAT(record.Numbers, ElementsAre(1, 2, 3));
    EXPECT_EQ(record.Cost, (Price{6, Currency::Diamonds}));
    EXPECT_EQ(record.Name, "old");
    EXPECT_EQ(record.Deadline, 8);
    EXPECT_EQ(record.Setter, 9);
    // One from ReadJson and one from FillFromJson.
    EXPECT_EQ(record.Reads, 2);
    // Numbers held 1, 2, 3 before this call; only the new 3 is left.
    FillFromJson(record, news, JsonLists::Replace);
    EXPECT_THAT(record.Numbers, ElementsAre(3));
}

// Both types have the key "id", but one holds text and the other an int, so the price keeps its 3.
// Only "currency" agrees in key and type and is copied.
TEST(JsonRecord, CopiesMembersOfTheSameKeyAndType) {
    struct Template {
        std::string Id = "text";
        Currency Kind = Currency::Money;
        void Fields(JsonFields& json) { json("id", Id)("currency", Kind); }
    };
    Price price{3, Currency::Diamonds};
    CopyFields(Template{}, price);
    EXPECT_EQ(price, (Price{3, Currency::Money}));
}

TEST(Json, ReadsChangesAndWritesValues) {
    // 1 and 2.0 stay different kinds of number, which is why 2.0 keeps its fraction in the text,
    // and {} becomes null.
    const Json request =
        Json::Object({{"method", "buy"}, {"id", 7}, {"params", Json::List({1, 2.0, "ä\n", true, {}})}});
    EXPECT_EQ(request.Compact(), R"({"method":"buy","id":7,"params":[1,2.0,"ä\n",true,null]})");
    EXPECT_EQ(Json::Parse(request.Compact()), request);

    Json copy = request;
    // An existing key keeps its place when it is set, and a new one goes to the end. The changes
    // must not reach request, from which copy was made.
    copy.Set("id", "8").Remove("method").Set("empty", Json::Object());
    EXPECT_EQ(copy["id"].Whole(), 8);
    EXPECT_EQ(request["id"].Text(), "7");
    EXPECT_EQ(copy.Remove("params").Indented(), "{\n  \"id\": \"8\",\n  \"empty\": {}\n}");
    // Neither an index past the end nor a key looked up in the resulting null throws, so lookups
    // can be chained without checks.
    EXPECT_TRUE(request["params"][9]["nothing"].IsNull());
    EXPECT_EQ(request["params"][0].GetType(), Json::Type::Whole);
    EXPECT_EQ(request["params"][1].GetType(), Json::Type::Number);

    Json part = Json::Parse(R"({"inner":{"a":1}})")["inner"];  // Outlives the value that it came from.
    EXPECT_EQ(part.Set("b", 2).Compact(), R"({"a":1,"b":2})");
}

}  // namespace
}  // namespace Engine
