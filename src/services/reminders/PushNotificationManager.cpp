/*
 * Turns messages from the game into reminders on the device. An Add message is checked against the
 * player's switch for its kind, given its texts and handed over; any other action clears all
 * reminders. Starting up clears them too, so the device holds only what this run has added.
 */
#include "services/reminders/PushNotificationManager.h"

#include "core/ILocalization.h"
#include "core/Logger.h"
#include "core/ServiceManager.h"
#include "engine/data/Text.h"
#include "engine/device/DesktopReminders.h"

namespace Verantis::Pavilo {

static const Offer<Reminders, DesktopReminders> offerDevice;
static const Offer<PushNotificationManager> offerPushNotificationManager;

namespace {

constexpr const char* ChannelId = "channel_id";

// The switch in the settings that it obeys.
PushNotificationsFilter KindOf(PushNotificationType type) {
    // Several types share one switch, so turning off Employees silences finished buildings and
    // full registers alike.
    switch (type) {
        using enum PushNotificationType;
        case BreedingFinished:
            return PushNotificationsFilter::Animals;
        case ConstructionFinished:
        case FollowUpActionDone:
        case ContractFinishedSoon:
        case RegisterFull:
            return PushNotificationsFilter::Employees;
        case CalendarAnnouncement:
        case SeasonalEventAnnouncement:
        case MiniEventAnnouncement:
            return PushNotificationsFilter::Events;
        case CashbackAnnouncement:
        case HotDealAnnouncement:
        case PaymentAction:
            return PushNotificationsFilter::Offers;
        default:
            // A type that is not listed above obeys the switch for news, so a new one needs its
            // own case to obey another.
            return PushNotificationsFilter::News;
    }
}

}  // namespace

void PushNotificationManager::InitializeSelf() {
    // The channel is set up before the listener, because each reminder added later names it.
    device->AddChannel(ChannelId, "default", "Notifications");
    Listen<PushNotificationMessage>(&PushNotificationManager::OnPushNotificationMessage);
    device->RemoveAll();  // Those of an earlier run.
}

void PushNotificationManager::OnPushNotificationMessage(const PushNotificationMessage& message) {
    if (message.Action == PushNotificationMessage::ActionType::Add) return AddNotification(message);
    // This takes away every reminder, not just those of the message's type.
    device->RemoveAll();
}

void PushNotificationManager::AddNotification(const PushNotificationMessage& message) {
    // The switch is asked when the reminder is added; those already handed over are not looked at
    // again here.
    if (!settings->WantsMessages(KindOf(message.Type))) return;
    const std::string type = EnumName(message.Type);
    Logger::Log("[PushNotification:] Add: " + type + " in " + std::to_string(message.Delay) + "sec.");
    // The texts are found by the type's name in lower case: BreedingFinished looks for
    // "push_notification_title_breedingfinished". A new type needs a title and a description under
    // such keys.
    device->Add({.Title = Loca::Get("push_notification_title_" + LowerCase(type)),
                 .Text = Loca::Get("push_notification_description_" + LowerCase(type)),
                 .Delay = message.Delay,
                 .Number = message.BadgeNumber,
                 .SmallIcon = "icon_small",
                 .LargeIcon = "icon_large",
                 .Channel = ChannelId});
}

}  // namespace Verantis::Pavilo
