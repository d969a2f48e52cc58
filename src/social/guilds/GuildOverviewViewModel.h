/*
 * Declares the guild's page within the guild window. The window calls Setup to fill it, and the
 * private handlers are tied to its controls in Bind.
 */
#pragma once

#include "social/guilds/GuildMemberViews.h"
#include "social/guilds/IGuildWindowViewModel.h"
#include "ui/parts/SwipeList.h"

namespace Verantis::Pavilo {

class GuildGoalViewModel;
class GuildProgressViewModel;
class SendGuildMessageViewModel;

// The guild at a glance: its treasury, what it collects for, and its members.
class GuildOverviewViewModel : public ViewModelBehavior, public IGuildWindowViewModel {
public:
    void Setup(GuildWindowBase& baseWindow) override;
    void Bind(Bindings& bind) override;

protected:
    void DeInit() override;

private:
    void ShowMembers();
    void SelectMember(int userId);  // 0: nobody.
    void OnSlotClicked(SceneObject& control);
    void OnDeselectMember() { SelectMember(0); }
    void OnMessage();
    void OnDonateClicked();

    // Not owned. Null until Setup has run, and the way to the shop dereferences it.
    GuildWindowBase* window = nullptr;
    // An id instead of a pointer, so that each use looks the member up anew and notices if they
    // are gone.
    int selectedMember = 0;
    Ref<Label> name, balance, premiumBalance;
    Ref<GuildProgressViewModel> progress;
    Ref<GuildGoalViewModel> goal;
    Ref<GuildMemberInfoViewModel> memberInfo;
    SwipeListContentProvider<GuildMemberViewModel, GuildSlot> members;
    Ref<SendGuildMessageViewModel> message;
};

}  // namespace Verantis::Pavilo
