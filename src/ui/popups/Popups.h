#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "backend/NotificationType.h"
#include "backend/Price.h"
#include "core/MessageBus.h"
#include "engine/base/Math.h"
#include "engine/base/TypeId.h"

namespace Engine {
class Image;
enum class TextAlign : unsigned char;
}  // namespace Engine

namespace Verantis::Core {

class INotification;
class NotificationButton;

// The order of the popup queue, highest first. Popups answer the player at once; whatever names a lower priority than
// that is news, for which they have time, unless it says IsPraise: docs/design.md has the rules.
enum class PopupPriority {
    PriorityError = 100,
    PriorityUserInteraction = 80,
    PriorityModalText = 18,
    PriorityExternal = 17,
    PriorityExternalText = 16,
    PriorityInactivityGift = 15,
    PrioritySeasonEvent = 14,
    PriorityGuild = 13,
    PriorityFriends = 12,
    PriorityStarCard = 11,
    PriorityBreeding = 10,
    PriorityBreedingTask = 9,
    PriorityAchievements = 8,
    PriorityLevelup = 6,
    PriorityLevelupCardselect = 5,
    PriorityTasks = 4,
    PriorityNewTasks = 3,
    PriorityEmployees = 2,
    PriorityBuffs = 1,
    PriorityEmailReminder = 0,
};

using NotificationDelegate = std::function<void(INotification&)>;

// One value row of the standard popup: "+250 experience".
struct PopupDisplayData {
    static PopupDisplayData Experience(int64_t gained);
    static PopupDisplayData Coins(int64_t gained);
    void Add(int64_t more);  // To one of these.

    enum class ValueTypes { Money = 0, Premium = 1, Xp = 2, BreedingChance = 3, Achievement = 4, NotDisplayedData = 5 };
    ValueTypes ValueType = ValueTypes::Money;
    std::string Value;
    std::string Description;
    int64_t Gained = 0;
};

// What a popup shows, and when. Each says what it needs: Popup(this, {.Title = title, .Content = text}).
struct PopupData {
    std::string Title = {};
    std::string SubTitle = {};
    std::string Content = {};
    std::string InShort = {};                        // Beside others, in a list or a banner. Empty: it stands alone.
    std::string Icon = {};                           // A sprite: see NotificationIcons.
    std::function<void(Image& image)> Picture = {};  // Draws something else there: see CardImage::Of.
    std::string IconOverlay = {};                    // Drawn over it.
    int FixedImageHeight = 0;                        // 0: the picture is as large as its frame allows.
    float FixedImageAspect = 0;                      // Width by height, with a fixed height.
    Vector2 IconOffset = {};                         // Moves the picture in its frame, up and to the right.
    std::optional<VOPrice> Price = {};
    std::optional<VOPrice> ExchangePrice = {};  // With both: the one is exchanged for the other.
    std::vector<PopupDisplayData> AdditionalData = {};
    TextAlign Alignment = {};  // Left.
    bool Closes = false;       // By a cross: where no button says "no".
    NotificationDelegate OnClose = {};
    bool NeedsOnClose = false;  // The back key runs it too: without it the game would not go on.
    PopupPriority Priority = PopupPriority::PriorityUserInteraction;
    bool IsPraise = false;              // The player has just reached what it tells of: no answer, and no news.
    bool CanWait = false;               // A banner tells of it, and the player opens it when they like.
    std::function<bool()> IsOver = {};  // The player has found out by themselves while it waited: nobody needs it.
    bool BannerSuffices = false;        // Who ignored it has read it. Other news come again.
    bool NeedsHands = false;            // What it offers would take away what the player holds.
    bool SomebodyWaits = false;         // Another player, for the answer to these news.
    TypeId Window = {};                 // Whoever looks there gets these news at once.
    bool AwaitsWindow = false;          // So does whoever opens it.
    bool ShowInForeignPark = false;     // Also while the player visits a friend.
    int Delay = 0;                      // Seconds, as back-end notifications carry them.
    float ClosesAfter = 0;              // Seconds, by itself; 0: when the player wants.
    bool ShowFireworks = false;
    bool IsQuiet = false;  // A banner that praises nobody.
};

// Popups that show more derive their own data from this.
class INotificationData : public PopupData {
public:
    explicit INotificationData(PopupData data = {}) : PopupData(std::move(data)) {}
    virtual ~INotificationData() = default;
    virtual bool ShowWhenWindowOpen() const { return true; }
    bool IsOffer() const { return NeedsHands && !IsPraise; }  // Of what to do next.
    bool IsNews() const { return !IsPraise && Priority < PopupPriority::PriorityUserInteraction; }
    bool IsAnswer() const { return !IsPraise && !IsNews() && !IsOffer(); }
    bool IsGreatNews() const { return IsNews() && ShowFireworks; }                              // Such as a birth.
    bool IsWelcome() const { return IsPraise && Priority == PopupPriority::PriorityBreeding; }  // Of a first baby.
};

// None is not the same as an empty list: a popup that never gets buttons plays no opening animation.
using NotificationButtons = std::optional<std::vector<std::shared_ptr<NotificationButton>>>;
// For popups whose layout has all that closes them.
inline const NotificationButtons NoButtons{std::in_place};

// News of one kind make one line in a list: "Babies no more: Lion, Zebra".
struct SharedLine {
    std::string Name;  // Of whom these tell.
    std::string Text;  // The key of what is said of several $names. Empty: only what reads the same shares a line.
};

// A popup described by data: its view class, its buttons and what it shows.
struct NotificationConfig {
    TypeId Type;
    NotificationButtons Buttons;
    std::shared_ptr<INotificationData> Data;
};

// Asks for a popup. They are queued by priority and shown one at a time.
class ShowPopupMessage : public MessageBase {
public:
    ShowPopupMessage(Object* sender, NotificationConfig config);

    NotificationConfig Config;
    NotificationType Notification{};  // Of the back end, that asked for it.
    int Id = 0;                       // A request whose id was requested before is dropped; 0 never is.
    double DueTime = 0;               // On the real-time clock.
    bool Interrupts = false;          // Is shown before the popup that is open, which comes back afterwards.

    // What the queue notes down about it.
    bool FollowsDeed = true;   // Of the player; the rest happens by itself.
    bool ComesBack = false;    // Something else has taken its place before anybody could read it.
    double SeenFor = 0;        // Until then, in seconds, as a banner.
    bool WasBanner = false;    // It has told the same in passing.
    bool AwaitsTouch = false;  // Nobody was there when it came.
    double AgainAfter = 300;   // Seconds, if the player ignores it. Each time it waits longer.

    void SetDelay(double seconds);
    double Delay() const;  // Seconds left.
    bool IsDue() const { return Delay() <= 0; }
    bool IsDueNews() const { return Config.Data->IsNews() && IsDue(); }
    void AnswerInWindow();  // News are no disturbance while the player looks at their window.
};

ShowPopupMessage ShowErrorMessage(Object* sender, const std::string& text,
                                  const std::optional<std::string>& title = {});
ShowPopupMessage ShowTextMessage(Object* sender, const std::string& text, const std::string& title,
                                 const std::string& icon, NotificationButtons buttons = {},
                                 NotificationDelegate onClose = {});
// bus->Publish(Popup<LevelUpNotification>(this, data, {{button}}));
template <class View>
ShowPopupMessage Popup(Object* sender, std::shared_ptr<INotificationData> data, NotificationButtons buttons = {}) {
    return {sender, {TypeId::Of<View>(), std::move(buttons), std::move(data)}};
}

struct PopupOpenedMessage : MessageBase {};  // Unlike a banner, it covers the park.
struct PopupClosedMessage : MessageBase {
    TypeId PopupType;
};
struct CloseCurrentPopupMessage : MessageBase {};

// A popup, as those see it who have asked for it.
class INotification {
public:
    virtual ~INotification() = default;
    virtual void SetData(std::shared_ptr<INotificationData> data) = 0;
    virtual INotificationData* GetData() const = 0;
    virtual void Close() = 0;
    virtual void CloseInstant() = 0;
    virtual void AddButtons(const NotificationButtons& buttons) = 0;
    virtual float Delay() const = 0;  // Seconds before it appears.
};

// For its buttons: what it shows, with what the player has chosen there.
template <class Data>
Data& DataOf(const INotification& popup) {
    return dynamic_cast<Data&>(Need(popup.GetData()));
}

}  // namespace Verantis::Core
