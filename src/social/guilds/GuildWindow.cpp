/*
 * Leads the player through the guild window: it checks level and name, asks for the data of the
 * chosen tab and shows its view when guild data arrives. SwitchTab hides the page, starts a timer
 * and calls RequestData; the answers come back through GuildDataUpdatedMessage to SetupViewmodels,
 * which picks the allowed tab and lets ShowView set up the view. If no answer comes, the timer
 * takes the same way after a while. A loop in the background asks again at intervals. The current
 * tab, the seconds waited and whether a guild was known before are shared by all these steps.
 */
#include "social/guilds/GuildWindow.h"

#include <algorithm>
#include <cmath>

#include "backend/IGameConstants.h"
#include "backend/IUserManager.h"
#include "backend/UserMessages.h"
#include "core/ILocalization.h"
#include "engine/widgets/Button.h"
#include "social/guilds/GuildContestViewModel.h"
#include "social/guilds/GuildHighscoreViewModel.h"
#include "social/guilds/GuildManager.h"
#include "social/guilds/GuildMessages.h"
#include "social/guilds/GuildShoutboxViewModel.h"
#include "ui/account/ChangeUserNameNotification.h"
#include "ui/popups/IBackendNotificationManager.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

// Named just for their type ids, by which ViewOf and FindOrMakeView refer to a view.
class GuildOverviewViewModel;
class GuildShopViewModel;
class GuildInventoryViewModel;
class GuildInfoViewModel;
class GuildShoutboxViewModel;

namespace {

using enum GuildWindowTab;

TypeId ViewOf(GuildWindowTab tab) {
    switch (tab) {
        case Overview:
            return TypeId::Of<GuildOverviewViewModel>();
        case Shop:
            return TypeId::Of<GuildShopViewModel>();
        case Contest:
            return TypeId::Of<GuildContestViewModel>();
        case Inventory:
            return TypeId::Of<GuildInventoryViewModel>();
        case Highscore:
            return TypeId::Of<GuildHighscoreViewModel>();
        case Info:
            return TypeId::Of<GuildInfoViewModel>();
        default:
            return TypeId::Of<GuildShoutboxViewModel>();
    }
}

}  // namespace

static const Views<GuildWindowBase, GuildTeaserNotification> knownGuildWindow;

void GuildWindowBase::Bind(Bindings& bind) {
    bind("Tab", tabs)("Page", page)("Waiting", waiting)("OnTabClicked", &GuildWindowBase::OnTabClicked);
}

// --- Who may enter

void GuildWindowBase::Init() {
    Service<IUserManager> users;
    // Leaves before any listener or the loop is started, so below the level no data is asked for
    // and the tabs stay hidden.
    if (!Const::HasReachedLevelIfAny("guild_min_level")) return TellLevel();
    // Who has said their name comes in.
    const auto close = [this](const INotification& prompt) {
        // The window closes if the question for a name was dismissed without sending one. Prompts
        // of another type are ignored.
        const auto* question = dynamic_cast<const ChangeUserNameNotification*>(&prompt);
        if (question && !question->Sent()) bus->Publish(CloseWindow<GuildWindowBase>(this));
    };
    if (!users->User()->UsernameValidated) bus->Publish(AskForUserName(this, close));
    Listen<UserNameChangedMessage>(
        [this, close](const auto& message) { bus->Publish(TellNameChange(this, message.Response, close)); });
    Listen<GuildDataUpdatedMessage>(&GuildWindowBase::SetupViewmodels);
    Start(Follow());
    // Must be set before SwitchTab. Otherwise a member whose window opens on the high score would
    // look like somebody who has just found a guild, and would be moved to the overview.
    knewGuild = Service<GuildManager>()->Guild.has_value();
    SwitchTab(WindowAction ? WindowAction->TabType : Overview);
    Service<IBackendNotificationManager>()->RefreshNotifications();
}

// Others come, pay, buy and give, apply, accept an application of the player or change their rank. The wall looks by
// itself, and whoever looks around among the contests stays there.
Task GuildWindowBase::Follow() {
    constexpr double SecondsToLookAgain = 12;
    for (;;) {
        co_await Seconds(SecondsToLookAgain);
        LookAgain();
    }
}

void GuildWindowBase::LookAgain() {
    Service<GuildManager> guilds;
    // The info tab needs no data to open, so what it shows is refreshed here, and the guild's
    // details with it.
    if (currentTab == Info) {
        guilds->GetApplications();
        guilds->GetMembers();
    }
    // Without a guild the details are enough: they show when an application has been accepted, and
    // SetupViewmodels then changes the tab.
    if (!knewGuild || currentTab == Info) return guilds->GetGuildDetail();
    const bool staysThere = currentTab == Contest && ViewModel<GuildContestViewModel>()->IsLookingAround();
    // The comparison relies on the order of GuildWindowTab: tabs from the high score on aren't
    // reloaded here.
    if (currentTab < Highscore && !staysThere) RequestData();
}

void GuildWindowBase::TellLevel() {
    page->SetActive(false);
    waiting->SetActive(false);
    for (const Ref<Toggle>& tab : tabs) tab->Host().SetActive(false);
    const auto level = static_cast<int>(std::nearbyint(Const::GetNumber("guild_min_level")));
    const auto close = [this](auto&) { bus->Publish(CloseWindow<GuildWindowBase>(this)); };
    bus->Publish(Popup(this, {.Title = Loca::Get("guild_min_level_title"),
                              .Content = Loca::Get("guild_min_level_content", {{"level", level}}),
                              .Icon = NotificationIcons::Success,
                              .OnClose = close,
                              .NeedsOnClose = true}));
}

// --- Tabs. Each shows what the back end knows now.

void GuildWindowBase::OnTabClicked(SceneObject& control) {
    // The position in the list is the tab's value, so the toggles must keep the order of the enum
    // and the control must be one of them.
    const auto clicked = std::ranges::find(tabs, &control, [](const auto& tab) { return &tab->Host(); });
    SwitchTab(static_cast<GuildWindowTab>(clicked - tabs.begin()));
}

void GuildWindowBase::SwitchTab(GuildWindowTab tab) {
    currentTab = tab;
    page->SetActive(false);
    ShowTabs(false);
    secondsWaited = 0;
    // The timer starts before the request, because a tab without a request sets up its view at
    // once and stops the timer there.
    StartTimer(1);
    RequestData();
}

// An answer may never come.
void GuildWindowBase::OnTimerTick() {
    waiting->SetActive(true);
    // Equality makes this happen once, on the tenth tick. SetupViewmodels then no longer insists
    // on a high score that is missing.
    if (++secondsWaited == LongestWait) SetupViewmodels();
}

void GuildWindowBase::RequestData() {
    Service<GuildManager> guilds;
    switch (currentTab) {
        case Overview:
            guilds->GetMembers();
            return guilds->GetGuildDetail();
        case Shop:
        case Inventory:
            return guilds->GetInventory();
        case Contest:
            guilds->GetInventory();
            return guilds->GetContests();
        case Highscore:
            return ViewModel<GuildHighscoreViewModel>()->AskForPage(0);
        case Shoutbox:
            guilds->GetShouts(GuildShoutboxViewModel::ChatEntriesPerPage, 0);
            return guilds->GetLog(GuildShoutboxViewModel::LogEntriesPerPage, 0);
        default:
            SetupViewmodels();
    }
}

// Whoever looks for a guild and has one now is welcome in its house.
void GuildWindowBase::SetupViewmodels() {
    const bool hasGuild = Service<GuildManager>()->Guild.has_value();
    const bool isNew = hasGuild && !knewGuild;
    // Stored before any change of tab, so that a guild counts as new a single time.
    knewGuild = hasGuild;
    if (isNew && currentTab == Highscore) return SwitchTab(Overview);
    // Those without a guild are sent to the list of guilds. This can't go round in circles, as the
    // tab is the high score on the next pass.
    if (!hasGuild && currentTab != Highscore) return SwitchTab(Highscore);
    // Other answers about guilds may come first.
    if (currentTab == Highscore && !Service<GuildManager>()->Highscore && secondsWaited < LongestWait) return;
    StopTimer();
    ShowTabs(true);
    ShowView();
}

void GuildWindowBase::ShowTabs(bool usable) {
    const bool hasGuild = Service<GuildManager>()->Guild.has_value();
    for (size_t i = 0; i < tabs.size(); ++i) {
        const auto tab = static_cast<GuildWindowTab>(i);
        tabs[i]->SetValue(tab == currentTab);
        tabs[i]->SetUsable(usable);
        tabs[i]->Host().SetActive(hasGuild || tab == Highscore);
    }
}

void GuildWindowBase::ShowView() {
    waiting->SetActive(false);
    page->SetActive(true);
    View* shown = FindOrMakeView(*page, ViewOf(currentTab));
    // Views stay on the page and are merely hidden, so a tab opened again finds its old one. If
    // none could be made, all are hidden.
    for (SceneObject* view : page->Children()) view->SetActive(shown && view == &shown->Host());
    if (auto* viewModel = dynamic_cast<IGuildWindowViewModel*>(shown)) viewModel->Setup(*this);
}

}  // namespace Verantis::Pavilo
