#include "cards/CardMessages.h"
#include "cards/parts/CardPartMessages.h"
#include "cards/parts/ICardPartManager.h"
#include "core/ServiceLocator.h"
#include "engine/layout/Bindings.h"
#include "engine/layout/Views.h"
#include "engine/widgets/Label.h"
#include "social/trade/CardPartTradeManager.h"
#include "social/trade/TradeMessages.h"

namespace Verantis::Pavilo {

// Lies on what leads to the trade, and counts what waits there: cards that can be made of their parts, and offers of
// friends:
//     <Badge view="TradeCounter"/>
class TradeCounter : public View {
public:
    void Bind(Bindings& bind) override { bind("Count", count); }
    void OnStarted() override {
        Show();
        const Service<IMessageBus> bus;
        if (!bus) return;  // A preview.
        bus->Subscribe<CardPartsRetrievedMessage>(this, [this](const auto&) { Show(); });
        bus->Subscribe<NewTradeOffersMessage>(this, [this](const auto&) { Show(); });
        bus->Subscribe<UserCardChangedMessage>(this, [this](const UserCardChangedMessage& message) {
            if (message.ChangedCard->HasCardInfo<CardPartInfo>()) Show();
        });
    }

private:
    void Show() {
        const Service<ICardPartManager> parts;
        const Service<CardPartTradeManager> trade;
        const size_t waiting = parts && trade ? parts->GetCompleteParts().size() + trade->NewOffers() : 0;
        Host().SetActive(waiting > 0);
        count->SetText(std::to_string(waiting));
    }

    Ref<Label> count;
};

static const Views<TradeCounter> knownTradeCounter;

}  // namespace Verantis::Pavilo
