/*
 * Buys things for the breeding station and the museum while answers of the back end are lost or
 * spoiled, and checks that the player pays once and gets the goods. The fixture writes a prepared
 * player into the server's world and restarts the client to load it. After each purchase two
 * Holdings, one read from the server's JSON and one from the client's services, have to become
 * equal. Two further tests feed incomplete or nearly empty slot prototypes to the client and to
 * the JSON reader.
 */
#include <gmock/gmock.h>

#include <map>

#include "breeding/BreedingManager.h"
#include "breeding/museum/MuseumManager.h"
#include "breeding/museum/MuseumPayments.h"
#include "breeding/slots/AbstractSlotsManager.h"
#include "cards/ICardManager.h"
#include "devserver/World.h"
#include "store/IPaymentManager.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"

namespace Verantis::Pavilo {
namespace {

using DevServer::FaultKind;
using DevServer::JsonObject;
using DevServer::Whole;
using enum AbstractSlotType;

// All that a purchase for the station or the museum can change.
struct Holdings {
    int64_t Coins = 0, Diamonds = 0, MuseumXp = 0;
    std::map<int64_t, int64_t> Cards;       // Counts, by their ids.
    std::map<int64_t, std::string> Places;  // Likewise what goes on there.
    bool operator==(const Holdings&) const = default;
};

// Reduces a place to words that both sides can produce alike. Just the sign of secondsLeft counts,
// since KnownToClient passes a mere yes or no for it: "fossil" with active 0 gives "fossil rests"
// for 40 seconds as for 1. Once active, the time is left out, and exhibit 7 with fodder gives
// "fossil works for 7 with fodder".
std::string Describe(const std::string& type, int64_t active, int64_t secondsLeft, int64_t fodder, int64_t exhibit) {
    if (active == 0) return type + (secondsLeft > 0 ? " rests" : "");
    return type + " works for " + std::to_string(exhibit) + (fodder > 0 ? " with fodder" : "");
}

class SlotFaultsTest : public testing::Test {
protected:
    SlotFaultsTest() {
        game.Start();
        UntilKnown();
        Visit([](DevServer::World& world, JsonObject& player) {
            DevServer::Object(player, "balance") = {{"balance", 20000}, {"balance_premium", 1000}};
            DevServer::Object(player, "statistics")["breed"] = 1;  // The first baby is told in a way of its own.
            JsonObject& cards = DevServer::Object(player, "cards");
            constexpr int DodoSkeleton = 557;
            // A count of 0 stays out of Holdings, whereas the three parts are entered under 1557,
            // the skeleton's id plus 1000.
            DevServer::List(cards, "library").push_back(JsonObject{{"id", DodoSkeleton}, {"count", 0}, {"built", 1}});
            DevServer::List(cards, "parts").push_back(JsonObject{{"id", DodoSkeleton + 1000}, {"count", 3}});
            constexpr int Lion = 1;
            const auto& animals = DevServer::List(DevServer::Object(player, "park"), "animals");
            // This search and the one for the lion are dereferenced at once, so the fresh player
            // must have a breeding place and a lion in the park.
            JsonObject& pair = *DevServer::Find(DevServer::List(player, "slots"), "type", "breeding");
            pair["active"] = 1;
            pair["ends"] = world.Now() + 3000;
            pair["animal_id"] = Lion;
            pair["enclosure_instance_id"] = std::ranges::find_if(animals, [](const auto& animal) {
                                                return animal.at("animal_id") == Lion;
                                            })->at("enclosure_instance_id");
        });
        // The client has started with the player as it was before these changes, so it has to load
        // again.
        Restart();
    }

    MuseumManager& Museum() { return game.Service<MuseumManager>(); }
    // KnownToClient dereferences GetMuseumVo() and the purchases index EraSlotModels() without
    // asking, so both must have arrived first.
    void UntilKnown() {
        game.Until("the places", [&] { return !Museum().EraSlotModels().empty() && Museum().GetMuseumVo(); });
    }
    void Restart() {
        game.Restart();
        UntilKnown();
    }
    void Visit(const std::function<void(DevServer::World& world, JsonObject& player)>& visitor) {
        game.Server.Visit([&](DevServer::World& world) { visitor(world, LastPlayer(world)); });
    }

    Holdings KnownToBackEnd() {
        Holdings has;
        Visit([&](DevServer::World& world, JsonObject& player) {
            has.Coins = Whole(DevServer::Object(player, "balance"), "balance");
            has.Diamonds = Whole(DevServer::Object(player, "balance"), "balance_premium");
            has.MuseumXp =
                Whole(*DevServer::Find(DevServer::List(player, "static_buildings"), "building_type", "building_museum"),
                      "xp");
            // Whole cards and parts share one map, so their ids must not overlap. Zero counts are
            // skipped here and in KnownToClient, otherwise a card that is used up would differ
            // from one that is not listed.
            for (const char* list : {"library", "parts"}) {
                for (const auto& card : DevServer::List(DevServer::Object(player, "cards"), list)) {
                    if (const int64_t count = Whole(card.at("count"))) has.Cards[Whole(card.at("id"))] = count;
                }
            }
            for (const auto& each : DevServer::List(player, "slots")) {
                const JsonObject& slot = each.as_object();
                has.Places[Whole(slot, "id")] =
                    Describe(DevServer::Text(slot, "type"), Whole(slot, "active"), Whole(slot, "ends") - world.Now(),
                             Whole(slot, "fodder"), Whole(slot, "abstract_slot_era_staticbuildings_id"));
            }
        });
        return has;
    }
    Holdings KnownToClient() {
        const Balance& balance = game.Service<IBalanceProvider>().GetBalance();
        Holdings has;
        has.Coins = balance.Default;
        has.Diamonds = balance.Premium;
        has.MuseumXp = Museum().GetMuseumVo()->Xp;
        for (const CardPointer& card : game.Service<ICardManager>().GetCards()) {
            if (card->Count() != 0) has.Cards[card->Id] = card->Count();
        }
        // EnumName has to spell a type as the back end does in "type", or the texts could not
        // match. A place without an exhibit counts as exhibit 0.
        for (const auto type : {Breeding, Fossil, Dna, Era}) {
            for (const VOAbstractSlot& slot : game.Service<AbstractSlotsManager>().GetSlots(type)) {
                has.Places[slot.Id] =
                    Describe(EnumName(type), slot.Active, slot.IsOnCooldown(), slot.Fodder, slot.EraSlotId.value_or(0));
            }
        }
        return has;
    }

    Game game;
};

TEST_F(SlotFaultsTest, WhoPaysGetsItOnceWhateverIsAnswered) {
    using Request = std::shared_ptr<IPaymentRequest>;
    // These look the models up when a deed is done, not when the list is built, as earlier deeds
    // change the places that later ones start from.
    const auto explorer = [&] { return Museum().FossilSlotModels().at(0); };
    const auto assistant = [&] { return Museum().DnaSlotModels().at(0); };
    const auto exhibit = [&](size_t number) { return Museum().EraSlotModels().at(number); };
    const auto pair = [&] { return game.Service<IBreedingManager>().SlotModels().at(0); };
    const DevServer::Fault lost{.Kind = FaultKind::Lose, .Times = 2};
    const auto answer = [](const char* text) { return DevServer::Fault{.Kind = FaultKind::Change, .Message = text}; };
    const char* const nothing = R"({"data": null})";
    const char* const emptyPlace = R"({"data": {"slot": {}}})";
    struct Deed {
        const char* Call;
        DevServer::Fault Fault;
        int64_t Coins, Diamonds;
        std::function<Request()> Buy;
        const char* News = nullptr;
    };
    // The deeds build on each other and cannot be reordered: the first explorer is sent off,
    // hurried, reactivated and sent off again before a second one is unlocked. Together they cost
    // 3400 coins and 19 diamonds, well within the 20000 and 1000 that the fixture provides.
    const std::vector<Deed> deeds{
        {"start", answer(emptyPlace), 100, 0,
         [&] { return std::make_shared<StartMuseumSlotRequest>(explorer(), exhibit(0)); }},
        {"accelerate", lost, 0, 2, [&] { return std::make_shared<FinishMuseumSlotRequest>(explorer()); },
         "Back from the dig!"},
        {"reactivate", answer(nothing), 0, 1,
         [&] { return std::make_shared<ReactivateMuseumSlotRequest>(explorer()); }},
        {"start", lost, 100, 0, [&] { return std::make_shared<StartMuseumSlotRequest>(explorer(), exhibit(0)); }},
        {"assumeFinished", answer(nothing), 0, 2, [&] { return std::make_shared<FinishMuseumSlotRequest>(explorer()); },
         "Back from the dig!"},
        {"unlock", answer(R"({"data": {}})"), 3000, 0,
         [&] { return UnlockStaffRequest(Museum().FossilSlotModels().at(1)); }},
        {"start", answer(nothing), 200, 0,
         [&] { return std::make_shared<StartMuseumSlotRequest>(assistant(), exhibit(0)); }},
        {"assumeFinished", answer(R"({"slot": 7})"), 0, 3,
         [&] { return std::make_shared<FinishMuseumSlotRequest>(assistant()); }, "Genes were found: Dodo"},
        {"unlock", answer(nothing), 0, 5, [&] { return UnlockEraSlotRequest(exhibit(1)); }},
        {"upgrade", answer(emptyPlace), 0, 2, [&] { return std::make_shared<BuyBreedingFodderRequest>(pair()); }},
        {"finishBreedingWithSuccess", answer(nothing), 0, 4,
         [&] { return std::make_shared<InstantFinishBreedingRequest>(pair(), true); }, "News from the nursery"},
    };
    for (const Deed& deed : deeds) {
        SCOPED_TRACE(deed.Call);
        const Holdings before = KnownToBackEnd();
        DevServer::Fault fault = deed.Fault;
        fault.Call = std::string("abstractSlots.") + deed.Call;
        game.Server.AddFault(fault);
        game.Service<IPaymentManager>().ExecuteRequest(deed.Buy());
        game.TapText("Yes");
        if (deed.News) {
            game.Until(deed.News, [&] { return game.ShowsTextWith(deed.News); });
            game.ClosePopup();
        }
        // Until the purchase arrives both sides agree on the old state, hence the demand that the
        // back end has moved on as well.
        game.Until("both to agree", [&] {
            const Holdings now = KnownToBackEnd();
            return now != before && now == KnownToClient();
        });
        // A repeated call that was charged again would show here: the first start must take 20000
        // coins to 19900, not to 19800.
        EXPECT_EQ(KnownToBackEnd().Coins, before.Coins - deed.Coins);
        EXPECT_EQ(KnownToBackEnd().Diamonds, before.Diamonds - deed.Diamonds);
    }
    game.Errors.clear();
    // Taken before the restart, so the client has to rebuild the very same holdings from what it
    // loads.
    const Holdings last = KnownToBackEnd();
    Restart();
    game.Until("the same", [&] { return KnownToClient() == last; });
}

// Each start takes them from the disk: without its places the station would stay closed for good.
TEST(SlotPrototypesTest, AreAskedForUntilAllAreThere) {
    for (const char* lacking : {R"({"breeding": null})", R"({"breeding": {"slots": [{"slot_id": 2, "nr": 2}]}})"}) {
        Game game;
        game.Server.AddFault({.Kind = FaultKind::Change, .Call = "abstractSlots.getPrototypes", .Message = lacking});
        game.Start();
        // A single place would prove nothing, since the second of the spoiled answers already
        // holds one.
        game.Until("the places", [&] { return game.Service<IBreedingManager>().SlotModels().size() > 1; });
    }
}

// The reader must accept empty fossil and dna lists and an era with empty "groups", and still keep
// the one breeding place.
TEST(SlotPrototypesTest, AreTakenWithoutAMuseum) {
    const auto known = ReadJson<GetAbstractSlotsPrototypesResponse>(
        R"({"breeding":{"slots":[{"slot_id":1,"nr":1}]},"fossil":{"slots":[]},"dna":{"slots":[]},"era":{"groups":[]}})");
    EXPECT_EQ(known.Breeding.Slots.size(), 1);
}

}  // namespace
}  // namespace Verantis::Pavilo
