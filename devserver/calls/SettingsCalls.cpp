/*
 * Stores the player's settings in the "account" object of their state and answers whether the
 * change was accepted. Simple switches share one handler; the others check or translate their
 * value first. A refused value changes nothing.
 */
#include "devserver/Calls.h"
#include "devserver/Catalogue.h"

namespace DevServer {

namespace {

JsonObject& Account(Request& request) { return Object(request.State(), "account"); }

// The player may switch it as they like.
void AddSwitch(Calls& calls, const char* method, const char* setting) {
    // The handler keeps the pointer to the setting's name, not a copy, so callers must pass text
    // that lasts, such as literals.
    calls.Add("user", method, [setting](Request& request, bool value) {
        Account(request)[setting] = value;
        return true;
    });
}

bool ChangeVisitorCap(Request& request, int64_t level) {
    constexpr int64_t None = 1, High = 3;
    if (level < None || level > High) return false;
    Account(request)["graphic_settings_visitor_cap"] = level;
    return true;
}

bool ChangePopupFilter(Request& request, int64_t filter) {
    // One choice of the client is kept as two settings that must agree. Every filter other than 1
    // counts as 0.
    Account(request)["popup_notification_filter"] = filter == 1 ? 1 : 0;
    Account(request)["allowMiniquestsFinished"] = filter == 1;
    return true;
}

bool ChangeAvatar(Request& request, int64_t card) {
    const JsonObject* animal = FindCard(request.World, card);
    // An unknown card is refused like one that shows no animal.
    if (!animal || Text(*animal, "type") != "animal") return false;
    Account(request)["avatar_id"] = card;
    return true;
}

}  // namespace

static const Answers knownSettingsCalls([](Calls& calls) {
    AddSwitch(calls, "changeGraphicAnimationsDisabled", "graphic_settings_animations_off");
    AddSwitch(calls, "changeInvite", "invite_enabled");
    AddSwitch(calls, "changeFriendFeatureEnabled", "friend_feature_enabled");
    calls.Add("user", "changeGraphicVisitorCap", ChangeVisitorCap);
    calls.Add("user", "changePopupNotificationFilter", ChangePopupFilter);
    calls.Add("user", "changeAvatar", ChangeAvatar);
});

}  // namespace DevServer
