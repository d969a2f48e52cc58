/*
 * Lets the player tick several buddies to write to at once, up to a limit from the game's
 * constants. Init asks for the buddies, Fill shows them when they arrive, and OnSelectionChanged
 * keeps the ticks within the limit and the counter up to date. Confirming closes the view and
 * hands the ticked buddies to Confirmed.
 */
#include "social/friends/FriendsMassMail.h"

#include <algorithm>

#include "backend/IGameConstants.h"
#include "core/ILocalization.h"
#include "engine/data/Text.h"
#include "engine/widgets/Label.h"
#include "social/friends/FriendMessages.h"
#include "social/friends/IFriendsManager.h"

namespace Verantis::Pavilo {

static const Views<MassMailFriendViewModel, FriendsMassMail> knownFriendsMassMail;

void MassMailFriendViewModel::Bind(Bindings& bind) { bind("State", Tick)("Name", name); }

void MassMailFriendViewModel::SetData(const Buddy& buddy) {
    // No tick may carry over from a buddy shown here before.
    Tick->SetValue(false);
    name->SetText(buddy.Name);
}

void FriendsMassMail::Bind(Bindings& bind) {
    bind("SelectionProgress", selectionProgress)("Friends", friends)("Nobody", nobody);
    bind("CloseClicked", &FriendsMassMail::CloseClicked)("OnConfirmClicked", &FriendsMassMail::OnConfirmClicked);
    bind("OnSelectionChanged", &FriendsMassMail::OnSelectionChanged);
}

void FriendsMassMail::Init() {
    maxMultiRecipients = static_cast<size_t>(Const::GetNumber("max_buddy_multi_message_amount"));
    friends.UpdateData({});
    ShowProgress();
    Listen<BuddiesChangedMessage>(&FriendsMassMail::Fill);
    // Comes after Listen, so that the answer finds Fill waiting.
    Service<IFriendsManager>()->RefreshBuddies();
}

void FriendsMassMail::Fill(const BuddiesChangedMessage& message) {
    std::vector<Buddy> named = message.Friends;
    std::erase_if(named, [](const Buddy& buddy) { return buddy.Name.empty(); });
    std::ranges::sort(named, {}, [](const Buddy& buddy) { return LowerCase(buddy.Name); });
    // Tested before named is moved away below.
    nobody->SetActive(named.empty());
    friends.UpdateData(std::move(named));
    ShowProgress();
}

void FriendsMassMail::ShowProgress() {
    selectionProgress->SetText(
        Loca::Get("mass_mail_selection_counter", {{"count", friends.Ticked().size()}, {"max", maxMultiRecipients}}));
}

void FriendsMassMail::OnSelectionChanged(SceneObject& control) {
    // Takes back the tick just set: with a limit of 5, the sixth goes out again.
    if (friends.Ticked().size() > maxMultiRecipients) Need(control.Get<Toggle>()).SetValue(false);
    ShowProgress();
}

void FriendsMassMail::OnConfirmClicked() {
    // Copied before the view closes.
    const std::vector<Buddy> chosen = friends.Ticked();
    CloseClicked();
    Confirmed(chosen);
}

}  // namespace Verantis::Pavilo
