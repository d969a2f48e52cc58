#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/Later.h"
#include "events/ISeasonEventManager.h"
#include "events/season/CalendarRecords.h"
#include "events/season/SeasonEventRecords.h"
#include "ui/popups/IBackendNotificationManager.h"
#include "ui/windows/AwaitedView.h"

namespace Verantis::Pavilo {

class ICardManager;
class SeasonEventService;

// Knows the event of the season and the calendar with its doors, and does what the player wants of them.
class SeasonEventManager : public InitializableService, public ISeasonEventManager {
public:
    SeasonEventManager(IMessageBus* bus, SeasonEventService* service, ICardManager* cards,
                       IBackendNotificationManager* notifications);

    InitPriority Priority() const override { return InitPriority::Done; }

    // --- The event
    const std::shared_ptr<VOSeasonEvent>& GetEvent() const { return event; }  // Null: there is none.
    bool IsEventShown() const;  // By its button: there is something to buy, or its pictures are there.
    std::string GetEventCurrency() const override { return IsEventOpen() ? event->Currency : ""; }
    int GetEventCurrencyForCard(int cardId) const override;
    SpritePointer CurrencySprite() const override;
    SpritePointer ButtonSprite() const override { return buttonSprite ? buttonSprite : CurrencySprite(); }
    bool CheckEventDecoration() const override;
    bool IsEventDecorationInGiftshop() const override;
    std::optional<EventPrizes> GetEventPrizes() const override;
    void OpenPopup() override;  // As soon as the back end has told how things stand.
    void Announce();            // That it has begun, or will end soon.
    void BuyCardPart(int cardId, int amount);
    void RedeemReward(int eventId, const VOSeasonEventReward& reward);

    // --- The calendar
    const std::shared_ptr<VOCalendarEvent>& CurrentCalendar() const { return calendar; }  // Null: there was none yet.
    bool IsCalendarShown() const { return calendarOffered && calendar->IsRunning(); }
    std::string GetCurrentCalendarDay() const;  // "24"; empty: there is no calendar.
    std::optional<EventPrizes> GetCalendarPrizes() const override;
    void OpenCalendarEntry(int entryId, bool forPremium);  // CalendarDoorMessage follows.
    int OpeningDoor() const { return openingDoor; }        // That the back end is asked for; 0: none.
    std::string DescribeDoor(int entryId, const std::optional<VOSeasonEventReward>& content) const;

protected:
    void InitializeSelf() override;
    void DeInitializeSelf() override;

private:
    // How long to wait before asking for something that is over by the client's clock, but not by the back end's.
    static constexpr double PauseBetweenChecks = 60;
    static constexpr double PauseWithoutEvent = 3600;
    static double PauseUntil(double secondsToChange);  // Before asking for what changes then.

    bool IsEventOpen() const;
    void RefreshEvent();
    void ReceiveEvents(const std::vector<VOSeasonEvent>& events);
    void OnEventsFailed();
    void HoldEvent(const VOSeasonEvent& latest);
    int ReachedStep() const;      // The snowflakes that it takes; 0: none.
    void PraiseStep(int before);  // If the player has just reached one.
    void AnnounceMainPrize(const VOSeasonEvent& now);
    void ChangeShop(int eventId);
    void LoadPicture(const std::string& name, SpritePointer& place);
    void ShowRequestedPopup();
    bool AwaitsChoice() const;
    void Tell(const char* setting, const std::string& title, const std::string& text);
    void ReceivePurchase(const BuyEventCardResponse& answer);
    void ReceiveRedemption(const Json& answer);
    void TellFailure();
    void RefreshPossessions();
    NotificationConfig OnFinished(const VOBackendNotification& notification);
    NotificationConfig OnFinishedWithoutReward(const VOBackendNotification& notification);

    void RefreshCalendar();
    void ReceiveCalendars(const std::vector<VOCalendarEvent>& calendars);
    void HoldCalendar(const VOCalendarEvent& latest);
    void LoadCalendarPictures() const;
    void ReceiveOpenedDoor(int entryId, const VOOpenCalendarEntryResponse& answer);
    void TellOfDoor(int entryId, const std::optional<VOSeasonEventReward>& content);
    void GrantContent(const VOSeasonEventReward& content);
    void TellClosedDoor(int entryId);

    SeasonEventService* service;
    ICardManager* cards;

    std::shared_ptr<VOSeasonEvent> event;
    std::optional<int> eventOfShop;  // Whose decorations the shop has; 0: there is no event.
    SpritePointer currencySprite, buttonSprite;
    AwaitedView popup{bus};  // With the next event that the back end tells of.
    int knownProgress = 0;   // Of whose prizes the player has read.
    Later checkingEvent{this, [this] { RefreshEvent(); }};

    std::shared_ptr<VOCalendarEvent> calendar;
    bool calendarOffered = false;
    int openingDoor = 0;
    Later checkingCalendar{this, [this] { RefreshCalendar(); }};
};

}  // namespace Verantis::Pavilo
