/*
 * Plays the museum in a started game: explorers look for bones, the laboratory turns bones into
 * samples, and both bring points and news. The fixture writes parts, skeletons and finished jobs
 * straight into the player's record on the server; a restart or a refresh then brings them to the
 * client. The models may be read only after the exhibits have arrived, which OpenMuseum and
 * Restart wait for. LaboratoryTest goes further and begins with work in progress and a relative
 * that can give a sample. Other tests make calls fail or come late, and count questions, payments
 * and popups.
 */
#include <gtest/gtest.h>

#include "backend/Balance.h"
#include "breeding/museum/MuseumManager.h"
#include "cards/ICardManager.h"
#include "cards/parts/ICardPartManager.h"
#include "devserver/Catalogue.h"
#include "devserver/World.h"
#include "devserver/calls/Museum.h"
#include "engine/base/Contains.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkService.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/BuildingDataProvider.h"
#include "park/view/Visuals.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"
#include "ui/OpenView.h"

namespace Verantis::Pavilo {
namespace {

constexpr int PartOfSkeleton = 1557;  // The dodo's.

class MuseumTest : public testing::Test {
protected:
    // Doesn't wait for the exhibits, so a test has to do that before it calls Dodo or Explorer.
    MuseumTest() { game.Start(); }

    MuseumManager& Museum() { return game.Service<MuseumManager>(); }
    // Relies on the dodo being the first exhibit, and on a list that isn't empty.
    const EraSlotModel& Dodo() { return Museum().EraSlotModels().at(0); }
    // Looks at the first explorer only, whichever one is chosen in the window.
    MuseumSlotState Explorer() { return Museum().FossilSlotModels().at(0).State(); }
    void OpenMuseum() {
        game.Until("the exhibits", [&] { return !Museum().EraSlotModels().empty(); });
        OpenView(game.Service<IMessageBus>(), "MuseumWindow");
        game.UntilShown("MuseumWindow");
    }
    // Use this instead of game.Restart when models are read next, since the exhibits arrive some
    // time after the start.
    void Restart() {
        game.Restart();
        game.Until("the exhibits", [&] { return !Museum().EraSlotModels().empty(); });
    }
    // Adds a record instead of raising a number, so it suits a player who has none for this card
    // yet. The client sees the parts after a restart or after RefreshCards.
    void GiveParts(int card, int count) {
        ChangePlayer(game.Server, [=](DevServer::JsonObject& player) {
            DevServer::List(DevServer::Object(player, "cards"), "parts")
                .push_back(DevServer::JsonObject{{"id", card}, {"count", count}, {"built", 0}});
        });
    }
    bool IsOfferedAsCard(const CardPointer& part) {
        return Contains(game.Service<ICardPartManager>().GetCompleteParts(), part);
    }
    void PutUpSkeleton() {
        // Static, so that the lambda can use it without a capture, even where the JSON value takes
        // it by reference.
        static constexpr int DodoSkeleton = 557;
        ChangePlayer(game.Server, [](DevServer::JsonObject& player) {
            DevServer::JsonObject& cards = DevServer::Object(player, "cards");
            // None in hand and one built: the skeleton stands in the park and can't be placed
            // again.
            DevServer::List(cards, "library")
                .push_back(DevServer::JsonObject{{"id", DodoSkeleton}, {"count", 0}, {"built", 1}});
        });
    }
    // Makes each explorer and each laboratory place look as if its work for the dodo had ended an
    // hour ago. That hour also covers the rest afterwards, so the places can be free as soon as
    // the results are fetched.
    void EndAllJobs() {
        game.Server.Visit([](DevServer::World& world) {
            DevServer::JsonList& slots = DevServer::List(LastPlayer(world), "slots");
            const DevServer::JsonObject* dodo = DevServer::Find(slots, "type", DevServer::Json("era"));
            // A copy of the era slot's id, which ties the jobs to their exhibit. Without an era
            // slot Need has nothing to return, so the player must have one.
            const DevServer::Json place = Engine::Need(dodo).at("id");
            for (DevServer::Json& each : slots) {
                DevServer::JsonObject& slot = each.as_object();
                // Other slots, such as those of the eras themselves, keep their state.
                if (DevServer::Text(slot, "type") != "fossil" && DevServer::Text(slot, "type") != "dna") continue;
                slot["active"] = 1;
                slot["ends"] = world.Now() - SecondsOfHour;
                slot["abstract_slot_era_staticbuildings_id"] = place;
            }
        });
    }

    Game game;
};

TEST_F(MuseumTest, AnExplorerBringsBonesAndRests) {
    OpenMuseum();
    game.Expect("Overview/Level", "Level 1");
    game.TapText("Fossil hunt");
    game.Tap("FossilHunt/ConfirmButton");
    game.TapText("Yes");
    game.Until("the explorer has left", [&] { return Explorer() == MuseumSlotState::Occupied; });
    game.Expect("Info/Text",
                "On a journey, with shovel and brush.<br>You have [D0402B]0 of 5[-]<br>20 points for the museum");
    EXPECT_EQ(Dodo().CardFossil()->Count(), 0);

    // Five bones make a skeleton. With four given, whatever the explorer brings completes it, be
    // it one bone or two.
    GiveParts(PartOfSkeleton, 4);
    Restart();  // In the middle of it.
    EXPECT_EQ(Explorer(), MuseumSlotState::Occupied);
    game.Press(Engine::Key::Escape);
    game.Until("a promise", [&] { return game.ShowsTextWith("there'll be news from the museum."); });
    game.TapText("No");
    OpenMuseum();
    game.TapText("Fossil hunt");
    game.TapText("Explorers");
    // The explorer is still away, so confirming here brings the bones without waiting for the end
    // of the journey.
    game.Tap("FossilHunt/ConfirmButton");
    game.TapText("Yes");
    game.Until("the last bones", [&] { return Dodo().CardFossil()->Count() > 4; });
    game.Until("the news", [&] { return game.ShowsText("Back from the dig!"); });
    EXPECT_TRUE(game.ShowsTextWith("put them together in the museum"));
    const int found = Dodo().CardFossil()->Count() - 4;
    // With 6 bones in all, 2 were found and the text must say "2x"; with 5 it was a single one,
    // and the number must be missing.
    EXPECT_EQ(game.ShowsTextWith("In the bag: 2x "), found == 2);
    game.TapText("OK");
    EXPECT_EQ(Explorer(), MuseumSlotState::Paused);
    game.TapText("Modern era");
    game.Until("what comes next", [&] { return game.ShowsTextWith("Enough for a whole one"); });
    game.Until("points", [&] { return Museum().GetMuseumVo()->Xp == 20; });
    // Time for a second popup about the complete skeleton, which would repeat what the explorer
    // has told.
    game.Wait(5);
    EXPECT_FALSE(game.ShowsText("All parts collected!")) << "The explorer has said so.";
    // The journey lasted across a restart, and still its result was asked for once.
    EXPECT_EQ(std::ranges::count(game.Server.Received(), "abstractSlots.assumeFinished"), 1);
}

TEST_F(MuseumTest, CallsAsLongAsSomebodyCouldSetOut) {
    OpenMuseum();
    game.TapText("Fossil hunt");
    game.Tap("FossilHunt/ConfirmButton");
    game.TapText("Yes");
    game.Until("the explorer has left", [&] { return Explorer() == MuseumSlotState::Occupied; });
    // Four of five bones, so the next find is the last one needed and is told in a popup.
    GiveParts(PartOfSkeleton, 4);
    constexpr int64_t SecondsLeft = 20;
    game.Server.Visit([](DevServer::World& world) {
        const DevServer::Json hunt("fossil");
        // Shortens the journey on the server. The 20 seconds leave time for the restart, so that
        // the explorer returns while the game is running.
        Engine::Need(DevServer::Find(DevServer::List(LastPlayer(world), "slots"), "type", hunt))["ends"] =
            world.Now() + SecondsLeft;
    });
    Restart();
    const auto& park = *game.Service<IInstanceManager>().Own().EntityManager;
    const auto* museum = park.GetModules<MuseumDataProvider>(GameEntityType::Buildings).front();
    const auto& pins = Engine::Need(museum->Owner->GetModule<PinModule>());
    const auto calls = [&] { return !pins.VisiblePins().empty(); };
    game.UntilShown("StandardNotification");  // No banner: it was the last bone.
    game.TapText("OK");
    EXPECT_EQ(Explorer(), MuseumSlotState::Paused);
    // The only explorer rests, so nobody could set out and the museum has no reason to call.
    EXPECT_FALSE(calls());
    // Nothing is tapped here: the sign must come back by itself when the rest is over.
    game.Until("the end of the rest", calls);
    OpenMuseum();
    game.Tap("CloseButton");
    game.UntilGone("MuseumWindow");
    EXPECT_TRUE(calls()) << "To have looked is not enough.";
}

TEST_F(MuseumTest, WhoHasJustSetOutIsChosenAmongTheOthers) {
    OpenMuseum();
    game.TapText("Fossil hunt");
    game.TapText("Explorers");
    // The price is what tells the button of the second explorer from the others.
    game.TapText("3,000");  // The second one.
    game.Tap("FossilHunt/ConfirmButton");
    game.TapText("Yes");
    game.Until("a second one", [&] { return game.ShowsTextWith("I'm ready!"); });
    game.TapText("Modern era");
    game.Tap("FossilHunt/ConfirmButton");
    game.TapText("Yes");
    // Explorer reads the first place, so this proves that the first one was sent, though the
    // second had just been hired.
    game.Until("the first one has left", [&] { return Explorer() == MuseumSlotState::Occupied; });
    game.TapText("Explorers");
    // The list must open at the explorer who has just left, and not at the one who is ready.
    game.Until("the journey", [&] { return game.ShowsTextWith("On a journey, with shovel and brush.<br>"); });
}

// The constructor of MuseumTest runs first, so the game is already running when this one prepares
// the player's record.
class LaboratoryTest : public MuseumTest {
protected:
    // It works, and needs samples of a relative.
    LaboratoryTest() {
        PutUpSkeleton();
        // Must be on the server before the restart. One bone is just enough for one piece of work.
        GiveParts(PartOfSkeleton, 1);
        Restart();
        OpenMuseum();
        game.TapText("Laboratory");
        game.Tap("Laboratory/ConfirmButton");
        game.TapText("Yes");
        game.Until("work", [this] { return Assistant().State() == MuseumSlotState::Occupied; });
        // The work uses up the only bone, so the number falls from 1 to 0.
        game.Until("one bone less", [this] { return Dodo().CardFossil()->Count() == 0; });
        game.Until(
            "a sample", [this] { return FindSample(); }, 20);  // Long before the next minute.
    }

    const MuseumSlotModel& Assistant() { return Museum().DnaSlotModels().at(0); }
    // Keeps the animal it finds in relative, the last one if several have the job. Animals without
    // an AnimalDataProvider are passed over. The pointer belongs to the running park, so don't
    // restart the game while using it.
    bool FindSample() {
        const auto& park = *game.Service<IInstanceManager>().Own().EntityManager;
        for (const auto& animal : park.GetEntitiesOfType(GameEntityType::Animals)) {
            auto* data = animal->GetModule<AnimalDataProvider>();
            if (data && data->HasJob(JobType::Dna)) relative = data;
        }
        return relative != nullptr;
    }

    // Null until FindSample succeeds. The constructor waits for that, so tests may dereference it.
    AnimalDataProvider* relative = nullptr;
};

TEST_F(LaboratoryTest, IsFasterWithTheHelpOfRelatives) {
    const float before = Assistant().SecondsLeft();
    relative->DoJob(JobType::Dna);
    // Asks for the signs while the sample is being handed in. An answer that still lists it must
    // not give the job back to the animal.
    game.Service<ParkService>().getDynamicPins(true);
    game.Wait(1);
    EXPECT_FALSE(relative->HasJob(JobType::Dna)) << "The sample is still on its way.";
    // Far more than the few seconds that pass here, so the drop must come from the sample and not
    // from the clock.
    game.Until("it is faster", [&] { return Assistant().SecondsLeft() < before - 170; });
    game.Until("the sample is gone", [&] { return !relative->HasJob(JobType::Dna); });
}

TEST_F(LaboratoryTest, NeedsNoSampleThatComesTooLate) {
    relative->DoJob(JobType::Dna);
    game.Server.Visit([](DevServer::World& world) {
        const DevServer::Json work("dna");
        // Ends the work while the sample is on its way, so there is nothing left for it to speed
        // up.
        Engine::Need(DevServer::Find(DevServer::List(LastPlayer(world), "slots"), "type", work))["ends"] = world.Now();
    });
    game.Service<ParkService>().getDynamicPins(true);
    game.Wait(10);
    EXPECT_FALSE(relative->HasJob(JobType::Dna));
    // The first letter is left out, so the text is found with a capital and with a small one.
    EXPECT_FALSE(game.ShowsTextWith("hat didn't work out")) << "The player has done nothing.";
}

TEST_F(MuseumTest, WhoComesToTheMuseumHearsAtOnceWhatWasFoundMeanwhile) {
    OpenMuseum();
    game.TapText("Fossil hunt");
    game.Tap("FossilHunt/ConfirmButton");
    game.TapText("Yes");
    game.Until("the explorer has left", [&] { return Explorer() == MuseumSlotState::Occupied; });
    // Leads the player elsewhere, so that the bones arrive while the museum isn't open.
    OpenView(game.Service<IMessageBus>(), "ShopWindow");
    // Moves the server's clock, which ends the journey without changing the slot.
    game.Server.AdvanceTime(SecondsOfHour);
    game.Until("the bones", [&] { return Dodo().CardFossil()->Count() > 0; });
    OpenMuseum();
    // One second only: the news must come with the visit and not after a rest.
    game.Wait(1);
    EXPECT_TRUE(game.ShowsText("Back from the dig!"));
}

TEST_F(MuseumTest, AllWhoAreBackInTheMorningAreToldTogether) {
    PutUpSkeleton();
    EndAllJobs();
    // The results come half a second late, so the game has to hold the news until they can be told
    // in one list.
    game.Server.AddFault({.Kind = DevServer::FaultKind::Delay, .Call = "abstractSlots.assumeFinished", .Seconds = 0.5});
    game.Restart();
    game.UntilShown("NewsListNotification");
    EXPECT_TRUE(game.ShowsText("Back from the dig!"));
    EXPECT_TRUE(game.ShowsTextWith("Bones for the laboratory: ")) << "Nobody should make another skeleton of them.";
    EXPECT_TRUE(game.ShowsText("News from the laboratory"));
    EXPECT_EQ(std::ranges::count(game.Server.Received(), "abstractSlots.assumeFinished"), 1) << "All were asked for.";
    for (const CardPointer& found : {Dodo().CardFossil(), Dodo().CardDna()}) {
        // A single find is named without a number: 1 gives ": name", 3 gives ": 3x name".
        const std::string number = found->Count() > 1 ? std::to_string(found->Count()) + "x " : "";
        EXPECT_TRUE(game.ShowsTextWith(": " + number + found->Translation())) << "of all who looked for it";
    }
    EXPECT_EQ(Museum().GetMuseumVo()->Xp, 60) << "The first answer came late.";
    // The jobs ended an hour ago, so the rest counts from then and not from the moment the result
    // was fetched.
    EXPECT_EQ(Explorer(), MuseumSlotState::Free) << "There was time enough to rest.";
}

TEST_F(MuseumTest, WhatSeveralLostAnswersToldIsAskedForOnce) {
    const auto questions = [this](const char* call) { return std::ranges::count(game.Server.Received(), call); };
    EndAllJobs();
    // The answer can't be read, so the client doesn't learn what became of any of the ended jobs
    // and has to load the state anew.
    game.Server.AddFault({.Kind = DevServer::FaultKind::Garbage, .Call = "abstractSlots.assumeFinished"});
    game.Restart();
    game.Until("the question", [&] { return questions("abstractSlots.assumeFinished") == 1; });
    // Taken after the start, whose own calls must not count. Several jobs were ended, but one
    // further question is enough for all.
    const auto before = questions("staticBuilding.getStaticBuildings");
    game.Wait(2);
    EXPECT_EQ(questions("staticBuilding.getStaticBuildings"), before + 1);
}

TEST_F(MuseumTest, BonesOfWhatStandsInTheZooStayForTheLaboratory) {
    // Five bones are a whole skeleton, so they are offered for building as long as none stands in
    // the park.
    GiveParts(PartOfSkeleton, 5);
    Restart();
    EXPECT_TRUE(IsOfferedAsCard(Dodo().CardFossil()));
    PutUpSkeleton();
    Restart();
    // The bones are still there; only the offer is gone, which leaves them for the laboratory.
    EXPECT_FALSE(IsOfferedAsCard(Dodo().CardFossil()));
}

TEST_F(MuseumTest, UnknownFindsAreOfTheirEra) {
    static constexpr int PartOfDodo = 1130;
    ChangePlayer(game.Server, [](DevServer::JsonObject& player) {
        DevServer::JsonList& slots = DevServer::List(player, "slots");
        // The era gets the id 1, to which the three explorers below refer. They are active but
        // have no "ends", and each must be finished after the restart.
        slots.push_back(DevServer::JsonObject{{"id", 1}, {"type", "era"}, {"slot_id", 2}, {"group", "modern_era"}});
        for (const int explorer : {2, 3, 4}) {
            slots.push_back(DevServer::JsonObject{{"id", explorer},
                                                  {"type", "fossil"},
                                                  {"slot_id", explorer},
                                                  {"active", 1},
                                                  {"abstract_slot_era_staticbuildings_id", 1}});
        }
    });
    Restart();
    // The museum's data may still be missing right after the start, so it is checked before the
    // points are read. Three finds at 20 points make 60.
    game.Until("three finds", [&] { return Museum().GetMuseumVo() && Museum().GetMuseumVo()->Xp == 60; });
    EXPECT_GE(game.Service<ICardManager>().GetCard(PartOfDodo)->Count(), 9) << "They had the whole night for it.";
}

// Whoever sells what they bring earns less by each of them than by an ice cream stand.
TEST_F(MuseumTest, NobodyLivesByWhatItsStaffFinds) {
    constexpr double PartsEachTime = 1.5;
    game.Server.Visit([](DevServer::World& world) {
        const double share = DevServer::Constant(world, "sell_price_factor");
        for (const DevServer::Json& each : DevServer::Exhibits(world)) {
            const DevServer::JsonObject& exhibit = each.as_object();
            for (const std::string work : {"fossil", "dna"}) {
                // The kind of work completes the keys: "fossil" reads "card_id_fossil",
                // "fossil_price" and "duration_fossil". Exhibits without a part for it are
                // skipped.
                const auto* part = DevServer::FindCard(world, DevServer::Whole(exhibit, "card_id_" + work));
                if (!part) continue;
                const double worth = PartsEachTime * share * DevServer::Number(*part, "normalized");
                const double price = DevServer::Number(exhibit.at(work + "_price").at("price"));
                // The gain is the selling value less the price of the job. A duration of 3600
                // allows less than 3600 / 60 * 15 = 900, and exactly 900 fails too.
                EXPECT_LT(worth - price, DevServer::Number(exhibit, "duration_" + work) / 60 * 15) << exhibit;
            }
        }
    });
}

TEST_F(MuseumTest, CountsTheBonesOfACatalogueThatCameAnew) {
    game.Until("the exhibits", [&] { return !Museum().EraSlotModels().empty(); });
    GiveParts(PartOfSkeleton, 2);
    // Loads the cards without a restart. The exhibits existed before, so they must notice the new
    // numbers instead of keeping those they began with.
    game.Service<ICardManager>().RefreshCards();
    game.Until("bones", [&] { return Dodo().IsDnaUsable(); });
}

TEST_F(MuseumTest, AnEraIsPaidForOnceAndStaysOpen) {
    using DevServer::FaultKind;
    const auto diamonds = [&] { return game.Service<IBalanceProvider>().GetBalance().Premium; };
    const int64_t before = diamonds();
    // Three of the calls for the museum's data are refused. It must appear nevertheless, which the
    // wait after the restart checks.
    for (const char* call : {"getAbstractSlots", "getPrototypes"}) {
        game.Server.AddFault({.Kind = FaultKind::Refuse, .Call = std::string("abstractSlots.") + call});
    }
    game.Server.AddFault({.Kind = FaultKind::Refuse, .Call = "staticBuilding.getStaticBuildings"});
    Restart();
    game.Until("the museum", [&] { return Museum().GetMuseumVo() != nullptr; });
    // The refusals have left errors that this test expects.
    game.Errors.clear();

    // The answer to the purchase gets lost, so the client must find out otherwise that the era is
    // open, and must not pay again.
    game.Server.AddFault({.Kind = FaultKind::Lose, .Call = "abstractSlots.unlock"});
    OpenMuseum();
    game.TapText("Fossil hunt");
    game.TapText("Ice age");
    game.TapText("20");
    game.Until("the ice age", [&] { return Museum().IsEraUnlocked("ice_age"); });
    EXPECT_EQ(diamonds(), before - 20);
    Restart();
    // Loaded anew from the server, so both the era and the single payment of 20 are kept there.
    EXPECT_TRUE(Museum().IsEraUnlocked("ice_age"));
    EXPECT_EQ(diamonds(), before - 20);

    ChangePlayer(game.Server, [](DevServer::JsonObject& player) {
        DevServer::JsonList& buildings = DevServer::List(player, "static_buildings");
        // Raises the level on the server behind the client's back; the restart must bring the
        // larger building, the news and the free era.
        Engine::Need(DevServer::Find(buildings, "building_type", "building_museum"))["level"] = 3;
    });
    Restart();
    game.Until("pots and flags at the larger museum", [&] {
        const auto& park = *game.Service<IInstanceManager>().Own().EntityManager;
        const auto museums = park.GetModules<MuseumDataProvider>(GameEntityType::Buildings);
        const auto& components = game.Service<GameComponentRepository>();
        // The park fills after the restart, so the list may be empty at first and front has to
        // wait.
        return !museums.empty() && PiecesOf(*museums.front()->Owner, components).size() == 3;
    });
    game.Until("the news", [&] { return game.ShowsText("Your museum has reached level 3!"); });
    game.TapText("OK");
    OpenMuseum();
    game.Expect("Overview/NextLevel", "Free for you now in the fossil hunt: Tertiary");
    game.TapText("Fossil hunt");
    game.TapText("Tertiary");
    // At level 3 this era costs nothing, so the button says "Free" where the ice age had its
    // price.
    game.Until("the offer", [&] { return game.ShowsText("Free"); });
    EXPECT_FALSE(game.ShowsText("40")) << "Nobody pays for what is free.";
    game.TapText("Free");
    game.Until("its exhibits", [&] { return game.ShowsText("Dawn horse in slate (part)"); });
    game.Until("a welcome", [&] { return game.ShowsText("A new era: Tertiary!"); });
    game.TapText("Overview");
    // With the Tertiary open, the text must move on to the next era and the level it needs.
    game.Expect("Overview/NextLevel", "Free from level 4 on: Cretaceous");
}

}  // namespace
}  // namespace Verantis::Pavilo
