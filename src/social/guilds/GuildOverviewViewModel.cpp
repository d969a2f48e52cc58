/*
 * Fills the guild page from the guild and the member list that GuildManager holds, and answers the
 * clicks on it. Setup is the way in: it remembers the window, writes the treasury, refreshes
 * progress and goal, rebuilds the list of slots and then applies the selection again. A clicked
 * slot selects a member, opens the shop, or asks for an invitation, depending on its kind. The
 * selected member is kept as a user id that ties the list, the info panel and the message form
 * together.
 */
#include "social/guilds/GuildOverviewViewModel.h"

#include <algorithm>

#include "core/ILocalization.h"
#include "core/StringUtils.h"
#include "engine/widgets/Label.h"
#include "social/guilds/GuildGoalViewModel.h"
#include "social/guilds/GuildManager.h"
#include "social/guilds/GuildPopups.h"
#include "social/guilds/GuildProgressViewModel.h"
#include "social/guilds/GuildShopViewModel.h"
#include "social/guilds/GuildWindow.h"
#include "social/guilds/SendGuildMessageViewModel.h"

namespace Verantis::Pavilo {

static const Views<GuildOverviewViewModel> knownGuildOverviewViewModel;

// The name alone is enough here, as the template argument of GuildPopup.
class GuildInviteNotification;

void GuildOverviewViewModel::Bind(Bindings& bind) {
    bind("GuildNameLabel", name)("BalanceLabel", balance)("PremiumBalanceLabel", premiumBalance);
    bind("ProgressViewModel", progress)("Goal", goal)("MemberInfoViewModel", memberInfo)("Members", members);
    bind("MessageViewModel", message)("OnSlotClicked", &GuildOverviewViewModel::OnSlotClicked);
    bind("OnDeselectMember", &GuildOverviewViewModel::OnDeselectMember);
    bind("OnMessage", &GuildOverviewViewModel::OnMessage);
    bind("OnDonateClicked", &GuildOverviewViewModel::OnDonateClicked);
    // The selection is applied along with the data, or a view that is given another slot would
    // keep the mark of the member it showed before.
    members.UpdateDelegate = [this](GuildMemberViewModel& view, const GuildSlot& slot, int) {
        view.SetData(slot);
        view.Select(selectedMember);
    };
}

void GuildOverviewViewModel::Setup(GuildWindowBase& baseWindow) {
    window = &baseWindow;
    const auto& guild = Service<GuildManager>()->Guild;
    // Without a guild the labels keep their old text and no list is built. ShowMembers relies on
    // this check, as it reads the guild without asking again.
    if (!guild) return;
    name->SetText(guild->Name);
    balance->SetText(StringUtils::FormatNumber(guild->Balance));
    premiumBalance->SetText(StringUtils::FormatNumber(guild->BalancePremium));
    progress->UpdateData();
    goal->Refresh();
    ShowMembers();
    // Selecting the same id again drops the selection if that member is no longer in the list, and
    // otherwise shows their new data.
    SelectMember(selectedMember);
}

void GuildOverviewViewModel::DeInit() {
    selectedMember = 0;
    if (message) message->Host().SetActive(false);  // The game may be ending.
}

// --- Members: the highest ranks first, then the free places, and at the end those that the guild can buy.

void GuildOverviewViewModel::ShowMembers() {
    Service<GuildManager> guilds;
    std::vector<GuildSlot> slots;
    for (const VOGuildMember& member : guilds->Members.Members) slots.push_back({GuildSlot::State::Member, member});
    // Stable, so that members of equal rank stay in the back end's order.
    std::ranges::stable_sort(slots, std::greater(), [](const GuildSlot& slot) { return slot.Member.GetNumericRank(); });
    constexpr int MostPlaces = 600;  // A broken answer may tell of billions.
    const auto places = static_cast<size_t>(std::clamp(guilds->Guild->MaxMembers, 0, MostPlaces));
    // This only ever adds slots: a guild with more members than places still shows all of them.
    if (slots.size() < places) slots.resize(places, {GuildSlot::State::Add, {}});
    constexpr size_t PageSize = 6;
    // Rounds up to full pages and always adds at least one slot to buy: 10 slots become 12, and 12
    // become 18. Rounding without the extra one would leave no way to the shop when the pages are
    // just full.
    slots.resize((slots.size() + PageSize) / PageSize * PageSize, {GuildSlot::State::Purchase, {}});
    members.UpdateData(std::move(slots), members.CurrentPageIndex());
}

void GuildOverviewViewModel::OnSlotClicked(SceneObject& control) {
    const GuildSlot* slot = members.ItemOf(control);
    if (!slot) return;
    if (slot->Kind == GuildSlot::State::Member) return SelectMember(slot->Member.Id);
    if (slot->Kind == GuildSlot::State::Purchase) return GuildShopViewModel::Open(*window, GuildShopViewModel::Members);
    // What is left is a free place, and filling it takes the right to invite.
    if (Service<GuildManager>()->May(GuildMemberPermissions::ActionInvite)) {
        bus->Publish(GuildPopup<GuildInviteNotification>(this));
    } else {
        bus->Publish(ShowErrorMessage(this, Loca::Get("generic_action_error_no_permission")));
    }
}

// An id that is not in the list, such as 0, clears the selection. The goal and the member's info
// take turns: exactly one of them is active afterwards.
void GuildOverviewViewModel::SelectMember(int userId) {
    const VOGuildMember* member = Service<GuildManager>()->Members.Find(userId);
    selectedMember = member ? userId : 0;
    for (GuildMemberViewModel* view : members.GetComponents()) view->Select(selectedMember);
    goal->Host().SetActive(!member);
    memberInfo->Host().SetActive(member != nullptr);
    if (member) memberInfo->SetData(*member);
}

void GuildOverviewViewModel::OnMessage() {
    // Looked up again at the click, since the member may have left since being selected; then
    // nothing happens.
    const VOGuildMember* member = Service<GuildManager>()->Members.Find(selectedMember);
    if (member) message->Setup(member->Username, SendGuildMessageViewModel::Type::Member);
}

void GuildOverviewViewModel::OnDonateClicked() { Service<GuildManager>()->OpenDonation(); }

}  // namespace Verantis::Pavilo
