/*
 * Shows the running mini event: a button that is there while the manager has an active event and
 * the player's level suffices, and a popup that counts down to its end. A click remembers the
 * event's Id, copies the event into the popup's data and publishes the popup. From then on the
 * popup works from that copy and closes itself when the time is up.
 */
#include "events/mini/MiniEventViews.h"

#include "backend/IGameConstants.h"
#include "backend/UserMessages.h"
#include "core/DateUtils.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "events/mini/MiniEventManager.h"
#include "ui/parts/RemoteImage.h"
#include "ui/popups/Announcements.h"

namespace Verantis::Pavilo {

static const Views<MiniEventInfoButton, MiniEventInfoNotification> knownMiniEventViews;

// Refresh and OnClick have to use the same key and the same text of the Id, or a click would not
// count as having read the event.
static constexpr const char* LastRead = "mini_event";

// --- The button

void MiniEventInfoButton::Bind(Bindings& bind) { bind("OnClick", &MiniEventInfoButton::OnClick); }

void MiniEventInfoButton::OnAwake() {
    LiveButton::OnAwake();
    // A level up can reach the minimum level without any change to the mini events, so their
    // message alone isn't enough.
    bus->Subscribe<LevelUp>(this, &MiniEventInfoButton::Refresh);
    Refresh();
}

void MiniEventInfoButton::Refresh() {
    const Service<MiniEventManager> manager;
    // Null without a manager as well as without an event; both hide the button.
    const VOMiniEvent* event = manager ? manager->CurrentActiveEvent() : nullptr;
    // New players have enough to discover.
    Host().SetActive(event && Const::HasReachedLevelIfAny("mini_event_min_level"));
    SetWaits(event && !WasAnnounced(LastRead, std::to_string(event->Id)));
}

void MiniEventInfoButton::OnClick() {
    const VOMiniEvent* event = Service<MiniEventManager>()->CurrentActiveEvent();
    // The event may have ended since the last Refresh. Then no popup comes, and the button is
    // brought up to date instead.
    if (!event) return Refresh();
    RememberAnnounced(LastRead, std::to_string(event->Id));
    auto data = std::make_shared<MiniEventInfoNotificationData>();
    data->MiniEvent = *event;
    // The texts belong to the group and not to the single event: "easter" gives
    // "popup_minievent_easter_title".
    data->Title = Loca::Get("popup_minievent_" + event->Group + "_title");
    data->Content = Loca::Get("popup_minievent_" + event->Group + "_description");
    bus->Publish(Popup<MiniEventInfoNotification>(this, data, {{TextButton("alert_button_ok")}}));
}

// --- The popup

void MiniEventInfoNotification::Bind(Bindings& bind) {
    bind("InfoLabel", infoLabel)("TimerLabel", timerLabel)("BackgroundTexture", backgroundTexture);
}

// Until the picture is there, and where there is none, another one shows behind it.
void MiniEventInfoNotification::ProcessData(MiniEventInfoNotificationData& data) {
    infoLabel->SetText(data.Content);
    RemoteImage::Show(*backgroundTexture, MiniEventManager::PictureOf(data.MiniEvent));
    ShowTime();
}

// Runs once from ProcessData and then on each timer tick. The time is cut off at zero, so the last
// text before closing isn't negative.
void MiniEventInfoNotification::ShowTime() {
    const auto* data = dynamic_cast<MiniEventInfoNotificationData*>(GetData());
    if (!data) return;
    const double left = data->MiniEvent.End.Remaining();
    timerLabel->SetText(Loca::Get("event_time_left", {{"time", DateUtils::TimeSpanString(std::max(0.0, left))}}));
    if (left <= 0) Close();
}

}  // namespace Verantis::Pavilo
