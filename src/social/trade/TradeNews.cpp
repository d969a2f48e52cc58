// What the back end tells of the player's trade by itself, as popups.
#include <set>

#include "backend/Balance.h"
#include "backend/Statistics.h"
#include "cards/CardImage.h"
#include "cards/CardUtils.h"
#include "cards/parts/ICardPartManager.h"
#include "core/ILocalization.h"
#include "core/Logger.h"
#include "core/ServiceManager.h"
#include "engine/draw/Text.h"
#include "social/trade/CardPartTradeManager.h"
#include "social/trade/TradePopups.h"
#include "social/trade/TradeWindow.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Pavilo {

namespace {

// Turns five kinds of news from the back end into popups. The constructor registers one handler
// for each kind, and all of them run through Handle, which does the common checks before and after
// the method that builds the popup. Those methods gather the cards with CardsOf or PartOf and
// leave the rest to Show, then replace buttons or picture where their kind needs it. An empty
// config stands for no popup.
class TradeNews : public Object {
public:
    TradeNews(IMessageBus* bus, IBackendNotificationManager* notifications, CardPartTradeManager* trade,
              ICardPartManager* parts, IStatistics* statistics)
        : bus(bus), notifications(notifications), trade(trade), parts(parts), statistics(statistics) {
        using enum NotificationType;
        Handle(CardsTraded, &TradeNews::OnTraded);
        Handle(TradedCardReturned, &TradeNews::OnReturned);
        Handle(TradeOffer, &TradeNews::OnFriendOffers);
        Handle(TradeOfferDeclined, &TradeNews::OnDeclined);
        Handle(TradeOfferCancelled, &TradeNews::OnCancelled);
        // Collects ids while popups may still be open. The button in OnFriendOffers looks here
        // when it is pressed, not when its popup is made.
        bus->Subscribe<NewsReadMessage>(this, [this](const auto& read) { endedNews.insert(read.Id); });
    }

private:
    // The player has other cards than before, whether or not the popup is ever read. What can't be shown counts as
    // read: it would come back with every start.
    void Handle(NotificationType type, NotificationConfig (TradeNews::*make)(const VOBackendNotification&)) {
        // The manager is asked to catch up first, even if the news is dropped right after. An
        // example for the check that follows: a cancellation of offer 42 passes, and OnCancelled
        // notes 42 as gone; further news about 42 is marked as fetched without a popup.
        notifications->AddNotificationHandler(type, [this, make](const auto& news) -> NotificationConfig {
            trade->FindOutWhatHappened();
            if (trade->IsKnownAsGone(OfferOf(news))) {
                notifications->SetNotificationFetched(news.Id);
                return {};
            }
            NotificationConfig config = (this->*make)(news);
            // An empty config has no data, the cast then gives null, and the news is logged and
            // marked as fetched like one with a missing card. Methods can therefore return {} or
            // leave a card null without marking anything themselves.
            const auto* data = dynamic_cast<const TradeBackendNotificationData*>(config.Data.get());
            if (data && data->Cards.Offer && data->Cards.Request) return config;
            Logger::Log("[Trade]News of unknown cards: " + news.Params.Compact(), LogLevel::Warning);
            notifications->SetNotificationFetched(news.Id);
            return {};
        });
    }

    static int OfferOf(const VOBackendNotification& news) { return static_cast<int>(news.Params["id"].Whole()); }
    CardPointer PartOf(const Json& id) const { return parts->GetCard(static_cast<int>(id.Whole())); }

    // In a list there is room for one of the cards: what the player has gained, if anything.
    static NotificationConfig Show(const VOBackendNotification& news, const std::string& title,
                                   const std::string& content, TradedCards cards, const CardPointer& gained = {}) {
        // Handle checks the cards only after this, so either of them may still be null here.
        auto data = std::make_shared<TradeBackendNotificationData>();
        data->Id = news.Id;
        data->Title = title;
        data->Content = content;
        data->Cards = std::move(cards);
        data->Priority = PopupPriority::PriorityFriends;
        data->Window = TypeId::Of<TradeWindow>();
        // Reads the subtitle from data, as cards has been moved there. With a gained card the
        // short text is the content, the right subtitle, a colon and the card's name; without one
        // it is the content alone.
        data->InShort = gained ? content + " " + data->Cards.RightSubTitle + ": " + gained->Translation() : content;
        data->Picture = CardImage::Of(gained ? gained : data->Cards.Offer);
        return {TypeId::Of<TradeBackendNotification>(), {{TextButton("alert_button_ok")}}, data};
    }

    // Of an offer, and what it asks for.
    TradedCards CardsOf(const Json& offered, const Json& requested, const std::string& left,
                        const std::string& right) const {
        TradedCards cards{PartOf(offered), PartOf(requested), Loca::Get(left), Loca::Get(right)};
        // An id of 0 or less asks for any part, and InsertTradeOfferRequest sends 0 for that. The
        // placeholder is made from the offered card, so that one has to be known. A positive id
        // that isn't found stays null, and Handle drops the news.
        if (cards.Offer && requested.Whole() <= 0) cards.Request = RandomPart(*cards.Offer);
        return cards;
    }
    TradedCards EndedOffer(const Json& offered, const Json& requested) const {
        return CardsOf(offered, requested, "trade_declined_offer_offered_card_headline",
                       "trade_declined_offer_requested_card_headline");
    }

    NotificationConfig OnTraded(const VOBackendNotification& news) {
        statistics->RefreshStat(StatisticTypes::Traded);
        const std::string partner = NameOfPartner(news.Params["friend"]["username"].Text());
        const CardPointer gained = PartOf(news.Params["gained_card"]);
        // The gained card may be unknown here. The popup is still built, and Handle then turns it
        // down.
        if (gained) parts->LetNewsGoFirst(gained->Id);
        NotificationConfig config = Show(
            news, Loca::Get("trade_cards_friend_traded_headline"),
            Loca::Get("trade_cards_friend_traded_content", {{"friend", partner}}),
            {PartOf(news.Params["lost_card"]), gained, Loca::Get("trade_traded_card"), Loca::Get("trade_gained_card")},
            gained);
        const auto ask = [this, gained](auto&) {  // Elsewhere a banner tells of it.
            // Both conditions are checked at the press, when the player may have more parts or
            // have left the trade window. The card can't be null by then, since Handle lets no
            // popup through without it.
            const bool isLast = CardUtils::HasAllParts(gained) && Navigator::IsOpen(TypeId::Of<TradeWindow>());
            if (isLast) parts->RedeemCard(gained->Id);
        };
        config.Buttons = {{TextButton("alert_button_ok", ask)}};
        return config;
    }

    NotificationConfig OnReturned(const VOBackendNotification& news) {
        return Show(news, Loca::Get("trade_offer_expired_advisor_headline"),
                    Loca::Get("trade_offer_expired_advisor_content"),
                    EndedOffer(news.Params["offer_card"], news.Params["request_card"]));
    }

    NotificationConfig OnFriendOffers(const VOBackendNotification& news) {
        const TradedCards cards = CardsOf(news.Params["offer_card"], news.Params["request_card"],
                                          "trade_friend_offered_card", "trade_friend_requested_card");
        // Leaves before the offer is noted, so one that can't be shown isn't announced to the
        // manager as new.
        if (!cards.Offer || !cards.Request) return {};
        trade->NoteNewOffer(news.Id, OfferOf(news));
        const TextTokens tokens{{"friend", NameOfPartner(news.Params["friend"]["username"].Text())},
                                {"offer", cards.Offer->Translation()},
                                {"request", cards.Request->Translation()}};
        // Picks the variant of the content text for a friend who takes any part.
        const std::string any = cards.Request->IsRandom ? "_any" : "";
        // The sides are swapped together with their labels, as the player gives what the friend
        // requests. If the friend offers A for B, the popup has B on the left and A on the right.
        NotificationConfig config = Show(news, Loca::Get("trade_friend_trade_notification_headline", tokens),
                                         Loca::Get("trade_friend_trade_notification_content" + any, tokens),
                                         {cards.Request, cards.Offer, cards.RightSubTitle, cards.LeftSubTitle});
        // Takes copies of both ids, because the news is only a reference and the button is pressed
        // later. If the news has ended by then, an error message appears instead of the trade
        // window.
        const auto open = [this, id = news.Id, offer = OfferOf(news)](auto&) {
            if (!endedNews.contains(id)) {
                return bus->Publish(OpenWindow<TradeWindow>(this, std::make_shared<TradeWindowAction>(0, offer)));
            }
            bus->Publish(
                ShowErrorMessage(this, Loca::Get("trade_canceled_offer"), Loca::Get("trade_canceled_offer_headline")));
        };
        config.Buttons = {{TextButton("alert_button_trade_overview", open), TextButton("alert_button_not_now")}};
        config.Data->SomebodyWaits = true;
        // Show took the first card for the picture, and after the swap that is the one the player
        // would give.
        config.Data->Picture = CardImage::Of(cards.Offer);  // What the player would get.
        return config;
    }

    // The price of the slot may come back with the part.
    NotificationConfig OnDeclined(const VOBackendNotification& news) {
        Service<IBalanceProvider>()->RefreshBalance();
        return ShowEnded(news, "trade_declined_offer_headline", "trade_declined");
    }
    NotificationConfig OnCancelled(const VOBackendNotification& news) {
        // Comes after the check in Handle, so this news still gets its popup while later news of
        // the same offer doesn't.
        trade->NoteAsGone(OfferOf(news));
        return ShowEnded(news, "trade_canceled_offer_headline", "trade_canceled");
    }
    NotificationConfig ShowEnded(const VOBackendNotification& news, const std::string& title,
                                 const std::string& content) {
        // Without a name the text is the one ending in "_offer", otherwise "_friend_offer":
        // "trade_declined" becomes "trade_declined_friend_offer". The name is a player's own text,
        // so its markup is taken out.
        const std::string name = news.Params["username"].Text();
        return Show(news, Loca::Get(title),
                    name.empty() ? Loca::Get(content + "_offer")
                                 : Loca::Get(content + "_friend_offer", {{"user", WithoutMarkup(name)}}),
                    EndedOffer(news.Params["offered_card"], news.Params["requested_card"]));
    }

    // None of these are owned. Handlers and buttons use them long after the constructor, so they
    // have to live at least as long.
    IMessageBus* bus;
    IBackendNotificationManager* notifications;
    CardPartTradeManager* trade;
    ICardPartManager* parts;
    IStatistics* statistics;
    // Ids are only ever added.
    std::set<int> endedNews;  // They were taken back while the player read them, or are answered.
};

}  // namespace

static const Offer<TradeNews> offerTradeNews;

}  // namespace Verantis::Pavilo
