/*
 * Draws the tutorial over the interface and keeps the player to the buttons of the current step.
 * Five times a second OnTimerTick finds what the player has before them, looks up its tutorial and
 * hands the step to the parts that place the sign, speak, point and lock. These share times such
 * as stepWasPossible and speaksFrom, all in game time, so their order within a tick matters.
 * Between ticks the arrows and the sign follow their targets frame by frame.
 */
#include "tasks/tutorial/TutorialGuide.h"

#include <algorithm>

#include "core/ILocalization.h"
#include "engine/app/Application.h"
#include "engine/base/Contains.h"
#include "engine/draw/Camera.h"
#include "engine/scene/Tween.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Interface.h"
#include "engine/widgets/Label.h"
#include "park/model/EffectMessages.h"
#include "park/view/InputManager.h"
#include "park/view/menu/ContextMenu.h"
#include "park/view/pins/PinLayer.h"
#include "tasks/AdvisorBubble.h"
#include "tasks/tutorial/Tutorial.h"
#include "tasks/tutorial/TutorialActions.h"
#include "ui/parts/TutorialButton.h"
#include "ui/popups/PopupManager.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Pavilo {

static const Views<TutorialPointer, TutorialSign, TutorialGuide> knownTutorialGuide;

static double Now() { return Application::Current().Time.GameTime(); }

// --- A pointer

void TutorialPointer::Bind(Bindings& bind) { bind("Picture", picture); }

void TutorialPointer::OnAwake() {
    // The swing moves the picture within its host, since OnLateFrame sets the host's own position
    // and would undo it there.
    auto& bob = picture->Add<PropertyTween>(TweenProperty::Position);
    bob.From = {0, 0, 0};
    bob.To = {0, 22, 0};
    bob.Swing = true;
    bob.Shape = Ease::QuadraticInOut;
    bob.Duration = 0.45F;
    bob.Play();
}

void TutorialPointer::PointAt(TutorialButton* button, const PointerConfig& value) {
    // The guide calls this at each tick. Without the early return the delay would start anew every
    // time, and a longer one would never run out.
    if (button == target.Get()) return;
    if (target) target->Animate(false);
    target = button;
    config = value;
    Host().SetActive(button != nullptr);
    if (!button) return;
    button->Animate(true);
    visibleFrom = Now() + config.Delay;
    OnLateFrame();
}

bool TutorialPointer::Insist() {
    if (!picture->ActiveInHierarchy()) return false;
    TweenFrom(*picture, TweenProperty::Scale, {1.8F, 1.8F, 1}, {.Duration = 0.6F});
    return true;
}

void TutorialPointer::OnLateFrame() {
    if (!target) return Host().SetActive(false);
    // Only the picture waits for the delay, while the host follows the button already: with a
    // Delay of 2 set at game time 10 it is shown from 12.
    picture->SetActive(Now() >= visibleFrom);
    Host().SetPosition(target->Middle());
    // The target's middle is a world position, but the offsets are in the parent's units, so they
    // are added to the local position afterwards.
    Host().SetLocalPosition(Host().LocalPosition() + Vector3{config.OffsetX, config.OffsetY, 0});
    Host().SetLocalRotation(Quaternion::Euler({0, 0, config.Rotation}));
}

// --- A sign in the park

// Below another button nobody could tap it.
static bool IsInReach(const TutorialButton& sign) {
    const auto& screen = Need(sign.Host().GetInParents<Interface>());
    return sign.IsInView() && !screen.ObjectAt(screen.GetCamera().WorldToScreen(sign.Middle()));
}

void TutorialSign::OnLateFrame() {
    const auto& button = *Host().Get<TutorialButton>();
    const std::string& pin = button.SubId;
    auto* signs = pin.empty() ? nullptr : Application::Current().Scene.FindComponent<PinLayer>();
    const bool isNew = std::exchange(shownPin, pin) != pin;
    // It keeps to one object as long as that can be tapped, so the arrow doesn't hop between
    // several with the same pin. It looks for another when the pin changes, the object is gone or
    // has no place among the signs, or something covers it.
    if (signs && (isNew || !entity || !signs->MiddleOf(*entity) || !IsInReach(button))) {
        signs->BringForward(pin);  // Who comes back after a day finds animals that need everything.
        entity = signs->Find(pin);
    }
    // This comes before the base class has its turn, since GetWorldPosition hands out place.
    place = signs && entity ? signs->MiddleOf(*entity) : std::nullopt;
    MoveToGameObject::OnLateFrame();
}

// --- What may be touched

static std::shared_ptr<Tutorial> TutorialOf(const TutorialProvider* provider) {
    const Service<ITutorialManager> manager;
    if (!provider || !manager || !manager->TutorialsInitialized()) return nullptr;
    const std::shared_ptr<Tutorial> tutorial = manager->GetTutorial(provider->Type);
    // A tutorial without a current step gives null too, so callers may use CurrentStep() without a
    // test.
    return tutorial && tutorial->CurrentStep() ? tutorial : nullptr;
}

static bool IsMeant(const TutorialActiveButton& wanted, const TutorialButton& button) {
    return wanted.Id == button.Id && (wanted.SubId.empty() || wanted.SubId == button.SubId);
}

static bool IsMeant(const Tutorial& tutorial, const TutorialButton& button) {
    return std::ranges::any_of(tutorial.CurrentStep()->TutorialButtons,
                               [&button](const auto& wanted) { return IsMeant(wanted, button); });
}

static bool HoldsMeant(const SceneObject& part, const Tutorial& tutorial) {
    return std::ranges::any_of(part.GetAllBelow<TutorialButton>(true),
                               [&tutorial](const auto* button) { return IsMeant(tutorial, *button); });
}

// Nobody is locked in: when what the player is to touch isn't there for a while, they may look for it everywhere.
bool TutorialGuide::Locks(const TutorialProvider* provider) const {
    constexpr double Patience = 6;
    const auto tutorial = TutorialOf(provider);
    // The time counts from the last tick at which ShowPointers saw a needed button: seen last at
    // 30, the lock opens at 36. A true answer means that TutorialOf found a tutorial, which is why
    // MayTouch and ShowReach dereference it.
    return tutorial && !tutorial->CurrentStep()->TutorialButtons.empty() && Now() - stepWasPossible < Patience;
}

bool TutorialGuide::MayTouch(const SceneObject& control) const {
    const auto* provider = control.GetInParents<TutorialProvider>();
    if (!Locks(provider) || control.GetInParents<TutorialAlwaysActiveButton>()) return true;
    const auto* button = control.GetInParents<TutorialButton>();
    // What they have in hand they may always put down.
    return button && (button->Id == "confirm" || IsMeant(*TutorialOf(provider), *button));
}

void TutorialGuide::ShowReach() {
    const auto& interface = Need(Host().GetInParents<Interface>());
    for (Button* button : interface.Host().GetAllBelow<Button>(true)) button->OutOfReach = !MayTouch(button->Host());
    for (const auto* distraction : Host().Parent()->GetAllBelow<ExcludeFromTutorial>(true)) {
        const auto* provider = distraction->Host().GetInParents<TutorialProvider>();
        distraction->Host().SetActive(!Locks(provider) || HoldsMeant(distraction->Host(), *TutorialOf(provider)));
    }
}

// --- The guide

namespace {

// On what lies under glass, or takes none.
class LostTaps : public Component, public IPointerReceiver {
public:
    Event<Vector2> Tapped;  // Where on the screen.
    void OnClick(const PointerState& pointer) override { Tapped(pointer.Position); }
};

}  // namespace

void TutorialGuide::Bind(Bindings& bind) {
    bind("Bubble", bubble)("Speech", speech)("Next", next)("Pointers", pointers, pointer);
    bind("Sign", sign);
}

void TutorialGuide::OnAwake() {
    bubble->SetShown(false);
    auto& interface = Need(Host().GetInParents<Interface>());
    // The interface may outlive the guide, hence the Ref: with the guide gone everything may be
    // touched.
    interface.MayTouch = [guide = Ref(this)](const SceneObject& control) { return !guide || guide->MayTouch(control); };
    interface.Host().GetOrAdd<LostTaps>().Tapped.Connect(this, &TutorialGuide::LeadBack);
    bus->Subscribe<ShowContextMenuMessage>(this, [this](const auto&) {
        if (Locks(Host().Parent()->GetBelow<TutorialProvider>())) bus->Publish(HideContextMenuMessage(this));
    });
}

// Who taps something else hears why nothing opens.
void TutorialGuide::LeadBack(Vector2 tap) {
    bool hasArrow = false;
    // The |= runs Insist for each arrow, so all that can be seen jump; || would stop at the first.
    for (const Ref<TutorialPointer>& each : made) hasArrow |= each->Insist();
    if (!hasArrow) return;
    const Vector2 place = Interface::PointOn(Host(), tap);
    bus->Publish(ShowScrollingUITextMessage(this, Loca::Get("tutorial_arrow_first"), place));
}

void TutorialGuide::Init() {
    constexpr float RefreshDelay = 0.2F;
    StartTimer(RefreshDelay);
}

const SceneObject* TutorialGuide::Front() const {
    const PopupManager* popups = PopupManager::Instance();
    // Without a front the tick goes on without a step: text and arrows go away, and the times are
    // renewed, so no patience runs out behind a popup.
    if (popups && popups->HasOpenPopup() && popups->CoversPark()) return nullptr;
    return Navigator::IsWindowOpen() ? &Navigator::Instance()->CurrentBaseWindow()->Host() : Host().Parent();
}

void TutorialGuide::OnTimerTick() {
    const bool isNeeded = InTutorial();
    if (!std::exchange(wasNeeded, isNeeded) && !isNeeded) return;  // After the end it tidies up once.
    const SceneObject* front = Front();
    const auto tutorial = TutorialOf(front ? front->GetBelow<TutorialProvider>() : nullptr);
    const TutorialStep* step = tutorial ? tutorial->CurrentStep() : nullptr;
    // FollowSign sets the SubId by which ShowPointers recognizes the sign and PlaceBubble picks
    // its side. LetWatch sets the pause that ShowText keeps, and ShowPointers renews
    // stepWasPossible, which ShowReach needs through Locks. In another order they would work with
    // the values of the tick before.
    FollowSign(step);
    LetWatch(step);
    ShowText(tutorial.get());
    ShowPointers(step, front);
    ShowReach();
}

// A player who has lost sight of it is led back.
void TutorialGuide::FollowSign(const TutorialStep* step) {
    constexpr double Patience = 4;
    const auto buttons = step ? step->TutorialButtons : std::vector<TutorialActiveButton>();
    const auto wanted = std::ranges::find(buttons, sign->Id, &TutorialActiveButton::Id);
    sign->SubId = wanted == buttons.end() ? "" : wanted->SubId;
    if (sign->SubId.empty() || IsInReach(*sign)) signWasInReach = Now();
    // Without a step the line above has just set the time, so this returns and step can't be null
    // below. With a sign last in reach at 20, the actions run at 24 and, after the reset, again at
    // 28 at the earliest.
    if (Now() - signWasInReach < Patience) return;
    signWasInReach = Now();
    for (const TutorialStepAction& action : step->Actions) RunTutorialAction(bus, this, action);
}

// What the player has done in the park brings hearts and stars, which the bubble would hide.
void TutorialGuide::LetWatch(const TutorialStep* step) {
    constexpr double FlightOfStar = 1.3;
    const std::string id = step ? step->StepId : "";
    if (std::exchange(stepId, id) == id) return;
    const auto isInPark = [this](const auto& button) { return button.Id == sign->Id || button.Id == "confirm"; };
    // What exchange gives back belongs to the step before, so the pause follows a step in the
    // park: when that ends at 50, the bubble speaks from 51.3.
    if (std::exchange(actsInPark, step && std::ranges::any_of(step->TutorialButtons, isInPark))) {
        speaksFrom = Now() + FlightOfStar;
    }
}

// Above the tabs of a window, which has its pages below and its buttons on the right; signs stand above what they are
// about.
void TutorialGuide::PlaceBubble() {
    constexpr float BesideLevelAndMoney = 108;
    const bool inWindow = Navigator::IsWindowOpen();
    bubble->Hints.Horizontal = inWindow ? Align::Start : Align::Center;
    bubble->Hints.Vertical = sign->SubId.empty() ? Align::Start : Align::End;
    bubble->Hints.Margin.Top = inWindow ? 0 : BesideLevelAndMoney;
    bubble->MarkChanged();
}

void TutorialGuide::ShowText(const Tutorial* tutorial) {
    const bool speaks = tutorial && !tutorial->Paused() && Now() >= speaksFrom;
    bubble->SetShown(speaks);
    const std::string key = speaks ? tutorial->CurrentStep()->Text : "";
    // shown is emptied while the bubble is hidden, so the same text is spoken again when it
    // returns. heard keeps its key, so what the player has taken up since isn't cancelled then.
    if (std::exchange(shown, key) == key || !speaks) return;
    const TutorialStep& step = *tutorial->CurrentStep();
    speech->Say(Loca::Get(step.Headline), Loca::Get(step.Text));
    const auto uses = [&step](const char* button) {
        return Contains(step.TutorialButtons, button, &TutorialActiveButton::Id);
    };
    next->SetActive(uses("next"));
    // Whoever has more such cards would go on placing, and not find the menu. What they take up later is their own
    // wish.
    auto& hands = *Service<InputManager>();
    const bool isNew = std::exchange(heard, key) != key;
    if (isNew && !uses("confirm") && !hands.IsDefaultInputMode()) hands.StopInputMode(InputModeStop::Cancel);
    PlaceBubble();
}

void TutorialGuide::ShowPointers(const TutorialStep* step, const SceneObject* front) {
    size_t used = 0;
    const auto buttons = step && front ? front->GetAllBelow<TutorialButton>() : std::vector<TutorialButton*>();
    for (const TutorialActiveButton& wanted : step ? step->TutorialButtons : std::vector<TutorialActiveButton>()) {
        const auto target =
            std::ranges::find_if(buttons, [&](const auto* each) { return IsMeant(wanted, *each) && each->IsInView(); });
        if (target == buttons.end()) continue;
        // A needed button in view is enough to keep the lock, even if it has no arrow.
        if (wanted.IsNeeded) stepWasPossible = Now();
        if (wanted.Pointer && (*target)->AwaitsTouch()) PointerAt(used++).PointAt(*target, *wanted.Pointer);
    }
    if (!step) stepWasPossible = Now();
    // Arrows are kept for reuse: with three made and one used, the other two rest.
    for (; used < made.size(); ++used) made[used]->PointAt(nullptr, {});
}

// index may be at most made.size(), which holds because ShowPointers counts up by one. The
// reference is to the arrow itself and not to its place in the vector, so it stays good when that
// grows.
TutorialPointer& TutorialGuide::PointerAt(size_t index) {
    if (index == made.size()) made.emplace_back(&pointer.Instantiate<TutorialPointer>(pointers->Host()));
    return *made[index];
}

}  // namespace Verantis::Pavilo
