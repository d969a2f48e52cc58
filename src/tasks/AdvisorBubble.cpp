/*
 * Shows an advisor's text in a bubble that folds up to dots, and hands drags on the bubble to the
 * list under it. Both Say and a tap end in SetOpen, which swaps contents and dots and changes how
 * the bubble grows in the layout. OnAwake has to run before that, as it reads the growth that
 * SetOpen restores.
 */
#include "tasks/AdvisorBubble.h"

#include "engine/scene/Tween.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ScrollView.h"

namespace Verantis::Pavilo {

static const Views<AdvisorBubble, AdvisorBubbleDragItem> knownAdvisorBubble;

// --- The bubble

void AdvisorBubble::Bind(Bindings& bind) {
    bind("Contents", contents)("Dots", dots)("Headline", title)("Text", content)("OnClick", &AdvisorBubble::OnClick);
}

// Folding overwrites the hint with 0, so the layout's own value has to be kept here.
void AdvisorBubble::OnAwake() { growWhenOpen = Need(Host().Get<Widget>()).Hints.Grow; }

bool AdvisorBubble::IsOpen() const { return contents->Shown(); }

void AdvisorBubble::Say(const std::string& titleText, const std::string& contentText) {
    title->SetText(titleText);
    content->SetText(contentText);
    SetOpen(true);
}

// Closed opens, open folds, but open with a button calls SetOpen(true) again, so only the little
// bounce is seen.
void AdvisorBubble::OnClick() { SetOpen(!IsOpen() || contents->Host().GetBelow<Button>()); }

void AdvisorBubble::SetOpen(bool value) {
    contents->SetShown(value);
    dots->SetShown(!value);
    auto& bubble = Need(Host().Get<Widget>());
    bubble.Hints.Grow = value ? growWhenOpen : 0;
    bubble.MarkChanged();
    TweenFrom(Host(), TweenProperty::Scale, {0.8F, 0.8F, 1}, {.Duration = 0.3F, .Shape = Ease::BackOut});
}

// --- Over a list

void AdvisorBubbleDragItem::OnDragStart(const PointerState& pointer) { List ? List->OnDragStart(pointer) : PassOn(); }
void AdvisorBubbleDragItem::OnDrag(const PointerState& pointer, Vector2 movement) {
    List ? List->OnDrag(pointer, movement) : PassOn();
}
void AdvisorBubbleDragItem::OnDragEnd(const PointerState& pointer) { List ? List->OnDragEnd(pointer) : PassOn(); }

}  // namespace Verantis::Pavilo
