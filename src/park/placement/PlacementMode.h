#pragma once

#include <memory>
#include <vector>

#include "cards/Card.h"
#include "core/MessageBus.h"
#include "park/model/CellSet.h"
#include "park/model/ExecutionBatch.h"
#include "park/view/InputManager.h"
#include "park/view/effects/FloatingTexts.h"

namespace Verantis::Pavilo {

struct Instance;

// What the modes have in common in which the player puts something into the own park. It goes like this:
//
//     started → the player moves, flips and looks → Confirm: the back end is asked, the mode is over for the player
//             → Commit when it agrees, Rollback when it refuses
//
// Until the answer the mode stays alive, whatever the player does meanwhile. Buttons beside the object confirm,
// cancel and flip.
class PlacementMode : public InputMode, public IPlacementInputMode, public std::enable_shared_from_this<PlacementMode> {
public:
    virtual bool CanConfirm() const = 0;
    virtual bool CanFlip() const { return false; }
    void Flip() override {}
    virtual void ShowReason() {}  // Why it can't be confirmed.
    bool ShouldScrollAtBorder() const final { return true; }
    // In place of another copy. After that one may come what it is for.
    void Then(const CardPointer& card, std::optional<Cell> place = {}, const CardPointer& last = nullptr) {
        follower = card;
        placeOfFollower = place;
        lastFollower = last;
    }
    void ThenAsAfter(const PlacementMode& other) { Then(other.follower, other.placeOfFollower, other.lastFollower); }
    void KeepInView(Cell found);   // The view goes along when something has come up at its edge.
    int RoomAboveButtons() const;  // Of so many cells, across and down.

    void ServerConfirmed() final { Answered(true); }
    void ServerCanceled() final { Answered(false); }

protected:
    PlacementMode();

    // Of that many actions. The result of all is heard once: a refusal of any is a refusal.
    void WaitForServer(int answers);
    virtual void Rollback() { Cancel(); }
    virtual int SubjectCardId() const { return CardId(); }  // Of what is placed, moved or removed.
    // The player is still here with empty hands, and looks at nothing else.
    bool MayGoOn() const { return HandsAreFree() && !HasGoneOn(); }
    // And has such a card left.
    bool MayFollowUp(const VOCard& card) const { return CanFollowUp(card) && !HasGoneOn(); }
    bool CanFollowUp(const VOCard& card) const;  // Though they look at something else.
    void GoOnFrom(const PlacementMode& before);  // One deed: the player was last asked with that one.
    // It comes up near the cells of the last one, and the park moves below it: the tick that the player has just tapped
    // stays below the finger.
    void GoOnWith(const std::shared_ptr<PlacementMode>& next, const CellSet& last);
    void PlaceFollower(const CellSet& last);

    // Of what is placed, which may be null: what else is there is in its way.
    void ShowCells(const std::vector<Cell>& cells, bool valid, const GameEntity* subject = nullptr);
    void ShowFlat(const std::vector<Cell>& cells);  // Paths and lawn, also behind houses and trees.
    void ShowGrid();
    void FloatUp(const std::string& text, Cell over);  // Or its key.
    void GreetVisitorsOf(const GameEntity& reached);
    void SayWhyNot(const std::string& text, Cell over);  // Likewise, until it can stand where it is.
    static const char* TextOfObstacles(const std::vector<Cell>& cells, const GameEntity* subject);
    void ClearOverlays();

    static Instance& OwnPark();
    // As near as the anchor may come to that place, so that the footprint around it stays inside the own park.
    static Cell InsideOfPark(Cell anchor, const Rectangle2D& footprint);
    static CellSet BelowFinger(Cell cell);  // It hides two cells on each side.
    static std::vector<GameEntityPointer> WithAllInside(const GameEntityPointer& entity);  // The outermost first.

    virtual void StepBy(Cell /*direction*/) {}  // An arrow beside the object was tapped.

    IMessageBus& bus;
    InputManager& input;
    CardPointer follower, lastFollower;
    std::optional<Cell> placeOfFollower;  // None: beside this one.

private:
    void Answered(bool accepted);
    void StopWaiting();
    bool HasGoneOn() const;
    bool HandsAreFree() const;

    bool waiting = false;
    int answersLeft = 0;
    bool refused = false;
    bool hasOpenedMenu = false;
    double askedAt = 0;                                                    // The back end, on the real-time clock,
    std::optional<Vector3> viewBefore;                                     // and the middle of the view then.
    std::vector<std::shared_ptr<IScrollingMessageStateProvider>> reasons;  // That float over the park.
    std::shared_ptr<IScrollingMessageStateProvider> hint;                  // What was said last besides.
    int roomOfLast = 0;  // Its buttons stood so far below it, and these stand there, too. Zero: it is the first.
};

}  // namespace Verantis::Pavilo
