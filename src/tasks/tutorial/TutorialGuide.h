#pragma once

#include <vector>

#include "tasks/tutorial/TutorialRecords.h"
#include "ui/ViewModelBehavior.h"
#include "ui/parts/MoveToGameObject.h"

namespace Verantis::Pavilo {

class AdvisorBubble;
class GameEntity;
class Tutorial;
class TutorialButton;
class TutorialProvider;
class TutorialStep;

// An arrow that points at a button, wherever that goes.
class TutorialPointer : public ViewModelBehavior {
public:
    void PointAt(TutorialButton* button, const PointerConfig& config);  // Null: it rests.
    bool Insist();                                                      // False: it isn't to be seen.
    void Bind(Bindings& bind) override;
    void OnLateFrame() override;

protected:
    void OnAwake() override;

private:
    Ref<SceneObject> picture;
    Ref<TutorialButton> target;
    PointerConfig config;
    double visibleFrom = 0;
};

// Lies over a sign in the park, so that an arrow can point at it: <activebutton id="sign" subId="feed">.
class TutorialSign : public MoveToGameObject {
public:
    void OnLateFrame() override;
    std::optional<Vector3> GetWorldPosition() const override { return place; }

private:
    std::string shownPin;
    Ref<const GameEntity> entity;  // It stays over the same one.
    std::optional<Vector3> place;
};

// Leads new players by the hand: an advisor tells what to do next, arrows point at the buttons for it, and all others
// around them are out of reach until then.
class TutorialGuide : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;
    void Init() override;
    void OnTimerTick() override;

private:
    bool Locks(const TutorialProvider* provider) const;
    bool MayTouch(const SceneObject& control) const;
    void ShowReach();
    void LeadBack(Vector2 tap);
    const SceneObject* Front() const;  // What the player has before them: a window or the park's menu. Null: a popup.
    void ShowText(const Tutorial* tutorial);
    void PlaceBubble();
    void FollowSign(const TutorialStep* step);
    void LetWatch(const TutorialStep* step);
    void ShowPointers(const TutorialStep* step, const SceneObject* front);
    TutorialPointer& PointerAt(size_t index);

    Ref<Widget> bubble, pointers;
    Ref<AdvisorBubble> speech;
    Ref<SceneObject> next;
    Ref<TutorialButton> sign;
    Template pointer;
    std::vector<Ref<TutorialPointer>> made;
    std::string shown;  // The key of the text.
    std::string heard;  // Likewise; it may be hidden again.
    std::string stepId;
    bool actsInPark = false;    // In that step.
    double speaksFrom = 0;      // Game time, as those below.
    double signWasInReach = 0;  // Likewise what the step needs: game time.
    double stepWasPossible = 0;
    bool wasNeeded = false;
};

}  // namespace Verantis::Pavilo
