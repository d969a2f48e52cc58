/*
 * Declares the window's panels, its handlers for clicks and messages, and the state they share.
 * The state, the chosen entry of the list and the friend in the open panel belong together, so
 * handlers go through SetState and then choose the friend whom the panel shows. Lists arrive from
 * the manager by message, and the members keep what the last answer said.
 */
#pragma once

#include "social/friends/FriendMail.h"
#include "social/friends/FriendStars.h"
#include "social/friends/FriendViews.h"
#include "social/friends/FriendsWindowAction.h"
#include "social/friends/IFriendsManager.h"
#include "store/IPaymentManager.h"
#include "ui/parts/ChoiceList.h"
#include "ui/parts/CurrencyLabel.h"
#include "ui/windows/BaseWindow.h"

namespace Verantis::Core {
struct UserNameChangedMessage;
}

namespace Verantis::Pavilo {

struct FriendsChangedMessage;

// The player's friends, and beside them one of three panels: mail, a friend's details, or when that friend was helped.
class FriendsWindow : public ActionWindow<FriendsWindowAction> {
public:
    enum class State { Messages, Details, StarLog };

    WindowMode Mode() const override { return WindowMode::ResourcesUsable; }
    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;
    void Init() override;
    void OnTimerTick() override;

private:
    void ListenToFriends();
    void RefreshFriends();
    void ListFriends(std::vector<FriendPointer> places);
    void ShowFriends(const FriendsChangedMessage& message);
    void ShowWanted(const std::vector<FriendPointer>& all);

    void SetState(State value);
    FriendPointer FriendAt(const SceneObject& control) const;  // Null: a free place.
    void OnTabChanged();
    void OnSlotClicked(SceneObject& control);
    void ShowDetails(const FriendPointer& shown);
    void OnStarClicked(SceneObject& control);
    void OnEmptySlotClicked();
    void OnRemoveClicked(SceneObject& control);
    // Going back to mail also drops the choice in the list.
    void OnPanelClose() { SetState(State::Messages); }

    void OnVisitFriend();
    void OnWriteMessageToDetailsFriend();
    void OnFriendGiftClicked();
    void ShowPriceOfHelp();
    void OnCompleteAllJobs();

    void ReadWantedLetter();
    void OnNameChanged(const UserNameChangedMessage& message);
    void CloseWithoutName();
    void ShowFriendFeature();
    void ToggleFriendFeature();

    Service<IFriendsManager> manager;
    // Written only by SetState, which switches the panels with it; a bare assignment would leave
    // the wrong panel visible.
    State state = State::Messages;
    // From the last FriendsChangedMessage. Above 0 the help button is usable, and the purchase
    // sends this number along.
    int friendsInNeed = 0;
    SinglePurchase help;  // Of them.

    Ref<FriendStars> collectedStars;
    Ref<Button> handleAllFriends;
    Ref<CurrencyLabel> priceOfHelp;
    Ref<Image> giftshopIcon;
    Ref<Toggle> friendFeatureCheckbox, friendsTab, blockedTab;
    Ref<SceneObject> friendsListView, ignoredUsers;
    Ref<FriendMessages> messages;
    // Holds a friend of its own, which ShowFriends replaces by id with each new list.
    Ref<FriendDetails> details;
    Ref<FriendStarLog> starLog;
    ChoiceList<SwipeListContentProvider<FriendViewModel, FriendPointer>> friends;  // The panel is about the chosen one.
};

}  // namespace Verantis::Pavilo
