/*
 * Drives the running game as a player would and checks that client and server end up with the same
 * belongings. Placing goes through an input mode: Take starts it, Hold brings it to a cell,
 * Confirm taps the button, UntilAnswered waits while the input manager still keeps something, and
 * PutBack cancels the mode that is left. InTheClient and InTheBackEnd each flatten one side into a
 * map of strings, and ExpectAgreement compares the two. Prepare changes the server's record and
 * restarts the game, so it belongs before the placing.
 */
#pragma once

#include <gmock/gmock.h>

#include <map>

#include "backend/Balance.h"
#include "backend/IUserManager.h"
#include "cards/ICardManager.h"
#include "cards/UseCard.h"
#include "cards/parts/ICardPartManager.h"
#include "devserver/ParkObjects.h"
#include "devserver/World.h"
#include "engine/app/Application.h"
#include "engine/draw/Camera.h"
#include "engine/widgets/Interface.h"
#include "park/model/CameraMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/model/SpatialModule.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/EnclosureBuildingDataProvider.h"
#include "park/objects/Hosting.h"
#include "park/placement/CardPlacementInputMode.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"
#include "ui/windows/Navigator.h"
#include "vivarium/IVivariumView.h"

namespace Verantis::Pavilo {

using DevServer::FaultKind;

// Somebody who places and moves things in the running game, and compares what stands there with what the back end
// knows.
class PlacingPlayer : public testing::Test {
protected:
    explicit PlacingPlayer(const std::string& park = "") : game({.Park = park}) { game.Start(); }

    // What the player owns, one thing each: "animal 12": "[70:85] in 3", "path [60:62]": "301", "card 5": "2".
    using Belongings = std::map<std::string, std::string>;

    Instance& Park() { return game.Service<IInstanceManager>().Own(); }
    // Keys and values are compared as plain strings, so a change to their form here needs the same
    // change in InTheBackEnd.
    Belongings InTheClient() {
        Belongings all;
        for (const GameEntityPointer& entity : Park().EntityManager->GetEntities()) {
            const auto* data = entity->GetModule<ParkObjectDataProvider>();
            // What is still in the player's hands does not count as owned, and without park data
            // there is no id to list a thing under.
            if (!data || entity->CurrentState() == GameEntityState::Placing) continue;
            const auto* resident = entity->GetModule<IEnclosureObjectModule>();
            const GameEntity* home = resident ? resident->EnclosureEntity() : nullptr;
            const int homeId = home ? home->GetModule<ParkObjectDataProvider>()->Id() : 0;
            // Zero cells make Describe leave out the size: for residents of an enclosure, as in
            // InTheBackEnd, and for objects that the server does not know.
            all["object " + std::to_string(data->Id())] =
                Describe(entity->Spatial->Anchor(), entity->Spatial->Flipped(),
                         resident || !data->IsServerKnown() ? 0 : entity->Spatial->OccupiedCells().Count(), homeId);
        }
        const Rectangle2D area = Park().Park->ParkData().Area();
        for (const Cell cell : CellSet(area.X, area.Y, area.Width, area.Height)) {
            // A path is listed once, under its even corner: [60:62] is looked up, [61:62] is not.
            // AddPaths arrives at the same corners by doubling its keys.
            const int card = cell.X % 2 == 0 && cell.Y % 2 == 0 ? Park().Paths->GetPathCardId(cell) : 0;
            if (card > 0) all["path " + cell.ToString()] = std::to_string(card);
        }
        // Cards and parts share the prefix "card ". Should an id occur in both, the part's count
        // wins, here and in the back end, because both go through the parts last.
        for (const auto& cards :
             {game.Service<ICardManager>().GetUserCards(), game.Service<ICardPartManager>().GetUserCardParts()}) {
            for (const CardPointer& card : cards) {
                // A card that is used up looks the same as one never owned, whether or not a side
                // keeps a record with a count of zero.
                if (card->Count() > 0) all["card " + std::to_string(card->Id)] = std::to_string(card->Count());
            }
        }
        const Balance& balance = game.Service<IBalanceProvider>().GetBalance();
        all["money"] = std::to_string(balance.Default) + " " + std::to_string(balance.Premium);
        return all;
    }
    Belongings InTheBackEnd() {
        Belongings all;
        game.Server.Visit([&](DevServer::World& world) {
            const DevServer::JsonObject& player = world.GetPlayer(game.Service<IUserManager>().User()->Id).Read();
            const auto& park = player.at("park").as_object();
            for (const DevServer::ObjectKind* kind : DevServer::ObjectKinds) {
                // A park need not have a list for every kind of object.
                if (!park.contains(kind->Records)) continue;
                for (const auto& record : park.at(kind->Records).as_array()) {
                    const auto& object = record.as_object();
                    const Cell cell{static_cast<int>(DevServer::Whole(object, "cell_x")),
                                    static_cast<int>(DevServer::Whole(object, "cell_y"))};
                    const bool isInside = kind->InEnclosure || DevServer::IsTank(object);  // It takes no room.
                    // A tank gets neither a size nor a home, a thing in an enclosure gets only its
                    // home, and the rest get the size of their footprint.
                    const size_t size = isInside ? 0 : DevServer::Footprint(world, *kind, object).size();
                    all["object " + std::to_string(DevServer::Whole(object, "id"))] =
                        Describe(cell, DevServer::Flag(object, "flipped"), size,
                                 kind->InEnclosure ? DevServer::Whole(object, "enclosure_instance_id") : 0);
                }
            }
            if (park.contains("path")) AddPaths(world, park.at("path").at("Park").as_object(), all);
            for (const char* list : {"library", "parts"}) {
                for (const auto& card : player.at("cards").at(list).as_array()) {
                    const int64_t count = DevServer::Whole(card.at("count"));
                    if (count > 0)
                        all["card " + std::to_string(DevServer::Whole(card.at("id")))] = std::to_string(count);
                }
            }
            const auto& balance = player.at("balance").as_object();
            all["money"] = std::to_string(DevServer::Whole(balance, "balance")) + " " +
                           std::to_string(DevServer::Whole(balance, "balance_premium"));
        });
        return all;
    }
    // What the others lack.
    static Belongings Beyond(const Belongings& some, const Belongings& others) {
        Belongings rest;
        // Whole pairs are compared, so a key with different values, such as "money", turns up in
        // both differences. The maps are sorted, as set_difference requires.
        std::ranges::set_difference(some, others, std::inserter(rest, rest.end()));
        return rest;
    }
    // In the end both know the same, whatever went wrong on the way.
    void ExpectAgreement() {
        // Allows up to 100 waits of 0.2, that is 20 seconds, and stops at the first match.
        for (int tries = 0; tries < 100 && InTheClient() != InTheBackEnd(); ++tries) game.Wait(0.2);
        // The two differences have no pair in common, so they are equal only if both are empty.
        // Comparing them instead of the full maps keeps the failure message down to what differs.
        EXPECT_EQ(Beyond(InTheClient(), InTheBackEnd()), Beyond(InTheBackEnd(), InTheClient()))
            << "The client, and then the back end.";
    }

    // --- What the player has

    void Prepare(const std::function<void(DevServer::JsonObject& player, DevServer::World& world)>& change) {
        // The record has to be changed before the restart, so that the game starts again with the
        // new one.
        game.Server.Visit([&](DevServer::World& world) { change(LastPlayer(world), world); });
        game.Restart();
    }
    // Of each card, and no others.
    void Give(DevServer::JsonObject& player, const std::vector<std::string>& names, int copies = 90) {
        DevServer::JsonList& library = DevServer::List(DevServer::Object(player, "cards"), "library");
        // Only the library is replaced; the parts keep their counts.
        library.clear();
        for (const std::string& name : names) {
            // The id comes from the client's card manager, so the game must be running and must
            // know the name.
            library.push_back(DevServer::JsonObject{{"id", Card(name)->Id}, {"count", copies}});
        }
    }
    void Own(const std::vector<std::string>& cards, int copies = 90) {
        Prepare([&](DevServer::JsonObject& player, DevServer::World&) { Give(player, cards, copies); });
    }

    // --- What the player does

    CardPointer Card(const std::string& name) { return game.Service<ICardManager>().GetCardByName(name); }
    void LookAt(Cell place) { game.Service<IMessageBus>().Publish(FocusMessage(&game.Service<InputManager>(), place)); }
    // A null mode fails the test, but the assertion leaves only this method: the caller goes on,
    // and Take returns the null.
    void Begin(const std::shared_ptr<PlacementMode>& mode) {
        ASSERT_TRUE(mode);
        game.Service<InputManager>().StartInputMode(mode);
        game.Step();
    }
    std::shared_ptr<PlacementMode> Take(const CardPointer& card) {
        auto mode = MakePlacementMode(card, false);
        Begin(mode);
        return mode;
    }
    std::shared_ptr<PlacementMode> Take(const std::string& card) { return Take(Card(card)); }
    // Also null while another kind of mode is current, because the cast then fails.
    std::shared_ptr<PlacementMode> Held() {  // Null: the player's hands are empty.
        return std::dynamic_pointer_cast<PlacementMode>(game.Service<InputManager>().GetCurrentInputMode());
    }
    bool IsHeld(const std::string& card) {
        const auto held = Held();
        return held && held->CardId() == Card(card)->Id;
    }
    // The cell goes straight to the input manager, without a drag across the screen; the view is
    // sent there too.
    void Hold(Cell cell) {
        auto& input = game.Service<InputManager>();
        game.Service<IMessageBus>().Publish(FocusMessage(&input, cell));
        input.InjectCurrentCell(cell);
    }
    // The button is part of the interface, so it is the interface's camera that converts its
    // position.
    Vector2 PlaceOfButton(const std::string& button) {  // On the screen.
        return Application::Current().GetInterface().GetCamera().WorldToScreen(game.Find(button)->Position());
    }
    // One popup may follow another, hence the loop with a pause after each. Confirm and Cancel
    // call this first, so that their tap is meant for the button and not for a popup.
    void ReadPraise() {  // For a task that the last placement has solved.
        while (game.ClosePopup()) game.Wait(1);
    }
    void Confirm() {
        ReadPraise();
        game.Tap("ConfirmButton");
    }
    void Cancel() {
        ReadPraise();
        game.Tap("CancelButton");
    }
    // The step comes first, so that a mode which follows a placement can begin before the check.
    // In the default mode there is nothing to cancel.
    void PutBack() {  // Another copy, or the path that it lacks.
        game.Step();
        if (!game.Service<InputManager>().IsDefaultInputMode()) Cancel();
    }
    bool IsWaiting() { return !game.Service<InputManager>().Kept().empty(); }
    void UntilAnswered() {
        game.Until("the answer", [this] { return !IsWaiting(); });
    }
    // Returns right after the tap, so a test can look at the state before the answer. PlaceOne is
    // the variant that waits.
    void Place(const std::string& card, Cell cell) {
        Take(card);
        Hold(cell);
        Confirm();
    }
    // Returns the first entity of the type, which is the new one if the park had none of that type
    // before.
    GameEntityPointer PlaceOne(const std::string& card, GameEntityType type, Cell cell) {
        Place(card, cell);
        UntilAnswered();
        PutBack();
        ExpectAgreement();
        return Find(type);
    }
    // The park must have at least one such building, since back() needs an element. The window is
    // not there at once, so its view is awaited.
    void LookIntoHouse() {  // The newest.
        const auto houses = Park().EntityManager->GetEntitiesOfType(GameEntityType::EnclosureBuildings);
        houses.back()->GetModule<EnclosureBuildingDataProvider>()->OpenEnclosureBuilding();
        game.Until("the window", [] { return IVivariumView::Instance.Get() != nullptr; });
        game.Wait(1);
    }
    // Here a tap in the middle of the tank takes the place of Hold and Confirm, and the answer is
    // not awaited.
    void PlaceInTank(const std::string& card) {  // The first one of that house.
        LookIntoHouse();
        UseCard(&game.Service<InputManager>(), Card(card), false);
        game.Step();
        ReadPraise();
        game.TapAt(InTank(IVivariumView::Instance->ViewBounds().Center()));
    }
    // Goes from the tank's own coordinates to the world and from there to the screen. The window
    // must be open, because the view is used without a check.
    static Vector2 InTank(Vector2 point) {  // On the screen.
        const Vector3 place = IVivariumView::Instance->TankView().ToWorld().Point({point.x, point.y, 0});
        return Application::Current().GetInterface().GetCamera().WorldToScreen(place);
    }
    void CloseWindow() {
        game.Tap("CloseButton");
        game.Until("the park", [] { return !Navigator::IsWindowOpen(); });
    }
    void Move(const GameEntityPointer& entity, Cell cell) {
        Begin(std::make_shared<MoveEntityInputMode>(entity));
        Hold(cell);
        Confirm();
    }

    // Both sides are moved past the adult time, the server first, so that the client never grows
    // an animal that is still a baby there. The server must already have its record, which is used
    // without a check. Afterwards the passed entity is disposed of and has to be looked up anew.
    void LetGrowUp(const GameEntityPointer& baby) {
        auto& record = baby->GetModule<AnimalDataProvider>()->Data();
        game.Server.Visit([&](DevServer::World& world) {
            auto& park = DevServer::Object(LastPlayer(world), "park");
            DevServer::JsonObject& known = *DevServer::Find(DevServer::List(park, "animals"), "id", record.Id);
            known["adult_time"] = world.Now() - 1;
            // Flipped at the back end only: a client that shows it afterwards must have got it
            // from there.
            known["flipped"] = true;
        });
        record.AdultTime = DeltaTime(-1);
        game.Until("it to grow up", [&] { return baby->Disposed(); });
    }

    // There must be at least one of the type, since front() needs an element.
    GameEntityPointer Find(GameEntityType type) { return Park().EntityManager->GetEntitiesOfType(type).front(); }
    // Tries even corners, column by column, and returns the first where each cell is free of
    // blocking paths and of entities other than ground. Nothing is reserved: a second call without
    // a placement in between gives the same cell. The limits hold for the corner, so a wide area
    // may reach beyond them.
    Cell Free(int width, int height) {
        for (int x = 52; x < 96; x += 2) {
            for (int y = 52; y < 88; y += 2) {
                const CellSet cells(x, y, width, height);
                if (std::ranges::all_of(cells, [&](Cell cell) {
                        return !Park().Paths->IsBlocked(cell) &&
                               Park().EntityManager->GetNonGroundEntitiesAt(cell, true).empty();
                    })) {
                    return {x, y};
                }
            }
        }
        throw std::logic_error("the park is full");
    }

    Game game;

private:
    // Parts that do not apply are left out: a flipped object on 16 cells gives "[70:85]* of 16",
    // an unflipped one in enclosure 3 gives "[70:85] in 3".
    static std::string Describe(Cell cell, bool flipped, size_t cells, int64_t home) {
        return cell.ToString() + (flipped ? "*" : "") + (cells > 0 ? " of " + std::to_string(cells) : "") +
               (home > 0 ? " in " + std::to_string(home) : "");
    }
    // The keys count in steps of two cells, column first: column "30" and row "31" make [60:62].
    // The record names an attachment, whose card id is looked up because the client lists paths by
    // card.
    static void AddPaths(DevServer::World& world, const DevServer::JsonObject& columns, Belongings& all) {
        for (const auto& column : columns) {
            for (const auto& row : column.value().as_object()) {
                const Cell cell{2 * std::stoi(std::string(column.key())), 2 * std::stoi(std::string(row.key()))};
                const int64_t path = DevServer::Whole(row.value().as_object(), "prototype_id");
                const int64_t card = DevServer::Whole(*DevServer::FindAttachment(world, path), "card_id");
                all["path " + cell.ToString()] = std::to_string(card);
            }
        }
    }
};

}  // namespace Verantis::Pavilo
