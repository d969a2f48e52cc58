#pragma once

#include <optional>

#include "social/friends/FriendRecords.h"
#include "ui/parts/ListProvider.h"
#include "ui/popups/AbstractNotification.h"
#include "ui/popups/StandardNotificationData.h"

namespace Verantis::Pavilo {

struct BuddiesChangedMessage;

using TradePartner = std::optional<Buddy>;  // None: everybody.

class TradeFriendViewModel : public ViewModelBehavior {
public:
    void SetData(const TradePartner& partner);
    void SetSelected(bool value);
    void Bind(Bindings& bind) override;

private:
    Ref<Label> name, noTrain, level;
    Ref<Image> avatar;
    Ref<SceneObject> levelBase, selectedFrame;
    Ref<Button> choice;
};

class ChooseTradePartnerNotificationData : public StandardNotificationData {
public:
    TradePartner Partner;  // Whom the player has chosen.
};

// For whom an offer is: for everybody, or for one friend.
class ChooseTradePartnerNotification : public AbstractNotification<ChooseTradePartnerNotificationData> {
public:
    void Bind(Bindings& bind) override;

protected:
    void Init() override;
    void ProcessData(ChooseTradePartnerNotificationData& data) override;

private:
    void OnBuddiesChanged(const BuddiesChangedMessage& message);
    void FriendSelected(SceneObject& control);
    void Select(const TradePartner& partner);

    ListProvider<TradeFriendViewModel, TradePartner> partners;
};

}  // namespace Verantis::Pavilo
