// What the back end tells of friends by itself, as popups.
#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>
#include <set>
#include <stdexcept>

#include "backend/IGameConstants.h"
#include "backend/Statistics.h"
#include "cards/CardImage.h"
#include "cards/CardMessages.h"
#include "cards/ICardManager.h"
#include "core/ILocalization.h"
#include "core/Initializer.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "core/StringUtils.h"
#include "engine/base/Contains.h"
#include "engine/data/DateTime.h"
#include "engine/draw/Text.h"
#include "park/model/ParkMessages.h"
#include "social/friends/FriendMessages.h"
#include "social/friends/FriendNotifications.h"
#include "social/friends/FriendsService.h"
#include "social/friends/IFriendsManager.h"
#include "ui/popups/Announcements.h"
#include "ui/popups/BannerNotification.h"
#include "ui/popups/NotificationButton.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/windows/Navigate.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Pavilo {

class FriendsWindow;

namespace {

// "Ann, Ben and Cid"
std::string ConcatUsernames(const std::vector<std::string>& names) {
    std::string text;
    for (size_t index = 0; index < names.size(); ++index) {
        // The separator depends on whether another name follows. Of three names, index 1 gets a
        // comma because 2 is less than 3, and index 2 gets the word for "and".
        if (index > 0) text += index + 1 < names.size() ? ", " : " " + Loca::Get("and") + " ";
        text += WithoutMarkup(names[index]);
    }
    return text;
}

std::string NameIn(const Json& params) { return WithoutMarkup(params["username"].Text()); }

// Registers one maker for each type of news with the notification manager. A maker reads the
// parameters, starts the refreshes that the news call for and returns a popup, or an empty config
// when none is to be shown. It throws when the parameters are of no use, which Handle catches for
// all of them. Button callbacks run much later, so they copy the news they need. Two lists outlast
// a single popup: invitations that failed for lack of room, and the ids of news that wait for an
// answer.
class FriendNews : public Object {
public:
    FriendNews(IMessageBus* bus, IBackendNotificationManager* notifications, IFriendsManager* friends,
               FriendsService* service, ICardManager* cards, IStatistics* statistics)
        : bus(bus),
          notifications(notifications),
          friends(friends),
          service(service),
          cards(cards),
          statistics(statistics) {
        using enum NotificationType;
        Handle(FriendInvitation, &FriendNews::OnInvited);
        Handle(FriendInvitationAccepted, &FriendNews::OnInviteAccepted);
        Handle(FriendInvitationDeclined, &FriendNews::OnInviteDeclined);
        Handle(FriendCardSelection, &FriendNews::OnNewCard);
        Handle(FriendHelped, &FriendNews::OnHelped);
        Handle(FriendshipEnded, &FriendNews::OnFriendshipEnded);
        Handle(FriendGifts, &FriendNews::OnGifts);
        Handle(InactivityGift, &FriendNews::OnInactivityGift);
        Handle(FriendGift, &FriendNews::OnGift);
        Handle(LevelCardSelection, &FriendNews::OnCardChoice);
        bus->Subscribe<SwitchToFriendParkMessage>(this, &FriendNews::OnVisit);
        bus->Subscribe<FriendToldMessage>(this, &FriendNews::OnTold);
        bus->Subscribe<WindowOpenedMessage>(this, &FriendNews::OnWindow);
        bus->Subscribe<NewsReadMessage>(this, [this](const NewsReadMessage& news) {
            // Most news that are read were never counted here, and for them no new count is sent.
            if (waiting.erase(news.Id) > 0) CountWaiting();
        });
        bus->Subscribe<FriendRemovedMessage>(this, &FriendNews::UseRoom);
        bus->Subscribe<DeInitializeApplicationMessage>(this, &FriendNews::Forget);
    }

private:
    // Another player may come, and for the same one the news come again.
    void Forget() {
        withoutRoom.clear();
        waiting.clear();
        CountWaiting();
    }

    // What can't be shown counts as read: it would come back with every start.
    void Handle(NotificationType type, NotificationConfig (FriendNews::*make)(const VOBackendNotification&)) {
        notifications->AddNotificationHandler(type, [this, type, make](const auto& news) -> NotificationConfig {
            NotificationConfig popup;
            const std::string name = "[Friends]Notification of type " + std::to_string(static_cast<int>(type));
            // The makers throw on a missing name, card or id. The popup then stays empty, and the
            // exception doesn't reach the notification manager.
            const bool isMade = Logger::Attempt(name, [&] { popup = (this->*make)(news); });
            if (!isMade) notifications->SetNotificationFetched(news.Id);
            return popup;
        });
    }

    // The title is a key that is translated here, whereas the content has to come as finished
    // text. Popups that need more fields pass a derived type as Data.
    template <class Data = BackendNotificationData>
    static std::shared_ptr<Data> MakeData(const VOBackendNotification& news, const std::string& title,
                                          const std::string& content, const std::string& icon = "") {
        auto data = std::make_shared<Data>();
        data->Id = news.Id;
        data->Title = Loca::Get(title);
        data->Content = content;
        data->Icon = icon;
        data->Priority = PopupPriority::PriorityFriends;
        data->Window = TypeId::Of<FriendsWindow>();
        return data;
    }
    // It may stand among other news.
    static std::shared_ptr<BackendNotificationData> MakeShort(const VOBackendNotification& news,
                                                              const std::string& title, const std::string& content,
                                                              const std::string& icon) {
        auto data = MakeData(news, title, content, icon);
        data->InShort = content;
        return data;
    }
    template <class View = StandardBackendNotification>
    static NotificationConfig Show(std::shared_ptr<INotificationData> data, NotificationDelegate onClick = {}) {
        return {TypeId::Of<View>(), {{TextButton("alert_button_ok", std::move(onClick))}}, std::move(data)};
    }

    CardPointer CardOf(const Json& id) const {
        CardPointer card = cards->GetCard(static_cast<int>(id.Whole()));
        // A single unknown card makes the whole popup fail, as CardsOf doesn't skip it either.
        if (!card) throw std::invalid_argument("there is no card " + id.Text());
        return card;
    }
    std::vector<CardPointer> CardsOf(const Json& ids) const {
        std::vector<CardPointer> found;
        for (const Json& id : ids.Items()) found.push_back(CardOf(id));
        return found;
    }

    // --- Friendship

    // An open friends window that has just asked does so once more.
    void RefreshFriends() {
        friends->RefreshFriends();
        bus->Publish(FriendInvitedMessage(this));
    }

    // Each comes by itself once. Whoever leaves it unanswered finds it in the friends window.
    NotificationConfig OnInvited(const VOBackendNotification& news) {
        // The delay is added here and not in InvitationOf, so that UseRoom and AskAgain can bring
        // the same invitation back at once. A delayed one is counted as waiting all the same.
        NotificationConfig invitation = InvitationOf(news);
        if (!IsFirstTime("invitation_of_" + news.Params["username"].Text(), std::to_string(news.Id)))
            invitation.Data->Delay = SecondsOfDay;
        return invitation;
    }

    NotificationConfig InvitationOf(const VOBackendNotification& news) {
        RefreshFriends();
        // This id names the invitation and goes to the service with the answer. The news have an
        // id of their own, by which they are counted and marked as read.
        const auto id = static_cast<int>(news.Params["id"].Whole());
        if (id == 0) throw std::invalid_argument("the invitation has no id");
        const std::string text = Loca::Get("friends_invite_message", {{"user_level", news.Params["user_level"].Text()},
                                                                      {"user", NameIn(news.Params)}});
        auto data = MakeData(news, "friends_invite_title", text, NotificationIcons::FriendInvite);
        data->SomebodyWaits = true;
        WaitInWindow(*data);
        // The callbacks hold the news by value, because the popup is answered after this method
        // has returned.
        return {TypeId::Of<StandardBackendNotification>(),
                {{TextButton("alert_button_yes", [this, id, news](auto&) { Accept(id, news); }),
                  TextButton("alert_button_no",
                             [this, id, news](auto&) { service->declineInvite.Call(this, {}, AskAgain(news), id); })}},
                data};
    }

    void Accept(int id, const VOBackendNotification& news) {
        const auto welcome = [this, news](const AcceptInviteResult& answer) {
            // The invitation is still open in this case. It is kept until a friend is removed,
            // when UseRoom asks once more.
            if (answer.Reason == ValidateInviteState::Amount) withoutRoom.push_back(news);
            if (answer.Success) NoteNewFriend(news);
        };
        service->acceptInvite.Call(this, welcome, AskAgain(news), id);
    }

    void NoteNewFriend(const VOBackendNotification& news) {
        bus->Publish(NoteBanner(this, {.Title = Loca::Get("friend_invite_accepted_notification_title"),
                                       .Content = TextOfNewFriend(news),
                                       .Icon = NotificationIcons::FriendInvite}));
    }

    // Whoever said yes with a full list was told to part with somebody first.
    void UseRoom() {
        // The list is emptied before the popups go out. If the player accepts and there is still
        // no room, Accept can add the invitation to the fresh list without disturbing this loop.
        for (const auto& news : std::exchange(withoutRoom, {}))
            bus->Publish(ShowPopupMessage(this, InvitationOf(news)));
    }

    // When the connection was lost: the news of the invitation count as read.
    std::function<void(const WebError&)> AskAgain(const VOBackendNotification& news) {
        return [this, news](const WebError& error) {
            // A refusal by the server is final. Without one the answer may not have arrived, so
            // the question is put again.
            if (!error.fromServer) bus->Publish(ShowPopupMessage(this, InvitationOf(news)));
        };
    }

    static std::string TextOfNewFriend(const VOBackendNotification& news) {
        const bool isThere = Navigator::IsOpen(TypeId::Of<FriendsWindow>());  // Where they can be visited.
        return Loca::Get(isThere ? "friend_invite_accepted_in_short" : "friend_invite_accepted_notification_text",
                         {{"user", NameIn(news.Params)}});
    }

    NotificationConfig OnInviteAccepted(const VOBackendNotification& news) {
        RefreshFriends();
        if (Navigator::IsOpen(TypeId::Of<FriendsWindow>())) {  // The list shows them, too.
            NoteNewFriend(news);
            // No popup follows on this way, so the news are marked as read here, and the statistic
            // is refreshed at once instead of at the press of the button.
            notifications->SetNotificationFetched(news.Id);
            statistics->RefreshStat(StatisticTypes::FriendInvites);
            return {};
        }
        const auto data = MakeData(news, "friend_invite_accepted_notification_title", TextOfNewFriend(news),
                                   NotificationIcons::FriendInvite);
        data->InShort = Loca::Get("friend_invite_accepted_in_short", {{"user", NameIn(news.Params)}});
        data->Shared = {NameIn(news.Params), "friend_invite_accepted_in_short_all"};
        data->BannerSuffices = true;
        return Show(data, [this](auto&) { statistics->RefreshStat(StatisticTypes::FriendInvites); });
    }

    // Nobody needs to hear of a new friend whom they have visited.
    void OnVisit() {
        const IFriendsUiSubject* visit = friends->GetVisitingFriend();
        if (visit) SetWelcomed(visit->Friend()->Name);
    }

    // Nor again what they have heard during the visit.
    void OnTold(const FriendToldMessage& told) {
        SetWelcomed(told.Name);
        notifications->SetAllFetched(NotificationType::FriendHelped, [&told](const Json& news) {
            const std::vector<Json> helpers = news["users"].Items();
            // News that name both Ann and Ben stay if the player was told of Ann alone, as Ben's
            // help would go unmentioned.
            return std::ranges::all_of(helpers, [&told](const Json& each) { return IsStarOf(told.Name, each); });
        });
    }

    static bool IsStarOf(const std::string& name, const Json& helper) {
        // Help that has brought no star yet doesn't count as told. The names are compared as the
        // back end sends them, without removing markup, and so they are in SetWelcomed.
        return helper["username"].Text() == name && helper["count"].Number() > 0;
    }

    void SetWelcomed(const std::string& name) {
        notifications->SetAllFetched(NotificationType::FriendInvitationAccepted,
                                     [&name](const Json& news) { return news["username"].Text() == name; });
    }

    // Nor whom they find in their list.
    void OnWindow(const WindowOpenedMessage& opened) {
        if (opened.WindowType != TypeId::Of<FriendsWindow>()) return;
        // Opening the window settles all acceptances, whoever they are from, unlike a visit, which
        // settles those of one friend.
        notifications->SetAllFetched(NotificationType::FriendInvitationAccepted, [](const auto&) { return true; });
    }

    NotificationConfig OnInviteDeclined(const VOBackendNotification& news) {
        RefreshFriends();
        const std::string text = Loca::Get("notification_friend_decline_body", {{"userName", NameIn(news.Params)}});
        return Show(MakeShort(news, "notification_friend_decline_title", text, NotificationIcons::FriendRemove));
    }

    NotificationConfig OnFriendshipEnded(const VOBackendNotification& news) {
        RefreshFriends();
        std::vector<std::string> names;
        for (const Json& name : news.Params["users"].Items()) names.push_back(name.Text());
        // An empty list would give a sentence without a name, so it is treated as a failure.
        if (names.empty()) throw std::invalid_argument("nobody is named");
        const std::string text =
            names.size() < 2 ? Loca::Get("friend_deleted_notification_one", {{"user", ConcatUsernames(names)}})
                             : Loca::Get("friend_deleted_notification_many", {{"users", ConcatUsernames(names)}});
        const auto data = MakeShort(news, "friend_deleted_notification_title", text, NotificationIcons::FriendRemove);
        data->AwaitsWindow = true;  // It shows who is missing.
        const IFriendsUiSubject* visit = friends->GetVisitingFriend();
        // The visited friend is compared with the raw names; ConcatUsernames strips the markup
        // just for the text.
        if (!visit || !Contains(names, visit->Friend()->Name)) return Show(data);
        data->ShowInForeignPark = true;  // Further help would be in vain.
        // Without the short text it doesn't pass for news that may stand among others: the button
        // has to lead out of the park.
        data->InShort.clear();
        return Show(data, [this](auto&) {
            // The visit is looked up again, since the player may have gone home before pressing
            // the button.
            if (IFriendsUiSubject* left = friends->GetVisitingFriend()) left->GoBack();
        });
    }

    // --- Help

    // "2½ stars"
    static std::string WordsFor(double stars) {
        // 0.5 gives the text for half a star and 1 the one for a single star. For 2.5 the whole
        // part is 2, and the rest adds the sign for a half; 2 stays without it.
        if (stars <= 1) return Loca::Get(stars < 1 ? "friend_half_star" : "friend_one_star");
        const double whole = std::floor(stars);
        return Loca::Get("friend_stars",
                         {{"stars", StringUtils::FormatNumber(static_cast<int>(whole)) + (stars > whole ? "½" : "")}});
    }

    NotificationConfig OnHelped(const VOBackendNotification& news) {
        double stars = 0;
        std::vector<std::string> names;
        for (const Json& helper : news.Params["users"].Items()) {
            // Stars are added for each entry, but a name is listed once: Ann with 0.5, Ann with
            // 0.5 and Ben with 1 make 2 stars from Ann and Ben.
            stars += helper["count"].Number();
            const std::string name = helper["username"].Text();
            if (!Contains(names, name)) names.push_back(name);
        }
        if (names.empty()) throw std::invalid_argument("nobody is named");
        friends->RefreshStars();
        bus->Publish(FriendHelpedMessage(this));
        const std::string who = names.size() > 1 ? "popup_friend_helped_many" : "popup_friend_helped_one";
        // The key is put together from the number of helpers and from whether there are stars,
        // which makes four texts.
        const std::string text = Loca::Get(who + (stars > 0 ? "_helped" : "_began"),
                                           {{"friends", ConcatUsernames(names)}, {"stars", WordsFor(stars)}});
        // Comparing with 0.5 is exact, as halves and their sums have an exact binary form.
        const char* icon = stars == 0     ? NotificationIcons::FriendInvite
                           : stars == 0.5 ? NotificationIcons::HalfStar
                                          : NotificationIcons::FullStar;
        const auto data = MakeShort(news, "popup_friend_helped_title", text, icon);
        // With several helpers there is no one friend to name in the other text, and without a
        // star there is nothing to complete.
        if (names.size() == 1 && stars > 0) TellOfWholeStar(data, names.front());
        return Show(data, [this](auto&) { statistics->RefreshStat(StatisticTypes::FriendStarsGathered); });
    }

    // The player may have helped them today, too. The answer is there before the news are shown.
    void TellOfWholeStar(const std::shared_ptr<BackendNotificationData>& data, const std::string& helper) {
        // The callback shares the data with the popup that has been returned already, and so it
        // can still change the text and icon. If the friend isn't found, has no full star or the
        // request fails, the first text stands.
        const auto tell = [data, helper](const GetFriendsResult& answer) {
            const auto found = std::ranges::find(answer.Data, helper, &IFriend::Name);
            if (found == answer.Data.end() || (*found)->StarIcon() != NotificationIcons::FullStar) return;
            data->Content = data->InShort =
                Loca::Get("popup_friend_helped_whole_star", {{"friend", WithoutMarkup(helper)}});
            data->Icon = NotificationIcons::FullStar;
        };
        // It starts at 0 and asks for as many as a player may have, so that the helper isn't
        // missed on a later page.
        service->getFriends.Call(this, tell, {}, Const::GetWhole("max_friend_amount"), 0);
    }

    NotificationConfig OnNewCard(const VOBackendNotification& news) {
        const std::vector<CardPointer> offered = CardsOf(news.Params["cards"]);
        // The popup has exactly three places, filled from the first three cards; more than that
        // are ignored.
        if (offered.size() < 3) throw std::invalid_argument("there are less than three cards");
        auto data = MakeData<FriendCardSelectNotificationData>(news, "popup_friend_cardselect_title",
                                                               Loca::Get("popup_friend_cardselect_text"));
        data->Priority = PopupPriority::PriorityStarCard;
        WaitInWindow(*data);  // It shows the stars that have brought the card.
        // An earlier popup still exists as long as starCard hasn't expired. The new one then waits
        // a day, unless the window is open. The check comes before the assignment, or the new
        // popup would find itself.
        if (!starCard.expired() && !Navigator::IsOpen(data->Window)) data->Delay = SecondsOfDay;
        starCard = data;
        data->SelectedCard = offered[0];
        data->SecondCard = offered[1];
        data->ThirdCard = offered[2];
        return {
            TypeId::Of<FriendCardSelectNotification>(), {{TextButton("popup_friend_cardselect_button_close")}}, data};
    }

    // Who has missed the banner looks for it there.
    void WaitInWindow(BackendNotificationData& data) {
        data.AwaitsWindow = true;
        // An invitation that is shown again keeps its id, and the set counts it once.
        waiting.insert(data.Id);
        CountWaiting();
    }
    // The message carries the whole number and not the change, so a listener can take it as it is,
    // also when it is 0.
    void CountWaiting() { bus->Publish(FriendNewsCountedMessage(this, static_cast<int>(waiting.size()))); }

    // --- Gifts

    // They are booked already, or with the report that they were seen, which the back key leaves out.
    void LetCardsCome(BackendNotificationData& data) {
        bus->Publish(UserCardsUpdateRequired(this));
        // The cards are loaded again when the popup closes, because the gift may not be booked
        // before then.
        data.OnClose = [this](auto&) { cards->RefreshCards(); };
    }

    NotificationConfig OnGifts(const VOBackendNotification& news) {
        const std::vector<CardPointer> received = CardsOf(news.Params["card"]);
        const std::vector<Json> senders = news.Params["user"].Items();
        // Card and sender belong together by their place in the two lists, so different lengths
        // would name the wrong friend or read past the end. The check also ensures that there is a
        // first card for the picture.
        if (received.empty() || received.size() != senders.size()) {
            throw std::invalid_argument("the cards and their senders don't match");
        }
        auto data = MakeData<FriendGiftReceivedNotificationData>(news, "friend_gift_recieved_notification_title",
                                                                 Loca::Get("friend_gift_recieve_gotten_cards"));
        data->ContentTitle = Loca::Get("friend_gift_recieve_friends_gift");
        for (size_t index = 0; index < received.size(); ++index) {
            data->Gifts.push_back({received[index], senders[index].Text()});
            // The short form has one line for each gift, with no empty line at either end.
            if (index > 0) data->InShort += "\n";
            data->InShort += Loca::Get("friend_gift_in_short", {{"card", received[index]->Translation()},
                                                                {"friend", WithoutMarkup(senders[index].Text())}});
        }
        data->Picture = CardImage::Of(received.front());
        LetCardsCome(*data);
        return Show<FriendGiftReceivedNotification>(data);
    }

    NotificationConfig OnInactivityGift(const VOBackendNotification& news) {
        // Both kinds of single gift share ShowGift, although their parameters have different
        // names: here the card is in giftCard and the amount in giftAmount, below in cardId and
        // amount.
        return ShowGift(news, news.Params["giftCard"], "inactivity_gift_notification",
                        {{"amount", news.Params["giftAmount"].Text()}});
    }

    NotificationConfig OnGift(const VOBackendNotification& news) {
        return ShowGift(news, news.Params["cardId"], "friends_gift_notification",
                        {{"friend", NameIn(news.Params)}, {"amount", news.Params["amount"].Text()}});
    }

    // The text is the beginning of two keys, which end in _title and _text. The caller's tokens
    // are taken by value, as the name of the card is added to them.
    NotificationConfig ShowGift(const VOBackendNotification& news, const Json& id, const std::string& text,
                                TextTokens tokens) {
        // It comes first because it may throw: nothing has been published by then.
        const CardPointer card = CardOf(id);
        tokens.emplace_back("card", card->Translation());
        auto data = std::make_shared<BackendNotificationData>();
        data->Id = news.Id;  // It may wait for a while, and nobody else tells whom the cards are from.
        data->Title = Loca::Get(text + "_title");
        data->Content = data->InShort = Loca::Get(text + "_text", tokens);
        data->Picture = CardImage::Of(card);
        data->Priority = PopupPriority::PriorityExternal;
        data->Window = TypeId::Of<FriendsWindow>();
        LetCardsCome(*data);
        return Show(data);
    }

    NotificationConfig OnCardChoice(const VOBackendNotification& news) {
        auto data = MakeData<FriendGiftNotificationData>(news, "popup_levelup_cardselect_title",
                                                         Loca::Get("popup_levelup_cardselect_text"));
        data->Priority = PopupPriority::PriorityLevelupCardselect;
        data->IsPraise = true;  // It comes with a new level.
        data->Cards = CardsOf(news.Params["cards"]);
        // The throw discards the data made above, and Handle marks the news as read.
        if (data->Cards.empty()) throw std::invalid_argument("there are no cards");
        // It gets no buttons from here, unlike the other popups of this class.
        return {TypeId::Of<FriendGiftNotification>(), {}, data};
    }

    // The services are used but not owned, and they have to live as long as the callbacks
    // registered with them.
    IMessageBus* bus;
    IBackendNotificationManager* notifications;
    IFriendsManager* friends;
    FriendsService* service;
    ICardManager* cards;
    IStatistics* statistics;
    // It doesn't keep the popup's data alive, and that is how OnNewCard can tell whether an
    // earlier one is still around.
    std::weak_ptr<INotificationData> starCard;       // The latest. One calls the player, and the window has all.
    std::vector<VOBackendNotification> withoutRoom;  // Invitations that the player would accept.
    // It holds the ids of the news. They leave it when NewsReadMessage names them, or all together
    // in Forget.
    std::set<int> waiting;                           // News that the player has to answer.
};

}  // namespace

static const Offer<FriendNews> offerFriendNews;

}  // namespace Verantis::Pavilo
