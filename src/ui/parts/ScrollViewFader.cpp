/*
 * Fades hints in and out at the upper and lower edge of a scroll view. OnCreated finds the view
 * and makes the hints invisible; OnFrame then compares the offset with the farthest one and moves
 * each hint's alpha towards shown or hidden.
 */
#include "ui/parts/ScrollViewFader.h"

#include <algorithm>

#include "engine/layout/Bindings.h"
#include "engine/layout/Views.h"
#include "engine/scene/SceneObject.h"

namespace Verantis::Core {

static const Views<ScrollViewFader> knownScrollViewFader;

void ScrollViewFader::Bind(Bindings& bind) {
    bind.Optional("UpperFade", upperFade).Optional("LowerFade", lowerFade);
    bind.Optional("ArrowUp", arrowUp).Optional("ArrowDown", arrowDown);
}

void ScrollViewFader::OnCreated() {
    scrollView = Host().GetBelow<ScrollView>(true);
    for (const auto& hint : {upperFade, lowerFade, arrowUp, arrowDown}) {
        if (hint) hint->SetAlpha(0);
    }
}

void ScrollViewFader::ShowEnd() {
    // The farthest offset depends on the layout, so that is brought up to date first.
    scrollView->LayoutNow();
    scrollView->SetOffset(scrollView->Farthest());
}

static void Fade(Widget* hint, bool isShown, float seconds) {
    constexpr float PerSecond = 5;
    // At 5 per second a full fade takes 0.2 seconds.
    const float change = (isShown ? seconds : -seconds) * PerSecond;
    if (hint) hint->SetAlpha(std::clamp(hint->Alpha() + change, 0.0F, 1.0F));
}

void ScrollViewFader::OnFrame(float gameSeconds) {
    constexpr float Hair = 0.5F;  // Interface units.
    const float above = scrollView->Offset().y;
    const float below = scrollView->Farthest().y - above;
    for (const auto& hint : {upperFade, arrowUp}) Fade(hint.Get(), above > Hair, gameSeconds);
    for (const auto& hint : {lowerFade, arrowDown}) Fade(hint.Get(), below > Hair, gameSeconds);
}

}  // namespace Verantis::Core
