/*
 * Maps the JSON of the account and of buffs to their records, and derives what depends on the
 * clock or on the state of the name. The keys must match those of the back end, also where their
 * style differs.
 */
#include "backend/UserRecords.h"

#include "core/ILocalization.h"
#include "engine/app/Application.h"

namespace Verantis::Core {

std::string GetAccountSettingsResponse::Username() const {
    return UsernameValidated ? StoredUsername : Loca::Get("username_placeholder");
}

// ReceivedAt is not among the fields: whoever takes the answer must set it, or ServerTime() is
// wrong.
void GetAccountSettingsResponse::Fields(JsonFields& json) {
    json("id", Id)("email", Email)("role", Role)("username", StoredUsername)("username_validated", UsernameValidated);
    json("friend_feature_enabled", FriendFeatureEnabled)("avatar_id", AvatarId)("type", Type);
    json("is_verified", IsVerified)("v_bonus_done", VerificationBonusReceived)("hasPaidPremium", HasPaidPremium);
    json("timezone", Timezone)("language_code", LanguageCode)("sound_enabled", SoundEnabled);
    json("graphic_settings_animations_off", AnimationsDisabled)("graphic_settings_vivarium_off", VivariumDisabled);
    json("graphic_settings_visitor_cap", VisitorCapLevel)("invite_enabled", AllowFriendRequests);
    json("profilepage", ProfilePageEnabled)("display_premium_popup", DisplayPremiumPopup);
    json("allowMiniquestsFinished", AllowMiniquestsFinished);
    json("system_notification_filter", SystemNotificationFilterLevel);
    json("popup_notification_filter", PopupNotificationFilterLevel);
    json("pushNotificationFilter", PushNotificationFilter)("now_timestamp", ServerUnixTime);
}

// Adds the time since the answer came. With ServerUnixTime 1000, ReceivedAt 50 and RealTime() 80
// it gives 1030.
DateTime GetAccountSettingsResponse::ServerTime() const { return ServerDateTime().AddSeconds(RealTime() - ReceivedAt); }

void VOBuff::Fields(JsonFields& json) {
    // The seconds left become a point in time as they are read, so Remaining() counts down without
    // another call. The written date stays text.
    json("buff", Identifier)("factor", Factor)("expire", ExpireDate)("delta_expire", Expires, DeltaTime::FromNow);
}

}  // namespace Verantis::Core
