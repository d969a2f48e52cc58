// What the manager does about the calendar with its doors.
#include "backend/Balance.h"
#include "backend/IGameConstants.h"
#include "backend/IUserManager.h"
#include "cards/ICardManager.h"
#include "cards/boosters/IBoosterManager.h"
#include "core/ILocalization.h"
#include "core/Launch.h"
#include "core/ServiceLocator.h"
#include "core/StringUtils.h"
#include "core/content/DownloadQueue.h"
#include "events/season/SeasonEventManager.h"
#include "events/season/SeasonEventMessages.h"
#include "events/season/SeasonEventService.h"
#include "ui/popups/BannerNotification.h"

namespace Verantis::Pavilo {

// The timer is set before the question goes out, so the asking goes on even if nothing comes back.
// An answer sets it anew.
void SeasonEventManager::RefreshCalendar() {
    checkingCalendar.In(PauseBetweenChecks);  // Without an answer.
    service->getCalendarEvents();
}

// Just the first calendar counts. The pause set here at the start holds when there is none or the
// level is too low; otherwise HoldCalendar replaces it.
void SeasonEventManager::ReceiveCalendars(const std::vector<VOCalendarEvent>& calendars) {
    checkingCalendar.In(PauseWithoutEvent);
    calendarOffered = !calendars.empty() && Const::HasReachedLevel("calendar_min_level");
    if (!calendarOffered) return bus->Publish(CalendarChangedMessage(this));
    HoldCalendar(calendars.front());
    LoadCalendarPictures();
}

// A door that was opened while the answer was under way doesn't close again.
void SeasonEventManager::HoldCalendar(const VOCalendarEvent& latest) {
    // Makes a new object instead of overwriting the old one. The popup shares the old one and its
    // doors point into its entries, so these must stay as they are until it has switched.
    const auto before = std::exchange(calendar, std::make_shared<VOCalendarEvent>(latest));
    // Doors are carried over only within the same calendar; in another one they would say nothing.
    if (before && before->Id == latest.Id) calendar->KeepOpen(*before);
    // The next check falls on the next change, such as a new day. Without a change ahead, the
    // usual pause applies.
    checkingCalendar.In(calendar->NextChange() > 0 ? PauseUntil(calendar->NextChange()) : PauseWithoutEvent);
    bus->Publish(CalendarChangedMessage(this));
}

// Ahead, so that the wall stands when the player comes.
void SeasonEventManager::LoadCalendarPictures() const {
    const Service<ImageLoader> loader;
    const auto load = [&](const std::string& path) { loader->Load(this, Launch::CdnUrl + path); };
    // Counts up to and including the number of entries: 24 entries need 25 pictures, because the
    // wall has one spare door. The popup loads the same number.
    for (size_t door = 0; door <= calendar->Entries.size(); ++door) load(calendar->DoorPicture(door));
    for (const char* name : {"background.png", "upper.png", "lowerleft.png", "lowerright.png"}) {
        load(calendar->Picture(name));
    }
}

std::string SeasonEventManager::GetCurrentCalendarDay() const {
    return calendar ? std::to_string(Service<IUserManager>()->ServerTime().Day()) : "";
}

// Names the cards behind doors that aren't open yet. The list can be empty while a calendar is
// shown; nullopt means that none is shown.
std::optional<EventPrizes> SeasonEventManager::GetCalendarPrizes() const {
    if (!IsCalendarShown()) return std::nullopt;
    EventPrizes prizes{calendar->Name, {}};
    for (const VOCalendarEntry& entry : calendar->Entries) {
        const bool isOpen = entry.CurrentOpenState == VOCalendarEntry::OpenState::Open;
        if (!isOpen && entry.Content.Type == RewardType::Card) prizes.CardIds.push_back(entry.Content.Value);
    }
    return prizes;
}

// --- Opening a door

void SeasonEventManager::OpenCalendarEntry(int entryId, bool forPremium) {
    // Set before the call, so a popup that is opened meanwhile can take over the wait. TellOfDoor
    // resets it.
    openingDoor = entryId;
    service->openCalendarEntry.Call(
        this, [this, entryId](const auto& answer) { ReceiveOpenedDoor(entryId, answer); },
        [this, entryId](const WebError&) { TellClosedDoor(entryId); }, entryId, forPremium);
}

// The balance is taken over first, even if the door then turns out to be refused. The door is
// looked up in the calendar from the answer, not in the old one.
void SeasonEventManager::ReceiveOpenedDoor(int entryId, const VOOpenCalendarEntryResponse& answer) {
    if (answer.Balance) Service<IBalanceProvider>()->SetBalance(*answer.Balance);
    if (answer.Result == PaymentResultIdent::Fault || !answer.Data.Calendar) return TellClosedDoor(entryId);
    HoldCalendar(*answer.Data.Calendar);
    const VOCalendarEntry* door = calendar->Find(entryId);
    if (!door) return TellClosedDoor(entryId);
    // A copy, since granting and telling can set off other code that replaces the calendar the
    // door belongs to.
    const VOSeasonEventReward content = door->Content;
    GrantContent(content);
    TellOfDoor(entryId, content);
}

// Money is written as an amount with its currency, other content by its own name.
static std::string NameOf(const VOSeasonEventReward& content) {
    if (content.Type != RewardType::Money) return content.Name();
    return StringUtils::FormatNumber(content.Value) + " " + Loca::Get("currency_default");
}

// No content means that the door didn't open. A door that can't be found leaves its name empty in
// the text.
std::string SeasonEventManager::DescribeDoor(int entryId, const std::optional<VOSeasonEventReward>& content) const {
    const VOCalendarEntry* entry = calendar ? calendar->Find(entryId) : nullptr;
    const TextTokens tokens{{"door", entry ? calendar->NameOf(*entry) : ""}};
    if (!content) return Loca::Get("calendar_door_failed", tokens);
    return Loca::Get("popup_calendar_door_opened_text", tokens) + " " + NameOf(*content);
}

// Whoever has left the calendar meanwhile hears of it in passing.
void SeasonEventManager::TellOfDoor(int entryId, const std::optional<VOSeasonEventReward>& content) {
    openingDoor = 0;
    // The message passes this variable on, and the popup sets it while handling the message. That
    // is why it can be read right after Publish, and why the listener has to answer at once and
    // not later.
    bool isSeen = false;
    bus->Publish(CalendarDoorMessage(this, entryId, content, isSeen));
    if (isSeen) return;
    bus->Publish(NoteBanner(
        this,
        {.Title = Loca::Get("calendar_event_title"), .Content = DescribeDoor(entryId, content), .Icon = "icon_gift"}));
}

// The back end has booked it already.
void SeasonEventManager::GrantContent(const VOSeasonEventReward& content) {
    if (content.Type == RewardType::Money) Service<IBalanceProvider>()->RefreshBalance();
    if (content.Type == RewardType::Booster) Service<IBoosterManager>()->GetBoosterCount();
    if (const CardPointer card = content.FindCard()) cards->AddCard(*card, 1);
}

// It may be open nevertheless, when only the answer was lost: the back end knows.
void SeasonEventManager::TellClosedDoor(int entryId) {
    // The player hears of it first, which also frees openingDoor; then possessions and calendar
    // are fetched, and the new calendar shows how the door really stands.
    TellOfDoor(entryId, std::nullopt);
    RefreshPossessions();
    RefreshCalendar();
}

}  // namespace Verantis::Pavilo
