// The part of FriendsManager that makes new friends.
#include "backend/IGameConstants.h"
#include "backend/Statistics.h"
#include "core/ILocalization.h"
#include "engine/base/Contains.h"
#include "engine/data/Text.h"
#include "engine/draw/Text.h"
#include "social/friends/FriendMessages.h"
#include "social/friends/FriendNotifications.h"
#include "social/friends/FriendsManager.h"
#include "social/friends/FriendsService.h"
#include "ui/popups/IBackendNotificationManager.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

// An invitation goes from ValidateInvite to ReceiveValidation and, if the back end allows it, on
// to createInviteByUsername. That call has only its error listed here, since its answer goes to a
// callback that still knows the name.
void FriendsManager::ListenToInvitations() {
    Listen(service->validateInvite.OnComplete, &FriendsManager::ReceiveValidation);
    Listen(service->acceptInvite.OnComplete, &FriendsManager::ReceiveAcceptance);
    Listen(service->getFriendSuggestions.OnComplete, &FriendsManager::ReceiveSuggestions);
    Listen(service->validateInvite.OnError, [this] { TellFailedInvitation(ShowFailure(this)); });
    Listen(service->createInviteByUsername.OnError, [this] {
        TellFailedInvitation(ShowFailure(this));
        bus->Publish(FriendInvitedMessage(this));  // Only the answer may have been lost.
    });
    Listen(service->acceptInvite.OnError, &FriendsManager::ShowConnectionError);
    Listen(service->declineInvite.OnError, &FriendsManager::ShowConnectionError);
    Listen(service->getFriendSuggestions.OnError, &FriendsManager::ShowConnectionError);
}

void FriendsManager::AskWhomToInvite(const std::string& tried) {
    const auto data = std::make_shared<INotificationData>();
    data->Title = Loca::Get("friend_invite_title");
    // A name that failed comes back in here, so that it can be corrected instead of typed anew.
    data->Content = tried;
    const auto suggest = [this](auto&) {
        // Has to precede the request: ReceiveSuggestions drops an answer unless suggestionsPopup
        // says that it arrives.
        suggestionsPopup.Await();
        service->getFriendSuggestions();
    };
    bus->Publish(Popup<FriendInviteNotification>(this, data, {{TextButton("friend_invite_suggest_friends", suggest)}}));
}

void FriendsManager::ValidateInvite(const std::string& name) {
    // A blank name doesn't go to the back end; it is answered as an unknown player right here.
    if (!Trim(name).empty()) return service->validateInvite(name);
    ShowInviteResult(name, "friend_invite_view_model_unknown_user", NotificationIcons::Error);
}

// Whoever is among the suggestions can be tried again.
void FriendsManager::TellFailedInvitation(ShowPopupMessage message) {
    // suggestions only watches the popup's data, so lock gives null once nobody holds it. Invited
    // goes back to the names that have truly arrived: with Fox and Owl invited but only Fox
    // arrived, Owl is free again.
    const auto open = suggestions.lock();
    if (open) open->Invited = open->Arrived;
    message.Interrupts = open != nullptr;
    bus->Publish(message);
}

void FriendsManager::ShowInviteResult(const std::string& name, const std::string& textKey, const std::string& icon,
                                      NotificationDelegate onClick) {
    // Plain refusals take this way as well, so the open suggestions are reset for every result
    // shown here.
    TellFailedInvitation(Popup(this,
                               {.Title = Loca::Get("friend_invite_title"),
                                .Content = Loca::Get(textKey, {{"player", WithoutMarkup(name)}}),
                                .Icon = icon,
                                .ShowInForeignPark = true},
                               {TextButton("friend_invite_window_go_back", std::move(onClick))}));
}

void FriendsManager::ReceiveValidation(const ValidateInviteResult& answer) {
    using enum ValidateInviteState;
    const std::string& name = answer.Username;  // As the back end spells it.
    switch (answer.State) {
        case New:
        case Deleted:
            // Only New and Deleted lead on to the invitation; the other states end in a popup. The
            // callback copies the name, as the answer may be gone by the time it runs.
            return service->createInviteByUsername.Call(
                this, [this, name](bool sent) { ReceiveInvitation(name, sent); }, {}, name);
        case User:
            return ShowInviteResult(name, "friend_invite_oneself", NotificationIcons::Error);
        case Accepted:
            return ShowInviteResult(name, "friend_invite_view_model_friendship_list", NotificationIcons::FriendRemove);
        case Amount:
            return ShowInviteResult(name, "friend_invite_view_model_too_many_friends", NotificationIcons::FriendRemove);
        case Occupied:
            return ShowInviteResult(name, "friend_invite_view_model_slot_occupied", NotificationIcons::FriendRemove);
        case Blocked:
            return ShowInviteResult(name, "friend_invite_view_model_blocked", NotificationIcons::FriendRemove);
        // Here the back end itself reports the trouble; a call that fails outright goes to OnError
        // instead.
        case ConnectionError:
            return ShowInviteResult(name, "generic_connection_error_action", NotificationIcons::Error);
        case Invite:
            return ShowInviteResult(name, "friend_invite_view_model_already_in_list", NotificationIcons::FriendRemove);
        case Friendfeature:
            return ShowInviteResult(name, "friend_invite_friend_feature_disabled", NotificationIcons::Error);
        // Takes any state not named above as well. The button leads back to the entry popup with
        // the name filled in.
        default:
            ShowInviteResult(name, "friend_invite_view_model_unknown_user", NotificationIcons::Error,
                             [this, name](auto&) { AskWhomToInvite(name); });
    }
}

void FriendsManager::ReceiveInvitation(const std::string& name, bool sent) {
    if (sent) {
        // The suggestions say so themselves, and stay open.
        const auto open = suggestions.lock();
        if (open && Contains(open->FriendSuggestions, name, &VOFriendSuggestion::Name)) {
            // Both sets take the name: were it only in Invited, a later failure would reset that
            // set to Arrived and forget it.
            open->Invited.insert(name);
            open->Arrived.insert(name);
        } else {
            TellOfInvitation(name);
        }
        statistics->IncrementStat(StatisticTypes::FriendInvites);
    } else {
        ShowInviteResult(name, "generic_connection_error_action", NotificationIcons::Error,
                         [this, name](auto&) { AskWhomToInvite(name); });
    }
    // Listeners are told after a refusal, too, just as when the call itself fails.
    bus->Publish(FriendInvitedMessage(this));
}

// Who had invited the player a moment before is their friend by now. The news tell so, but not during a visit.
void FriendsManager::TellOfInvitation(const std::string& player) {
    // Runs only after the friends were asked for, so that IsFriend can judge by the new list. At
    // home, a new friend brings no popup here, just refreshed notifications; during a visit the
    // popup comes, and closing it publishes FriendToldMessage. If the player is no friend yet, the
    // popup speaks of the invitation.
    const auto tell = [this, player] {
        const bool isFriend = IsFriend(player);
        if (isFriend) Service<IBackendNotificationManager>()->RefreshNotifications();
        if (isFriend && !visit) return;
        const auto note = [=, this](auto&) {
            if (isFriend) bus->Publish(FriendToldMessage(this, player));
        };
        bus->Publish(Popup(this,
                           {.Title = Loca::Get("friend_invite_title"),
                            .Content = Loca::Get(isFriend ? "friend_invite_view_model_friendship_list"
                                                          : "friend_invite_view_model_friendship_invitation",
                                                 {{"player", WithoutMarkup(player)}}),
                            .Icon = NotificationIcons::FriendInvite,
                            .OnClose = note,
                            .ShowInForeignPark = true},
                           {TextButton("close_window_button")}));
    };
    // Asks from offset 0 for as many friends as a list may hold, so one page covers them all. A
    // failed call runs tell, too, so that the news isn't lost with it.
    service->getFriends.Call(
        this, [tell](const GetFriendsResult&) { tell(); }, [tell](const WebError&) { tell(); },
        Const::GetWhole("max_friend_amount"), 0);
}

// The player has accepted the invitation of somebody else.
void FriendsManager::ReceiveAcceptance(const AcceptInviteResult& answer) {
    // Published before the result is looked at, so a refused acceptance reaches the listeners,
    // too.
    bus->Publish(FriendInvitedMessage(this));
    if (answer.Success) return;
    // Only a full list and a deleted invitation are explained; other reasons pass without a word.
    if (answer.Reason == ValidateInviteState::Amount) {
        bus->Publish(ShowErrorMessage(this, Loca::Get("friends_your_list_full_text")));
    } else if (answer.Reason == ValidateInviteState::Deleted) {
        bus->Publish(ShowErrorMessage(this, Loca::Get("friends_invite_returned_text")));
    }
}

void FriendsManager::ReceiveSuggestions(const GetFriendSuggestionsResult& answer) {
    if (!suggestionsPopup.Arrives()) return;
    if (answer.Data.empty()) {
        return bus->Publish(Popup(this, {.Title = Loca::Get("popup_no_friend_suggestions_found_title"),
                                         .Content = Loca::Get("popup_no_friend_suggestions_found_content"),
                                         .Icon = NotificationIcons::Error}));
    }
    const auto data = std::make_shared<FriendSuggestionsNotificationData>();
    data->Title = Loca::Get("popup_friend_suggestions_title");
    data->FriendSuggestions = answer.Data;
    // Set before the popup is published, so that what is done in it finds this data. The message
    // carries the owning pointer; suggestions doesn't keep the data alive.
    suggestions = data;
    bus->Publish(Popup<FriendSuggestionsNotification>(this, data, {{TextButton("alert_button_cancel")}}));
}

}  // namespace Verantis::Pavilo
