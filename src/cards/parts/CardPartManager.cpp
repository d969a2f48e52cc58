/*
 * Tracks which catalogue cards are parts and how many the player holds, turns full sets into cards
 * and offers the missing parts for sale. A new catalogue is searched for parts, each is linked to
 * its whole card, and the back end is then asked for the holdings. Their arrival updates the
 * counts in the shared card objects, and comparing the full sets with those known before decides
 * which banners appear. Redeeming goes from banner to question to back end, and the answer either
 * updates the cards or has everything fetched again. Purchases go through the payment manager.
 */
#include "cards/parts/CardPartManager.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "backend/UserMessages.h"
#include "cards/CardImage.h"
#include "cards/CardMessages.h"
#include "cards/ICardManager.h"
#include "cards/UseCard.h"
#include "cards/parts/CardPartMessages.h"
#include "cards/parts/CardPartPayments.h"
#include "cards/parts/CardPartService.h"
#include "cards/parts/CompleteCardNotification.h"
#include "core/ILocalization.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "engine/base/Contains.h"
#include "engine/data/Text.h"
#include "store/IPaymentManager.h"
#include "ui/popups/BannerNotification.h"
#include "ui/popups/NotificationButton.h"
#include "ui/popups/StandardPopup.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Pavilo {

class TradeWindow;

static const Offer<ICardPartManager, CardPartManager> offerCardPartManager;

namespace {

constexpr double WorthOfDiamond = 250;  // Of a part, in the catalogue's own measure.
constexpr int LevelOfTrade = 4;         // The menu leads to the parts from then on.

// Null for a record without "redeem_card_id": that key is what makes a card a part, and the rest
// of this class recognises parts by the info made here.
std::shared_ptr<ICardInfo> ReadPartInfo(const Json& record) {
    if (!record["redeem_card_id"]) return nullptr;
    return std::make_shared<CardPartInfo>(record.As<CardPartInfo>());
}

template <class Condition>
std::vector<CardPointer> Select(const std::vector<CardPointer>& cards, Condition condition) {
    std::vector<CardPointer> selected;
    std::ranges::copy_if(cards, std::back_inserter(selected), condition);
    return selected;
}

const VOCard* WholeCard(const VOCard& part) {
    const auto info = part.GetCardInfo<CardPartInfo>();
    return info ? info->RedeemCard.get() : nullptr;
}

// Never negative: 12 held of 10 needed gives 0. A card without part info gives 0 too, so 0 alone
// does not prove a full set; GetCompleteParts therefore asks for the whole card first.
int Missing(const VOCard& part) {
    const auto info = part.GetCardInfo<CardPartInfo>();
    return info ? std::max(0, info->Parts - part.Count()) : 0;
}

}  // namespace

// Parts must be known as such before the first catalogue arrives.
CardPartManager::CardPartManager(IMessageBus* bus, CardPartService* service, ICardManager* cardManager,
                                 IPaymentManager* payments)
    : InitializableService(bus), service(service), cardManager(cardManager), payments(payments) {
    cardManager->RegisterCardInfoHandler(ReadPartInfo);
}

void CardPartManager::InitializeSelf() {
    // Forgets the known sets, so that the first holdings after a start serve as the basis for
    // comparison and raise no banners.
    complete.reset();
    Listen(service->getCardParts.OnComplete, &CardPartManager::ReceiveHoldings);
    Listen(service->getCardParts.OnError, &CardPartManager::OnProblem);
    StartedWith(service->getCardParts);
    Listen(service->redeemParts.OnComplete, &CardPartManager::OnRedeemed);
    Listen(service->redeemParts.OnError, [this](const WebError& error) {
        OnProblem(error);
        bus->Publish(UserCardsUpdateRequired(this));  // They may have become the card all the same.
    });
    Listen<UserCardsUpdateRequired>(&CardPartManager::RetrieveCardParts);
    Listen<UserCardChangedMessage>([this](const UserCardChangedMessage& message) {
        if (!message.ChangedCard->HasCardInfo<CardPartInfo>()) return;
        // The stored answer no longer matches the counts. Full sets are compared only once
        // holdings have arrived; doing it earlier would take unfinished counts as the basis, and
        // the real ones would then be announced as new.
        service->getCardParts.Outdate();
        if (complete) NoticeComplete();
    });
    Listen<LevelUp>([this](const LevelUp& message) {  // New players have had some from the beginning.
        // Only the step across the threshold counts: from 3 to 4 or from 2 to 5 tells of the full
        // sets, from 4 to 5 does not.
        if (message.OldLevel >= LevelOfTrade || message.NewLevel.Level < LevelOfTrade) return;
        for (const CardPointer& part : GetCompleteParts()) TellOfComplete(part, false);
    });
    Listen<AllCardsReceivedMessage>([this] {
        FindParts();
        RetrieveCardParts();
    });
    FindParts();
    RetrieveCardParts();
}

// --- The parts and what the player has of them

void CardPartManager::FindParts() {
    parts = Select(cardManager->GetCards(), [](const CardPointer& card) { return card->HasCardInfo<CardPartInfo>(); });
    for (const CardPointer& part : parts) {
        const auto info = part->GetCardInfo<CardPartInfo>();
        // Links the part to the whole card of this same catalogue, so this must run again for each
        // new one. The link is null if the catalogue lacks that card, which is why the filters
        // below check it.
        info->RedeemCard = cardManager->GetCard(info->RedeemCardId);
    }
}

void CardPartManager::RetrieveCardParts() { service->getCardParts(); }

void CardPartManager::ReceiveHoldings(const std::vector<UserHasCardData>& holdings) {
    for (const UserHasCardData& holding : holdings) {
        if (const CardPointer part = GetCard(holding.Id)) part->UpdateUserHasCardInfos(holding);
    }
    // The order matters: the counts must be in place before the sets are compared, and inNews is
    // read during that comparison, so it is cleared only afterwards and delays banners in this one
    // round. Listeners hear last, when everything is up to date.
    NoticeComplete();
    inNews = 0;
    bus->Publish(CardPartsRetrievedMessage(this));
}

// Serves failed fetching and failed redeeming alike, and also ends the waiting that
// OnRedeemConfirmed began.
void CardPartManager::OnProblem(const WebError& error) {
    Logger::Log("Card parts: " + error.message, LogLevel::Warning);
    bus->Publish(CardPartPurchaseFailedMessage(this));
    bus->Publish(ToggleWaitingForResponseMessage(this, false));
}

// Null for an unknown id and for a card that is not a part. It asks the card manager each time, so
// callers who kept only an id get the card of the current catalogue.
CardPointer CardPartManager::GetCard(int cardId) const {
    const CardPointer card = cardManager->GetCard(cardId);
    return card && card->HasCardInfo<CardPartInfo>() ? card : nullptr;
}

std::vector<CardPointer> CardPartManager::GetUserCardParts() const {
    return Select(parts, [](const CardPointer& part) { return part->Count() > 0; });
}

std::vector<CardPointer> CardPartManager::GetCompleteParts() const {
    return Select(GetUserCardParts(), [this](const CardPointer& part) {
        const VOCard* whole = WholeCard(*part);
        // Bones for the laboratory are left out, so no banner offers to redeem them; RedeemCard
        // still accepts them, with a question of its own.
        return whole && Missing(*part) == 0 && !FeedsLaboratory(*whole);
    });
}

// The museum's laboratory looks for genes in more bones of what stands in the zoo already: "fossil_dodo" for a "dodo".
bool CardPartManager::FeedsLaboratory(const VOCard& whole) const {
    constexpr std::string_view Skeleton = "fossil_";
    // Without a built whole card the answer is no, whatever the name. Otherwise the name is cut
    // after the prefix, and what remains must be the exact name of a card in the catalogue.
    if (whole.Built == 0 || !whole.Name.starts_with(Skeleton)) return false;
    return Contains(cardManager->GetCards(), whole.Name.substr(Skeleton.size()), &VOCard::Name);
}

std::vector<CardPointer> CardPartManager::FilterCards(std::optional<CardRarity> rarity,
                                                      const std::optional<std::vector<CardType>>& types,
                                                      bool ownedCardsOnly, const std::string& text,
                                                      bool onlyInTrade) const {
    const auto fits = [&](const CardPointer& part) {
        const VOCard* whole = WholeCard(*part);
        if (onlyInTrade && !part->InTrade) return false;
        if (ownedCardsOnly && part->Count() == 0) return false;
        if (rarity && part->Rarity != rarity) return false;
        // The player searches by the name of the whole card, so a part without one is found only
        // with an empty text.
        return text.empty() || (whole && NameContains(whole->Translation(), text));
    };
    std::vector<CardPointer> found = Select(parts, fits);
    // No list of types means no restriction, whereas an empty list yields nothing. With a list,
    // the result follows the order of its types, and within a type the order of the catalogue;
    // parts without a whole card drop out.
    if (!types) return found;
    std::vector<CardPointer> sorted;
    for (const CardType type : *types) {
        std::ranges::copy_if(found, std::back_inserter(sorted), [type](const CardPointer& part) {
            const VOCard* whole = WholeCard(*part);
            return whole && whole->Type == type;
        });
    }
    return sorted;
}

// --- Parts become the card

void CardPartManager::NoticeComplete() {
    // Leaves an empty set behind and fills it afresh. If 3 and 7 were complete before and 3 and 9
    // are now, only 9 is announced; 7 is forgotten, so it is announced again once it is refilled.
    // MarkTold enters an id beforehand to keep it quiet here.
    const std::optional<std::set<int>> before = std::exchange(complete, std::set<int>());
    for (const CardPointer& part : GetCompleteParts()) {
        complete->insert(part->Id);
        const bool isNew = before && !before->contains(part->Id);
        if (isNew) TellOfComplete(part, true);
    }
}

// The parts lie where the player trades them, and may not be noticed.
void CardPartManager::TellOfComplete(const CardPointer& part, bool isPraise) {
    // NoticeComplete has already noted the part by now, so it does not repeat the banner after the
    // window closes.
    if (Navigator::IsOpen(TypeId::Of<TradeWindow>())) return;
    const auto info = part->GetCardInfo<CardPartInfo>();
    // Not checked for null: callers pass only parts from GetCompleteParts, which have a whole
    // card.
    const CardPointer whole = info->RedeemCard;
    const auto isOver = [this, id = part->Id] {  // There may be another catalogue by then.
        const CardPointer now = GetCard(id);
        return !now || Missing(*now) > 0;
    };
    ShowPopupMessage banner =
        InvitingBanner(this,
                       {.Title = Loca::Get("trade_popup_redeem_parts_title"),
                        .Content = Loca::Get("trade_popup_redeem_parts_collected",
                                             {{"amount", info->Parts}, {"card", whole->Translation()}}),
                        .Picture = CardImage::Of(whole),
                        .Priority = PopupPriority::PriorityBuffs,
                        .IsPraise = isPraise,
                        .IsOver = isOver},
                       [this, isOver, id = part->Id] {
                           // Asked again at the click, since the parts may have been spent while
                           // the banner was waiting.
                           if (!isOver()) RedeemCard(id);
                       });
    constexpr double TimeForNews = 12;
    // Set by LetNewsGoFirst: the banner for this part holds back so that the other news is seen
    // before it.
    if (inNews == part->Id) banner.SetDelay(TimeForNews);
    bus->Publish(banner);
}

void CardPartManager::RedeemCard(int cardId) {
    const CardPointer part = GetCard(cardId);
    if (!part) return;
    const auto info = part->GetCardInfo<CardPartInfo>();
    const auto redeem = [this, part](auto&) { OnRedeemConfirmed(part); };
    const bool isBone = info->RedeemCard && FeedsLaboratory(*info->RedeemCard);
    const char* question = isBone ? "trade_popup_redeem_bones_text" : "trade_popup_redeem_parts_text";
    bus->Publish(Popup(this,
                       {.Title = Loca::Get("trade_popup_redeem_parts_title"),
                        .Content = Loca::Get(question, {{"amount", info->Parts}}),
                        .Picture = CardImage::Of(info->RedeemCard)},
                       {TextButton("alert_button_yes", redeem), TextButton("alert_button_no")}));
}

void CardPartManager::OnRedeemConfirmed(const CardPointer& part) {
    // Both outcomes end this waiting: OnRedeemed after an answer, OnProblem after an error.
    bus->Publish(ToggleWaitingForResponseMessage(this, true, ToggleWaitingForResponseMessage::Redeem));
    service->redeemParts(part->Id);
}

void CardPartManager::OnRedeemed(const RedeemPartsResponse& answer) {
    const CardPointer part = answer.Success ? GetCard(answer.PartCardId) : nullptr;
    // Counts are changed here only if the answer is complete; otherwise the holdings are fetched
    // again instead of being guessed. The new card is added before it is looked up, as the
    // celebration needs the card manager's own object.
    if (part && answer.NewCard && answer.NewPartCount) {
        cardManager->AddCardFromServer(*answer.NewCard);
        part->SetCount(*answer.NewPartCount);
        if (const CardPointer card = cardManager->GetCard(answer.NewCard->Id)) CelebrateCard(card);
    } else {
        bus->Publish(UserCardsUpdateRequired(this));
    }
    if (part) bus->Publish(CardRedeemedMessage(this, part));
    bus->Publish(ToggleWaitingForResponseMessage(this, false));
}

// --- The missing ones are for sale

VOPrice CardPartManager::GetCompletePrice(const VOCard& card) const {
    // Rounded up, so that a remainder still costs a whole unit: 3 missing parts at a sell price of
    // 100 are worth 300, and 300 / 250 = 1.2 becomes 2. With nothing missing the price is 0.
    const double worth = static_cast<double>(card.Price.SellPrice) * Missing(card);
    return {.Price = static_cast<int64_t>(std::ceil(worth / WorthOfDiamond)), .Kind = Currency::Premium};
}

void CardPartManager::AskToCompleteCard(const CardPointer& card) {
    if (Missing(*card) == 0) return;
    auto data = std::make_shared<CompleteCardNotificationData>();
    data->Title = Loca::Get("purchase_complete_card_parts_title");
    data->Content = Loca::Get("purchase_complete_card_parts_content");
    data->Card = card;
    data->Price = GetCompletePrice(*card);
    const auto buy = [this, card](auto&) { CompleteCard(card); };
    // Declining leads to a second question, whose "no" comes back here; only its "yes", which has
    // no action, ends the round without a purchase.
    const auto hesitate = [this, card](auto&) { AskToForgoCard(card); };
    bus->Publish(Popup<CompleteCardNotification>(
        this, data, {{TextButton("alert_button_yes", buy), TextButton("alert_button_no", hesitate)}}));
}

// Whoever would rather not leaves it at that; the other answer brings the offer back.
void CardPartManager::AskToForgoCard(const CardPointer& card) {
    const auto offerAgain = [this, card](auto&) { AskToCompleteCard(card); };
    bus->Publish(Popup(this,
                       {.Title = Loca::Get("title_complete_card_2"),
                        .Content = Loca::Get("label_complete_card_2"),
                        .Picture = CardImage::Of(card),
                        .Price = GetCompletePrice(*card)},
                       {TextButton("alert_button_no", offerAgain), TextButton("alert_button_yes")}));
}

void CardPartManager::CompleteCard(const CardPointer& card) {
    // Checked again because parts may have arrived while the question was open; the price, too, is
    // worked out from the present count.
    if (Missing(*card) == 0) return;
    payments->ExecuteRequest(std::make_shared<CompleteCardPartsRequest>(card, GetCompletePrice(*card)));
}

}  // namespace Verantis::Pavilo
