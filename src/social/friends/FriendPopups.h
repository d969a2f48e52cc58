#pragma once

#include "cards/CardViewModel.h"
#include "cards/boosters/BoosterCardViewModel.h"
#include "social/friends/FriendNotifications.h"
#include "social/friends/InviteByName.h"
#include "ui/parts/SwipeList.h"

// The popups about friends. FriendNotifications.h tells what they show.
namespace Verantis::Pavilo {

// --- Finding friends

class FriendInviteNotification : public InviteByName {
protected:
    void Invite(const std::string& name) override;
};

class FriendSuggestionViewModel : public ViewModelBehavior {
public:
    void SetData(const VOFriendSuggestion& suggestion, bool isInvited);
    void Bind(Bindings& bind) override;

private:
    Ref<Label> friendName, friendLevel;
    Ref<Image> userAvatar;
    Ref<SceneObject> inviteButton, invited;
};

class FriendSuggestionsNotification : public AbstractNotification<FriendSuggestionsNotificationData> {
public:
    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;
    void ProcessData(FriendSuggestionsNotificationData& data) override;

private:
    void InviteFriend(SceneObject& control);
    SwipeListContentProvider<FriendSuggestionViewModel, VOFriendSuggestion> suggestions;
};

// --- Cards that friends bring

class FriendCardSelectNotification : public BackendNotification<FriendCardSelectNotificationData> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(FriendCardSelectNotificationData& data) override;
    void SetFetched() override;  // By the card that the player has tapped. Without one it comes again.

private:
    void CardClicked(SceneObject& control);
    void LetTapAgain();
    void Reveal();

    Ref<Label> content;
    std::vector<Ref<BoosterCardViewModel>> views;
    std::vector<Ref<SceneObject>> darkOverlays;
    std::vector<CardPointer> offered;  // The first one is the player's.
    std::shared_ptr<bool> granted;     // Whether they have it already.
    Ref<BoosterCardViewModel> tapped;
    bool wasTapped = false;  // The back end may take its time.
};

class FriendGiftNotification : public BackendNotification<FriendGiftNotificationData> {
public:
    bool CanBeDismissed() const override { return false; }  // One of the cards is the player's.
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(FriendGiftNotificationData& data) override;
    void SetFetched() override;

private:
    void OnCardSelected(SceneObject& control);

    Ref<Label> content;
    SwipeListContentProvider<CardViewModel, CardPointer> cards;
};

class GiftCardViewModel : public ViewModelBehavior {
public:
    void SetData(const FriendGift& gift);
    void Bind(Bindings& bind) override;

private:
    Ref<Label> name;
    Ref<CardViewModel> card;
};

class FriendGiftReceivedNotification : public BackendNotification<FriendGiftReceivedNotificationData> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(FriendGiftReceivedNotificationData& data) override;

private:
    Ref<Label> content, contentTitle;
    SwipeListContentProvider<GiftCardViewModel, FriendGift> gifts;
};

}  // namespace Verantis::Pavilo
