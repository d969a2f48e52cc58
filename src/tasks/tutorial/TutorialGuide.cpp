#include "tasks/tutorial/TutorialGuide.h"

#include <algorithm>

#include "core/ILocalization.h"
#include "engine/app/Application.h"
#include "engine/scene/Tween.h"
#include "engine/widgets/Interface.h"
#include "engine/widgets/Label.h"
#include "tasks/tutorial/Tutorial.h"
#include "tasks/tutorial/TutorialButton.h"
#include "ui/popups/PopupManager.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Pavilo {

static const Views<TutorialPointer, TutorialGuide> known;

// --- A pointer

void TutorialPointer::Bind(Bindings& bind) { bind("Picture", picture); }

void TutorialPointer::OnAwake() {
    auto& bob = picture->Add<PropertyTween>(TweenProperty::Position);
    bob.From = {0, 0, 0};
    bob.To = {0, 22, 0};
    bob.Swing = true;
    bob.Shape = Ease::QuadraticInOut;
    bob.Duration = 0.45F;
    bob.Play();
}

void TutorialPointer::PointAt(TutorialButton* button, const PointerConfig& value) {
    if (button == target.Get()) return;
    if (target) target->Animate(false);
    target = button;
    config = value;
    Host().SetActive(button != nullptr);
    if (!button) return;
    button->Animate(true);
    visibleFrom = Application::Current().Time.GameTime() + config.Delay;
    OnLateFrame();
}

void TutorialPointer::OnLateFrame() {
    if (!target) return Host().SetActive(false);
    picture->SetActive(Application::Current().Time.GameTime() >= visibleFrom);
    Host().SetPosition(target->Middle());
    Host().SetLocalPosition(Host().LocalPosition() + Vector3{config.OffsetX, config.OffsetY, 0});
    Host().SetLocalRotation(Quaternion::Euler({0, 0, config.Rotation}));
}

// --- What may be touched

static std::shared_ptr<Tutorial> TutorialOf(const TutorialProvider* provider) {
    const Service<ITutorialManager> manager;
    if (!provider || !manager || !manager->TutorialsInitialized()) return nullptr;
    const std::shared_ptr<Tutorial> tutorial = manager->GetTutorial(provider->Type);
    return tutorial && tutorial->CurrentStep() ? tutorial : nullptr;
}

static bool IsMeant(const TutorialActiveButton& wanted, const TutorialButton& button) {
    return wanted.Id == button.Id && (wanted.SubId.empty() || wanted.SubId == button.SubId);
}

bool TutorialGuide::MayTouch(const SceneObject& control) const {
    const auto tutorial = TutorialOf(control.GetInParents<TutorialProvider>());
    if (!tutorial || tutorial->CurrentStep()->TutorialButtons.empty()) return true;
    if (control.GetInParents<TutorialAlwaysActiveButton>()) return true;
    const auto* button = control.GetInParents<TutorialButton>();
    return button && std::ranges::any_of(tutorial->CurrentStep()->TutorialButtons,
                                         [&](const auto& wanted) { return IsMeant(wanted, *button); });
}

// --- The guide

void TutorialGuide::Bind(Bindings& bind) {
    bind("Bubble", bubble)("Headline", headline)("Text", text)("Next", next)("Pointers", pointers, pointer);
}

void TutorialGuide::OnAwake() {
    bubble->SetShown(false);
    Need(Host().GetInParents<Interface>()).MayTouch = [guide = Ref(this)](const SceneObject& control) {
        return !guide || guide->MayTouch(control);
    };
}

void TutorialGuide::Init() {
    constexpr float refreshDelay = 0.2F;
    StartTimer(refreshDelay);
}

const SceneObject* TutorialGuide::Front() const {
    const PopupManager* popups = PopupManager::Instance();
    if (popups && popups->HasOpenPopup()) return nullptr;
    return Navigator::IsWindowOpen() ? &Navigator::Instance()->Host() : Host().Parent();
}

void TutorialGuide::OnTimerTick() {
    const Service<ITutorialManager> manager;
    const bool isNeeded = manager && manager->InTutorial();
    if (!std::exchange(wasNeeded, isNeeded) && !isNeeded) return;  // After the end it tidies up once.
    const SceneObject* front = Front();
    const auto tutorial = TutorialOf(front ? front->GetBelow<TutorialProvider>() : nullptr);
    ShowText(tutorial.get(), Navigator::IsWindowOpen());
    ShowPointers(tutorial ? tutorial->CurrentStep() : nullptr, front);
}

void TutorialGuide::ShowText(const Tutorial* tutorial, bool inWindow) {
    const bool speaks = tutorial && !tutorial->Paused();
    bubble->SetShown(speaks);
    const std::string key = speaks ? tutorial->CurrentStep()->Text : "";
    if (std::exchange(shown, key) == key || !speaks) return;
    const TutorialStep& step = *tutorial->CurrentStep();
    headline->SetText(Loca::Get(step.Headline));
    text->SetText(Loca::Get(step.Text));
    next->SetActive(std::ranges::find(step.TutorialButtons, "next", &TutorialActiveButton::Id) !=
                    step.TutorialButtons.end());
    bubble->Hints.Vertical = inWindow ? Align::End : Align::Start;  // Windows have their tabs above.
    bubble->MarkChanged();
    bubble->Host().SetLocalScale({0.8F, 0.8F, 1});
    TweenTo(bubble->Host(), TweenProperty::Scale, {1, 1, 1}, {.Duration = 0.3F, .Shape = Ease::BackOut});
}

void TutorialGuide::ShowPointers(const TutorialStep* step, const SceneObject* front) {
    size_t used = 0;
    const auto buttons = step && front ? front->GetAllBelow<TutorialButton>() : std::vector<TutorialButton*>();
    for (const TutorialActiveButton& wanted : step ? step->TutorialButtons : std::vector<TutorialActiveButton>()) {
        const auto target =
            std::ranges::find_if(buttons, [&](const auto* each) { return IsMeant(wanted, *each) && each->IsInView(); });
        if (wanted.Pointer && target != buttons.end()) PointerAt(used++).PointAt(*target, *wanted.Pointer);
    }
    for (; used < made.size(); ++used) made[used]->PointAt(nullptr, {});
}

TutorialPointer& TutorialGuide::PointerAt(size_t index) {
    if (index == made.size()) made.emplace_back(&pointer.Instantiate<TutorialPointer>(pointers->Host()));
    return *made[index];
}

}  // namespace Verantis::Pavilo
