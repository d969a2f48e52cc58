#pragma once

#include "cards/Card.h"
#include "store/PaymentNotifications.h"
#include "ui/ViewModelBehavior.h"
#include "ui/parts/ListProvider.h"

namespace Verantis::Pavilo {

class CardImage;

// Some cards of one kind that come with a purchase.
struct RewardCards {
    CardPointer Card;
    int Count = 0;
    std::string Text() const;  // "2x Lion"
};
// Cards that this client doesn't know are left out.
std::vector<RewardCards> FindRewardCards(const OrderedMap<int, int>& counts);

class PaymentCardReward : public ViewModelBehavior {
public:
    static constexpr const char* Frame = "Column";
    void SetData(const RewardCards& cards);
    void Bind(Bindings& bind) override;

private:
    Ref<CardImage> image;
    Ref<Label> label;
};

// A group of such cards with all that is to be known about them.
class PaymentInfoEntry : public ViewModelBehavior {
public:
    static constexpr const char* Frame = "Column";
    void SetData(const PaymentSelectionEntryData& data);
    void SetAlternative(bool value);  // To the group before it: only one of them comes.
    void Bind(Bindings& bind) override;

private:
    Ref<SceneObject> separator;
    ListProvider<PaymentCardReward, RewardCards> cards;
    Ref<Label> description;  // Of a card that is alone.
};

}  // namespace Verantis::Pavilo
