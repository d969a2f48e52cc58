/*
 * Fills two popups about trade from their data objects. In both, ProcessData passes the text to a
 * label and the pair of cards on to a TradedCardsViewModel, which sets the two card views and
 * their subtitles. Bind ties the members to names in the view and has to come first, as the other
 * methods use those members unchecked. The sample data of both popups comes from one template.
 */
#include "social/trade/TradePopups.h"

#include "cards/CardViewModel.h"
#include "cards/parts/ICardPartManager.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Label.h"
#include "social/trade/TradeRecords.h"
#include "ui/parts/CurrencyLabel.h"

namespace Verantis::Pavilo {

static const Views<TradedCardsViewModel, TradeNotification, TradeBackendNotification> knownTradePopups;

namespace {

// Data needs a Title, a Content and Cards. The list of parts must not be empty, because front() is
// taken from it unchecked. The requested side is a random part of the same rarity as that first
// part.
template <class Data>
std::shared_ptr<INotificationData> Example() {
    const CardPointer part = Service<ICardPartManager>()->AllCardParts().front();
    auto data = std::make_shared<Data>();
    data->Title = Loca::Get("trade_accept_offer_confirm_headline");
    data->Content = Loca::Get("trade_accept_offer_confirm");
    data->Cards = {part, RandomPart(*part), Loca::Get("trade_traded_card"), Loca::Get("trade_gained_card")};
    return data;
}

}  // namespace

void TradedCardsViewModel::Bind(Bindings& bind) {
    bind("OfferedCard", offeredCard)("RequestedCard", requestedCard);
    bind("LeftSubTitle", leftSubTitle)("RightSubTitle", rightSubTitle);
}

void TradedCardsViewModel::SetData(const TradedCards& cards) {
    offeredCard->SetCard(cards.Offer);
    requestedCard->SetCard(cards.Request);
    leftSubTitle->SetText(cards.LeftSubTitle);
    // Set both ways, so a label hidden for one pair comes back when the next pair has a text.
    leftSubTitle->SetShown(!cards.LeftSubTitle.empty());
    rightSubTitle->SetText(cards.RightSubTitle);
    rightSubTitle->SetShown(!cards.RightSubTitle.empty());
}

void TradeNotification::Bind(Bindings& bind) {
    bind("Content", content)("Cards", cards)("Price", price)("Costs", costs)("CloseButton", closeButton);
}

std::shared_ptr<INotificationData> TradeNotification::ExampleData() const { return Example<TradeNotificationData>(); }

void TradeNotification::ProcessData(TradeNotificationData& data) {
    content->SetText(data.Content);
    cards->SetData(data.Cards);
    costs->SetActive(data.Price.has_value());
    // Without a price the label keeps its former value, and only costs is switched off.
    if (data.Price) price->SetPrice(*data.Price);
    closeButton->SetShown(data.Closes);
}

void TradeBackendNotification::Bind(Bindings& bind) { bind("Content", content)("Cards", cards); }

std::shared_ptr<INotificationData> TradeBackendNotification::ExampleData() const {
    return Example<TradeBackendNotificationData>();
}

void TradeBackendNotification::ProcessData(TradeBackendNotificationData& data) {
    // This override replaces the one of the base, so the base has to be called here for its share
    // of the data.
    BackendNotification::ProcessData(data);
    content->SetText(data.Content);
    cards->SetData(data.Cards);
}

}  // namespace Verantis::Pavilo
