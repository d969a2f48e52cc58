/*
 * Turns the card numbers and counts of a purchase into rows of pictures and texts. An entry looks
 * its cards up once and uses the result for both the list and the description, so the two agree on
 * which cards are known.
 */
#include "store/PaymentCards.h"

#include "cards/CardImage.h"
#include "cards/ICardManager.h"
#include "core/ServiceLocator.h"
#include "engine/widgets/Label.h"

namespace Verantis::Pavilo {

static const Views<PaymentCardReward, PaymentInfoEntry> knownPaymentCards;

std::string RewardCards::Text() const { return std::to_string(Count) + "x " + Card->Translation(); }

std::vector<RewardCards> FindRewardCards(const OrderedMap<int, int>& counts) {
    std::vector<RewardCards> found;
    for (const auto& [id, count] : counts) {
        if (const CardPointer card = Service<ICardManager>()->GetCard(id)) found.push_back({card, count});
    }
    return found;
}

void PaymentCardReward::Bind(Bindings& bind) { bind("Image", image)("Label", label); }

void PaymentCardReward::SetData(const RewardCards& cards) {
    image->SetCard(cards.Card);
    label->SetText(cards.Text());
}

void PaymentInfoEntry::Bind(Bindings& bind) {
    bind("Separator", separator)("Cards", cards)("Description", description);
}

void PaymentInfoEntry::SetAlternative(bool value) { separator->SetActive(value); }

void PaymentInfoEntry::SetData(const PaymentSelectionEntryData& data) {
    const std::vector<RewardCards> found = FindRewardCards(data.Cards);
    cards.UpdateData(found);
    // Counts kinds, not pieces: three of the same card still get a description, two different ones
    // get none. A card that was left out doesn't count.
    description->SetShown(found.size() == 1);
    if (found.size() == 1) description->SetText(found.front().Card->ReplacedDescription());
}

}  // namespace Verantis::Pavilo
