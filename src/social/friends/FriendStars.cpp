/*
 * Draws the player's stars as a row and a friend's star log as a list of days. FriendStars makes
 * its stars once and then hands each one its share of a single number; a star works out for itself
 * whether it has grown and should sparkle. The log is asked for in SetFriend and arrives later as
 * a message, which Show turns into a list of fixed length.
 */
#include "social/friends/FriendStars.h"

#include "cards/CardImage.h"
#include "core/DateUtils.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/PlayAnimation.h"
#include "park/model/EffectMessages.h"
#include "social/friends/FriendJobReport.h"
#include "social/friends/FriendMessages.h"
#include "social/friends/IFriendsManager.h"
#include "ui/parts/ToolTip.h"
#include "ui/popups/NotificationIcons.h"

namespace Verantis::Pavilo {

static const Views<FriendStarViewModel, FriendStars, FriendStarLogEntryViewModel, FriendStarLog> knownFriendStars;

// --- The row of stars

void FriendStarViewModel::Bind(Bindings& bind) { bind("Sprite", sprite); }

void FriendStarViewModel::SetStarValue(float value) {
    const char* icon = value >= 1  ? NotificationIcons::FullStar
                       : value > 0 ? NotificationIcons::HalfStarLeft
                                   : NotificationIcons::EmptyStar;
    // Compares with the sprite still on screen, so it has to come before SetSpriteName. The first
    // value and a change to the empty star pass quietly.
    const bool isNews = shown && sprite->SpriteName() != icon && value > 0;
    shown = true;
    sprite->SetSpriteName(icon);
    if (isNews) Celebrate();
}

void FriendStarViewModel::Celebrate() {
    ShowEffectMessage sparkle(this, EffectType::StarCollectedEffect);
    sparkle.Place = Host().Position();
    bus->Publish(sparkle);
    constexpr TweenProperty::Value Invisible{0};
    constexpr TweenProperty::Value Opaque{1};
    // Hidden at once, because the tween waits 0.8 seconds before it fades the star in over 0.4;
    // without this the new sprite would show during the wait.
    WidgetAlpha.Write(sprite->Host(), Invisible);
    TweenTo(sprite->Host(), WidgetAlpha, Opaque, {.Duration = 0.4F, .Delay = 0.8F, .Shape = Ease::QuadraticOut});
}

void FriendStars::Bind(Bindings& bind) {
    bind("StarGroup", starGroup, starPrefab);
    bind.Setting("maxStars", MaxStars);
}

void FriendStars::OnAwake() {
    for (int star = 0; star < MaxStars; ++star) {
        stars.emplace_back(&starPrefab.Instantiate<FriendStarViewModel>(starGroup->Host()));
    }
}

// Each star takes what the ones before it have left. 2.5 gives 2.5 and 1.5, both full, then 0.5, a
// half, then -0.5 and less, all empty. Before OnAwake there are no stars to tell.
void FriendStars::Refresh(float value) {
    for (const auto& star : stars) star->SetStarValue(value--);
}

// --- The log

void FriendStarLogEntryViewModel::Bind(Bindings& bind) { bind("DateLabel", date)("StarSprite", star); }

void FriendStarLogEntryViewModel::SetData(const VOFriendStarLogEntry& entry) {
    date->SetText(DateUtils::DateOnlyString(entry.Date));
    star->SetSpriteName(entry.StarIcon());
    ToolTip::FindOrCreateToolTip(star->Host()).LocaKey =
        entry.JobsDone < JobsForStar ? "tt_friend_not_helped" : "tt_friend_helped";
}

void FriendStarLog::Bind(Bindings& bind) {
    bind("Avatar", avatar)("FriendName", friendName)("FriendLevel", friendLevel)("Entries", entries);
    bind.Setting("maximumStarLogEntries", MaximumStarLogEntries);
}

void FriendStarLog::Init() {
    Listen<FriendStarLogEntriesChangedMessage>([this](const auto& message) { Show(message.Entries); });
}

void FriendStarLog::SetFriend(const FriendPointer& value) {
    CardImage::ShowAvatar(*avatar, value->AvatarId);
    friendName->SetText(Loca::Get("friends_star_log_head", {{"username", WithoutMarkup(value->Name)}}));
    friendLevel->SetText(Loca::Get("story_task_view_model_level", {{"level", value->Level}}));
    // Emptied first, or the days of the friend before would stand under the new name until the
    // answer comes.
    entries.UpdateData({});
    Service<IFriendsManager>()->GetFriendStarLogJobs(*value);
}

// The days before the log begins get an empty star.
void FriendStarLog::Show(std::vector<VOFriendStarLogEntry> log) {
    const auto days = static_cast<size_t>(MaximumStarLogEntries);
    const DateTime today = TodayForHelpers();
    while (log.size() < days) {
        // The index counts as days before today: a log of 3 entries goes on with today minus 3
        // days, an empty one begins with today.
        log.push_back({.Date = today.AddSeconds(-SecondsOfDay * static_cast<double>(log.size()))});
    }
    // A longer log loses its end: of 50 entries the first 42 stay.
    log.resize(days);
    entries.UpdateData(std::move(log));
}

}  // namespace Verantis::Pavilo
