/*
 * Turns the back end's JSON for a calendar and its doors into records, and works out from them
 * what is open, when something changes next, and which names and colours to show. Spans sent as
 * deltas become points in time while they are read, and AfterRead puts the doors in order. A newer
 * calendar can take over the open doors of an earlier one through KeepOpen.
 */
#include "events/season/CalendarRecords.h"

#include <algorithm>
#include <tuple>

#include "core/ILocalization.h"
#include "engine/widgets/Attributes.h"

namespace Verantis::Pavilo {

static VOCalendarEntry::State ReadState(const Json& json) {
    const std::string text = json.Text();
    if (text == "premium_later") return VOCalendarEntry::State::OpenableForPremium;
    return text == "default" ? VOCalendarEntry::State::Default : VOCalendarEntry::State::NotReady;
}

static VOCalendarEntry::OpenState ReadOpenState(const Json& json) {
    const std::string text = json.Text();
    if (text == "openable") return VOCalendarEntry::OpenState::Openable;
    const bool isOpen = text == "open" || text == "opened";
    return isOpen ? VOCalendarEntry::OpenState::Open : VOCalendarEntry::OpenState::Closed;
}

// Gets the whole entry because one JSON object, type_default, fills two of its fields.
static void ReadDay(const Json& json, VOCalendarEntry& entry) {
    entry.FreeFrom = DeltaTime::FromNow(json["from_delta"]);
    entry.FreeUntil = DeltaTime::FromNow(json["to_delta"]);
}

void VOCalendarEntry::Fields(JsonFields& json) {
    json("Id", Id)("Name", Name)("Content", Content)("open_price", OpenPrice)("x", PositionX)("y", PositionY);
    json("open_status", CurrentState, ReadState)("Status", CurrentOpenState, ReadOpenState);
    json("type_default", *this, ReadDay);
    json("update_delta", UpdateDelta)("visual_type", VisualType)("Width", Width)("Height", Height);
}

void VOCalendarEvent::Fields(JsonFields& json) {
    json("Id", Id)("Name", Name)("Skin", Skin)("Entries", Entries);
    json("from_delta", Start, DeltaTime::FromNow)("to_delta", End, DeltaTime::FromNow);
}

void VOCalendarEvent::AfterRead() {
    // Rows come first, then columns: a door at x 2, y 0 stands before one at x 0, y 1. Doors on
    // the same place keep the order in which they came.
    std::ranges::stable_sort(Entries, {},
                             [](const auto& entry) { return std::tuple(entry.PositionY, entry.PositionX); });
}

bool VOCalendarEvent::IsAllOpen() const {
    // Also true for a calendar without doors.
    return std::ranges::all_of(
        Entries, [](const auto& entry) { return entry.CurrentOpenState == VOCalendarEntry::OpenState::Open; });
}

VOCalendarEntry* VOCalendarEvent::Find(int entryId) {
    const auto found = std::ranges::find(Entries, entryId, &VOCalendarEntry::Id);
    return found == Entries.end() ? nullptr : &*found;
}

// Doors are matched by Id, and those missing here are skipped. It can open a door, but doesn't
// close one that is already open here.
void VOCalendarEvent::KeepOpen(const VOCalendarEvent& earlier) {
    for (const VOCalendarEntry& before : earlier.Entries) {
        if (before.CurrentOpenState != VOCalendarEntry::OpenState::Open) continue;
        if (VOCalendarEntry* entry = Find(before.Id)) entry->CurrentOpenState = before.CurrentOpenState;
    }
}

double VOCalendarEvent::NextChange() const {
    std::vector<DeltaTime> times{Start, End};
    for (const VOCalendarEntry& entry : Entries) times.insert(times.end(), {entry.FreeFrom, entry.FreeUntil});
    // Times gone by can't bring a change, so the nearest of the rest counts: with the end in 5000
    // seconds and a door's day in 300, the result is 300.
    std::erase_if(times, [](const DeltaTime& time) { return time.Passed(); });
    return times.empty() ? 0 : std::ranges::min(times, {}, &DeltaTime::Remaining).Remaining();
}

std::string VOCalendarEvent::NameOf(const VOCalendarEntry& entry) const {
    return Loca::GetOr("calendar_event_entry_" + Name + "_" + entry.Name, entry.Name);
}

Color VOCalendarEvent::FindColor(const std::string& name, uint32_t otherwise) const {
    const std::string key = "calendar_event_" + Name + "_" + name;
    Color color = Color::FromHex(otherwise);
    // Without a text the default stays; a text that ReadValue refuses leads back to it.
    if (Loca::Has(key) && !ReadValue(Loca::Get(key), color)) return Color::FromHex(otherwise);
    return color;
}

}  // namespace Verantis::Pavilo
