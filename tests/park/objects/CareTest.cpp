/*
 * Plays the client against a development server, disturbs chosen calls with faults, and compares
 * what both sides hold in the end. A test usually has Neglect or FurnishOneOfEach change the
 * server's records before the park starts, then acts through pins, modules or services, and closes
 * with ExpectAgreement. That reads the same names into two maps, ClientKnows from the game's
 * services and entities and BackEndKnows from the server's world, and waits until they are close
 * enough. Purchases are measured by Belongings instead, where the change has to be exact.
 */
#include <gmock/gmock.h>

#include "backend/Balance.h"
#include "backend/IUserManager.h"
#include "backend/Statistics.h"
#include "cards/CardPayments.h"
#include "cards/ICardManager.h"
#include "core/IGameRestarter.h"
#include "core/ParkSwitchedMessage.h"
#include "core/StringUtils.h"
#include "devserver/ParkObjects.h"
#include "devserver/calls/Buffs.h"
#include "park/life/NpcDataProvider.h"
#include "park/life/TrashManager.h"
#include "park/model/CameraMessages.h"
#include "park/model/ExecutionBatchManager.h"
#include "park/model/ParkMessages.h"
#include "park/model/ParkSimulator.h"
#include "park/model/RenderModules.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/AnimalNeeds.h"
#include "park/objects/BabyModule.h"
#include "park/objects/BuildingDataProvider.h"
#include "park/objects/ChargeModule.h"
#include "park/objects/ConstructionModule.h"
#include "park/objects/DecorationDataProvider.h"
#include "park/objects/EnclosureBuildingDataProvider.h"
#include "park/objects/EnclosureObjectDataProvider.h"
#include "park/objects/LandmarkDataProvider.h"
#include "park/objects/ParkEntranceModule.h"
#include "park/placement/CardPlacementInputMode.h"
#include "park/view/InputManager.h"
#include "park/view/ParkExpansions.h"
#include "park/view/menu/ContextMenu.h"
#include "store/IPaymentManager.h"
#include "tasks/mini/MiniTaskManager.h"
#include "tests/park/PlayedPark.h"

namespace Verantis::Pavilo {
namespace {

using DevServer::FaultKind;
using Numbers = std::map<std::string, double>;

// Looks after a whole park at once, while the back end misbehaves. Afterwards both sides must know the same.
class CareTest : public PlayedPark {
protected:
    // Everybody is hungry, the plants are dry, and all tills are full.
    static void Neglect(JsonObject& park, DevServer::World& world) {
        for (auto& animal : park.at("animals").as_array()) {
            for (const char* need : {"current_food", "current_care", "current_fun"}) animal.as_object()[need] = 0.0;
        }
        for (auto& plant : park.at("decorations").as_array()) plant.as_object()["current_water"] = 0.0;
        bool isFirst = true;
        for (auto& building : park.at("buildings").as_array()) {
            // The till depends on the kind: one with an income of 5 gets 500 coins.
            const JsonObject& kind = DevServer::PrototypeOf(world, DevServer::Buildings, building.as_object());
            building.as_object()["money"] = 100 * DevServer::Number(kind, "income");
            building.as_object()["fillage"] = 45.0;
            // True for the first building only. It is left under construction for two more hours,
            // and its acceleration time is already reached, so there is something to hurry up or
            // to finish.
            if (std::exchange(isFirst, false)) {
                building.as_object()["completion_time"] = world.Now() + 7200;
                building.as_object()["acceleration_time"] = world.Now();
            }
        }
        park.at("park").as_object()["money"] = 700;
    }

    // A ready landmark, an empty one, a resting character and an empty trough.
    static void FurnishOneOfEach(JsonObject& park, DevServer::World& world) {
        using namespace DevServer;
        // Emptied first, so that what is added below is the only one of its sort. The tests rely
        // on it when they take the first or the last record of a list.
        for (const ObjectKind* kind : {&Landmarks, &Characters, &EnclosureObjects}) List(park, kind->Records).clear();
        const auto add = [&](const ObjectKind& kind, const char* type, Place place) -> JsonObject& {
            const JsonObject& prototype = *FindPrototype(world, kind, type);
            List(park, kind.Records).push_back(NewRecord(world, kind, prototype, place));
            // A reference into the list itself, which another record added to the same list may
            // invalidate. Each result is therefore used before the next one of its kind is added.
            return List(park, kind.Records).back().as_object();
        };
        add(Landmarks, "carousel", {95, 51});
        // Has to stay behind the carousel: AnyRefusal reaches the balloon as the last landmark.
        add(Landmarks, "balloon", {90, 51})["charges_left"] = 0;
        add(Characters, "clown", {})["cooldown_expires"] = world.Now() + 5000;
        const JsonObject& home = park.at("enclosures").as_array().front().as_object();
        // Two cells in from the enclosure's corner in both directions, so a home at 10, 20 gets
        // its trough at 12, 22.
        const auto at = [&](const char* key) { return static_cast<int>(Whole(home, key)) + 2; };
        JsonObject& trough = add(EnclosureObjects, "enclitem_rocks_feeding", {at("cell_x"), at("cell_y")});
        // GuildBonus finds a hungry animal by comparing its enclosure with that of the trough, so
        // the trough must name its home.
        trough["enclosure_instance_id"] = home.at("id");
        trough["charges"] = 0;
    }

    // Of whatever can be done at once. Litter and samples for the laboratory come and go by themselves.
    std::vector<std::pair<PinModule*, std::string>> Pins() {
        // Gathered before anything is tapped, because a tap may hide pins or change the entities
        // while TapAllPins is still walking. The pointers are good only as long as their entities
        // live.
        std::vector<std::pair<PinModule*, std::string>> all;
        for (const GameEntityPointer& entity : Park().GetEntities()) {
            // Litter counts as having no pins, and for a null pointer the loop below runs over an
            // empty list.
            auto* pins = entity->HasModule<TrashModule>() ? nullptr : entity->GetModule<PinModule>();
            for (const std::string& pin : pins ? pins->VisiblePins() : std::vector<std::string>()) {
                if (pin != VideoAdScreenModule::VideoPin && pin != AnimalDataProvider::DnaPin)
                    all.emplace_back(pins, pin);
            }
        }
        return all;
    }
    void TapAllPins() {
        for (const auto& [pins, pin] : Pins()) pins->PinClicked(pin);
    }

    Numbers ClientKnows() {
        const Balance& balance = game.Service<IBalanceProvider>().GetBalance();
        // Difference overlooks gaps below 60, so whatever must match to the last one is multiplied
        // by 100: a single missing expansion makes a gap of 100. Coins, diamonds and the till are
        // compared as they are.
        Numbers numbers{{"coins", balance.Default},
                        {"diamonds", balance.Premium},
                        {"till", game.Service<IInstanceManager>().Own().Park->ParkData().Money},
                        {"expansions", 100 * game.Service<IInstanceManager>().Own().Park->ParkData().Expansions},
                        {"experience", 100 * game.Service<IUserManager>().Level().Xp}};
        for (const CardPointer& card : game.Service<ICardManager>().GetCards()) {
            numbers["card " + std::to_string(card->Id)] = 100 * card->Count();  // Not one may be missing.
        }
        // A level goes by the object's id and the record's key, such as "17 current_food".
        // BackEndKnows has to build the same names, or Difference would find no partner for them.
        for (const GameEntityPointer& entity : Park().GetEntities()) {
            const auto note = [&](const ParkObjectDataProvider& object, const char* level, double value) {
                numbers[std::to_string(object.Id()) + " " + level] = value;
            };
            if (const auto* animal = entity->GetModule<AnimalDataProvider>()) {
                note(*animal, "current_food", animal->Data().CurrentFood);
                note(*animal, "current_care", animal->Data().CurrentCare);
                note(*animal, "current_fun", animal->Data().CurrentFun);
            } else if (const auto* plant = entity->GetModule<DecorationDataProvider>()) {
                // Cut off at zero, as BackEndKnows does with its numbers, so a plant that has
                // dried out further on the client makes no difference.
                note(*plant, "current_water", std::max(0.0F, plant->Data().CurrentWater));
            } else if (const auto* building = entity->GetModule<BuildingDataProvider>()) {
                note(*building, "money", building->Data().Money);
                note(*building, "fillage", building->Data().Fillage);
                const auto& end = building->Data().CompletionTime;
                // Times are compared as seconds that remain, because the client counts down while
                // the back end stores a moment. No time at all and a time that is over are both 0.
                note(*building, "completion_time", end ? std::max(0.0, end->Remaining()) : 0);
            } else if (const auto* object = entity->GetModule<EnclosureObjectDataProvider>()) {
                note(*object, "charges", 100 * object->Charges());
            } else if (const auto* landmark = entity->GetModule<LandmarkDataProvider>()) {
                // Times 100 like the other charges, with an unset number counted as none.
                note(*landmark, "charges_left", 100 * landmark->Data().Charges.value_or(0));
                note(*landmark, "reward_time", std::max(0.0, landmark->Data().RewardTime.Remaining()));
            } else if (const auto* character = entity->GetModule<NpcDataProvider>()) {
                const auto& rest = character->Data().CooldownTime;
                note(*character, "cooldown_expires", rest ? std::max(0.0, rest->Remaining()) : 0);
            }
        }
        return numbers;
    }
    Numbers BackEndKnows() {
        Numbers numbers;
        // Everything is read in one visit, and only plain numbers leave it, no references into the
        // world.
        game.Server.Visit([&](DevServer::World& world) {
            JsonObject& player = LastPlayer(world);
            JsonObject& park = DevServer::Object(player, "park");
            numbers["coins"] = DevServer::Number(DevServer::Object(player, "balance"), "balance");
            numbers["diamonds"] = DevServer::Number(DevServer::Object(player, "balance"), "balance_premium");
            for (const auto& card : DevServer::List(DevServer::Object(player, "cards"), "library")) {
                numbers["card " + std::to_string(DevServer::Whole(card.at("id")))] =
                    100 * DevServer::Number(card.at("count"));
            }
            numbers["till"] = DevServer::Number(DevServer::Object(park, "park"), "money");
            numbers["expansions"] = 100 * DevServer::Number(DevServer::Object(park, "park"), "expansions");
            numbers["experience"] = 100 * DevServer::Number(DevServer::Object(player, "level"), "xp");
            for (const char* kind : {"animals", "decorations", "buildings", "EnclosureObjects", "landmarks", "Npcs"}) {
                for (const auto& each : DevServer::List(park, kind)) {
                    const JsonObject& record = each.as_object();
                    for (const auto& [level, value] : record) {
                        // The records hold much that has no counterpart in ClientKnows, such as
                        // places and ids. Only the keys in ClientLevels are compared.
                        if (!ClientLevels.contains(level)) continue;
                        // Turns a moment into the seconds until then: world.Now() + 7200 becomes
                        // 7200. A moment that has passed, or a 0 for none, falls below zero and is
                        // cut off further down.
                        const double now = level.ends_with("_time") || level == "cooldown_expires"
                                               ? static_cast<double>(world.Now())
                                               : 0;
                        // Covers "charges" and "charges_left" alike, with the same factor as in
                        // ClientKnows.
                        const double most = level.starts_with("charges") ? 100 : 1;
                        numbers[std::to_string(DevServer::Whole(record, "id")) + " " + std::string(level)] =
                            std::max(0.0, most * DevServer::Number(value) - now);
                    }
                }
            }
        });
        return numbers;
    }
    // What differs by more than two simulations change.
    std::string Difference() {
        std::string difference;
        const Numbers client = ClientKnows();
        // Led by the back end's names. One that the client lacks is a difference, while a number
        // that only the client has is not looked at.
        for (const auto& [name, value] : BackEndKnows()) {
            const auto known = client.find(name);
            // Money in the tills may be up to 300 apart, the rest up to 60. For values multiplied
            // by 100 that means they must be equal, since a gap of one is already 100.
            const double most = name == "till" || name.ends_with(" money") ? 300 : 60;
            if (known != client.end() && std::abs(known->second - value) < most) continue;
            difference += name + " " + std::to_string(value) +
                          " (client: " + (known == client.end() ? "nothing" : std::to_string(known->second)) + ") ";
        }
        return difference;
    }

    void ExpectAgreement() {
        // Until the park has loaded the client knows too little to be compared, and the tries
        // below would be used up on that.
        game.Until("the park", [&] { return ClientKnows().size() > 100; });
        // Gives both sides up to 100 * 0.2 = 20 seconds to settle. The check afterwards compares
        // once more, so a failure lists by name what still differs.
        for (int tries = 0; tries < 100 && !Difference().empty(); ++tries) game.Wait(0.2);
        EXPECT_EQ(Difference(), "");
    }

    // If there is a question.
    void Agree(const std::string& answer) {
        // A question may take a moment to open. If none comes, the deed simply goes on without an
        // answer.
        game.Wait(1);
        if (game.ShowsText(answer)) game.TapText(answer);
    }
    // What changes only when somebody pays, or is paid.
    Numbers Belongings() {
        Numbers all;
        game.Server.Visit([&all](DevServer::World& world) {
            JsonObject& player = LastPlayer(world);
            JsonObject& park = DevServer::Object(player, "park");
            // Takes the first record of a kind and throws if there is none, so the park must have
            // been furnished by FurnishOneOfEach. "rest" is 1 while the character's cooldown lies
            // ahead and 0 otherwise, which makes its use a change of exactly 1.
            const auto first = [&park](const char* kind) -> JsonObject& { return park.at(kind).at(0).as_object(); };
            all = {{"coins", DevServer::Number(DevServer::Object(player, "balance"), "balance")},
                   {"diamonds", DevServer::Number(DevServer::Object(player, "balance"), "balance_premium")},
                   {"expansions", DevServer::Number(DevServer::Object(park, "park"), "expansions")},
                   {"charges", DevServer::Number(first("EnclosureObjects"), "charges")},
                   {"rest", DevServer::Whole(first("Npcs"), "cooldown_expires") > world.Now()}};
        });
        return all;
    }

    // These must be the names that ClientKnows notes. One that stands only here would be reported
    // as "nothing" on the client. The comparator lets a key from the JSON be looked up without
    // making a string of it.
    const std::set<std::string, std::less<>> ClientLevels{
        "current_food",    "current_care", "current_fun",  "current_water", "money",           "fillage",
        "completion_time", "charges",      "charges_left", "reward_time",   "cooldown_expires"};
};

// Must be the number of cases in the test below. If it were larger, the array would be filled up
// with cases that have no name and no fault.
constexpr size_t Answers = 8;
class AnyAnswer : public CareTest, public testing::WithParamInterface<size_t> {};
INSTANTIATE_TEST_SUITE_P(, AnyAnswer, testing::Range<size_t>(0, Answers));

TEST_P(AnyAnswer, LetsBothSidesKnowTheSame) {
    constexpr const char* Batch = "park.executeBatch";
    // IsDone tells whether the coins reach the player in the end, be it by a repeated call.
    // Restarts marks the answers after which the client shows an error and has to begin anew.
    const struct {
        const char* Name;
        DevServer::Fault Fault;
        bool IsDone = true;  // In the end.
        bool Restarts = false;
    } cases[Answers] = {
        {"refused", {.Kind = FaultKind::Exception, .Call = Batch}, false},
        {"late", {.Kind = FaultKind::Delay, .Call = Batch, .Seconds = 2}},
        {"never arrived", {.Kind = FaultKind::Drop, .Call = Batch}},
        {"answer lost", {.Kind = FaultKind::Lose, .Call = Batch}},
        {"half an answer", {.Kind = FaultKind::Cut, .Call = Batch}},
        {"no JSON", {.Kind = FaultKind::Garbage, .Call = Batch}, true, true},
        {"answered twice", {.Kind = FaultKind::Twice, .Call = Batch}, true, true},
        {"without results", {.Kind = FaultKind::Change, .Call = Batch, .Message = R"({"batch": []})"}, true, true},
    };
    game.Start();
    const auto& each = cases[GetParam()];
    SCOPED_TRACE(each.Name);
    Start(Neglect);
    const double before = BackEndKnows()["coins"];
    // Added only after the start, so that it is there for the batch that the taps bring about.
    game.Server.AddFault(each.Fault);
    TapAllPins();
    // Actions are collected for BatchTimerDelay before they are sent together. The extra second
    // lets the call go out.
    game.Wait(ExecutionBatchManager::BatchTimerDelay + 1);
    if (each.Restarts) {
        game.Tap("ErrorNotification/PopupButton");
        game.Start();
    }
    // The tills together bring more than 1000 coins, which tells a batch that was carried out from
    // one that wasn't. For the refused one this holds from the beginning, and it is
    // ExpectAgreement that shows whether the client has taken back what it had already counted.
    game.Until("the answer", [&] { return (BackEndKnows()["coins"] > before + 1000) == each.IsDone; });
    ExpectAgreement();
    game.Errors.clear();
}

TEST_F(CareTest, IsAnsweredAtOnce) {
    Start(Neglect);
    const Balance& balance = game.Service<IBalanceProvider>().GetBalance();
    const int64_t before = balance.Default;
    // Opens a gap of two seconds in which the coins are already shown but not yet booked. What
    // follows happens within it.
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "park.executeBatch", .Seconds = 2});
    auto& till = First<BuildingDataProvider>(GameEntityType::Buildings,
                                             [](const auto& building) { return building.Data().Money > 100; });
    const auto coins = static_cast<int64_t>(till.Data().Money);
    game.Service<IMessageBus>().Publish(FocusMessage(&till, till.Owner->Spatial->Anchor()));
    game.Wait(1);
    till.CommitPinAction(BuildingDataProvider::MoneyPin);
    game.Expect("Balance/Value", StringUtils::FormatNumber(before + coins));
    EXPECT_EQ(balance.Default, before) << "nothing is booked yet";
    const CardPointer tree = game.Service<ICardManager>().GetCardByName("tree_oak");
    // As many trees as the booked coins and those from the till can pay for together. The check
    // after it makes sure that the booked ones alone wouldn't do: with 1000 booked and 500
    // collected, the price has to be above 1000.
    const VOPrice all = tree->Price.Times((before + coins) / tree->Price.Price);
    ASSERT_GT(all.Price, before);
    game.Service<IPaymentManager>().ExecuteRequest(
        std::make_shared<BuyCardRequest>(tree, static_cast<int>(all.Price / tree->Price.Price)));
    auto nextTill = std::make_shared<int>();  // The player goes on meanwhile.
    game.Service<IBalanceProvider>().AddUnbooked(50, nextTill);
    game.Until("the trees", [&] { return balance.Default == before + coins - all.Price; });
    // The pointer stands for a till still on its way. Once it is let go, its 50 coins must vanish
    // from what is shown, though they were never booked.
    nextTill.reset();
    game.Expect("Balance/Value", StringUtils::FormatNumber(before + coins - all.Price));

    const auto& tasks = game.Service<IMiniTaskManager>().GetUserTasks();
    const auto feeding = std::ranges::find(tasks, "feed", [](const auto& task) { return task->TaskTemplate->Name; });
    ASSERT_NE(feeding, tasks.end());
    const TaskPointer task = (*feeding)->Task;
    const auto calls = [&] { return std::ranges::count(game.Server.Received(), "park.executeBatch"); };
    // Picks an animal with no food left. Feeding raises the level on the client at once, so the
    // next call finds another animal without waiting for the back end.
    const auto feed = [&] {
        First<AnimalDataProvider>(GameEntityType::Animals, [](const auto& animal) {
            return animal.Data().CurrentFood <= 0;
        }).CommitPinAction(AnimalNeed::Food.Pin);
    };
    for (int animal = 0; animal < 4; ++animal) feed();
    EXPECT_EQ(task->ProgressText(), "4/5");
    // The count is taken once, when the condition is made, and compared in each round. The fifth
    // animal is thus fed after the first four have been sent off, and the task has to add up both
    // batches.
    game.Until("the call", [&, sent = calls()] { return calls() > sent; });
    feed();
    game.Wait(1);
    EXPECT_TRUE(game.Shows("MiniTaskFinishedNotification"));
    game.Wait(1);
    game.Service<InputManager>().StartInputMode(
        MakePlacementMode(game.Service<ICardManager>().GetCardByName("tree_oak"), false));
    game.Wait(0.5);
    const auto& board = game.Get<Engine::Widget>("MiniTaskFinishedNotification/Board");
    // The right edge lies left of the screen's border, so the whole board has slid out of view.
    EXPECT_LT(board.WorldBounds().High().x, 0) << "It would lie over what is being placed.";
}

TEST_F(CareTest, WhoIsFedWhileTheAnswerToTheBrushIsOnItsWayStaysFed) {
    Start(Neglect);
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "park.executeBatch", .Seconds = 2});
    auto& lion = First<AnimalDataProvider>(GameEntityType::Animals, [](const auto&) { return true; });
    const auto calls = [&] { return std::ranges::count(game.Server.Received(), "park.executeBatch"); };
    lion.HandleNeed(AnimalNeed::Care, -1);
    // The brush has to be on its way before the food is given. Its answer then comes from a back
    // end that hasn't heard of the feeding yet.
    game.Until("the call", [&, sent = calls()] { return calls() > sent; });
    lion.HandleNeed(AnimalNeed::Food, -1);
    // Goes on frame by frame until the next call leaves, and looks at the food each time. A level
    // that fell back for a single frame would be noticed, which one check at the end could miss.
    for (const int sent = static_cast<int>(calls()); calls() == sent; game.Step()) {
        ASSERT_GT(lion.Data().CurrentFood, 90);
    }
    game.Wait(3);
    ExpectAgreement();
}

// They have passed before what the player does then, and must not pass once more for what has just been looked after.
TEST_F(CareTest, MayBeginBeforeTheHoursAwayAreTold) {
    Start(Neglect);
    constexpr const char* Simulation = "park.getParkSimulation";
    const auto asked = [&] { return std::ranges::count(game.Server.Received(), Simulation); };
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = Simulation, .Seconds = 2});
    // The client has to ask what happened in these five hours, and the answer is held back for two
    // seconds.
    game.GoAway(5 * SecondsOfHour);
    game.Until("the question", [&, before = asked()] { return asked() > before; });
    // Falls between the question and its answer. The hunger of five hours that the answer tells of
    // belongs before these taps.
    TapAllPins();
    game.Wait(ExecutionBatchManager::BatchTimerDelay + 2);
    ExpectAgreement();
}

// The parameter is the factor of the bonus and how many seconds it lasts. With 70 seconds slept
// through, the one of 60 has ended, while the one of 3600 still has most of its time left.
class GuildBonus : public CareTest, public testing::WithParamInterface<std::pair<double, int64_t>> {};
INSTANTIATE_TEST_SUITE_P(, GuildBonus, testing::Values(std::pair(2, 60), std::pair(1.2, 3600)));  // Over, and not yet.

TEST_P(GuildBonus, BringsAsMuchExperienceAsItShows) {
    Start([](JsonObject& park, DevServer::World& world) {
        Neglect(park, world);
        FurnishOneOfEach(park, world);
        JsonObject& trough = park.at("EnclosureObjects").at(0).as_object();
        // A single charge, so that the taps below use up the last one.
        trough["charges"] = 1;
        const int x = static_cast<int>(DevServer::Whole(trough, "cell_x"));
        const int y = static_cast<int>(DevServer::Whole(trough, "cell_y"));
        // A second object in the same enclosure, one cell further up and to the left, but without
        // charges. The experience shown has to be right with it standing there too.
        JsonObject emptyPond = DevServer::NewRecord(
            world, DevServer::EnclosureObjects,
            *DevServer::FindPrototype(world, DevServer::EnclosureObjects, "enclitem_rocks_drinking"), {x - 1, y - 1});
        emptyPond["enclosure_instance_id"] = trough.at("enclosure_instance_id");
        emptyPond["charges"] = 0;
        // Comes after the last use of trough, since a longer list may move its records and leave
        // that reference behind.
        park.at("EnclosureObjects").as_array().push_back(emptyPond);
        const auto [factor, seconds] = GetParam();
        DevServer::GrantBuff(world, world.Players().back(), "animal_xp", factor, seconds);
    });
    constexpr double UntilTheFirstIsOver = 70;
    game.Sleep(UntilTheFirstIsOver);
    const auto& trough = First<EnclosureObjectDataProvider>(GameEntityType::EnclosureObjects);
    // Has to live where the trough stands, or its charge would have no part in the experience.
    auto& hungry = First<AnimalDataProvider>(GameEntityType::Animals, [&](const AnimalDataProvider& animal) {
        return animal.EnclosureEntity() == trough.EnclosureEntity();
    });
    int64_t shown = 0;
    Engine::Object listener;
    // Adds up what the player sees float by. The effects appear as soon as the pins are tapped,
    // whereas the level rises only with the answer, so the sum is complete before the two are
    // compared.
    game.Service<IMessageBus>().Subscribe<ShowEffectMessage>(&listener, [&](const ShowEffectMessage& message) {
        if (message.Effect == EffectType::XpGainEffect) shown += message.Amount;
    });
    const auto& level = game.Service<IUserManager>().Level();
    // A copy, because level refers to the living record, which the answer changes.
    const int64_t before = level.Xp;
    for (const AnimalNeed* need : AnimalNeed::All) hungry.CommitPinAction(need->Pin);
    EXPECT_GT(shown, 60) << "the trough's last charge doubles it";
    game.Until("experience", [&] { return level.Xp > before; });
    EXPECT_EQ(level.Xp - before, shown);
}

TEST_F(CareTest, AnswersDuringAVisitBelongToTheOwnPark) {
    Start([](JsonObject& park, DevServer::World& world) {
        Neglect(park, world);
        // Makes the young ones due a second ago. They are to grow up while the player is away on
        // the visit.
        for (auto& animal : park.at("animals").as_array()) {
            if (animal.as_object().contains("adult_time")) animal.as_object()["adult_time"] = world.Now() - 1;
        }
    });
    const auto clowns = [&] { return Park().GetEntitiesOfType(GameEntityType::Npcs); };
    // Four seconds for each of three batches, enough for their answers to arrive when the friend's
    // park is already open.
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "park.executeBatch", .Times = 3, .Seconds = 4});
    // The returned mode isn't used. For a character no place has to be chosen, and the clown turns
    // up at home all the same, as the wait further down shows.
    MakePlacementMode(game.Service<ICardManager>().GetCardByName("npc_clown"), false);
    TapAllPins();
    IInstanceManager& parks = game.Service<IInstanceManager>();
    game.Service<IMessageBus>().Publish(SwitchToFriendParkMessage(&game.Service<ParkSimulator>(), 1));
    game.Until("the friend's park", [&] { return !parks.IsOwn(); });
    // Its answer is still on the way, so the clown has not arrived in the own park either.
    EXPECT_TRUE(clowns().empty());
    for (const GameEntityPointer& entity : parks.Friend()->EntityManager->GetEntities()) {
        EXPECT_FALSE(entity->HasModule<PinModule>()) << "Its signs are for who owns it.";
    }
    game.Until("the clown at home", [&] { return !clowns().empty(); });
    EXPECT_TRUE(clowns().front()->HasModule<PinModule>()) << "It is the player's own.";
    game.Until("babies to grow up", [&] {
        const auto animals = Park().GetEntitiesOfType(GameEntityType::Animals);
        // An animal has grown up once its BabyModule is gone. The word template is needed because
        // the type of animal depends on the lambda's parameter.
        return std::ranges::none_of(animals,
                                    [](const auto& animal) { return animal->template HasModule<BabyModule>(); });
    });
    // Still on the visit, so the clown and the grown animals came about in the own park without
    // going back there.
    EXPECT_FALSE(parks.IsOwn());
    game.Service<IMessageBus>().Publish(SwitchToOwnParkMessage(&game.Service<ParkSimulator>()));
    ExpectAgreement();
}

// However often the player taps, and whatever happens to the answers.
TEST_F(CareTest, NothingCostsOrBringsAnythingTwice) {
    game.Start();
    // With Delay the second tap falls while the first is still unanswered. With Lose the back end
    // has done the work, but the client doesn't hear of it and has to ask again without paying
    // again.
    for (const FaultKind kind : {FaultKind::Delay, FaultKind::Lose}) {
        SCOPED_TRACE(EnumName(kind));
        Start([](JsonObject& park, DevServer::World& world) {
            Neglect(park, world);
            FurnishOneOfEach(park, world);
            JsonObject& player = LastPlayer(world);
            // Round sums, so that the checks at the end can name exact numbers.
            DevServer::Object(player, "balance") = {{"balance", 5000}, {"balance_premium", 500}};
            DevServer::Object(player, "cards")["library"] = DevServer::JsonList{JsonObject{{"id", 861}, {"count", 5}}};
        });
        for (const char* call : {"park.executeBatch", "park.rechargeLandmark", "Payment.finishBuilding"}) {
            // The first two calls of each name are hit, so a repeated one fares no better than the
            // one before it.
            game.Server.AddFault({.Kind = kind, .Call = call, .Times = 2, .Seconds = 2});
        }
        auto& carousel = First<LandmarkDataProvider>(
            GameEntityType::Landmark, [](auto& landmark) { return landmark.GameObjectType() == "carousel"; });
        auto& balloon = First<LandmarkDataProvider>(
            GameEntityType::Landmark, [](auto& landmark) { return landmark.GameObjectType() == "balloon"; });
        auto& trough = First<ChargeModule>(GameEntityType::EnclosureObjects);
        const CardPointer fodder = game.Service<ICardManager>().GetCard(861);
        auto& building = First<BuildingDataProvider>(GameEntityType::Buildings,
                                                     [](auto& each) { return each.Data().UnderConstruction(); });
        // Two taps in successive frames, long before an answer can arrive.
        for (int taps = 0; taps < 2; ++taps) {
            carousel.Collect();
            trough.RechargeByCard(fodder);
            balloon.CommitPinAction(LandmarkDataProvider::RechargePin);
            game.Step();
        }
        // Twice within the same frame, without even a step between them.
        building.FinishAtOnce();
        building.FinishAtOnce();
        // Whatever is asked is answered with yes.
        for (int popups = 0; popups < 30; ++popups) {
            // Questions may open late, as some wait for delayed answers. Thirty rounds of half a
            // second leave 15 seconds for them.
            game.Wait(0.5);
            for (const char* answer : {"Yes", "Charge it", "OK"}) {
                if (game.ShowsText(answer)) game.TapText(answer);
            }
        }
        game.Until("it to stand", [&] { return !building.Data().UnderConstruction(); });
        game.Until("the balloon to rise", [&] { return balloon.Data().Charges.value_or(0) > 0; });
        ExpectAgreement();
        Numbers numbers = BackEndKnows();
        // One of the five cards is used: 4 * 100. A second charge would leave 300.
        EXPECT_EQ(numbers["card 861"], 400);
        // The carousel pays 300 once, on top of 5000. Paid twice it would be 5600.
        EXPECT_EQ(numbers["coins"], 5300) << "of the carousel";
        // Recharging the balloon and finishing the building cost less than 50 of the 500 diamonds
        // together.
        EXPECT_GT(numbers["diamonds"], 450);
        game.Errors.clear();
    }
}

constexpr size_t Purchases = 3;
// The parameter chooses the deed, and each deed goes through the whole list of faults, with a
// fresh start of the park for each.
class AnyPurchase : public CareTest, public testing::WithParamInterface<size_t> {};
INSTANTIATE_TEST_SUITE_P(, AnyPurchase, testing::Range<size_t>(0, Purchases));

// The player does each twice, in a hurry.
TEST_P(AnyPurchase, ComesOnceOrIsToldToHaveFailed) {
    // The faults name no call yet, because that depends on the deed. IsTold means that a message
    // has to be closed with OK, and Restarts that the game begins anew while the answer is still
    // under way.
    const struct {
        const char* Name;
        DevServer::Fault Fault;
        bool IsDone = true;
        bool IsTold = false;
        bool Restarts = false;
    } cases[] = {
        {"refused", {.Kind = FaultKind::Exception}, false, true},
        {"late", {.Kind = FaultKind::Delay, .Seconds = 2}},
        {"answer lost", {.Kind = FaultKind::Lose}},
        {"empty", {.Kind = FaultKind::Change, .Message = R"({"data": null, "batch": []})"}, true, true},
        {"begun anew meanwhile", {.Kind = FaultKind::Delay, .Seconds = 1}, true, false, true},
    };
    // Call is where the fault strikes, and Change is what Belongings must differ by afterwards,
    // with nothing else in it. Filling the trough, for example, adds 10 charges and takes 5
    // diamonds.
    const struct {
        const char* Name;
        const char* Call;
        std::function<void()> Do;
        Numbers Change;
    } deeds[Purchases] = {
        {"fill up a trough",
         "Payment.rechargeEnclosureObject",
         [this] {
             First<EnclosureObjectDataProvider>(GameEntityType::EnclosureObjects).Charge();
             Agree("Yes");
         },
         {{"charges", 10}, {"diamonds", -5}}},
        {"enlarge the park",
         "Payment.expandPark",
         [this] {
             game.Find("ParkExpansions")->GetBelow<ExpansionButton>()->Host().Get<Engine::Button>()->Clicked();
             Agree("2,000");
         },
         {{"expansions", 1}, {"coins", -2000}}},
        {"use a character",
         "park.executeBatch",
         [this] { First<NpcDataProvider>(GameEntityType::Npcs).Use(); },
         {{"rest", 1}, {"coins", 150}}},
    };
    game.Start();
    const auto& deed = deeds[GetParam()];
    for (const auto& each : cases) {
        SCOPED_TRACE(std::string(deed.Name) + ": " + each.Name);
        Start([](JsonObject& park, DevServer::World& world) {
            FurnishOneOfEach(park, world);
            // FurnishOneOfEach leaves the character resting for 5000 seconds, and nobody can use
            // it until that is over.
            park.at("Npcs").as_array().front().as_object()["cooldown_expires"] = 0;
            JsonObject& player = LastPlayer(world);
            DevServer::Object(park, "park")["expansions"] = 0;
            DevServer::Object(player, "statistics")["zoo_extensions"] = 0;  // No trophy pays for it.
            DevServer::Object(player, "balance") = {{"balance", 50000}, {"balance_premium", 500}};
            DevServer::Object(player, "level")["xp"] = 100'000;
        });
        DevServer::Fault fault = each.Fault;
        fault.Call = deed.Call;
        game.Server.AddFault(fault);
        const Numbers before = Belongings();
        deed.Do();
        if (each.IsDone) deed.Do();  // Who is told of a failure may try again; others are only impatient.
        if (each.Restarts) game.Service<IGameRestarter>().RestartGame();
        if (each.IsTold) game.TapText("OK");
        game.Start();
        Numbers change;
        game.Until("the answer", [&] {
            // Read anew in each round and reduced to what differs: 48000 coins after 50000 become
            // -2000, and diamonds that stayed the same are erased. The wait ends with the first
            // difference, or at once where none is expected.
            change = Belongings();
            for (const auto& [name, value] : before) {
                if ((change[name] -= value) == 0) change.erase(name);
            }
            return !change.empty() || !each.IsDone;
        });
        ExpectAgreement();
        EXPECT_EQ(change, each.IsDone ? deed.Change : Numbers());
        // A fault that hasn't been used up would otherwise strike in the next case.
        game.Server.ClearFaults();
        game.Errors.clear();
    }
}

// The parameter is the name of one action within a batch. Only that one is refused, while its
// neighbours in the same batch are carried out.
class AnyRefusal : public CareTest, public testing::WithParamInterface<const char*> {};
INSTANTIATE_TEST_SUITE_P(, AnyRefusal,
                         testing::Values("handleManyAnimalFood", "collectBuilding", "accelerateBuilding", "useNpc",
                                         "fillEnclosureObject"));

TEST_P(AnyRefusal, IsToldAndCostsNothingElse) {
    // Looked up at each use, so the count is that of the card as the manager has it then.
    const auto fodder = [this] { return game.Service<ICardManager>().GetCard(862); };
    const auto lookAfterAll = [&] {
        TapAllPins();
        First<ChargeModule>(GameEntityType::EnclosureObjects).RechargeByCard(fodder());
    };
    game.Start();
    Start([](JsonObject& park, DevServer::World& world) {
        Neglect(park, world);
        FurnishOneOfEach(park, world);
        // This is the balloon. With charges left it doesn't ask for a recharge, which would go by
        // a call of its own and not through the batch.
        park.at("landmarks").as_array().back().as_object()["charges_left"] = 5;
        // Rested, so that its pin is there to be tapped and useNpc becomes part of the batch.
        park.at("Npcs").as_array().front().as_object()["cooldown_expires"] = 0;
        JsonObject& player = LastPlayer(world);
        DevServer::Object(player, "level")["xp"] = 104'000;  // The next level is far.
        DevServer::Object(player, "cards")["library"] = DevServer::JsonList{JsonObject{{"id", 862}, {"count", 5}}};
    });
    const double before = BackEndKnows()["coins"];
    // Lasts until ClearFaults, as -1 sets no number of times. Repeating the action meanwhile
    // doesn't help.
    game.Server.AddFault({.Kind = FaultKind::Partly, .Call = "park.executeBatch", .Times = -1, .Message = GetParam()});
    // The count serves as the condition: any number above zero ends the wait. Without this pin
    // accelerateBuilding would never be sent.
    game.Until("the builders to wait", [&] {
        return std::ranges::count(Pins(), std::string(ConstructionModule::Pin), [](auto& pin) { return pin.second; });
    });
    lookAfterAll();
    game.Until("the refusal", [&] { return game.ShowsTextWith("hat didn't work out"); });
    ExpectAgreement();
    // The rest of the batch still counts. Even when collectBuilding is refused, other deeds bring
    // coins.
    EXPECT_GT(BackEndKnows()["coins"], before);
    // A refused filling gives the card back, otherwise one of five is gone. The std::string makes
    // this a comparison of the text, not of two pointers.
    EXPECT_EQ(fodder()->Count(), GetParam() == std::string("fillEnclosureObject") ? 5 : 4);
    game.Server.ClearFaults();
    game.Wait(ParkSimulator::GameTickTime);  // Whatever was refused asks again.
    // With the fault gone, what was refused is now done, and what had worked must not be done
    // again.
    lookAfterAll();
    game.Wait(ExecutionBatchManager::BatchTimerDelay + 1);
    ExpectAgreement();
    // Four in every case: either the card that came back is used now, or the trough is already
    // full and takes no other.
    EXPECT_EQ(fodder()->Count(), 4);
    for (const auto& [pins, pin] : Pins()) {  // Some lead to those who wait inside.
        const bool leadsOn = pin == EnclosureBuildingDataProvider::Pin || pin == ContextMenuIcons::Museum ||
                             pin == ContextMenuIcons::Breeding || pin == ContextMenuIcons::Administration;
        if (leadsOn) continue;
        // Any other pin still asks for something that should have been settled. The loop goes on
        // after a failure, so each of them is named.
        ADD_FAILURE() << pins->Owner->Renderer->SpriteName << " " << pin;
    }
    game.Errors.clear();
}

TEST_F(CareTest, AnHourInTheBackgroundIsAsLongForBothSides) {
    Start();
    ParkState& state = game.Service<ParkSimulator>().GetCurrentParkState();
    // A first simulation has to be in, or its effects would be mistaken for those of the hour.
    game.Until("a simulation", [&] { return state.Data().Visitors > 0; });
    Numbers client = ClientKnows();
    Numbers backEnd = BackEndKnows();
    bool toldAgain = false;
    Engine::Object listener;
    // Connected after the first simulation, so the flag can only stand for a later one.
    state.OnDataReceived.Connect(&listener, [&] { toldAgain = true; });
    Engine::Application::Current().Paused(true);
    // Both clocks get the same 3600 seconds while the game is paused. If only one of them moved,
    // the countdowns would be an hour apart.
    Engine::Application::Current().Time.BeginFrame(SecondsOfHour);
    game.Server.AdvanceTime(SecondsOfHour);
    Engine::Application::Current().Paused(false);
    game.Until("the next one", [&] { return toldAgain; });
    game.Step();
    const JsonObject player = ReadPlayer(game.Server);
    EXPECT_EQ(game.Service<IStatistics>().GetStatValue(StatisticTypes::VisitorsTotal),
              DevServer::Number(player.at("statistics").as_object(), "visitors"));
    Numbers now = ClientKnows();
    for (const auto& [name, value] : BackEndKnows()) {
        // Compares how far each number has moved and not where it stands, so a small gap from
        // before doesn't matter. A name that is new on the back end counts from 0.
        const double change = value - backEnd[name];
        if (!now.contains(name) || name == "till") continue;  // That is full.
        // Allows 2 and a twentieth of the change: 12 for a change of 200.
        EXPECT_NEAR(now[name] - client[name], change, 2 + std::abs(change) / 20) << name;
    }
}

// In whatever state it is.
TEST_F(CareTest, EverythingIsStillThereAfterARestart) {
    Start([](JsonObject& park, DevServer::World& world) {
        Neglect(park, world);
        FurnishOneOfEach(park, world);
        // Far enough ahead that no reward falls due between the two looks, which would alter a
        // landmark's pins for a reason other than the restart.
        for (auto& landmark : park.at("landmarks").as_array()) landmark.as_object()["reward_time"] = world.Now() + 5000;
    });
    // Where it stands, how large it is, how it looks, and what it asks for.
    const auto look = [&] {
        // Kept by id, so the order in which the entities are made after the restart doesn't
        // matter.
        std::map<int, std::string> objects;
        for (const GameEntityPointer& entity : Park().GetEntities()) {
            const auto* data = entity->GetModule<ParkObjectDataProvider>();
            // Skips whatever has no record of a park object, and the characters too, although they
            // have one.
            if (!data || entity->HasModule<NpcDataProvider>()) continue;
            const auto* pins = entity->GetModule<PinModule>();
            // One line of text for each object, so a failed comparison shows readably what has
            // changed about it.
            objects[data->Id()] = entity->Spatial->Anchor().ToString() + " " + entity->Renderer->State + " " +
                                  std::to_string(entity->Spatial->OccupiedCells().Count()) + " " +
                                  (pins ? testing::PrintToString(pins->VisiblePins()) : "");
        }
        return objects;
    };
    // Pins follow the state with the game's tick. The same wait stands before both looks, so
    // neither is taken too early.
    game.Wait(ParkSimulator::GameTickTime + 1);
    const auto before = look();
    // Two empty parks would be equal as well, so there must be something to compare.
    EXPECT_GT(before.size(), 200);
    game.Restart();
    game.Wait(ParkSimulator::GameTickTime + 1);
    EXPECT_EQ(look(), before);
    ExpectAgreement();
}

}  // namespace
}  // namespace Verantis::Pavilo
