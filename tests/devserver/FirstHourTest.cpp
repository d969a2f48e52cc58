/*
 * Simulates sixty minutes of play against a Server and checks that the game keeps its pace.
 * NewPlayer acts through the calls of a client and looks into the World by Visit to choose cards
 * and to read prices and limits. Each Play moves the clock, goes through the chores in a fixed
 * order and returns a Minute, which the helpers fill on the way. The test feeds these into four
 * Patience counters and a diary, then compares the coins of one night with those of the hour.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <iomanip>
#include <random>
#include <sstream>

#include "devserver/Catalogue.h"
#include "devserver/ParkObjects.h"
#include "devserver/Server.h"
#include "devserver/World.h"
#include "devserver/calls/ParkSimulation.h"
#include "engine/data/Text.h"
#include "tests/BackEnd.h"
#include "tests/devserver/Caller.h"

namespace DevServer {

namespace {

// Plays the first hour of a new player by the rules of the back end, as somebody sensible would: looks after what
// asks for it, collects what was earned, and places a card or two each minute: what a task asks for first, then the own
// ones, then one out of the shop. When it gets dull, the test fails with a diary of what was done and what came of it,
// minute by minute.
class NewPlayer {
public:
    NewPlayer() {
        player.LogIn();
        DoTasks();  // They count from now on.
        minute = {.Level = 1};
    }

    struct Minute {
        int64_t Level = 0, Experience = 0, Coins = 0, Visitors = 0;
        int Cared = 0;   // Needs of animals and thirsty plants that were looked after.
        int Tills = 0;   // That were emptied.
        int Earned = 0;  // Coins out of them.
        std::string Placed;
    };

    Minute Play() {
        server.AdvanceTime(60);
        // Everything but the level starts from zero. The level stays, since ExpandPark and Choose
        // compare with it before the new one is read at the end.
        minute = {.Level = minute.Level};
        LookAfterAnimals();
        LookAfterPlants();
        Collect();
        // Has to come before PlaceOrBuy: it renews the wishes that Choose goes by.
        DoTasks();
        CheerBuilders();
        player.Call("trade", "redeemParts", {1104});  // Of a giraffe: all are there from the beginning.
        ExpandPark();                                 // A story gives the money for it.
        for (int cards = 0; cards < 2; ++cards) PlaceOrBuy();
        const Json level = player.Call("user", "getLevelInfo");
        minute.Level = Whole(level.at("level"));
        minute.Experience = Whole(level.at("xp"));
        minute.Coins = Coins();
        minute.Visitors = static_cast<int64_t>(Number(player.Call("park", "getParkSimulation").at("visitors")));
        return minute;
    }

    // What the tills hold the next morning.
    int Sleep() {
        server.AdvanceTime(8 * 60 * 60);
        // Collect sets Earned anew rather than adding to it, so this is the income of the night
        // alone, without that of the last minute.
        Collect();
        return minute.Earned;
    }

private:
    // Animals and plants share this number through minute.Cared, which Play resets. Food comes
    // first, then care, fun and water; with six hungry animals, two hands are left for all the
    // rest.
    static constexpr int Hands = 8;  // So much can be tapped in a minute beside other things.

    Json Park() { return player.Call("park", "getCompleteParkOfUser"); }
    int64_t Coins() { return Whole(player.Call("user", "getBalance").at("balance")); }
    Json Do(JsonObject action) {
        return player.Call("park", "executeBatch", {JsonList{action}, 0, "main"}).at("batch").at(0);
    }

    // --- Care

    void Refill(const char* action, const Json& records, const char* level, double threshold) {
        // Takes the records whose level is at or below the threshold, as long as there are hands
        // left, and sends them as one action. With a threshold of 50, an animal at 50 is looked
        // after and one at 51 isn't. If nothing is due, no call is made.
        JsonList instances;
        for (const Json& record : records.as_array()) {
            if (Number(record.at(level)) > threshold || minute.Cared >= Hands) continue;
            instances.push_back(JsonObject{{"id", record.at("id")}, {"enclosure_object_id", -1}});
            ++minute.Cared;
        }
        if (!instances.empty()) Do({{"action", action}, {"instances", instances}});
    }
    void LookAfterAnimals() {
        const Json park = Park();
        const double threshold = 50;
        Refill("handleManyAnimalFood", park.at("animals"), "current_food", threshold);
        Refill("handleManyAnimalCare", park.at("animals"), "current_care", threshold);
        Refill("handleManyAnimalFun", park.at("animals"), "current_fun", threshold);
    }
    void LookAfterPlants() { Refill("handleDecorations", Park().at("decorations"), "current_water", 0); }

    void Collect() {
        constexpr double Worthwhile = 100;  // Then there is a pin.
        // Earned is the difference of two balances, so it holds what the server really paid, not
        // what the buildings showed.
        const int64_t before = Coins();
        const Json park = Park();
        for (const Json& building : park.at("buildings").as_array()) {
            if (Number(building.at("money")) < Worthwhile) continue;
            Do({{"action", "collectBuilding"}, {"id", building.at("id")}});
            ++minute.Tills;
        }
        double least = 0;
        server.Visit([&](World& world) { least = Number(world.Data("constants").at("park_money_pin_cap")); });
        // One call for each whole piece: litter of 2.7 takes two calls, and 0.7 stays.
        for (double litter = Number(park.at("park").at("waste")); litter >= 1; --litter)
            Do({{"action", "collectWaste"}});
        // The park's own till has to hold more the larger the park is: after two expansions it is
        // emptied at three times the cap.
        if (Number(park.at("park").at("money")) >= least * (1 + Number(park.at("park").at("expansions")))) {
            Do({{"action", "collectPark"}, {"id", 0}});
            ++minute.Tills;
        }
        minute.Earned = static_cast<int>(Coins() - before);
    }

    void CheerBuilders() {
        const Json park = Park();
        for (const Json& building : park.at("buildings").as_array()) {
            if (!building.as_object().contains("completion_delta_time")) continue;
            Do({{"action", "accelerateBuilding"}, {"id", building.at("id")}});
        }
    }

    // --- Tasks

    void DoTasks() {
        // Wishes are collected anew each time, so what a finished task asked for no longer steers
        // Choose. A step of the story that is short of its target becomes a wish; one that has
        // reached it is handed in at once.
        wishes.clear();
        JsonObject story = player.Call("tasks", "getStoryTasksInfo").as_object();
        for (const Json& task : List(story, "user_sub_tasks")) {
            if (Flag(task.at("sub_task_done"))) continue;
            const JsonObject& asked =
                *DevServer::Find(List(story, "story_sub_tasks"), "id", task.at("story_sub_task_id"));
            if (Number(task.at("progress")) < Number(task.at("target"))) {
                wishes.push_back(Text(asked, "task"));
                continue;
            }
            const Json answer = player.Call("tasks", "evaluateUserStorySubTask", {nullptr, task.at("id")});
            if (answer.as_object().contains("story_task_done")) minute.Placed += "[story] ";
        }
        JsonList small = player.Call("Tasks", "getTasks").as_array();
        const JsonList inHand = player.Call("Tasks", "getUserTasksAndProgress").as_array();
        // Each held task is evaluated, finished or not, since the answer tells whether it is done.
        // What isn't done becomes a wish, apart from enlarging enclosures, which this player gives
        // up.
        for (const Json& each : inHand) {
            const Json& held = each.at("user_task");
            const std::string task = Text(*DevServer::Find(small, "id", held.at("task_id")), "task");
            const Json answer = player.Call("Tasks", "evaluateUserTask", {nullptr, held.at("id")});
            if (Flag(answer.at("task_done"))) {
                minute.Placed += "[" + task + "] ";
            } else if (task.starts_with("expandenclosures")) {
                player.Call("Tasks", "ignoreUserTask", {held.at("id")});  // Not his thing.
            } else {
                wishes.push_back(task);
            }
        }
        // Asks for another task. It isn't among the wishes yet; that happens when the next minute
        // lists the tasks in hand.
        player.Call("Tasks", "generateTask", {nullptr});
        const JsonList trophies = player.Call("Achievements", "getAchievements").as_array();
        for (const Json& trophy : trophies) {
            const Json answer = player.Call("Achievements", "evaluateUserAchievement", {trophy.at("id")});
            if (Member(answer.as_object(), "achievement_done") == true) minute.Placed += "[trophy] ";
        }
    }

    // "build:decoration:8:2", "buildtype:building:food:1"
    bool IsWished(const JsonObject& card, const JsonObject& prototype) const {
        return std::ranges::any_of(wishes, [&](const std::string& wish) {
            const std::vector<std::string> parts = Engine::Split(wish, ':');
            if (parts[0] == "buildcard") return parts[1] == Text(card, "id");
            if (!parts[0].starts_with("build") || parts.size() < 4 || parts[1] != Text(card, "type")) return false;
            // For buildtype:building:food:1 the third part is compared with the building_type, so
            // any building of the type food will do.
            if (parts[0].ends_with("type")) return parts[2] == Text(prototype, "building_type");
            // A number stands for category bits: a wish for 8 fits a card of category 12, since 12
            // & 8 is 8, but not one of category 4. Anything else is compared with the rarity.
            const auto group = Engine::ParseWhole(parts[2]);
            return group ? (*group & Whole(card, "category")) != 0 : parts[2] == Text(card, "rarity");
        });
    }

    // --- Building

    void PlaceOrBuy() {
        JsonObject next;
        server.Visit([&](World& world) { next = Choose(world); });
        if (next.empty()) return;
        const Json card = next.at("card");
        // Only a card out of the shop has a price. It has to be bought first, or there would be
        // nothing to place.
        if (next.contains("price")) player.Call("Payment", "buyCard", {card, 1});
        const Json result = Do(next.at("action").as_object());
        EXPECT_EQ(result.at("success"), true) << result;
        minute.Placed += next.contains("price") ? "+" : "";
        server.Visit([&](World& world) { minute.Placed += Text(*FindCard(world, Whole(card)), "name") + " "; });
    }

    // The card that the player places next, and how: one of the own, or one out of the shop that leaves something over.
    JsonObject Choose(World& world) {
        JsonObject& state = LastPlayer(world);
        const int64_t coins = Whole(Object(state, "balance"), "balance");
        std::vector<JsonObject> wished, own, forSale;
        bool isSaving = false;  // For what a task asks for: half of the price is there.
        for (const ObjectKind* kind :
             {&Animals, &Buildings, &Enclosures, &EnclosureObjects, &Decorations, &Landmarks}) {
            for (const Json& prototype : Prototypes(world).at(kind->Prototypes).as_array()) {
                const int64_t id = Whole(prototype.at("card_id"));
                const JsonObject* card = FindCard(world, id);
                const JsonObject* holding = Find(List(Object(state, "cards"), "library"), "id", id);
                const JsonObject next{{"card", id}, {"kind", kind->Name}, {"prototype", prototype}};
                const bool isWished = card && IsWished(*card, prototype.as_object());
                if (kind == &EnclosureObjects && !isWished) continue;
                if (holding && Whole(*holding, "count") > 0) {
                    (isWished ? wished : own).push_back(next);
                    continue;
                }
                const bool isSold = card && Flag(*card, "in_shop") && Text(*card, "currency") == "default";
                // 0 stands for not for sale, so that a card without a price and one that isn't in
                // the shop are dropped alike.
                const int64_t price = isSold ? Whole(*card, "price") : 0;
                if (price == 0 || Whole(*card, "level") > minute.Level) continue;
                // With 100 coins, a wished card for 150 makes the player save, one for 250
                // doesn't. Cards that need a higher level were dropped above and can't cause
                // saving.
                isSaving = isSaving || (isWished && price > coins && price <= 2 * coins);
                if (price > coins) continue;
                // With 800 coins, anything below 100 is too small a purchase to bother with.
                // Wished cards skip this test and that of Tempts.
                if (!isWished && (price < coins / 8 || !Tempts(world, prototype.as_object(), price))) continue;
                std::vector<JsonObject>& list = isWished ? wished : forSale;
                list.push_back(next);
                list.back()["price"] = price;
            }
        }
        // Only the temptations of the shop are put off while saving: own cards are still placed,
        // and wished ones that can be paid are still bought.
        if (isSaving) forSale.clear();
        for (std::vector<JsonObject>* cards : {&wished, &own, &forSale}) {
            // Shuffled within each list only, so a wished card still goes before an own one. The
            // first that finds a place is taken.
            std::ranges::shuffle(*cards, random);
            for (JsonObject& next : *cards) {
                next["action"] = Place(world, state.at("park").as_object(), next);
                if (!next.at("action").as_object().empty()) return next;
            }
        }
        return {};
    }

    // Trifles don't for long, and shops only while visitors miss them.
    bool Tempts(World& world, const JsonObject& prototype, int64_t price) {
        const std::string type = Text(prototype, "building_type");
        const JsonObject& park = LastPlayer(world).at("park").as_object();
        // Another enclosure is worth it when there are more than three animals to each: with two
        // enclosures, from the seventh animal on.
        if (prototype.contains("enclosure_types")) {
            return park.at("animals").as_array().size() > 3 * park.at("enclosures").as_array().size();
        }
        if (!type.empty()) return Number(ParkSimulation(world, park), "coverage_" + type) < 1;
        // What is neither an enclosure nor a typed building has to cost more as the player rises:
        // over 120 coins at level 3.
        return price > 40 * minute.Level;
    }

    void ExpandPark() {
        const Json park = Park().at("park");
        // The number of expansions so far picks the fee: a park without any looks up
        // expand_park_fee0.
        const std::string fee = "expand_park_fee" + std::to_string(Whole(park.at("expansions")));
        JsonObject option;
        server.Visit([&](World& world) { option = world.Data("buy-options").at(fee).as_object(); });
        if (Whole(option, "min_level") > minute.Level || Whole(option, "price") > Coins()) return;
        const Json answer = player.Call("Payment", "expandPark", {fee, "nw"});
        // A result of 0 is success. The test searches the diary for these words, so they have to
        // stay in step.
        minute.Placed += Whole(answer.at("result")) == 0 ? "+[larger park] " : "";
    }

    // An enclosure takes one species only, and all its animals together may not need more than
    // four cells: residents of 1 and 1 leave room for a newcomer of 2, but not of 3.
    static bool HasRoomFor(World& world, const JsonObject& park, const JsonObject& home, const JsonObject& newcomer) {
        constexpr int64_t CellsInside = 4;  // Nobody extends an enclosure here.
        int64_t needed = Whole(newcomer, "required_space");
        for (const Json& animal : park.at("animals").as_array()) {
            if (animal.at("enclosure_instance_id") != home.at("id")) continue;
            const JsonObject& resident = PrototypeOf(world, Animals, animal.as_object());
            if (resident.at("species") != newcomer.at("species")) return false;
            needed += Whole(resident, "required_space");
        }
        return needed <= CellsInside;
    }

    // The action that places it somewhere; empty when there is no room.
    static JsonObject Place(World& world, const JsonObject& park, const JsonObject& next) {
        const JsonObject& prototype = next.at("prototype").as_object();
        JsonObject action{{"action", "create" + Text(next, "kind")}, {"prototype_id", prototype.at("id")}};
        const auto at = [&action](int x, int y) {
            action["cell_x"] = x;
            action["cell_y"] = y;
            return action;
        };
        const bool isAnimal = Text(next, "kind") == Animals.Name;
        if (isAnimal || Text(next, "kind") == EnclosureObjects.Name) {
            // Animals and things for them go into the first enclosure whose types share a bit with
            // those allowed. Room and species are checked for animals only.
            for (const Json& each : park.at("enclosures").as_array()) {
                const JsonObject& home = each.as_object();
                const int64_t types = Whole(PrototypeOf(world, Enclosures, home), "enclosure_types");
                const bool suits = (types & Whole(prototype, "allowed_enclosure_types")) != 0;
                if (!suits || (isAnimal && !HasRoomFor(world, park, home, prototype))) continue;
                action["enclosure_id"] = home.at("id");
                return at(static_cast<int>(Whole(home, "cell_x")) + 1, static_cast<int>(Whole(home, "cell_y")) + 1);
            }
            return {};
        }
        // Everything else goes on free ground, at the first spot that a scan finds: y from 88 down
        // to 53, and for each y, x from 55 to 94.
        const Ground ground(world, park);
        const int width = static_cast<int>(Whole(prototype, "width"));
        const int height = static_cast<int>(Whole(prototype, "height"));
        for (int y = 88; y > 52; --y) {
            for (int x = 55; x < 95; ++x) {
                if (ground.IsFree(Rectangle(x, y, width, height))) return at(x, y);
            }
        }
        return {};
    }

    // The server must be declared before the player, who takes its address while being
    // constructed.
    Server server{{.Park = "small"}};
    Caller player{server.Address()};
    Minute minute{.Level = 1};
    std::vector<std::string> wishes;  // What the tasks ask for.
    // Without a seed of its own it starts from the standard's default, so each run draws the same
    // sequence.
    std::mt19937 random;
};

// The longest time without something, in minutes.
class Patience {
public:
    // Counts the minutes in a row without something and keeps the highest count: yes, no, no, yes,
    // no gives 2.
    void Pass(bool something) { longest = std::max(longest, now = something ? 0 : now + 1); }
    int Longest() const { return longest; }

private:
    int now = 0;
    int longest = 0;
};

TEST(FirstHourTest, BringsSomethingToDoAndSomethingNewAllTheTime) {
    NewPlayer player;
    std::ostringstream diary;
    int64_t level = 1;
    int earned = 0;
    Patience forLevels, forWork, forCoins, forNewThings;
    for (int time = 1; time <= 60; ++time) {
        const NewPlayer::Minute minute = player.Play();
        diary << std::setw(3) << time << ": level " << minute.Level << ", " << std::setw(4) << minute.Experience
              << " XP, " << std::setw(4) << minute.Coins << " coins, " << std::setw(3) << minute.Visitors
              << " visitors, " << minute.Cared << " cared for, " << minute.Earned << " from " << minute.Tills
              << " tills, " << minute.Placed << "\n";
        forLevels.Pass(minute.Level > level);
        forWork.Pass(minute.Cared + minute.Earned > 0);
        forCoins.Pass(minute.Tills > 0);
        forNewThings.Pass(!minute.Placed.empty());
        level = minute.Level;
        earned += minute.Earned;
        // After a quarter of an hour the beginning is judged by itself, and more strictly: level 4
        // is reached, with at most six minutes in a row without a new level.
        if (time != 15) continue;
        EXPECT_GE(level, 4) << diary.str();
        EXPECT_LE(forLevels.Longest(), 6) << diary.str();
    }
    EXPECT_GE(level, 8) << diary.str();
    EXPECT_LE(forLevels.Longest(), 20) << diary.str();
    EXPECT_LE(forCoins.Longest(), 5) << diary.str();
    EXPECT_LE(forWork.Longest(), 3) << diary.str();
    EXPECT_LE(forNewThings.Longest(), 10) << "The money is gone, or kept for too long.\n" << diary.str();
    EXPECT_NE(diary.str().find("larger park"), std::string::npos) << diary.str();
    // With 3000 coins earned in the hour, a night has to bring more than 1950 and less than 6000.
    const double night = player.Sleep() / static_cast<double>(earned);
    EXPECT_GT(night, 0.65) << "It should be worth about an hour of play.";
    EXPECT_LT(night, 2) << "It makes the hours of play worthless.";
}

}  // namespace

}  // namespace DevServer
