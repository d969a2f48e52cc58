/*
 * Builds the value row for gained experience from a formatted number and a localized description.
 */
#include "ui/popups/StandardNotificationData.h"

#include "core/ILocalization.h"

namespace Verantis::Core {

PopupDisplayData PopupDisplayData::Experience(int64_t gained) {
    return {ValueTypes::Xp, StringUtils::FormatNumber(gained), Loca::Get("popup_achievement_granted_xp", {{"xp", ""}})};
}

}  // namespace Verantis::Core
