#pragma once

#include "cards/CardNotifications.h"
#include "ui/popups/AbstractNotification.h"

namespace Verantis::Pavilo {

class CardImage;

// What the player should know before they buy or save up for it, such as that an animal has no home yet. Or empty.
std::string AdviceOn(const VOCard& card);

class BuyCardNotification : public AbstractNotification<BuyCardNotificationData> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(BuyCardNotificationData& data) override;

private:
    void UpdatePrice();

    BuyCardNotificationData* data = nullptr;  // Of the current showing.
    Ref<CardImage> image;
    Ref<Label> text, pieces;
    Ref<AmountPicker> amount;
    Ref<CurrencyLabel> price;
};

}  // namespace Verantis::Pavilo
