/*
 * Drives the window with the friend list, its tabs and the three panels beside the list. Init and
 * the listeners ask the manager, the answer comes back as a FriendsChangedMessage, and ShowFriends
 * renews the help button, the open details, the choice and the list from it. Clicks become a
 * friend through FriendAt, switch the panel with SetState and mark the choice afterwards. What the
 * window action asks for is used up by the first list that arrives, though its letter waits until
 * the player's name is validated.
 */
#include "social/friends/FriendsWindow.h"

#include <algorithm>

#include "backend/IGameConstants.h"
#include "backend/IUserManager.h"
#include "backend/UserMessages.h"
#include "cards/ShopWindowAction.h"
#include "core/ILocalization.h"
#include "engine/draw/Text.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"
#include "events/ISeasonEventManager.h"
#include "services/settings/ISettingsManager.h"
#include "social/friends/FriendMessages.h"
#include "social/friends/FriendPayments.h"
#include "social/friends/IFriendsManager.h"
#include "store/PaymentService.h"
#include "ui/account/ChangeUserNameNotification.h"
#include "ui/popups/IBackendNotificationManager.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

static const Views<FriendsWindow> knownFriendsWindow;

class GiftShopWindow;

void FriendsWindow::Bind(Bindings& bind) {
    bind("CollectedStars", collectedStars)("HandleAllFriends", handleAllFriends)("GiftshopIcon", giftshopIcon);
    bind("PriceOfHelp", priceOfHelp);
    bind("FriendFeatureCheckbox", friendFeatureCheckbox)("FriendsTab", friendsTab)("BlockedTab", blockedTab);
    bind("FriendsListView", friendsListView)("IgnoredUsers", ignoredUsers)("Friends", friends);
    bind("Messages", messages)("Details", details)("StarLog", starLog);
    bind("OnTabChanged", &FriendsWindow::OnTabChanged)("OnSlotClicked", &FriendsWindow::OnSlotClicked);
    bind("OnStarClicked", &FriendsWindow::OnStarClicked)("OnRemoveClicked", &FriendsWindow::OnRemoveClicked);
    bind("OnEmptySlotClicked", &FriendsWindow::OnEmptySlotClicked)("OnPanelClose", &FriendsWindow::OnPanelClose);
    bind("OnVisitFriend", &FriendsWindow::OnVisitFriend)("OnCompleteAllJobs", &FriendsWindow::OnCompleteAllJobs);
    bind("OnWriteMessageToDetailsFriend", &FriendsWindow::OnWriteMessageToDetailsFriend);
    bind("OnFriendGiftClicked", &FriendsWindow::OnFriendGiftClicked);
    bind("ToggleFriendFeature", &FriendsWindow::ToggleFriendFeature);
}

void FriendsWindow::OnAwake() {
    friends.ResetDelegate = [](FriendViewModel& view, int) { view.SetData(nullptr); };
}

void FriendsWindow::Init() {
    const Service<ISeasonEventManager> events;
    if (events && events->IsEventDecorationInGiftshop()) {
        giftshopIcon->SetSprite(events->CurrencySprite());
    } else {
        giftshopIcon->SetSpriteName("icon_gift");
    }
    ListenToFriends();
    Listen(Service<PaymentService>()->getBuyOptions.OnComplete, [this] { ShowPriceOfHelp(); });
    ShowPriceOfHelp();
    Listen<UserNameChangedMessage>(&FriendsWindow::OnNameChanged);
    Listen<SettingsChangedMessage>(&FriendsWindow::ShowFriendFeature);
    ShowFriendFeature();
    SetState(State::Messages);
    friendsTab->SetValue(true);
    OnTabChanged();
    // On a fresh window the count is 0, so the button stays unusable until ShowFriends brings a
    // count.
    handleAllFriends->SetUsable(friendsInNeed > 0);
    // What the manager still knows fills the list until the new answer arrives. ShowWanted is not
    // run here, so a wanted friend or letter opens only with that answer.
    if (friends.Items().empty() && !manager->Friends().empty()) ListFriends(manager->Friends());
    RefreshFriends();
    manager->RefreshStars();
    constexpr float SecondsToAskAgain = 8;
    StartTimer(SecondsToAskAgain);
    // The first tick is made by hand, otherwise the first question for mail would come after 8
    // seconds.
    OnTimerTick();
    if (!Service<IUserManager>()->User()->UsernameValidated) {
        bus->Publish(AskForUserName(this, [this](auto&) { CloseWithoutName(); }));
    }
}

// Who looks here waits for an answer.
void FriendsWindow::OnTimerTick() {
    Service<IBackendNotificationManager>()->RefreshNotifications();
    manager->CountUnreadMessages();
}

// --- The list

void FriendsWindow::ListenToFriends() {
    Listen<FriendsChangedMessage>(&FriendsWindow::ShowFriends);
    Listen<FriendRemovedMessage>(&FriendsWindow::RefreshFriends);
    Listen<FriendInvitedMessage>(&FriendsWindow::RefreshFriends);
    Listen<FriendNoteChangedMessage>(&FriendsWindow::RefreshFriends);
    Listen<StarsChangedMessage>([this](const auto& message) { collectedStars->Refresh(message.Stars); });
    const auto refreshAll = [this] {
        RefreshFriends();
        manager->RefreshStars();
    };
    Listen<PaymentSuccessMessage<CompleteAllFriendJobsResponse>>(refreshAll);
    Listen<NewDayMessage>(refreshAll);  // All may be helped again.
}

// What was asked for a moment ago may have come before the window opened, or before the change.
void FriendsWindow::RefreshFriends() {
    // A little longer than the manager's limit of two seconds, so the question that blocked the
    // first attempt no longer blocks the second. That one is made once, and its result is not
    // looked at.
    constexpr double UntilItAsksAgain = 2.1;
    if (!manager->RefreshFriends()) After(UntilItAsksAgain, [this] { manager->RefreshFriends(); });
}

// A full last page is followed by one with room for more.
void FriendsWindow::ListFriends(std::vector<FriendPointer> places) {
    const auto most = static_cast<size_t>(Const::GetNumber("max_friend_amount"));
    // Null stands for a free place. With 10 places to a page, 20 friends become 21 places and a
    // third page, while 23 stay as they are since their last page has room. No friends at all
    // gives one free place, because 0 % 10 is 0. At the maximum nothing is added.
    if (places.size() % friends.ItemsPerPage() == 0 && places.size() < most) places.push_back(nullptr);
    friends.UpdateData(std::move(places), friends.CurrentPageIndex());
}

void FriendsWindow::ShowFriends(const FriendsChangedMessage& message) {
    friendsInNeed = message.HandleAllFriendsCount;
    handleAllFriends->SetUsable(friendsInNeed > 0);
    Service<PaymentService>()->getBuyOptions(nullptr);  // What it costs to help them depends on it.

    const auto find = [&message](int id) {
        const auto found = std::ranges::find(message.Friends, id, &IFriend::Id);
        return found == message.Friends.end() ? nullptr : *found;
    };
    // The open details hold a friend from an older list, so they get the record with the same id
    // from the new one, or null when the friend is gone.
    if (details->Friend()) details->SetFriend(find(details->Friend()->Id));
    if (friends.Chosen() && !find(friends.Chosen()->Id)) SetState(State::Messages);
    ListFriends(message.Friends);
    // Must follow ListFriends, since a jump to the last page needs the new page count.
    ShowWanted(message.Friends);
}

// Not below the question for the player's name.
void FriendsWindow::ReadWantedLetter() {
    if (!WindowAction || !Service<IUserManager>()->User()->UsernameValidated) return;
    // The exchange leaves 0 behind, so the letter opens once although each new list calls this.
    // Before the name is validated the number stays, and OnNameChanged tries again.
    if (const int letter = std::exchange(WindowAction->Letter, 0)) messages->Read(letter);
}

// Where the player has been sent to.
void FriendsWindow::ShowWanted(const std::vector<FriendPointer>& all) {
    if (!WindowAction) return;
    ReadWantedLetter();
    using Friend = FriendsWindowAction::Friend;
    // Used up even when the next line returns, so a later list does not pull the player away.
    const Friend wanted = std::exchange(WindowAction->Shown, Friend::None);
    if (state != State::Messages) return;  // The player has chosen somebody meanwhile.
    // The last page is the one with room, unless the maximum is reached.
    if (wanted == Friend::Missing) return friends.JumpToPage(friends.PageCount() - 1);
    // With an open invitation, a friend without need and one in need, First finds the second entry
    // and Next the third. For None the result is ignored.
    const auto shown = std::ranges::find_if(all, [wanted](const FriendPointer& each) {
        return each->State == FriendState::Accepted && (wanted == Friend::First || each->NeedsHelp());
    });
    if (wanted != Friend::None && shown != all.end()) ShowDetails(*shown);
}

void FriendsWindow::OnEmptySlotClicked() { manager->OpenFriendInvite(); }

void FriendsWindow::OnRemoveClicked(SceneObject& control) {
    const FriendPointer removed = FriendAt(control);
    if (!removed) return;
    const bool isFriend = removed->State == FriendState::Accepted;
    const std::string text =
        isFriend ? "friend_delete_friend_notification" : "friend_delete_friend_invite_notification";
    // The lambda keeps its own pointer, so the answer concerns the friend who was clicked even if
    // the list has changed under the popup.
    const auto remove = [=, this](auto&) {
        isFriend ? manager->RemoveFriend(removed->Id) : manager->TakeBackInvitation(removed);
    };
    bus->Publish(Popup(this,
                       {.Title = Loca::Get(text + "_title"),
                        .Content = Loca::Get(text + "_text", {{"user", WithoutMarkup(removed->Name)}}),
                        .Icon = NotificationIcons::FriendRemove},
                       {RemoveButton("alert_button_yes", remove), TextButton("alert_button_no")}));
}

// --- Panels and tabs

void FriendsWindow::SetState(State value) {
    state = value;
    messages->Host().SetActive(state == State::Messages);
    details->Host().SetActive(state == State::Details);
    starLog->Host().SetActive(state == State::StarLog);
    // Mail belongs to no friend, so the choice is dropped here. Callers that want one must call
    // Choose after SetState.
    if (state == State::Messages) friends.Choose(nullptr);
}

FriendPointer FriendsWindow::FriendAt(const SceneObject& control) const {
    // ItemOf may find nothing, and a found place may itself be null. Both come out as null, so
    // callers test once.
    const FriendPointer* found = friends.ItemOf(control);
    return found ? *found : nullptr;
}

void FriendsWindow::OnTabChanged() {
    const bool blocked = blockedTab->Value();
    friendsListView->SetActive(!blocked);
    ignoredUsers->SetActive(blocked);
    // Details or a star log would otherwise stay open beside a hidden friend list.
    if (blocked) SetState(State::Messages);
}

void FriendsWindow::OnSlotClicked(SceneObject& control) {
    if (const FriendPointer clicked = FriendAt(control)) ShowDetails(clicked);
}

void FriendsWindow::ShowDetails(const FriendPointer& shown) {
    SetState(State::Details);
    details->SetFriend(shown);
    friends.Choose(&shown);
}

void FriendsWindow::OnStarClicked(SceneObject& control) {
    const FriendPointer clicked = FriendAt(control);
    if (!clicked) return;
    SetState(State::StarLog);
    starLog->SetFriend(clicked);
    friends.Choose(&clicked);
}

// --- What to do with a friend

void FriendsWindow::OnVisitFriend() {
    const FriendPointer visited = friends.Chosen();
    if (!visited) return;
    manager->VisitFriend(visited, false);
    OnCloseClicked();
}

void FriendsWindow::OnWriteMessageToDetailsFriend() {
    if (!details->Friend()) return;
    // Copied before the details panel is hidden. The mail panel is in front before the message
    // goes out.
    const std::string name = details->Friend()->Name;
    SetState(State::Messages);
    bus->Publish(WriteToFriendMessage(this, name));
}

void FriendsWindow::OnFriendGiftClicked() {
    const auto action = std::make_shared<ShopWindowAction>();
    if (const FriendPointer& receiver = details->Friend()) action->Friend = {receiver->UserId, receiver->Name};
    // Runs later from the shop, when this window may be gone, so it keeps a Ref and tests it
    // before using the bus.
    action->Back = [self = Ref(this)] {
        if (self) self->bus->Publish(OpenWindow<FriendsWindow>(self.Get(), nullptr, false));
    };
    bus->Publish(OpenWindow<GiftShopWindow>(this, action));
}

void FriendsWindow::ShowPriceOfHelp() {
    const Service<IPaymentManager> payments;
    const bool isSold = payments->HasBuyOption(BuyOption::CompleteAllFriendJobs);
    priceOfHelp->Host().SetActive(isSold);
    if (isSold) priceOfHelp->SetPrice(payments->GetBuyOption(BuyOption::CompleteAllFriendJobs));
}

void FriendsWindow::OnCompleteAllJobs() {
    const Service<IPaymentManager> payments;
    if (!payments->HasBuyOption(BuyOption::CompleteAllFriendJobs)) return;
    // The count goes along with the price. Success comes back as a PaymentSuccessMessage, on which
    // friends and stars are asked for again.
    help.Execute(std::make_shared<CompleteAllFriendJobsRequest>(
        friendsInNeed, payments->GetBuyOption(BuyOption::CompleteAllFriendJobs)));
}

// --- Whether others find the player

void FriendsWindow::CloseWithoutName() {
    // Refusing a name closes the window only while the friend feature is off.
    if (Service<ISettingsManager>()->Settings().FriendFeatureEnabled) return;
    UnreadMessageViewModel::RememberNameRefused();
    manager->CountUnreadMessages();
    OnCloseClicked();
}

void FriendsWindow::OnNameChanged(const UserNameChangedMessage& message) {
    bus->Publish(TellNameChange(this, message.Response, [this](auto&) { CloseWithoutName(); }));
    ReadWantedLetter();
    ShowFriendFeature();
}

void FriendsWindow::ShowFriendFeature() {
    friendFeatureCheckbox->SetValue(Service<ISettingsManager>()->Settings().FriendFeatureEnabled);
}

void FriendsWindow::ToggleFriendFeature() {
    Service<ISettingsManager>()->ChangeFriendFeatureEnabled(friendFeatureCheckbox->Value());
}

}  // namespace Verantis::Pavilo
