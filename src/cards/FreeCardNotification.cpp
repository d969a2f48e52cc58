#include "cards/FreeCardNotification.h"

#include "cards/CardMessages.h"

namespace Verantis::Pavilo {

static const Views<FreeCardNotification> known;

void FreeCardNotification::ProcessData(FreeCardNotificationData& data) {
    Service<IBackendNotificationManager>()->SetNotificationFetched(data.Id);
    // This is how they show up among the player's cards until the library tells how many there are.
    for (const CardPointer& card : data.Cards) card->ManuallyUnlocked = true;
    bus->Publish(UserCardsUpdateRequired(this));
    std::vector<CardPointer> tiles = data.Cards;
    if (tiles.size() % 2 == 1) {
        tiles.push_back(std::make_shared<VOCard>());
        tiles.back()->IsEmpty = true;
    }
    cards.UpdateData(tiles);
}

}  // namespace Verantis::Pavilo
