#include "cards/CardMessages.h"
#include "cards/parts/CardPartMessages.h"
#include "cards/parts/ICardPartManager.h"
#include "core/ServiceLocator.h"
#include "engine/layout/Bindings.h"
#include "engine/layout/Views.h"
#include "engine/widgets/Label.h"

namespace Verantis::Pavilo {

// Lies on what leads to the parts, and counts the cards that can be made of them:
//     <Badge view="CompletePartsCounter"/>
class CompletePartsCounter : public View {
public:
    void Bind(Bindings& bind) override { bind("Count", count); }
    void OnStarted() override {
        Show();
        const Service<IMessageBus> bus;
        if (!bus) return;  // A preview.
        bus->Subscribe<CardPartsRetrievedMessage>(this, [this](const auto&) { Show(); });
        bus->Subscribe<UserCardChangedMessage>(this, [this](const UserCardChangedMessage& message) {
            if (message.ChangedCard->HasCardInfo<CardPartInfo>()) Show();
        });
    }

private:
    void Show() {
        const Service<ICardPartManager> parts;
        const size_t cards = parts ? parts->GetCompleteParts().size() : 0;
        Host().SetActive(cards > 0);
        count->SetText(std::to_string(cards));
    }

    Ref<Label> count;
};

static const Views<CompletePartsCounter> knownCompletePartsCounter;

}  // namespace Verantis::Pavilo
