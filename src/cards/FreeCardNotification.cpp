#include "cards/FreeCardNotification.h"

#include "cards/ICardManager.h"
#include "core/ILocalization.h"

namespace Verantis::Pavilo {

static const Views<FreeCardNotification> knownFreeCardNotification;

std::shared_ptr<INotificationData> FreeCardNotification::ExampleData() const {
    auto data = std::make_shared<FreeCardNotificationData>();
    data->Title = Loca::Get("gift_cards_popup_title");
    data->Cards = Service<ICardManager>()->GetUserCards();
    data->Cards.resize(std::min<size_t>(data->Cards.size(), 3));
    return data;
}

void FreeCardNotification::ProcessData(FreeCardNotificationData& data) {
    Service<IBackendNotificationManager>()->SetNotificationFetched(data.Id);
    // This is how they show up among the player's cards until the library tells how many there are.
    for (const CardPointer& card : data.Cards) card->ManuallyUnlocked = true;
    std::vector<CardPointer> tiles = data.Cards;
    if (tiles.size() % 2 == 1) {
        tiles.push_back(std::make_shared<VOCard>());
        tiles.back()->IsEmpty = true;
    }
    cards.UpdateData(tiles);
}

}  // namespace Verantis::Pavilo
