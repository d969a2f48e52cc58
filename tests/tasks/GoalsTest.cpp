// What the game asks for can be done: somebody plays for some days and does whatever his tasks tell him.
#include <gmock/gmock.h>

#include <functional>
#include <set>

#include "backend/Statistics.h"
#include "breeding/BreedingManager.h"
#include "breeding/BreedingPaymentService.h"
#include "breeding/slots/AbstractSlotsService.h"
#include "cards/CardFilter.h"
#include "cards/CardService.h"
#include "core/ILocalization.h"
#include "devserver/Catalogue.h"
#include "devserver/calls/Level.h"
#include "devserver/friends/Friends.h"
#include "engine/data/Text.h"
#include "park/definitions/IFactoryManager.h"
#include "park/model/ExecutionBatchManager.h"
#include "park/model/PinModule.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/objects/EnclosureDataProvider.h"
#include "park/objects/Placable.h"
#include "progress/achievements/AchievementManager.h"
#include "progress/collections/TaskCollectionsManager.h"
#include "social/friends/FriendsService.h"
#include "store/PaymentService.h"
#include "tasks/mini/MiniTaskManager.h"
#include "tasks/story/StoryTaskManager.h"
#include "tests/BackEnd.h"
#include "tests/park/placement/PlacingPlayer.h"

namespace Verantis::Pavilo {
namespace {

using DevServer::JsonObject;

// Plays on the player's behalf for both tests below. BeginWithEverything writes a rich player into
// the back end, Open gathers the unfinished tasks of four kinds from the client's managers, Do
// works on one of them, and LiveForADay does the daily work, moves the server's clock and
// restarts. Most deeds go through the client's services and placement modes, as a player's would;
// GetNearTo and HelpFriends also change the server's world directly, to shorten the way.
class Goals : public PlacingPlayer {
protected:
    // With many cards of each kind, much money, and a home for each species in a larger park.
    void BeginWithEverything() {
        Prepare([this](JsonObject& player, DevServer::World& world) {
            DevServer::Object(player, "balance") = {{"balance", 100'000'000}, {"balance_premium", 1'000'000}};
            DevServer::Object(player, "account")["username"] = "Ada";  // Friends know each other by their names.
            DevServer::JsonList& library = DevServer::List(DevServer::Object(player, "cards"), "library");
            // Emptied first, so that the library holds nothing but the cards added here, 50 of
            // each.
            library.clear();
            for (const DevServer::Json& card : DevServer::Cards(world)) {
                if (DevServer::Text(card.at("type")) == "part") continue;
                library.push_back(JsonObject{{"id", card.at("id")}, {"count", 50}});
            }
            BuildHomes(world, DevServer::Object(player, "park"));
            const DevServer::JsonList stories = DevServer::ReadTable(world, "story-tasks");
            // Relies on the order of the table: its last row gives the name that CanAllBeReached
            // expects at the end, and the level that the player has nearly reached.
            lastStory = DevServer::Text(stories.back().at("name"));
            // If that level took 5,000 points, the player would begin with 4,900: the level is
            // still to be earned, but little is missing.
            const int64_t nearlyThere = DevServer::ExperienceOf(DevServer::Whole(stories.back().at("level"))) - 100;
            DevServer::Object(player, "level")["xp"] = nearlyThere;
            LeaveTasksOfLevels(player, stories);
            DevServer::JsonList& held = DevServer::List(DevServer::Object(player, "mini_tasks"), "held");
            held.clear();
            for (const DevServer::Json& task : DevServer::ReadTable(world, "mini-tasks")) {
                // Keeps the id of the last task handed out here. Open takes greater ids for tasks
                // that came later, so NewId has to count upwards.
                lastSmallTask = world.NewId();
                held.push_back(JsonObject{{"id", lastSmallTask}, {"task_id", task.at("id")}, {"count", 0}});
            }
        });
    }
    // The others, which come one a day, are done.
    static void LeaveTasksOfLevels(JsonObject& player, const DevServer::JsonList& stories) {
        DevServer::JsonList& held = DevServer::List(player, "story_tasks");
        held.clear();
        int64_t level = 0;
        for (const DevServer::Json& story : stories) {
            const int64_t id = DevServer::Whole(story.at("id"));
            if (std::exchange(level, DevServer::Whole(story.at("level"))) != level) continue;
            // Entered as fulfilled, with its first sub task done: story 7 gets the sub task 10 * 7
            // + 1 = 71.
            held.push_back(JsonObject{{"id", id},
                                      {"story_sub_task_id", 10 * id + 1},
                                      {"count", 0},
                                      {"was_fullfilled", true},
                                      {"sub_task_done", true}});
        }
    }
    // Whoever likes several habitats gets several: one may be taken.
    static void BuildHomes(DevServer::World& world, JsonObject& park) {
        JsonObject& area = DevServer::Object(park, "park");
        area["cell_x"] = -70;
        area["cell_y"] = 10;
        area["cell_width"] = 170;
        area["cell_height"] = 90;
        area["expansions"] = 8;
        constexpr int64_t Tanks = 128 + 256 + 512;  // They come with their houses.
        int count = 0;
        for (const DevServer::Json& animal : DevServer::Table(world, "animals")) {
            for (const DevServer::Json& enclosure : DevServer::Table(world, "enclosures")) {
                const int64_t types = DevServer::Whole(enclosure.at("enclosure_types"));
                // Both values are sets of bits, and a home is built when they share a bit outside
                // of Tanks. 5 and 129 share the bit 1, which is enough; 128 and 384 share only
                // 128, which the mask takes away.
                if ((types & DevServer::Whole(animal.at("allowed_enclosure_types")) & ~Tanks) == 0) continue;
                // Fills columns of nine homes, 9 cells apart in y and 13 in x. The home with count
                // 10 is in column 1 and row 1, at x = -69 + 13 = -56 and y = 11 + 9 = 20. The
                // wider step in x leaves ground beside a home, which ExtendEnclosure needs.
                const DevServer::Place place{-69 + 13 * (count / 9), 11 + 9 * (count % 9)};
                JsonObject home = DevServer::NewRecord(world, DevServer::Enclosures, enclosure.as_object(), place);
                home["game_object_data"] = DevServer::ShapeText(DevServer::Rectangle(0, 0, 8, 8));
                DevServer::List(park, "enclosures").push_back(home);
                ++count;
            }
        }
    }
    // --- What is to be done

    struct Goal {
        TaskText Text;
        int Left;
        int Card;  // That helps.
    };
    std::vector<Goal> Open() {
        std::vector<Goal> open;
        // A failed assertion leaves only this lambda: the task is reported and skipped, and the
        // others are still gathered.
        const auto add = [&open](const TaskPointer& task) {
            ASSERT_TRUE(task && !task->TaskString.empty()) << "Nobody understands it.";
            // Progress is counted from StartCount on: with a start of 10, a target of 5 and a
            // progress of 12, there are 3 left.
            const float left = task->StartCount() + task->Target() - task->CurrentProgress();
            open.push_back({TaskText(task->TaskString), static_cast<int>(left), task->Icon.CardId});
        };
        for (const auto& each : game.Service<IStoryTaskManager>().GetUserStorySubTasks()) {
            if (!each->SubTaskDone) add(each->TaskEvaluator);
        }
        for (const auto& each : game.Service<IAchievementManager>().GetUserAchievements()) {
            if (!each->IsFinished()) add(each->Task);
        }
        for (const auto& each : game.Service<IMiniTaskManager>().GetUserTasks()) {
            if (each->Id <= lastSmallTask) add(each->Task);  // Others follow without end.
        }
        for (const auto& collection : game.Service<ITaskCollectionsManager>().Collections()) {
            for (const auto& entry : collection->Entries) {
                for (const auto& task : entry->Tasks) {
                    if (!task->Fulfilled) add(task->Task);
                }
            }
        }
        return open;
    }

    // --- Deeds

    // All signs in the park: whoever is hungry, what has been earned, litter and bins, workers to urge on.
    void FollowSigns() {
        for (const GameEntityPointer& entity : Park().EntityManager->GetEntities()) {
            auto* pins = entity->GetModule<PinModule>();
            if (!pins) continue;
            // Goes through a copy, because a click may change the visible pins during the loop.
            for (const std::string& pin : std::vector(pins->VisiblePins())) pins->PinClicked(pin);
        }
        // Comes after all clicks, so that whatever they have put into the lazy batch goes out now.
        game.Service<ExecutionBatchManager>().LazyBatch.Flush();
    }

    void Build(const CardPointer& card) {
        // The entity has to exist before the place is chosen, since PlaceFor asks it for its
        // modules and its rules.
        const GameEntityPointer entity = game.Service<IFactoryManager>().CreateNewEntityFromCard(card->Id, card->Type);
        Finish(std::make_shared<CardPlacementInputMode>(card, entity, false), PlaceFor(*entity));
    }
    // With somebody who takes it in, or on open ground.
    Cell PlaceFor(GameEntity& entity) {
        // Cells of possible hosts are listed before the open ground, and the first cell that the
        // entity's rules accept is taken. So a host with room wins over open ground, and entities
        // without an IEnclosureObjectModule get open ground only.
        std::vector<Cell> cells;
        for (const GameEntityPointer& other : Park().EntityManager->GetEntities()) {
            auto* host = other->GetModule<IHostsEntities>();
            if (host && entity.HasModule<IEnclosureObjectModule>() && host->CanHost(entity)) {
                std::ranges::copy(other->Spatial->OccupiedCells(), std::back_inserter(cells));
            }
        }
        std::ranges::copy(CellSet(15, 12, 25, 80), std::back_inserter(cells));
        const auto* rules = entity.GetModule<IPlacableModule>();
        const auto place = std::ranges::find_if(cells, [&](Cell cell) { return !rules->AnyInvalidCellsAt(cell); });
        // Without a fitting cell the answer is a default Cell, and no failure is raised here: the
        // check in Finish judges that place like any other.
        return place == cells.end() ? Cell() : *place;
    }
    // The order matters: the mode has to be begun and held at the place before CanConfirm can
    // speak of that place. A failed check names the card but does not return, so the mode is still
    // stopped and the next one can begin.
    void Finish(const std::shared_ptr<PlacementMode>& mode, Cell place) {
        Begin(mode);
        Hold(place);
        EXPECT_TRUE(mode->CanConfirm()) << "with the card " << mode->CardId();
        game.Service<InputManager>().StopInputMode(InputModeStop::Confirm);
    }

    // "build:animal:1023:2" names a habitat, others a single card.
    std::vector<CardPointer> CardsFor(const Goal& goal) {
        const auto& cards = game.Service<ICardManager>();
        // In the example above, parameter 1 is "animal" and parameter 2 is 1023, and both go into
        // the filter. Where parameter 2 is missing or is no number, the goal's own card is the
        // only answer.
        const auto kind = goal.Text.HasParameters(2) ? Engine::ParseWhole(goal.Text.Parameter(2)) : std::nullopt;
        if (!kind) return {cards.GetCard(goal.Card)};
        const auto type = Engine::ParseEnum<CardType>(goal.Text.Parameter(1), Engine::IgnoreCase).value();
        std::vector<CardPointer> fitting = CardFilter(type, static_cast<int>(*kind)).Filter(cards.GetCards());
        // The filter may also let cards of other types through, and those would not count for the
        // goal.
        std::erase_if(fitting, [type](const CardPointer& card) { return card->Type != type; });
        return fitting;
    }
    // Goals of the "buildnew" kind want different cards, one of each; the others want several
    // copies, for which the first fitting card is used. For these CardsFor must find at least one
    // card, as front() needs one.
    void Build(const Goal& goal) {
        const std::vector<CardPointer> cards = CardsFor(goal);
        if (goal.Text.Type().starts_with("buildnew")) {
            for (const CardPointer& card : cards) {
                // The set lasts over all days, and second is false for a card that is already in
                // it, so no later goal builds it again.
                if (built.insert(card->Id).second) Build(card);
            }
            return;
        }
        const bool isHerd = goal.Text.Type() == "animalsinenclosure";  // Others may live elsewhere.
        // With a target of 4 and 1 left, a herd still gets 4 new animals, whereas any other goal
        // gets 1.
        const int copies = isHerd ? static_cast<int>(goal.Text.Target) : goal.Left;
        for (int count = 0; count < copies; ++count) Build(cards.front());
    }
    void ExtendEnclosure() {
        const auto mode = MakePlacementMode(Card("enc_grass_attachment"), false);
        Begin(mode);
        // One mode is moved from enclosure to enclosure until it can be confirmed. It is held in
        // the column just right of the bounds: if they end at 10, at 11.
        for (const GameEntityPointer& entity : Park().EntityManager->GetEntitiesOfType(GameEntityType::Enclosures)) {
            const Rectangle2D bounds = entity->Spatial->OccupiedCells().Bounds();
            Hold({bounds.X2() + 1, bounds.Y});
            if (mode->CanConfirm()) return game.Service<InputManager>().StopInputMode(InputModeStop::Confirm);
        }
        ADD_FAILURE() << "no enclosure has room";
    }
    // They come for rare animals, and stay where they get all they need.
    void AttractVisitors() {
        for (int count = 0; count < 16; ++count) Build(Card("compsognathus"));
        for (const char* need : {"icecream_stand", "toilet", "balloon_stand", "wastebin"}) {
            for (int count = 0; count < 5; ++count) Build(Card(need));
        }
    }
    std::set<int> built;  // Cards of which one was enough.
    int64_t lastSmallTask = 0;
    std::string lastStory;

    // Most of a long way is behind the player.
    void GetNearTo(const Goal& goal) {
        static const std::map<std::string, std::string> statistics{
            {"feed", StatisticTypes::AnimalsFed},
            {"clean", StatisticTypes::AnimalsCleaned},
            {"entertain", StatisticTypes::AnimalsEntertained},
            {"water", StatisticTypes::PlantsWatered},
            {"removetrash", StatisticTypes::TrashPicked},
            {"collect", StatisticTypes::CollectedMoney},
            {"collect_park", StatisticTypes::CollectedMoneyPark},
            {"accel", StatisticTypes::AcceleratedBuildings},
            {"expand", StatisticTypes::ZooExtensions},
            {"expandenclosures", StatisticTypes::EnclosureExtensions},
            {"breed", StatisticTypes::Breed},
            {"visitorstotal", StatisticTypes::VisitorsTotal},
        };
        const auto found = statistics.find(goal.Text.Type());
        // A third part narrows the goal, as the species does for "breed". The overall statistic
        // says nothing about that, so such goals get no help.
        if (found == statistics.end() || goal.Text.Parts.size() > 2) return;
        // One short of the goal: with a value of 40 and 10 left this is 49, and a real deed has to
        // bring the last one.
        const double near = game.Service<IStatistics>().GetStatValue(found->second) + goal.Left - 1;
        ChangePlayer(game.Server, [&](JsonObject& player) {
            // The total of visitors is kept in the park's record, the other statistics in the
            // player's.
            const bool isInPark = found->second == StatisticTypes::VisitorsTotal;
            JsonObject& counts = isInPark ? DevServer::Object(DevServer::Object(player, "park"), "park")
                                          : DevServer::Object(player, "statistics");
            // Never turns back a count that is already higher on the server.
            counts[found->second] = std::max(near, DevServer::Number(counts, found->second));
        });
    }

    // Of any species, or of one.
    void Breed(const std::string& species = "") {
        const auto enclosures = Park().EntityManager->GetEntitiesOfType(GameEntityType::Enclosures);
        const auto home = std::ranges::find_if(enclosures, [&](const GameEntityPointer& entity) {
            const auto* enclosure = entity->GetModule<EnclosureContainerModule>();
            return enclosure && enclosure->IsCoupleAvailable() &&
                   (species.empty() || enclosure->GetAnimalType() == species);
        });
        // Without a couple nothing is done; the goal stays open, and another day may bring one.
        if (home == enclosures.end()) return;
        const auto& places = game.Service<IBreedingManager>().SlotModels();
        // The places are held by reference and fill up while the game runs on, so the first one
        // may be read only after this wait.
        game.Until("the station", [&] { return !places.empty(); });
        const int place = places.front().Id();
        // Keeps the game running until the answer has come. The handler writes to a local
        // variable, so send must not return earlier, and each of the three steps below builds on
        // the one before.
        const auto send = [&](auto& call, const auto&... parameters) {
            bool answered = false;
            call.Call(
                &call, [&](const auto&) { answered = true; }, {}, parameters...);
            game.Until("the station's answer", [&] { return answered; });
        };
        auto& slots = game.Service<AbstractSlotsService>();
        send(game.Service<BreedingPaymentService>().breed, place, (*home)->GetModule<EnclosureDataProvider>()->Id());
        send(slots.finishBreedingWithSuccess, place, AbstractSlotsService::OwnerType, "breeding");
        // Frees the place again, so that the next round can use it.
        send(slots.Breeding.Reactivate, place, AbstractSlotsService::OwnerType, "breeding");
    }

    // Each brings half a star.
    void HelpFriends() {
        constexpr int JobsOfADay = 10;
        // Two friends at half a star each make a whole one. Each is befriended on the server
        // before jobs are reported for him.
        for (const int each : {1, 2}) {
            game.Server.Visit(
                [&](DevServer::World& world) { DevServer::Befriend(world, world.Players().back(), each); });
            game.Service<FriendsService>().jobDone(each, 0, 0, JobsOfADay);
        }
    }

    // GetNearTo comes first, so that a single deed is enough afterwards. Types without a branch
    // here, such as "feed" or "clean", are left to WorkForADay, which follows the signs in the
    // park.
    void Do(const Goal& goal) {
        const std::string& type = goal.Text.Type();
        GetNearTo(goal);
        if (type.starts_with("build") || type == "animalsinenclosure") return Build(goal);
        // Three parts mean that parameter 1 names a species. Without one, the Breed of each
        // working day will do.
        if (type == "breed" && goal.Text.Parts.size() == 3) {
            for (int count = 0; count < goal.Left; ++count) Breed(goal.Text.Parameter(1));
        }
        if (type == "expandenclosures") return ExtendEnclosure();
        if (type == "friendinvite") game.Service<FriendsService>().createInviteByUsername("Mateo");
        if (type == "friendstar") HelpFriends();
        if (type == "release") game.Service<CardService>().releaseCard(goal.Card, goal.Left);
    }
    // What most days bring.
    void WorkForADay() {
        AttractVisitors();
        Breed();
        Build(Card("toilet"));
        // The signs are followed only when all answers are in and a second has passed, so that
        // what has just been built can show its own.
        game.Until("all answers", [this] { return !IsWaiting(); });
        game.Wait(1);
        FollowSigns();
    }
    void LiveForADay() {
        WorkForADay();
        const int expansions = Park().Park->ParkData().Expansions;
        // The number has to be the current one, so it is read each day: after the 8 expansions of
        // BuildHomes the first name is "expand_park_fee8_free".
        const std::string fee = "expand_park_fee" + std::to_string(expansions) + "_free";
        game.Service<PaymentService>().expandBuildingZone(fee, "se");
        game.Wait(1);
        // The clock moves before the restart, so that the client loads the new day together with
        // the tasks it brings.
        game.Server.AdvanceTime(SecondsOfDay);
        game.Restart();
        game.Wait(1);
    }
};

// Whoever has done something sees it count, not only after the next start, when the back end tells.
TEST_F(Goals, AreCountedAlikeOnBothSides) {
    const auto achievements = [this] {
        std::map<std::string, float> progress;
        for (const auto& each : game.Service<IAchievementManager>().GetUserAchievements()) {
            if (!each->IsFinished()) progress[each->Task->TaskString] = each->Task->CurrentProgress();
        }
        return progress;
    };
    BeginWithEverything();
    ExtendEnclosure();
    WorkForADay();
    constexpr float UntilVisitorsComeAndAnimalsAreHungry = 30;
    game.Wait(UntilVisitorsComeAndAnimalsAreHungry);
    FollowSigns();
    game.Until("all answers", [this] { return !IsWaiting(); });
    game.Wait(1);
    // Taken when no answer is outstanding, since a deed still on its way would count on one side
    // only. After the restart the numbers come from the back end, and the two maps must agree in
    // their unfinished achievements as well as in the progress.
    const auto counted = achievements();
    game.Restart();
    EXPECT_THAT(achievements(), testing::ContainerEq(counted));
}

TEST_F(Goals, CanAllBeReached) {
    BeginWithEverything();
    // BuildHomes leaves out the types in Tanks, so their houses have to stand before the animals
    // in them are asked for.
    for (const char* house : {"terrarium_house", "aquarium_house", "aviary_house", "aviary_house"}) Build(Card(house));
    game.Until("them to open", [this] { return !IsWaiting(); });
    for (int day = 0; day < 5 && !Open().empty(); ++day) {
        // Works through the list as it was in the morning. Tasks that turn up meanwhile are seen
        // when Open is asked again, on the next of at most five days.
        for (const Goal& goal : Open()) Do(goal);
        LiveForADay();
    }
    for (const Goal& goal : Open()) ADD_FAILURE() << goal.Text.Text << " lacks " << goal.Left;
    const auto stories = game.Service<IStoryTaskManager>().GetUnlockedTasks();
    // Compares the last unlocked story with the last row of the table; the line below demands that
    // the earlier ones are fulfilled, too.
    EXPECT_EQ(stories.back().Task->Name, lastStory);
    EXPECT_TRUE(std::ranges::all_of(stories, &StoryTaskInfo::IsFullfilled));

    std::set<std::string> told;
    // Used only to read the journal here; nothing is changed.
    Prepare([&](JsonObject& player, DevServer::World&) {
        for (const DevServer::Json& entry : DevServer::List(player, "journal")) {
            told.insert(DevServer::Text(entry.at("type")));
        }
    });
    EXPECT_THAT(told, testing::IsSupersetOf({"advisor_task", "birth", "collection", "expansion", "level_up", "trophy",
                                             "welcome"}));  // Friends may have done something, too.
    // Each type that has occurred needs its text: "birth" needs
    // "system_notification_birth_content".
    for (const std::string& type : told) EXPECT_TRUE(Loca::Has("system_notification_" + type + "_content")) << type;
}

}  // namespace
}  // namespace Verantis::Pavilo
