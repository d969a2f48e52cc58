#include "tasks/AdvisorBubble.h"

#include "engine/scene/Tween.h"
#include "engine/widgets/Label.h"

namespace Verantis::Pavilo {

static const Views<AdvisorBubble> known;

void AdvisorBubble::Bind(Bindings& bind) {
    bind("Contents", contents)("Dots", dots)("Headline", title)("Text", content)("OnClick", &AdvisorBubble::OnClick);
}

void AdvisorBubble::OnAwake() { growWhenOpen = Need(Host().Get<Widget>()).Hints.Grow; }

bool AdvisorBubble::IsOpen() const { return contents->Shown(); }

void AdvisorBubble::Say(const std::string& titleText, const std::string& contentText) {
    title->SetText(titleText);
    content->SetText(contentText);
    SetOpen(true);
}

void AdvisorBubble::SetOpen(bool value) {
    contents->SetShown(value);
    dots->SetShown(!value);
    auto& bubble = Need(Host().Get<Widget>());
    bubble.Hints.Grow = value ? growWhenOpen : 0;
    bubble.MarkChanged();
    TweenFrom(Host(), TweenProperty::Scale, {0.8F, 0.8F, 1}, {.Duration = 0.3F, .Shape = Ease::BackOut});
}

}  // namespace Verantis::Pavilo
