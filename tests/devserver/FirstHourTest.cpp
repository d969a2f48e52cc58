#include <gtest/gtest.h>

#include <algorithm>
#include <iomanip>
#include <random>
#include <sstream>

#include "devserver/Catalogue.h"
#include "devserver/ParkObjects.h"
#include "devserver/Server.h"
#include "devserver/World.h"
#include "tests/devserver/Caller.h"

using namespace DevServer;

namespace {

// Plays the first hour of a new player by the rules of the back end, as somebody sensible would: looks after what
// asks for it, collects what was earned, does the tasks, and places a card or two each minute, bought when none is
// left. When it gets dull, the test fails with a diary of what was done and what came of it, minute by minute.
class NewPlayer {
public:
    NewPlayer() {
        player.LogIn();
        player.Call("tasks", "getStoryTasksInfo");  // They count from now on.
    }

    struct Minute {
        int64_t Level = 0, Experience = 0, Coins = 0, Visitors = 0;
        int Cared = 0;   // Needs of animals and thirsty plants that were looked after.
        int Earned = 0;  // Coins out of tills.
        std::string Placed;
    };

    Minute Play() {
        server.AdvanceTime(60);
        minute = {.Level = minute.Level};
        LookAfterAnimals();
        LookAfterPlants();
        Collect();
        DoTasks();
        for (int cards = 0; cards < 2; ++cards) PlaceOrBuy();
        const Json level = player.Call("user", "getLevelInfo");
        minute.Level = Whole(level.at("level"));
        minute.Experience = Whole(level.at("xp"));
        minute.Coins = Coins();
        minute.Visitors = static_cast<int64_t>(Number(player.Call("park", "getParkSimulation").at("visitors")));
        return minute;
    }

private:
    static constexpr int Hands = 8;  // So much can be tapped in a minute beside other things.

    Json Park() { return player.Call("park", "getCompleteParkOfUser"); }
    int64_t Coins() { return Whole(player.Call("user", "getBalance").at("balance")); }
    Json Do(JsonObject action) {
        return player.Call("park", "executeBatch", {JsonList{action}, 0, "main"}).at("batch").at(0);
    }

    // --- Care

    void Refill(const char* action, const Json& records, const char* level, double threshold) {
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
        constexpr double worthwhile = 100;  // Then there is a pin.
        const int64_t before = Coins();
        const Json park = Park();
        for (const Json& building : park.at("buildings").as_array()) {
            if (Number(building.at("money")) >= worthwhile)
                Do({{"action", "collectBuilding"}, {"id", building.at("id")}});
        }
        double least = 0;
        server.Visit([&](World& world) { least = Number(world.Data("constants").at("park_money_pin_cap")); });
        if (Number(park.at("park").at("money")) >= least) Do({{"action", "collectPark"}, {"id", 0}});
        minute.Earned = static_cast<int>(Coins() - before);
    }
    void DoTasks() {
        const Json tasks = player.Call("tasks", "getStoryTasksInfo");
        for (const Json& task : tasks.at("user_sub_tasks").as_array()) {
            if (Flag(task.at("sub_task_done")) || Number(task.at("progress")) < Number(task.at("target"))) continue;
            const Json answer = player.Call("tasks", "evaluateUserStorySubTask", {nullptr, task.at("id")});
            if (answer.as_object().contains("story_task_done")) minute.Placed += "[task done] ";
        }
    }

    // --- Building

    void PlaceOrBuy() {
        JsonObject next;
        server.Visit([&](World& world) { next = Choose(world); });
        if (next.empty()) return;
        const Json card = next.at("card");
        if (next.contains("price")) player.Call("Payment", "buyCard", {card, 1});
        const Json result = Do(next.at("action").as_object());
        EXPECT_EQ(result.at("success"), true) << result;
        minute.Placed += next.contains("price") ? "+" : "";
        server.Visit([&](World& world) { minute.Placed += Text(*FindCard(world, Whole(card)), "name") + " "; });
    }

    // The card that the player places next, and how: one of the own, or one out of the shop that leaves something over.
    JsonObject Choose(World& world) {
        JsonObject& state = world.GetPlayer(world.Players().back()).Change();
        const int64_t coins = Whole(Object(state, "balance"), "balance");
        std::vector<JsonObject> own, forSale;
        for (const ObjectKind* kind : {&Animals, &Buildings, &Enclosures, &Decorations}) {
            for (const Json& prototype : Prototypes(world).at(kind->Prototypes).as_array()) {
                const int64_t id = Whole(prototype.at("card_id"));
                const JsonObject* card = FindCard(world, id);
                const JsonObject* holding = Find(List(Object(state, "cards"), "library"), "id", id);
                const JsonObject next{{"card", id}, {"kind", kind->Name}, {"prototype", prototype}};
                if (holding && Whole(*holding, "count") > 0) own.push_back(next);
                const bool isSold = card && Flag(*card, "in_shop") && Text(*card, "currency") == "default";
                const int64_t price = isSold ? Whole(*card, "price") : 0;
                const bool isWorthIt = price > coins / 8 && price < coins * 3 / 4;
                if (!isWorthIt || Whole(*card, "level") > minute.Level) continue;
                forSale.push_back(next);
                forSale.back()["price"] = price;
            }
        }
        for (std::vector<JsonObject>* cards : {&own, &forSale}) {
            std::ranges::shuffle(*cards, random);
            for (JsonObject& next : *cards) {
                next["action"] = Place(world, state.at("park").as_object(), next);
                if (!next.at("action").as_object().empty()) return next;
            }
        }
        return {};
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
        if (Text(next, "kind") == Animals.Name) {
            constexpr size_t cellsEach = 6;
            for (const Json& each : park.at("enclosures").as_array()) {
                const JsonObject& home = each.as_object();
                const int64_t types = Whole(PrototypeOf(world, Enclosures, home), "enclosure_types");
                const int64_t residents = std::ranges::count_if(park.at("animals").as_array(), [&](const Json& animal) {
                    return animal.at("enclosure_instance_id") == home.at("id");
                });
                const size_t room = Footprint(world, Enclosures, home).size() / cellsEach;
                const bool suits = (types & Whole(prototype, "allowed_enclosure_types")) != 0;
                if (!suits || static_cast<size_t>(residents) >= room) continue;
                action["enclosure_id"] = home.at("id");
                return at(static_cast<int>(Whole(home, "cell_x")) + 1, static_cast<int>(Whole(home, "cell_y")) + 1);
            }
            return {};
        }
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

    Server server{{.Park = "small"}};
    Caller player{server.Address()};
    Minute minute{.Level = 1};
    std::mt19937 random;
};

// The longest time without something, in minutes.
class Patience {
public:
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
    Patience forLevels, forWork, forNewThings;
    for (int time = 1; time <= 60; ++time) {
        const NewPlayer::Minute minute = player.Play();
        diary << std::setw(3) << time << ": level " << minute.Level << ", " << std::setw(4) << minute.Experience
              << " XP, " << std::setw(4) << minute.Coins << " coins, " << std::setw(3) << minute.Visitors
              << " visitors, " << minute.Cared << " cared for, " << minute.Earned << " collected, " << minute.Placed
              << "\n";
        forLevels.Pass(minute.Level > level);
        forWork.Pass(minute.Cared + minute.Earned > 0);
        forNewThings.Pass(!minute.Placed.empty());
        level = minute.Level;
        if (time != 15) continue;
        EXPECT_GE(level, 4) << diary.str();
        EXPECT_LE(forLevels.Longest(), 6) << diary.str();
    }
    EXPECT_GE(level, 6) << diary.str();
    EXPECT_LE(forWork.Longest(), 3) << diary.str();
    EXPECT_LE(forNewThings.Longest(), 5) << "The money is gone.\n" << diary.str();
}

}  // namespace
