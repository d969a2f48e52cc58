/*
 * Fills the popups about friends and passes the player's choices on. ProcessData puts the data
 * into the widgets, and taps come back through the handlers named in Bind. Invitations go to
 * IFriendsManager. In the two card popups the card is added to the player's cards in a callback
 * given to SetNotificationFetched, so the back end is told first. Those callbacks may outlast the
 * popup's current data, and hold the card themselves for that reason.
 */
#include "social/friends/FriendPopups.h"

#include "cards/CardImage.h"
#include "cards/ICardManager.h"
#include "cards/UseCard.h"
#include "cards/parts/ICardPartManager.h"
#include "core/SoundManager.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "park/model/EffectMessages.h"
#include "social/friends/IFriendsManager.h"
#include "ui/parts/ToolTip.h"
#include "ui/popups/PopupManager.h"

namespace Verantis::Pavilo {

static const Views<FriendInviteNotification, FriendSuggestionViewModel, FriendSuggestionsNotification,
                   FriendCardSelectNotification, FriendGiftNotification, GiftCardViewModel,
                   FriendGiftReceivedNotification>
    knownFriendPopups;

// --- Whom to invite

void FriendInviteNotification::Invite(const std::string& name) {
    // The popup closes without waiting for the outcome.
    Service<IFriendsManager>()->ValidateInvite(name);
    Close();
}

void FriendSuggestionViewModel::Bind(Bindings& bind) {
    bind("FriendName", friendName)("FriendLevel", friendLevel)("UserAvatar", userAvatar);
    bind("InviteButton", inviteButton)("Invited", invited);
}

void FriendSuggestionViewModel::SetData(const VOFriendSuggestion& suggestion, bool isInvited) {
    // Button and mark exclude each other, and both are set each time, so that a view given another
    // suggestion keeps nothing of the last one.
    inviteButton->SetActive(!isInvited);
    invited->SetActive(isInvited);
    friendName->SetText(suggestion.Name);
    friendLevel->SetText(std::to_string(suggestion.Level));
    CardImage::ShowAvatar(*userAvatar, suggestion.AvatarId);
}

void FriendSuggestionsNotification::Bind(Bindings& bind) {
    bind("Suggestions", suggestions)("InviteFriend", &FriendSuggestionsNotification::InviteFriend);
}

void FriendSuggestionsNotification::OnAwake() {
    suggestions.UpdateDelegate = [this](auto& view, const VOFriendSuggestion& suggestion, int) {
        // Looked up at each call, so the delegate sees names added to Invited after it was set.
        // The mark goes by name, not by view or position.
        const auto& data = DataOf<FriendSuggestionsNotificationData>(*this);
        view.SetData(suggestion, data.Invited.contains(suggestion.Name));
    };
}

void FriendSuggestionsNotification::ProcessData(FriendSuggestionsNotificationData& data) {
    // Keeps the current page, because InviteFriend calls this again and the player would otherwise
    // lose the place in the list.
    suggestions.UpdateData(data.FriendSuggestions, suggestions.CurrentPageIndex());
    if (data.Invited.empty()) return;
    for (const auto& button : Buttons()) button->SetLabel(Loca::Get("close_window_button"));  // Nothing is cancelled.
}

void FriendSuggestionsNotification::InviteFriend(SceneObject& control) {
    // A copy, since ProcessData refills the list before the name is used for the last time.
    const VOFriendSuggestion suggestion = *suggestions.ItemOf(control);
    auto& data = DataOf<FriendSuggestionsNotificationData>(*this);
    // Entered before ProcessData, which reads it to swap the button for the mark. The player sees
    // the change before the back end has answered.
    data.Invited.insert(suggestion.Name);
    ProcessData(data);
    Service<IFriendsManager>()->ValidateInvite(suggestion.Name);
}

// --- One of three cards

void FriendCardSelectNotification::Bind(Bindings& bind) {
    bind("Content", content)("Card", views)("DarkOverlay", darkOverlays);
    bind("BoosterCardClicked", &FriendCardSelectNotification::CardClicked);
}

void FriendCardSelectNotification::ProcessData(FriendCardSelectNotificationData& data) {
    BackendNotification::ProcessData(data);
    content->SetText(data.Content);
    // The card to be granted must stay at index 0: CardClicked adds offered[0], and Reveal lays it
    // where the player tapped.
    offered = {data.SelectedCard, data.SecondCard, data.ThirdCard};
    // A new flag for each set of data. A late callback still holds the old one, and so can't turn
    // over the cards of a later notification.
    granted = std::make_shared<bool>(false);
    tapped = nullptr;
    wasTapped = false;
    for (const auto& view : views) view->SetData({});
    for (const auto& overlay : darkOverlays) overlay->SetActive(false);
    // Tasks left from an earlier showing would otherwise release a tap or darken cards in this
    // one.
    StopTasks("LetTapAgain");
    StopTasks("Darken");
    HideButtons();
}

// Whichever it is, the player's card lies there. It turns over when the back end has heard of it; the card comes also
// when that takes longer than the popup is open.
void FriendCardSelectNotification::CardClicked(SceneObject& control) {
    constexpr double Patience = 5;
    // One tap at a time, and none once the card is granted. LetTapAgain clears tapped after five
    // seconds without an answer.
    if (tapped || *granted) return;
    tapped = control.GetInParents<BoosterCardViewModel>();
    wasTapped = true;
    const auto grant = [this, card = offered[0], of = granted] {
        // A second tap sends a second call, so two answers may come. Both share the flag, and only
        // the first adds the card.
        if (std::exchange(*of, true)) return;
        Service<ICardManager>()->AddCard(*card, 1);
        // The card is added in either case; it is turned over only if the popup still shows the
        // data it was tapped in.
        if (GetData() && of == granted) Reveal();
    };
    Service<IBackendNotificationManager>()->SetNotificationFetched(id, {}, this, grant);
    After(
        Patience, [this] { LetTapAgain(); }, "LetTapAgain");
}

void FriendCardSelectNotification::SetFetched() {
    // Asks wasTapped and not tapped, because LetTapAgain clears the latter while an answer may
    // still be on its way.
    if (!wasTapped) PopupManager::Instance()->PutOff(PopupPriority::PriorityStarCard);
}

void FriendCardSelectNotification::LetTapAgain() {
    if (*granted) return;
    tapped = nullptr;
    // Reached when the answer is slow: the player may tap again or use the buttons that
    // ProcessData hid.
    ShowButtons();
}

void FriendCardSelectNotification::Reveal() {
    // LetTapAgain may have cleared the tap before the answer came; the first card then stands for
    // it.
    if (!tapped) tapped = views[0];
    content->SetText(Loca::Get("popup_friend_cardselect_turned", {{"card", offered[0]->Translation()}}));
    Service<ISoundManager>()->PlaySound(Sounds::CardTurn);
    // The other cards fill the remaining places in order. If the middle one was tapped, places 0,
    // 1 and 2 get offered[1], offered[0] and offered[2]. This needs as many views as cards, and
    // the tapped one among them.
    size_t next = 1;
    for (size_t place = 0; place < views.size(); ++place) {
        const bool isChosen = views[place].Get() == tapped.Get();
        const CardPointer& card = offered[isChosen ? 0 : next++];
        const auto part = card->GetCardInfo<CardPartInfo>();
        // A card part is shown as the card it can be redeemed for, if it has one; what the player
        // receives is still offered[0].
        views[place]->Reveal({.Card = part && part->RedeemCard ? part->RedeemCard : card, .Revealed = true});
    }
    const auto darkenOthers = [this] {  // Their shadows don't turn.
        for (size_t place = 0; place < views.size(); ++place) {
            // Overlays and views are matched by index, so both must be bound in the same order.
            darkOverlays[place]->SetActive(views[place].Get() != tapped.Get());
        }
    };
    After(BoosterCardViewModel::TurnTime, darkenOthers, "Darken");
    ShowEffectMessage sparkle(this, EffectType::CardFlipEffect);
    sparkle.Place = tapped->Host().Position();
    sparkle.Delay = BoosterCardViewModel::TurnTime;
    bus->Publish(sparkle);
    ShowButtons();
}

// --- A card of the player's choice

void FriendGiftNotification::Bind(Bindings& bind) {
    bind("Content", content)("Cards", cards)("OnCardSelected", &FriendGiftNotification::OnCardSelected);
}

void FriendGiftNotification::ProcessData(FriendGiftNotificationData& data) {
    BackendNotification::ProcessData(data);
    content->SetText(data.Content);
    cards.UpdateData(data.Cards);
    // Has to follow UpdateData, as it reads the card that each view was given.
    for (const auto* view : Host().GetAllBelow<CardViewModel>(true)) {  // A tap is the player's choice already.
        const VOCard& card = *view->Card();
        ToolTip::FindOrCreateToolTip(view->Host()).Text =
            card.Translation() + ToolTip::ToolTipBodyKeyword + card.Description();
    }
}

void FriendGiftNotification::OnCardSelected(SceneObject& control) {
    auto* data = dynamic_cast<FriendGiftNotificationData*>(GetData());
    const CardPointer* card = cards.ItemOf(control);
    // Once the popup is closing, a further tap can't replace the choice.
    if (!data || !card || Closing()) return;
    // Stored before Close, because SetFetched takes the choice from the data.
    data->SelectedCard = *card;
    Close();
}

void FriendGiftNotification::SetFetched() {
    constexpr double UntilCardIsThere = 2;  // Other praise would come between the choice and its card.
    const CardPointer card = DataOf<FriendGiftNotificationData>(*this).SelectedCard;
    PopupManager& popups = *PopupManager::Instance();
    // Without a choice nothing is sent or added, and the popup is put off.
    if (!card) return popups.PutOff(PopupPriority::PriorityLevelupCardselect);
    popups.LetWatch(UntilCardIsThere);
    // Captures the card and not the popup, so it needs nothing of the view when the answer comes.
    const auto receive = [card] {
        const Service<ICardManager> cards;
        cards->AddCard(*card, 1);
        // Fetched by id after AddCard, so that the card manager's own entry is celebrated and not
        // the one from the offer.
        CelebrateCard(cards->GetCard(card->Id));
    };
    Service<IBackendNotificationManager>()->SetNotificationFetched(id, Json::Object().Set("card", card->Id), this,
                                                                   receive);
}

// --- Presents

void GiftCardViewModel::Bind(Bindings& bind) { bind("Name", name)("CardVM", card); }

void GiftCardViewModel::SetData(const FriendGift& gift) {
    name->SetText(gift.Username);
    card->SetCard(gift.Card);
    ToolTip& explanation = ToolTip::FindOrCreateToolTip(Host());
    explanation.LocaKey = "tt_friends_gift_card_received";
    // These fill the places in the text behind LocaKey. The name goes in without markup, so that
    // it reads as plain text there.
    explanation.ManualReplacements = {{"byUser", WithoutMarkup(gift.Username)}, {"cardName", gift.Card->Translation()}};
}

void FriendGiftReceivedNotification::Bind(Bindings& bind) {
    bind("Content", content)("ContentTitle", contentTitle)("Gifts", gifts);
}

// The gifts are only shown here; nothing is added to the player's cards.
void FriendGiftReceivedNotification::ProcessData(FriendGiftReceivedNotificationData& data) {
    BackendNotification::ProcessData(data);
    content->SetText(data.Content);
    contentTitle->SetText(data.ContentTitle);
    gifts.UpdateData(data.Gifts);
}

}  // namespace Verantis::Pavilo
