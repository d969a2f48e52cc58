/*
 * Defines the message with which game code asks for a reminder to be scheduled, cancelled or
 * cleared, and the kinds of reminder there are. The message only carries data: the constructor
 * stores what it is given without checking whether the values fit the action.
 */
#pragma once

#include "core/MessageBus.h"
#include "engine/data/EnumNames.h"

namespace Verantis::Core {

// The values count up from 0, so ConstructionFinished is 10. A type inserted in the middle shifts
// the number of each one after it.
enum class PushNotificationType {
    LoginReminder1,
    LoginReminder2,
    LoginReminder3,
    LoginReminder5,
    LoginReminder7,
    LoginReminder10,
    LoginReminder14,
    LoginReminder30,
    LoginReminder60,
    LoginReminder90,
    ConstructionFinished,
    BreedingFinished,
    CalendarAnnouncement,
    SeasonalEventAnnouncement,
    CashbackAnnouncement,
    HotDealAnnouncement,
    MiniEventAnnouncement,
    FollowUpActionDone,
    AchievementDone,
    ContractFinishedSoon,
    RegisterFull,
    FunNews,
    PaymentAction,
    Test,
    All,
};
// Repeats the enumerators by hand; whoever adds or renames one above has to do the same here.
ENUM_NAMES(PushNotificationType, LoginReminder1, LoginReminder2, LoginReminder3, LoginReminder5, LoginReminder7,
           LoginReminder10, LoginReminder14, LoginReminder30, LoginReminder60, LoginReminder90, ConstructionFinished,
           BreedingFinished, CalendarAnnouncement, SeasonalEventAnnouncement, CashbackAnnouncement, HotDealAnnouncement,
           MiniEventAnnouncement, FollowUpActionDone, AchievementDone, ContractFinishedSoon, RegisterFull, FunNews,
           PaymentAction, Test, All)

// Asks the device to remind the player later, or to forget that.
class PushNotificationMessage : public MessageBase {
public:
    enum class ActionType { Add = 0, Cancel = 1, Clear = 2 };  // Schedule one; cancel scheduled, clear delivered ones.

    // Delay and badge have defaults, so a Cancel or Clear can be sent with the type alone.
    PushNotificationMessage(Object* sender, ActionType action, PushNotificationType type, double delaySeconds = 0,
                            int badgeNumber = 0)
        : MessageBase(sender), Action(action), Type(type), Delay(delaySeconds), BadgeNumber(badgeNumber) {}
    ActionType Action;
    PushNotificationType Type;
    // In seconds: a reminder for the next day has 86400.
    double Delay;
    int BadgeNumber;
};

}  // namespace Verantis::Core
