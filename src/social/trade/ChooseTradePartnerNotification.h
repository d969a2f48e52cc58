/*
 * Lets the player pick a partner from one list in which everybody and single friends are the same
 * kind of item, an optional friend record. TradeFriendViewModel draws a row. FriendSelected traces
 * the pressed control back to its item and makes that the choice, which Partner() hands to whoever
 * opened the popup.
 */
#pragma once

#include <optional>

#include "social/friends/FriendRecords.h"
#include "ui/parts/ChoiceList.h"
#include "ui/popups/AbstractNotification.h"

namespace Verantis::Pavilo {

struct BuddiesChangedMessage;

using TradePartner = std::optional<Buddy>;  // None: everybody.

// The row for everybody comes with an empty partner, so a friend's data may be read only after a
// check.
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

// For whom an offer is: for everybody, or for one friend.
class ChooseTradePartnerNotification : public AbstractNotification<> {
public:
    TradePartner Partner() const { return partners.Chosen(); }
    void Bind(Bindings& bind) override;

protected:
    void Init() override;
    void ProcessData(INotificationData& data) override;

private:
    void OnBuddiesChanged(const BuddiesChangedMessage& message);
    void FriendSelected(SceneObject& control) { partners.Choose(partners.ItemOf(control)); }

    ChoiceList<ListProvider<TradeFriendViewModel, TradePartner>> partners;
};

}  // namespace Verantis::Pavilo
