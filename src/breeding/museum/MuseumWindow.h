#pragma once

#include "ui/windows/BaseWindow.h"

namespace Verantis::Pavilo {

// The museum from inside: an overview, the hunt for fossils, and the laboratory in the cellar.
class MuseumWindow : public BaseWindow {
public:
    WindowMode Mode() const override { return WindowMode::ResourcesUsable; }
    void Bind(Bindings& bind) override;

protected:
    void Init() override;

private:
    void CheckBuilding();
    void ShowOverviewView() { ShowTab(0); }
    void ShowFossilHuntView() { ShowTab(1); }
    void ShowLabView() { ShowTab(2); }
    void ShowTab(size_t index);
    void ToTradeWindow();

    std::vector<Ref<Toggle>> activeTabs;
    Ref<SceneObject> overview, fossilHunt, laboratory;
    Ref<Image> room;
};

}  // namespace Verantis::Pavilo
