/*
 * Declares the popup that offers the missing parts and the data that it shows. The data adds only
 * the part; text and price are inherited from the general notification data.
 */
#pragma once

#include "ui/popups/AbstractNotification.h"
#include "ui/popups/Popups.h"

namespace Verantis::Pavilo {

class CardViewModel;
class VOCard;

class CompleteCardNotificationData : public INotificationData {
public:
    std::shared_ptr<VOCard> Card;  // The part.
};

// Asks whether to buy the parts that are missing.
class CompleteCardNotification : public AbstractNotification<CompleteCardNotificationData> {
public:
    void Bind(Bindings& bind) override;
    std::shared_ptr<INotificationData> ExampleData() const override;

protected:
    void ProcessData(CompleteCardNotificationData& data) override;

private:
    Ref<Label> text;
    Ref<CardViewModel> card;
    Ref<CurrencyLabel> price;
};

}  // namespace Verantis::Pavilo
