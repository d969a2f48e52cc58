#pragma once

#include "core/Namespace.h"
#include "engine/widgets/ScrollView.h"
#include "engine/widgets/View.h"

namespace Verantis::Core {

// Hints at what lies beyond the upper and the lower edge of the scroll view in it:
//
//     <FadingScrollView><Column name="Entries"/></FadingScrollView>
class ScrollViewFader : public View {
public:
    void Bind(Bindings& bind) override;
    void OnCreated() override;
    void OnFrame(float gameSeconds) override;

    void ShowEnd();  // At once.

private:
    Ref<ScrollView> scrollView;
    Ref<Widget> upperFade, lowerFade, arrowUp, arrowDown;  // Each may be missing.
};

}  // namespace Verantis::Core
