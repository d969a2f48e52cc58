#pragma once

#include "ui/ViewModelBehavior.h"

namespace Verantis::Pavilo {

// A part of the menu that new players don't need yet. It appears with a level, and says that it is new until somebody
// taps it or opens its window; whoever has a large zoo already finds everything there:
//
//     <LaterMenuButton level="3" window="FriendsWindow"><MenuButton … /></LaterMenuButton>
//     <LaterMenuButton constant="guild_min_level">…
//     <LaterMenuButton level="4" calls="false">…  says nothing: most of what it leads to comes later still.
class LaterMenuButton : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;

private:
    void OnProgress();
    void NoteUse();
    void SetIsNew(bool value);
    std::string Setting() const;
    bool IsUseful() const;

    Ref<Widget> newSign;
    bool isPlaying = false;
    int level = 1;
    bool calls = true;
    std::string constant;  // A level that the back end knows, in place of that one.
    std::string window;
};

}  // namespace Verantis::Pavilo
