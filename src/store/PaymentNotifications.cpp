/*
 * Chooses the picture of a payment event and tells whether it has been announced. The path is
 * built from the event's name, the language and the state of the event, and together with the
 * start date it becomes the mark that WasShown looks up and RememberShown stores.
 */
#include "store/PaymentNotifications.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <utility>

#include "backend/IUserManager.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "ui/popups/Announcements.h"

namespace Verantis::Pavilo {

static constexpr const char* ShownKey = "payment_event_shown";

std::string FullscreenPaymentEventLanguageHelper::GetLanguageCode(const std::string& language) {
    static constexpr std::array<std::pair<const char*, const char*>, 7> Painted{{
        {"Czech", "CS"},
        {"German", "DE"},
        {"French", "FR"},
        {"Hungarian", "HU"},
        {"Dutch", "NL"},
        {"Polish", "PL"},
        {"Russian", "RU"},
    }};
    const auto found = std::ranges::find(Painted, language, &std::pair<const char*, const char*>::first);
    return found == Painted.end() ? "EN" : found->second;
}

// True for an event of 5 days from its first day, and for one of 30 days once fewer than 8 are
// left.
bool FullscreenPaymentEventNotificationData::UseEndImage() const {
    constexpr int64_t LastDays = 8;
    const DateTime now = Service<IUserManager>()->ServerTime();
    return std::abs((EventEndDate - EventStartDate).Days()) < LastDays ||
           std::abs((EventEndDate - now).Days()) < LastDays;
}

std::string FullscreenPaymentEventNotificationData::EventImagePath() const {
    const std::string language = FullscreenPaymentEventLanguageHelper::GetLanguageCode(Loca::Language());
    return "images/advert/payment_events/" + EventName + "/" + EventName + "_" + language +
           (UseEndImage() ? "_end" : "") + ".jpg";
}

// The date lets an event that returns under the same name show itself again. The path changes with
// "_end", so the closing picture counts as a new one.
std::string FullscreenPaymentEventNotificationData::ShownPicture() const {
    return EventStartDate.Format("yyyy-MM-dd ") + EventImagePath();
}

bool FullscreenPaymentEventNotificationData::WasShown() const { return WasAnnounced(ShownKey, ShownPicture()); }
void FullscreenPaymentEventNotificationData::RememberShown() const { RememberAnnounced(ShownKey, ShownPicture()); }

}  // namespace Verantis::Pavilo
