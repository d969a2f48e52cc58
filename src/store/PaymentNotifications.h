#pragma once

#include <string>
#include <vector>

#include "cards/Card.h"
#include "engine/data/DateTime.h"
#include "engine/data/OrderedMap.h"
#include "ui/popups/BackendNotification.h"

// What the popups about real money show. Each stands beside the name of its view.
namespace Verantis::Pavilo {

class PaymentSuccessfulNotification;
class PaymentSuccessfulNotificationData : public BackendNotificationData {
public:
    OrderedMap<int, int> Cards;  // That came with the diamonds: counts by card id.
    std::string CardsTitle;
};

struct PaymentSelectionEntryData {
    int GroupId = 0;
    OrderedMap<int, int> Cards;  // Counts by card id.
};

// The purchase brings one of several packages of cards: the player chooses.
class PaymentSelectionNotification;
class PaymentSelectionNotificationData : public BackendNotificationData {
public:
    std::vector<PaymentSelectionEntryData> Entries;
    int Coins = 0;  // Diamonds, in fact.
};

// Which cards come with a package of the store.
class PaymentSelectionInfoNotification;
class PaymentSelectionInfoNotificationData : public INotificationData {
public:
    std::vector<PaymentSelectionEntryData> Entries;
};

// Pictures of payment events are painted for some languages; everybody else gets the English one.
class FullscreenPaymentEventLanguageHelper {
public:
    static std::string GetLanguageCode(const std::string& language);  // By its English name: "DE".
};

class FullscreenPaymentEventNotification;
class FullscreenPaymentEventNotificationData : public INotificationData {
public:
    std::string EventName;
    DateTime EventStartDate;  // Universal time, by the clock of the back end.
    DateTime EventEndDate;

    bool ShowWhenWindowOpen() const override { return false; }
    // Short events show their end from the beginning, others in their last days.
    bool UseEndImage() const;
    std::string EventImagePath() const;  // Below the address of the content.

    // Each picture of an event shows itself once.
    bool WasShown() const;
    void RememberShown() const;

private:
    std::string ShownPicture() const;
};

}  // namespace Verantis::Pavilo
