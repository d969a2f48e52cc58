#pragma once

#include "cards/CardNotifications.h"
#include "ui/popups/AbstractNotification.h"

namespace Verantis::Pavilo {

class CardImage;

class BuyCardNotification : public AbstractNotification<BuyCardNotificationData> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(BuyCardNotificationData& data) override;

private:
    void IncreaseAmount() { SetAmount(data->Amount + 1); }
    void DecreaseAmount() { SetAmount(data->Amount - 1); }
    void AmountLabelChanged();
    void SetAmount(int64_t value);
    void UpdatePrice();

    BuyCardNotificationData* data = nullptr;  // Of the current showing.
    Ref<CardImage> image;
    Ref<Label> text;
    Ref<TextInput> textInput;
    Ref<Widget> amountChoice;
    Ref<CurrencyLabel> price;
};

}  // namespace Verantis::Pavilo
