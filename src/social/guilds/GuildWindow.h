#pragma once

#include <vector>

#include "social/guilds/GuildWindowAction.h"
#include "ui/popups/AbstractNotification.h"
#include "ui/popups/Popups.h"
#include "ui/windows/BaseWindow.h"

namespace Verantis::Pavilo {

// The club house: seven tabs, each with a view of its own, which is made when it is shown for the first time. Who is in
// no guild only sees the list of all guilds.
class GuildWindowBase : public ActionWindow<GuildWindowAction> {
public:
    void SwitchTab(GuildWindowTab tab);
    // That of a tab, also before it is shown: window.ViewModel<GuildShopViewModel>()
    template <class View>
    View* ViewModel() {
        return dynamic_cast<View*>(FindOrMakeView(*page, TypeId::Of<View>()));
    }

    void Bind(Bindings& bind) override;

protected:
    void Init() override;
    void OnTimerTick() override;

private:
    Task Follow();
    void LookAgain();
    void TellLevel();
    void OnTabClicked(SceneObject& control);
    void RequestData();
    void SetupViewmodels();
    void ShowTabs(bool usable);
    void ShowView();

    static constexpr int LongestWait = 10;
    GuildWindowTab currentTab = GuildWindowTab::Overview;
    bool knewGuild = false;
    int secondsWaited = 0;          // For its data.
    std::vector<Ref<Toggle>> tabs;  // In the order of GuildWindowTab.
    Ref<SceneObject> page, waiting;
};

// Stands in for the window while there are no guilds yet.
class GuildTeaserNotification : public AbstractNotification<> {
protected:
    void ProcessData(INotificationData& /*data*/) override {}
};

}  // namespace Verantis::Pavilo
