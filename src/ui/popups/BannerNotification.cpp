/*
 * Shows short messages at the upper edge and decides when they may take taps and how long they
 * stand. The builder functions set times, buttons and flags in the data; ProcessData then fills
 * the widgets and starts the clock in shownAt. From there OnFrame turns on the buttons and later
 * the board, while SecondsToStand and IsBeingRead answer how long the banner stays. Tease makes
 * the same kind of banner from a whole popup, with one way to open it and one to ignore it.
 */
#include "ui/popups/BannerNotification.h"

#include <algorithm>
#include <utility>

#include "engine/app/Application.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Input.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Services.h"
#include "ui/popups/NotificationButton.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/PopupManager.h"
#include "ui/popups/StandardContent.h"

namespace Verantis::Core {

static constexpr double LongestPause = 2;  // In seconds, between taps of somebody who is busy.

static const Views<BannerNotification, TeaserBanner> knownBannerNotification;

void BannerNotification::Bind(Bindings& bind) {
    bind("Icon", icon)("Content", content)("Values", values)("Value", valuePrefab)("Board", board);
}

void BannerNotification::ProcessData(INotificationData& data) {
    shownAt = RealTime();
    // After another banner the board catches taps from the start, and the buttons wait for the
    // longer time, as they do for a busy player.
    board->HitBox = Need(PopupManager::Instance()).FollowsBanner();
    const bool isBusy = !data.NeedsHands && shownAt < Need(Input::Current()).LastUse() + LongestPause;
    isUnexpected = isBusy || board->HitBox;
    if (!data.IsQuiet) PlaySound("praise_sound");
    icon->SetSpriteName(data.Icon);
    if (data.Picture) data.Picture(*icon);
    icon->SetShown(data.Picture || !data.Icon.empty());
    content->SetText(data.Content);
    content->Host().SetActive(!data.Content.empty());
    // The values of the data shown before must go first, or the new ones would be added to them.
    values->DestroyChildren();
    for (const PopupDisplayData& value : data.AdditionalData) {
        valuePrefab.Instantiate<PopupDisplay>(*values).SetData(value);
    }
}

// Taps that were meant for what it has just covered arrive there, with all that follow them. Those that were meant for
// the banner before it do nothing. Who has seen a button means it.
void BannerNotification::OnFrame(float /*gameSeconds*/) {
    constexpr double Glance = 0.5;
    constexpr double Moment = 1;
    const double seconds = Closing() ? 0 : RealTime() - shownAt;
    // After 0.7 seconds an expected banner has live buttons, an unexpected one not yet. While it
    // closes, seconds is 0, so they are all off.
    for (Button* button : Host().GetAllBelow<Button>()) button->HitBox = seconds >= (isUnexpected ? Moment : Glance);
    if (board->HitBox || Closing()) return;
    // Once on, the board stays on until new data comes. Shown at 10 with the last input at 9.5, it
    // turns on at 11.5; with the last input at 8, at 11.
    board->HitBox = seconds >= Moment && RealTime() >= Need(Input::Current()).LastUse() + LongestPause;
}

float BannerNotification::TimeToRead(const PopupData& banner) {
    constexpr float Quickest = 2;
    constexpr float LettersInASecond = 18;
    // 90 characters in title and content together give 5 seconds; 20 would give about 1 and are
    // raised to 2.
    return std::max(Quickest, static_cast<float>(banner.Title.size() + banner.Content.size()) / LettersInASecond);
}

float BannerNotification::SecondsToStand(const INotificationData& shown) const {
    // The time to decide is added to the reading time only, not to ClosesAfter. With a button, 180
    // characters and a ClosesAfter of 5 it is 10 + 3 = 13 seconds; with 18 characters it stays 5.
    return std::max(shown.ClosesAfter, TimeToRead(shown) + (Buttons().empty() ? 0 : TimeToDecide));
}

// Whoever has touched nothing since it came may still read it, think about what it tells or offers, or be about to tap
// its button.
bool BannerNotification::IsBeingRead() const {
    constexpr double LongestThought = 25;
    constexpr double LongestJoy = 9;
    const INotificationData& shown = Need(GetData());
    const bool isNew = shown.IsNews() || shown.ClosesAfter >= TimeToOpen;
    // Both limits count from the moment it appeared. One touch since then, or another popup in the
    // queue, ends the extra time at once.
    return !Buttons().empty() && PlayerActivity::LastTouch() < shownAt &&
           RealTime() < shownAt + (isNew ? LongestThought : LongestJoy) && !Need(PopupManager::Instance()).HasNext();
}

bool BannerNotification::TakesTaps() const { return Host().Active() && board->HitBox; }

ShowPopupMessage PraiseBanner(Object* sender, PopupData praise) {
    praise.Priority = PopupPriority::PriorityEmailReminder;
    praise.IsPraise = true;
    praise.ClosesAfter = 5;
    return Popup<BannerNotification>(sender, std::make_shared<INotificationData>(std::move(praise)),
                                     {{TextButton("alert_button_ok")}});
}

void AddToPraise(PopupData& praise, const PopupData& more) {
    constexpr float TimeToRead = 1;
    praise.Content += (praise.Content.empty() ? "" : "\n") + more.InShort;
    // Each addition prolongs the praise: 5 seconds become 7 after two of them.
    praise.ClosesAfter += TimeToRead;
    praise.IsOver = {};  // That was true of the first alone.
    for (const PopupDisplayData& gain : more.AdditionalData) {
        const auto same = std::ranges::find(praise.AdditionalData, gain.ValueType, &PopupDisplayData::ValueType);
        // A gain of a type that is listed already goes into that entry, so no type is shown twice
        // because of an addition.
        same == praise.AdditionalData.end() ? praise.AdditionalData.push_back(gain) : same->Add(gain.Gained);
    }
}

ShowPopupMessage NoteBanner(Object* sender, PopupData note) {
    note.ClosesAfter = 4;
    note.IsQuiet = true;
    return Popup<BannerNotification>(sender, std::make_shared<INotificationData>(std::move(note)), NoButtons);
}

ShowPopupMessage InvitingBanner(Object* sender, PopupData told, const std::function<void()>& open) {
    told.NeedsHands = true;
    ShowPopupMessage banner =
        told.IsPraise ? PraiseBanner(sender, std::move(told)) : NoteBanner(sender, std::move(told));
    // Replaces the 5 or 4 seconds that the praise or note has just set, as the button below
    // replaces theirs. Both must therefore come after the banner is made.
    banner.Config.Data->ClosesAfter = BannerNotification::TimeToOpen;
    banner.Config.Buttons = {{TextButton("news_open", [open](INotification&) { open(); })}};
    return banner;
}

ShowPopupMessage InvitingBannerAfterNews(Object* sender, PopupData told, const std::function<void()>& open) {
    constexpr double SecondsForNews = 8;
    told.CanWait = true;
    ShowPopupMessage banner = InvitingBanner(sender, std::move(told), open);
    banner.SetDelay(SecondsForNews);
    return banner;
}

// Whole sentences.
static std::string BeginningOf(const std::string& text) {
    if (text.size() <= BannerNotification::LongestText) return text;
    size_t end = 0;
    for (const char* mark : {". ", "! ", "? "}) {
        // With sentences that end at 60 and 120 in a text of 200, the later one wins and the text
        // is cut behind its mark, without the space. If no sentence ends in time, the result is
        // empty, and ProcessData hides the content and leaves the title.
        const size_t found = text.rfind(mark, BannerNotification::LongestText);
        if (found != std::string::npos) end = std::max(end, found + 1);
    }
    return text.substr(0, end);
}

NotificationConfig Tease(const INotificationData& popup, const std::function<void()>& open,
                         const std::function<void()>& ignore) {
    auto banner = std::make_shared<INotificationData>();
    banner->Title = popup.Title;
    banner->Content = BeginningOf(popup.InShort.empty() ? popup.Content : popup.InShort);
    banner->Icon = popup.Icon.empty() ? NotificationIcons::Default : popup.Icon;
    banner->Picture = popup.Picture;
    banner->AdditionalData = popup.AdditionalData;
    banner->Priority = popup.Priority;
    banner->IsPraise = popup.IsPraise;
    banner->ClosesAfter = BannerNotification::TimeToOpen;
    banner->OnClose = [ignore](INotification&) { ignore(); };
    const auto openNow = [open](INotification& shown) {
        // Cleared before anything else, so that closing the banner can't call ignore after the
        // player has chosen to open it.
        Need(shown.GetData()).OnClose = {};
        open();
        shown.CloseInstant();
    };
    return {TypeId::Of<TeaserBanner>(), {{TextButton("news_open", openNow)}}, banner};
}

}  // namespace Verantis::Core
