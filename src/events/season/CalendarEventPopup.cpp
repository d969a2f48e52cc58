#include "events/season/CalendarEventPopup.h"

#include <utility>

#include "backend/Balance.h"
#include "engine/data/Text.h"
#include "engine/scene/Tween.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "events/season/SeasonEventManager.h"
#include "progress/LevelUpViews.h"
#include "ui/parts/CurrencyLabel.h"
#include "ui/parts/RemoteImage.h"

namespace Verantis::Pavilo {

static const Views<CalendarEventEntry, CalendarEventPopup> known;

// --- A door

void CalendarEventEntry::Bind(Bindings& bind) {
    bind("Door", door)("Picture", image)("Label", label)("LowerLabel", lowerLabel);
    bind("ActiveBackground", activeBackground);
}

void CalendarEventEntry::OnAwake() {
    particles = &Host().AddChild("Particles").Add<ParticleSystem>();
    particles->PlayAtStart = false;
    particles->Effect = {.Look = FindSprite("sparkle"),
                         .StartColor = {1, 0.85F, 0.3F, 1},
                         .Duration = 0.2F,
                         .Burst = 24,
                         .Life = {0.4F, 1},
                         .Speed = {80, 240},
                         .Spread = 180,
                         .Radius = 60,
                         .Size = {16, 40}};
}

void CalendarEventEntry::SetData(const CalendarDoor& shown) {
    if (opening) opening->Stop();
    opening = nullptr;
    door->SetLocalScale({1, 1, 1});
    const bool isOpen =
        shown.Entry ? shown.Entry->CurrentOpenState == VOCalendarEntry::OpenState::Open : shown.Calendar->IsAllOpen();
    door->SetActive(!isOpen);
    if (isOpen) return;
    RemoteImage::Show(*image, shown.Calendar->Picture(std::to_string(shown.Picture) + ".png"));
    activeBackground->SetShown(shown.Entry && shown.Entry->IsToday());
    activeBackground->Tint = shown.Calendar->OverlayColor();
    ShowLabels(shown);
}

// "24 December" stands in two lines.
void CalendarEventEntry::ShowLabels(const CalendarDoor& shown) {
    const std::vector<std::string> words =
        shown.Entry ? Split(shown.Calendar->NameOf(*shown.Entry), ' ') : std::vector<std::string>();
    const bool isLate = shown.Entry && shown.Entry->CurrentState == VOCalendarEntry::State::OpenableForPremium;
    const Color ink = isLate ? shown.Calendar->ExpiredTextColor() : shown.Calendar->NormalTextColor();
    label->SetText(words.empty() ? "" : words[0]);
    lowerLabel->SetText(words.size() > 1 ? words[1] : "");
    lowerLabel->SetShown(words.size() > 1);
    label->SetInk(ink);
    lowerLabel->SetInk(ink);
}

void CalendarEventEntry::PlayOpenEffect() {
    particles->Play();
    opening = &TweenTo(*door, TweenProperty::Scale, {0, 1, 1, 0},
                       {.Duration = 0.6F, .Shape = Ease::QuadraticIn, .Then = [this] { door->SetActive(false); }});
}

// --- The wall

void CalendarEventPopup::Bind(Bindings& bind) {
    bind("Doors", doors)("Background", background)("NoCalendar", noCalendar);
    bind("ConfirmPopup", confirmPopup)("ConfirmText", confirmText)("Price", price);
    bind("RewardPopup", rewardPopup)("RewardText", rewardText)("Reward", reward);
    bind("OnClick", &CalendarEventPopup::OnClick)("CloseRewardPopup", &CalendarEventPopup::CloseRewardPopup);
    bind("OnOpenConfirmed", &CalendarEventPopup::OnOpenConfirmed)("OnOpenCanceled",
                                                                  &CalendarEventPopup::OnOpenCanceled);
}

void CalendarEventPopup::Init() {
    Listen<CalendarDoorMessage>(&CalendarEventPopup::OnDoorAnswered);
    Listen<CalendarChangedMessage>([this] {
        if (GetData() && openingId == 0) Show();
    });
}

void CalendarEventPopup::ProcessData(StandardNotificationData& /*data*/) {
    selectedId = openingId = 0;
    confirmPopup->SetActive(false);
    rewardPopup->SetActive(false);
    Show();
}

void CalendarEventPopup::Show() {
    calendar = Service<SeasonEventManager>()->CurrentCalendar();
    noCalendar->SetActive(!calendar);
    background->SetShown(calendar != nullptr);
    if (!calendar) return doors.UpdateData({});
    RemoteImage::Show(*background, calendar->Picture("background.png"));
    background->Tint = calendar->BackgroundColor();
    doors.UpdateData(BuildWall());
}

// The place without a door ends the first row.
std::vector<CalendarDoor> CalendarEventPopup::BuildWall() const {
    constexpr size_t Columns = 5;  // As the layout has them.
    const size_t count = calendar->Entries.size();
    std::vector<CalendarDoor> wall;
    for (size_t door = 0; door < count; ++door) {
        if (door == Columns - 1) wall.push_back({calendar, nullptr, static_cast<int>(wall.size() + 1)});
        wall.push_back({calendar, &calendar->Entries[door], static_cast<int>(wall.size() + 1)});
    }
    return wall;
}

// --- Opening a door

void CalendarEventPopup::OnClick(SceneObject& control) {
    const CalendarDoor* door = doors.ItemOf(control);
    if (openingId != 0 || !door || !door->Entry) return;
    const VOCalendarEntry& entry = *door->Entry;
    if (entry.CurrentOpenState != VOCalendarEntry::OpenState::Openable) return;
    selectedId = entry.Id;
    if (entry.CurrentState == VOCalendarEntry::State::Default) return OnOpenConfirmed();
    if (entry.CurrentState == VOCalendarEntry::State::OpenableForPremium) AskForPrice(entry);
}

void CalendarEventPopup::AskForPrice(const VOCalendarEntry& entry) {
    if (!entry.OpenPrice) return OnOpenConfirmed();
    price->SetPrice(*entry.OpenPrice);
    confirmText->SetText(Loca::Get("calendar_event_purchase_premium_later_text",
                                   {{"name", calendar->NameOf(entry)},
                                    {"price", std::to_string(entry.OpenPrice->Price)},
                                    {"currency", Loca::Get(entry.OpenPrice->GetCurrencyLocaKey())}}));
    confirmPopup->SetActive(true);
}

void CalendarEventPopup::OnOpenConfirmed() {
    confirmPopup->SetActive(false);
    VOCalendarEntry* entry = calendar ? calendar->Find(selectedId) : nullptr;
    if (!entry || openingId != 0) return;
    const bool isBought = entry->OpenPrice.has_value();
    if (isBought && !Service<IBalanceProvider>()->IsSufficientCheckWithPopup(*entry->OpenPrice)) return CloseInstant();
    openingId = entry->Id;
    for (CalendarEventEntry* view : doors.GetComponents()) {
        const CalendarDoor* door = doors.ItemOf(view->Host());
        if (door && door->Entry == entry) view->PlayOpenEffect();
    }
    Service<SeasonEventManager>()->OpenCalendarEntry(entry->Id, isBought);
}

void CalendarEventPopup::OnDoorAnswered(const CalendarDoorMessage& message) {
    if (openingId == 0 || message.EntryId != openingId) return;
    message.Content ? ShowReward(*message.Content) : EndOpening();
}

void CalendarEventPopup::ShowReward(const VOSeasonEventReward& content) {
    const VOCalendarEntry* entry = calendar->Find(openingId);
    rewardText->SetText(
        Loca::Get("popup_calendar_door_opened_text", {{"door", entry ? calendar->NameOf(*entry) : ""}}));
    reward->SetData(content.AsReward());
    rewardPopup->SetActive(true);
}

void CalendarEventPopup::CloseRewardPopup() {
    rewardPopup->SetActive(false);
    EndOpening();
}

// The doors stand as the back end has told: one that it refused to open is closed again.
void CalendarEventPopup::EndOpening() {
    openingId = 0;
    Show();
}

// Not before the player has seen what lies behind the door.
void CalendarEventPopup::Close() {
    if (openingId == 0) AbstractNotification::Close();
}
void CalendarEventPopup::CloseInstant() {
    if (openingId == 0) AbstractNotification::CloseInstant();
}

}  // namespace Verantis::Pavilo
