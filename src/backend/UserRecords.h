#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "backend/NotificationType.h"
#include "core/DeltaTime.h"
#include "core/Namespace.h"
#include "engine/data/DateTime.h"
#include "engine/data/JsonRecord.h"

namespace Verantis::Core {

enum class UserRole {
    User = 0,
    Tester = 1,
    Admin = 2,  // Sees the developer tools.
    Deleted = 3,
    Editor = 4,
    BannedRole = 5,
    BannedByMulti = 6,
    BannedByCheat = 7,
    BannedByInsult = 8,
    BannedByPayment = 9,
};
enum class AccountType { Default = 0, Portal = 1 };
enum class VisitorCap { None = 1, Medium = 2, High = 3 };
enum class NotificationFilter { None = 0, Miniquests = 1 };
enum class PushNotificationsFilter { None = 0, Offers = 1, Events = 2, News = 3, Animals = 4, Employees = 5 };

// The logged-in player, and what they have set for their account.
struct GetAccountSettingsResponse {
    int Id = 0;
    std::string Email;
    UserRole Role = UserRole::User;
    std::string StoredUsername;  // Also one that nobody has confirmed: see Username().
    bool UsernameValidated = false;
    bool FriendFeatureEnabled = false;
    int AvatarId = 0;
    AccountType Type = AccountType::Default;
    bool IsVerified = false;  // The e-mail address.
    bool VerificationBonusReceived = false;
    bool HasPaidPremium = false;
    std::string Timezone;
    std::string LanguageCode;

    bool SoundEnabled = true;
    bool AnimationsDisabled = false;
    bool VivariumDisabled = false;
    VisitorCap VisitorCapLevel = VisitorCap::High;
    bool AllowFriendRequests = true;
    bool ProfilePageEnabled = false;
    bool DisplayPremiumPopup = false;  // Ask before premium currency is spent.
    bool AllowMiniquestsFinished = false;
    int SystemNotificationFilterLevel = 0;
    NotificationFilter PopupNotificationFilterLevel = NotificationFilter::None;
    std::optional<std::vector<PushNotificationsFilter>> PushNotificationFilter;  // None: all of them are wanted.

    int64_t ServerUnixTime = 0;  // When the answer was made.
    double ReceivedAt = 0;       // On the real-time clock: that of the device may be set anew meanwhile.

    std::string Username() const;  // A friendly placeholder until the player has chosen a name.
    DateTime ServerDateTime() const { return DateTime::FromUnixSeconds(ServerUnixTime); }
    // Universal time, by the clock of the back end.
    DateTime ServerTime() const;
    bool ChangeEmailEnabled() const { return Type != AccountType::Portal || !IsVerified; }
    bool ChangePasswordEnabled() const { return Type == AccountType::Default; }

    void Fields(JsonFields& json);
};
using IUser = GetAccountSettingsResponse;
using ISettings = GetAccountSettingsResponse;

struct ChangeUserNameResponse {
    static constexpr const char* ChangeNameStateUserExists = "user_exists";
    static constexpr const char* ChangeNameStateSameName = "same_name";

    std::string Username;
    bool Success = false;
    std::string State;  // Why it was refused: one of the two.

    void Fields(JsonFields& json) { json("username", Username)("success", Success)("state", State); }
};

// A bonus for a time, such as animals that stay content for longer.
struct VOBuff {
    std::string Identifier;
    float Factor = 1;
    std::string ExpireDate;  // As the back end writes it.
    DeltaTime Expires;

    float ExpireDelta() const { return static_cast<float>(Expires.Remaining()); }  // Seconds left.
    void Fields(JsonFields& json);
};

// What a level brings: an entry of the level overview.
struct VOTimelineEntry {
    int Id = 0;                   // Names its texts.
    std::string BackgroundImage;  // For its popup; empty when the entry is a card.
    std::string PreviewImage;
    std::optional<int> CardId;
    int Highlight = 0;
    int Level = 0;

    void Fields(JsonFields& json) {
        json("id", Id)("background_image", BackgroundImage)("preview_image", PreviewImage)("card_id", CardId);
        json("highlight", Highlight)("level", Level);
    }
};

// What comes once, with a player's first diamonds.
struct VOBonusAction {
    std::vector<int> Cards;  // None: there is no such package.
    int Coins = 0;
    std::string Name;

    void Fields(JsonFields& json) { json("cards", Cards)("coins", Coins)("name", Name); }
};

// News from the back end, until somebody reports them as fetched.
struct VOBackendNotification {
    int Id = 0;
    NotificationType Type{};
    Json Params;    // Of the type; its feature reads them.
    int Delay = 0;  // Seconds until it is due.

    void Fields(JsonFields& json) { json("id", Id)("type", Type)("params", Params)("delay", Delay); }
};

}  // namespace Verantis::Core
