#pragma once

#include <optional>
#include <string>
#include <vector>

#include "backend/Price.h"
#include "engine/base/Math.h"
#include "events/season/SeasonEventRecords.h"
#include "store/PaymentRequest.h"

// What the back end tells about the calendar with its doors.
namespace Verantis::Pavilo {

struct VOCalendarEntry {
    enum class State { OpenableForPremium = 0, Default = 1, NotReady = 2 };  // Its day: past, today, still to come.
    enum class OpenState { Openable = 0, Closed = 1, Open = 2 };

    int Id = 0;
    std::string Name;
    VOSeasonEventReward Content;
    std::optional<VOPrice> OpenPrice;  // None: it opens free.
    State CurrentState = State::OpenableForPremium;
    OpenState CurrentOpenState = OpenState::Openable;
    int PositionX = 0;
    int PositionY = 0;
    DeltaTime FreeFrom, FreeUntil;  // Its day; some are not told.
    int UpdateDelta = 0;
    std::string VisualType;  // The pictures say how doors look, and how large they are.
    int Width = 0;
    int Height = 0;

    bool IsToday() const { return CurrentState == State::Default && CurrentOpenState == OpenState::Openable; }
    bool CanBeBought() const {
        return CurrentState == State::OpenableForPremium && CurrentOpenState == OpenState::Openable;
    }
    void Fields(JsonFields& json);
};

struct VOCalendarEvent {
    int Id = 0;
    std::string Name;
    std::string Skin;  // Its folder of pictures.
    DeltaTime Start, End;
    std::vector<VOCalendarEntry> Entries;  // Row by row, each from the left.

    bool IsRunning() const { return Start.Passed() && !End.Passed(); }
    bool IsAllOpen() const;
    VOCalendarEntry* Find(int entryId);
    void KeepOpen(const VOCalendarEvent& earlier);  // The doors that were open then.
    // Seconds until it begins or ends, or another door has its day. 0: nothing will change.
    double NextChange() const;
    std::string NameOf(const VOCalendarEntry& entry) const;  // As the player reads it.
    std::string Picture(const std::string& name) const { return "images/calendar/" + Skin + "/" + name; }
    std::string DoorPicture(size_t index) const { return Picture(std::to_string(index + 1) + ".jpg"); }

    // The calendar's texts may say its colours.
    Color NormalTextColor() const { return FindColor("normal_text_color", 0x000000FF); }
    Color ExpiredTextColor() const { return FindColor("expired_text_color", 0x000000FF); }
    Color BackgroundColor() const { return FindColor("background_color", 0xFFFFFFFF); }
    Color OverlayColor() const { return FindColor("active_overlay", 0x000000FF); }

    void Fields(JsonFields& json);
    void AfterRead();

private:
    Color FindColor(const std::string& name, uint32_t otherwise) const;
};

struct OpenedCalendar {
    std::optional<VOCalendarEvent> Calendar;
    void Fields(JsonFields& json) { json("calendar", Calendar); }
};
struct VOOpenCalendarEntryResponse : PaymentAnswer<OpenedCalendar> {};

}  // namespace Verantis::Pavilo
