/*
 * Keeps the buttons of the season event and the calendar in line with SeasonEventManager, and
 * lists the rewards when an event is over. Each button's Refresh asks the manager whether to show
 * it and returns early if not, before it touches the event or the calendar. A click on the event's
 * button goes through the manager, while the calendar's popup is published straight to the bus.
 */
#include "events/season/SeasonEventViews.h"

#include <algorithm>

#include "backend/UserMessages.h"
#include "cards/CardImage.h"
#include "cards/ICardManager.h"
#include "core/DateUtils.h"
#include "engine/app/Application.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "events/season/SeasonEventManager.h"
#include "progress/LevelUpViews.h"
#include "ui/parts/LightChaserComponent.h"
#include "ui/parts/RemoteImage.h"

namespace Verantis::Pavilo {

static const Views<SeasonEventButton, CalendarEventButton, SeasonEventFinishedNotification> knownSeasonEventViews;

class CalendarEventPopup;

// --- The button of the event

void SeasonEventButton::Bind(Bindings& bind) {
    bind("Icon", icon)("SaleCard", saleCard)("Timer", timer)("TimerLabel", timerLabel)("Sparkle", sparkle);
    bind("OnClick", &SeasonEventButton::OnClick);
}

void SeasonEventButton::OnAwake() {
    LiveButton::OnAwake();
    bus->Subscribe<LevelUp>(this, &SeasonEventButton::Refresh);
}

void SeasonEventButton::Refresh() {
    const Service<SeasonEventManager> manager;
    Host().SetActive(manager->IsEventShown());
    if (!manager->IsEventShown()) return;
    manager->Announce();
    const VOSeasonEvent& event = *manager->GetEvent();
    // The button waits for the player as soon as the cheapest reward of an exchange can be paid
    // for.
    SetWaits(event.CanExchange());
    const bool hasSale = event.HasSale();
    icon->SetShown(!hasSale);
    saleCard->Host().SetActive(hasSale);
    timer->SetActive(hasSale);
    // No sparkle during a sale, nor until the game time has passed quietUntil, which a click moves
    // 7200 ahead.
    sparkle->IsActive = !hasSale && Application::Current().Time.GameTime() >= quietUntil;
    if (!hasSale) return icon->SetSprite(manager->ButtonSprite());
    // Reached only with a sale, so there is a first card.
    const VOSeasonBuyableCard& sold = event.BuyableCards.front();
    saleCard->SetCard(Service<ICardManager>()->GetCard(sold.CardId));
    timerLabel->SetText(DateUtils::TimeSpanString(sold.IntervalEnd.GetRemainingSeconds()));
}

void SeasonEventButton::OnClick() {
    constexpr double Quiet = 7200;
    // Set before the Refresh below, which reads it, so that the sparkle ends with the click
    // itself.
    quietUntil = Application::Current().Time.GameTime() + Quiet;
    Service<SeasonEventManager>()->OpenPopup();
    Refresh();
}

// --- The button of the calendar

void CalendarEventButton::Bind(Bindings& bind) {
    bind("Icon", icon)("Badge", badge)("Door", door)("OnClick", &CalendarEventButton::OnClick);
}

void CalendarEventButton::Refresh() {
    const Service<SeasonEventManager> manager;
    Host().SetActive(manager->IsCalendarShown());
    if (!manager->IsCalendarShown()) return;
    RemoteImage::Show(*icon, manager->CurrentCalendar()->Picture("button.png"));
    // One entry for which IsToday holds is enough to name the day in the text, show the badge and
    // make the button wait.
    const bool hasClosedDoor = std::ranges::any_of(manager->CurrentCalendar()->Entries, &VOCalendarEntry::IsToday);
    door->SetText(hasClosedDoor ? Loca::Get("menu_calendar_door", {{"door", manager->GetCurrentCalendarDay()}})
                                : Loca::Get("menu_calendar"));
    badge->SetActive(hasClosedDoor);
    SetWaits(hasClosedDoor);
}

void CalendarEventButton::OnClick() {
    bus->Publish(Popup<CalendarEventPopup>(this, std::make_shared<INotificationData>(), NoButtons));
}

// --- The end

void SeasonEventFinishedNotification::Bind(Bindings& bind) { bind("Content", content)("Rewards", rewards); }

void SeasonEventFinishedNotification::ProcessData(SeasonEventFinishedNotificationData& data) {
    BackendNotification::ProcessData(data);
    std::vector<VOReward> won;
    // The list shows plain rewards, so the targets are dropped here.
    for (const VOSeasonEventReward& reward : data.Rewards) won.push_back(reward.AsReward());
    content->SetText(data.Content);
    rewards.UpdateData(std::move(won));
}

}  // namespace Verantis::Pavilo
