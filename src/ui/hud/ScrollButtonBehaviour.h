#pragma once

#include "core/Namespace.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/ScrollView.h"
#include "engine/widgets/View.h"

namespace Verantis::Core {

// The column of event buttons beside the park: goals, events, offers. They stand as in the layout, and those that have
// nothing to tell are hidden. When more than three are left, the column scrolls, and those that wait for the player
// come up into view.
class ScrollButtonBehaviour : public View {
public:
    void Bind(Bindings& bind) override;

private:
    void Sort();
    void Refresh();   // After each layout: buttons come and go by themselves.
    void ShowWays();  // Which of the two arrows lead on.
    void OnUp() { Scroll(-1); }
    void OnDown() { Scroll(1); }
    void Scroll(int buttons);

    Ref<ScrollView> view;
    Ref<Container> grid;
    std::vector<Ref<SceneObject>> buttons;  // As the layout has them.
    Ref<Widget> background;
    Ref<Button> upButton, downButton;
    size_t activeButtonCount = 0;
    TaskHandle untilSeen;
};

}  // namespace Verantis::Core
