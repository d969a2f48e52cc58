/*
 * Checks where a card first comes up when a player takes it, and how the detour that Outlook
 * charges for a place changes with what that place hides. The parameterized test takes card after
 * card through ComeUp, which looks at a cell, opens the placing mode, notes the place and cancels
 * again, so that nothing stays behind for the next card. The helpers then measure that place
 * against paths, entities and hidden cells of the current park. The tests on EmptyPark build small
 * scenes by hand and compare two detours instead of expecting exact values.
 */
#include "park/placement/Outlook.h"

#include "tests/park/placement/EmptyPark.h"

namespace Verantis::Pavilo {
namespace {

// Somebody who buys things and looks where they come up: in a park that has just begun, and in one that is nearly full.
struct OutlookTest : PlacingPlayer, testing::WithParamInterface<const char*> {
    OutlookTest() : PlacingPlayer(GetParam()) {}

    // Leaves isMirrored describing this card, so whoever asks FacesPath has to do so before the
    // next ComeUp.
    CellSet ComeUp(const char* card, Cell lookingAt) {
        LookAt(lookingAt);
        game.Wait(1);
        const auto held = Take(card);
        EXPECT_TRUE(held->CanConfirm()) << card;
        CellSet place = held->OccupiedCells();
        // The flip can only be read while the entity is still in its Placing state, hence before
        // the mode is cancelled below.
        isMirrored = std::ranges::any_of(Park().EntityManager->GetEntities(), [](const GameEntityPointer& entity) {
            return entity->CurrentState() == GameEntityState::Placing && entity->Spatial->Flipped();
        });
        game.Service<InputManager>().StopInputMode(InputModeStop::Cancel);
        return place;
    }

    // Looks one cell ahead of each occupied cell. Unmirrored, {70, 85} looks at {70, 86};
    // mirrored, it looks at {71, 85}.
    bool FacesPath(const CellSet& place) {
        const Cell front = isMirrored ? Cell{1, 0} : Cell{0, 1};
        return std::ranges::any_of(place, [&](Cell cell) { return Park().Paths->IsBlocked(cell + front); });
    }
    // Widens the bounding rectangle, not the shape itself, so a path that meets only a corner
    // counts too.
    bool HasPathWithin(const CellSet& place, int distance) {
        return std::ranges::any_of(CellSet(place.Bounds().WidenedBy(distance)),
                                   [this](Cell cell) { return Park().Paths->IsBlocked(cell); });
    }
    // Entities without card data are skipped. The copy that ComeUp held has to be gone by now, or
    // a lamp would find itself.
    bool HasWithin(const CellSet& place, int distance, const char* card) {
        const CellSet around(place.Bounds().WidenedBy(distance));
        return std::ranges::any_of(Park().EntityManager->GetEntities(), [&](const GameEntityPointer& entity) {
            const auto* data = entity->GetModule<ParkObjectDataProvider>();
            return data && data->CardId() == Card(card)->Id && entity->Spatial->OccupiedCells().Intersects(around);
        });
    }
    size_t HiddenCells(const CellSet& place) {
        return std::ranges::count_if(place, [this](Cell cell) { return IsHidden(Park(), {cell.X, cell.Y, 1, 1}); });
    }
    // Steps back diagonally by one and two cells. A tree at {64, 64} reaches {63, 63}, the last
    // cell of a four by four home at {60, 60}, and so hides it.
    bool HidesAnimals(const CellSet& place) {  // As the player sees the park, they are behind it.
        const auto homes = Park().EntityManager->GetEntitiesOfType(GameEntityType::Enclosures);
        return std::ranges::any_of(homes, [&](const GameEntityPointer& home) {
            const CellSet& cells = home->Spatial->OccupiedCells();
            return cells.Intersects(place.Translated({-1, -1})) || cells.Intersects(place.Translated({-2, -2}));
        });
    }

    bool isMirrored = false;  // What has come up last.
};

TEST_P(OutlookTest, ThingsComeUpWhereAPlayerWouldPutThem) {
    for (const Cell view : {Cell{70, 86}, Cell{76, 78}, Cell{66, 72}}) {
        SCOPED_TRACE("The player looks at " + view.ToString());
        const CellSet tree = ComeUp("tree_cherry", view);
        EXPECT_TRUE(HasPathWithin(tree, 3)) << "A tree stands near a path, at " << tree.begin()->ToString();
        EXPECT_FALSE(HidesAnimals(tree)) << "It hides no animals, at " << tree.begin()->ToString();
        for (const char* card : {"toilet", "icecream_stand", "wastebin", "lamp", "bench", "flowers_red"}) {
            const CellSet place = ComeUp(card, view);
            EXPECT_TRUE(HasPathWithin(place, 1)) << card << " touches a path, at " << place.begin()->ToString();
            EXPECT_FALSE(IsHidden(Park(), place)) << card << " is seen, at " << place.begin()->ToString();
            EXPECT_LT(place.begin()->Distance(view), 30) << card << " is near by, at " << place.begin()->ToString();
        }
        for (const char* card : {"toilet", "souvenir_shop", "bench", "carousel", "office"}) {
            const CellSet place = ComeUp(card, view);
            EXPECT_TRUE(FacesPath(place)) << card << " turns to a path, at " << place.begin()->ToString();
        }
        for (const char* card : {"carousel", "fountain", "lion_statue", "office"}) {
            const CellSet place = ComeUp(card, view);
            EXPECT_TRUE(HasPathWithin(place, 1)) << card << " is where people are, at " << place.begin()->ToString();
            // At most a quarter may be hidden: of four cells one passes (4 <= 4), two do not (8 >
            // 4).
            EXPECT_LE(HiddenCells(place) * 4, place.Count()) << card << " is seen, at " << place.begin()->ToString();
        }
        EXPECT_FALSE(HasWithin(ComeUp("lamp", view), 2, "lamp")) << "No two lamps stand side by side.";
        const CellSet home = ComeUp("enc_savanna_small", view);
        EXPECT_FALSE(RoomToGrow(Park(), home).empty()) << "A home has room to grow, at " << home.begin()->ToString();
        // Without a way there is no count; 100 stands in for it so that the limit of 8 fails.
        EXPECT_LE(PathPlan(Park()).PiecesTo(home).value_or(100), 8)
            << "Visitors will get there, at " << home.begin()->ToString();
        const CellSet piece = ComeUp("enc_savanna_attachment", view);
        EXPECT_LE(HiddenCells(piece), 8) << "More savanna is seen, at " << piece.begin()->ToString();
    }
}
INSTANTIATE_TEST_SUITE_P(Parks, OutlookTest, testing::Values("small", "usual"));

TEST_F(EmptyPark, TheMoreOfAHomeIsHiddenTheWorse) {
    const GameEntityPointer home = PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    const GameEntityPointer tree = PlaceOne("tree_oak", GameEntityType::Decorations, {60, 64});
    const auto detour = [&] { return Outlook(Park(), *home).Detour(home->Spatial->OccupiedCells()); };
    const float atTheSide = detour();
    // The home covers 60 to 63 both ways. From {60, 64} one step back is {59, 63}, beside it; from
    // {64, 64} it is {63, 63}, inside it.
    tree->Spatial->MoveTo({64, 64});
    EXPECT_GT(detour(), atTheSide) << "in front of it";
}

TEST_F(EmptyPark, ToHideAnimalsIsWorseThanToHideAHouse) {
    Own({"enc_savanna_small", "toilet", "souvenir_shop"});
    const GameEntityPointer shop = PlaceOne("souvenir_shop", GameEntityType::Buildings, {50, 50});
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    PlaceOne("toilet", GameEntityType::Buildings, {80, 60});
    // Moves only the cells that are asked about; the shop itself stays at {50, 50} for both
    // questions.
    const auto detourAt = [&](Cell cell) {
        return Outlook(Park(), *shop).Detour(shop->Spatial->LocalCells().Translated(cell));
    };
    EXPECT_GT(detourAt({64, 64}), detourAt({82, 62}) + 50);
}

TEST_F(EmptyPark, WhereVisitorsLookAcrossTheLawnNothingComesUp) {
    const GameEntityPointer home = PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {74, 70});
    const GameEntityPointer tree = PlaceOne("tree_oak", GameEntityType::Decorations, {60, 60});
    // Plans anew at each call, since the home moves between the two. There must be a way, as
    // back() needs an element.
    const auto detourOnTheirWay = [&] {
        const std::vector<Cell> way = PathPlan(Park()).WayTo(home->Spatial->OccupiedCells());
        return Outlook(Park(), *tree).Detour(PieceOfPath(way.back()));
    };
    const float farFromPaths = detourOnTheirWay();
    // Having no way also differs from 1, so this ends only when exactly one piece is missing.
    while (PathPlan(Park()).PiecesTo(home->Spatial->OccupiedCells()) != 1) {
        home->Spatial->MoveTo(home->Spatial->Anchor() + Cell{0, 1});
    }
    EXPECT_GT(detourOnTheirWay(), farFromPaths + 40);
}

}  // namespace
}  // namespace Verantis::Pavilo
