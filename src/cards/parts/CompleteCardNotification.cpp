/*
 * Fills the popup about buying missing parts: text, card and price all come from one data object.
 * The price has to be set in it, since ProcessData takes its value without a fallback.
 */
#include "cards/parts/CompleteCardNotification.h"

#include "cards/CardViewModel.h"
#include "cards/parts/ICardPartManager.h"
#include "engine/widgets/Label.h"
#include "ui/parts/CurrencyLabel.h"

namespace Verantis::Pavilo {

static const Views<CompleteCardNotification> knownCompleteCardNotification;

void CompleteCardNotification::Bind(Bindings& bind) { bind("Content", text)("Card", card)("Price", price); }

// Needs a catalogue with at least one part in it, because it takes the first one and asks for its
// price.
std::shared_ptr<INotificationData> CompleteCardNotification::ExampleData() const {
    const Service<ICardPartManager> parts;
    auto data = std::make_shared<CompleteCardNotificationData>();
    data->Content = Loca::Get("purchase_complete_card_parts_content");
    data->Card = parts->AllCardParts().front();
    data->Price = parts->GetCompletePrice(*data->Card);
    return data;
}

void CompleteCardNotification::ProcessData(CompleteCardNotificationData& data) {
    text->SetText(data.Content);
    card->SetCard(data.Card);
    price->SetPrice(data.Price.value());
}

}  // namespace Verantis::Pavilo
