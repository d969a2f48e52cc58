#pragma once

#include "cards/CardNotifications.h"
#include "cards/CardViewModel.h"
#include "ui/parts/SwipeList.h"

namespace Verantis::Pavilo {

// The back end has given cards to the player.
class FreeCardNotification : public BackendNotification<FreeCardNotificationData> {
public:
    void Bind(Bindings& bind) override { bind("Cards", cards); }
    std::shared_ptr<INotificationData> ExampleData() const override;

protected:
    void ProcessData(FreeCardNotificationData& data) override;
    void SetFetched() override {}  // They are the player's already, however the popup closes.

private:
    SwipeListContentProvider<CardViewModel, CardPointer> cards;
};

}  // namespace Verantis::Pavilo
