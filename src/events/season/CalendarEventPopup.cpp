/*
 * Shows the calendar as a wall of doors and leads the player through opening one. Show takes the
 * manager's calendar, LoadWall fetches the pictures and ShowWall puts the entries on the doors. A
 * click goes to OnOpenConfirmed, directly or after a question about the price; the manager asks
 * the back end and answers with a CalendarDoorMessage. While openingId isn't zero, clicks are
 * ignored and calendar changes don't rebuild the wall. Closing the reward sets it back and calls
 * Show again.
 */
#include "events/season/CalendarEventPopup.h"

#include <utility>

#include "backend/Balance.h"
#include "backend/IUserManager.h"
#include "core/DateUtils.h"
#include "core/Launch.h"
#include "core/StringUtils.h"
#include "core/content/DownloadQueue.h"
#include "engine/data/Text.h"
#include "engine/scene/Tween.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Input.h"
#include "engine/widgets/Label.h"
#include "events/season/SeasonEventManager.h"
#include "progress/LevelUpViews.h"
#include "ui/parts/CurrencyLabel.h"
#include "ui/parts/RemoteImage.h"
#include "ui/parts/ToolTip.h"

namespace Verantis::Pavilo {

static const Views<CalendarEventEntry, CalendarEventPopup> knownCalendarEventPopup;

// --- A door

Vector2 CalendarDoor::Size() const { return Picture ? Picture->FullSize() : Vector2(184, 128); }

void CalendarEventEntry::Bind(Bindings& bind) {
    bind("Door", door)("Picture", image)("Label", label)("LowerLabel", lowerLabel);
    bind("ActiveBackground", activeBackground);
}

void CalendarEventEntry::OnAwake() {
    particles = &Host().AddChild("Particles").Add<ParticleSystem>();
    // The sparks wait for PlayOpenEffect; otherwise they would fly as soon as the door appears.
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
    // A view may still be folding its previous door away. Without the stop, the end of that tween
    // would hide the door that is set now, and the scale would stay squeezed.
    if (opening) opening->Stop();
    opening = nullptr;
    door->SetLocalScale({1, 1, 1});
    // The spare door has no entry and counts as open once the calendar says that all are open.
    const bool isOpen =
        shown.Entry ? shown.Entry->CurrentOpenState == VOCalendarEntry::OpenState::Open : shown.Calendar->IsAllOpen();
    door->SetActive(!isOpen);
    // Set for open doors too, so the gap keeps its size and the rest of the wall doesn't move up.
    Need(Host().Get<Widget>()).SetSize(shown.Size());
    if (isOpen) return;
    image->SetSprite(shown.Picture);
    activeBackground->SetShown(shown.Entry && shown.Entry->IsToday());
    activeBackground->Tint = shown.Calendar->OverlayColor();
    ShowLabels(shown);
}

// "24 December" stands in two lines.
void CalendarEventEntry::ShowLabels(const CalendarDoor& shown) {
    const std::vector<std::string> words =
        shown.Entry ? Split(shown.Calendar->NameOf(*shown.Entry), ' ') : std::vector<std::string>();
    // A door that can be opened for premium only gets the colour for expired ones. The spare door
    // has no words and takes the normal colour.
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
    // The width shrinks to nothing and the door is hidden afterwards. The tween is kept so that
    // SetData can stop it.
    opening = &TweenTo(*door, TweenProperty::Scale, {0, 1, 1, 0},
                       {.Duration = 0.6F, .Shape = Ease::QuadraticIn, .Then = [this] { door->SetActive(false); }});
}

void CalendarEventEntry::StayClosed(const std::string& reason) {
    Shake(*door, {0, 0, 5}, {.Duration = 0.3F, .RealTime = true});
    ToolTip& answer = ToolTip::FindOrCreateToolTip(Host());
    answer.Text = reason;
    answer.Tell(Need(Input::Current()).Main());
}

// --- The wall

void CalendarEventPopup::Bind(Bindings& bind) {
    bind("Explanation", explanation)("Wall", wall)("Doors", doors)("Background", background)("Loading", loading);
    bind("Upper", upper)("LowerLeft", lowerLeft)("LowerRight", lowerRight);
    bind("ConfirmPopup", confirmPopup)("ConfirmText", confirmText)("Price", price);
    bind("RewardPopup", rewardPopup)("RewardText", rewardText)("Reward", reward);
    bind("OnClick", &CalendarEventPopup::OnClick)("CloseRewardPopup", &CalendarEventPopup::CloseRewardPopup);
    bind("OnOpenConfirmed", &CalendarEventPopup::OnOpenConfirmed);
    bind("OnOpenCanceled", &CalendarEventPopup::OnOpenCanceled);
}

void CalendarEventPopup::Init() {
    Listen<CalendarDoorMessage>(&CalendarEventPopup::OnDoorAnswered);
    Listen<CalendarChangedMessage>(&CalendarEventPopup::OnCalendarChanged);
}

void CalendarEventPopup::ProcessData(INotificationData& /*data*/) {
    selectedId = 0;
    // If the player left while a door was being opened, its Id is taken over here, and
    // OnDoorAnswered will accept the answer.
    openingId = Service<SeasonEventManager>()->OpeningDoor();  // Since the last look.
    confirmPopup->SetActive(false);
    rewardPopup->SetActive(false);
    Show();
}

// A new day has begun, or the calendar has ended, while the player looks at it.
void CalendarEventPopup::OnCalendarChanged() {
    // When a door opens, the manager publishes the new calendar before the door's answer.
    // Rebuilding the wall then would cut off the opening door; EndOpening catches up on it.
    if (!GetData() || openingId != 0) return;
    Show();
    // Looked up again by Id, since Show may have switched to another calendar. An open question is
    // asked anew with the current price, or goes away if the door can't be bought any more.
    const VOCalendarEntry* asked = calendar && confirmPopup->Active() ? calendar->Find(selectedId) : nullptr;
    confirmPopup->SetActive(false);
    if (asked && asked->CanBeBought()) AskForPrice(*asked);
}

void CalendarEventPopup::Show() {
    const Service<SeasonEventManager> manager;
    calendar = manager->IsCalendarShown() ? manager->CurrentCalendar() : nullptr;
    explanation->SetKey(calendar ? "calendar_event_explanation" : "calendar_event_none");
    wall->SetActive(calendar != nullptr);
    // Pictures still on their way for an earlier wall no longer match and can't bring that wall
    // up. This has to happen before the return below, so that it holds without a calendar too.
    arriving = nullptr;
    loading->SetActive(openingId != 0);
    if (!calendar) return doors.UpdateData({});
    ShowPictures();
    LoadWall();
}

void CalendarEventPopup::ShowPictures() const {
    RemoteImage::Show(*background, calendar->Picture("background.png"));
    background->Tint = calendar->BackgroundColor();
    RemoteImage::Show(*upper, calendar->Picture("upper.png"));
    for (const Ref<Image>& image : lowerLeft) RemoteImage::Show(*image, calendar->Picture("lowerleft.png"));
    for (const Ref<Image>& image : lowerRight) RemoteImage::Show(*image, calendar->Picture("lowerright.png"));
}

// The doors are as large as their pictures, so the wall stands when all have come, or have failed.
void CalendarEventPopup::LoadWall() {
    // One picture more than entries, for the spare door.
    const size_t count = calendar->Entries.size() + 1;
    const auto wall = std::make_shared<ArrivingWall>(
        ArrivingWall{.Doors = std::vector<CalendarDoor>(count, {calendar, nullptr, nullptr}), .Missing = count});
    // Set before the first Load, so that the comparison in arrive holds even if a picture comes at
    // once.
    arriving = wall;
    loading->SetActive(true);
    for (size_t index = 0; index < count; ++index) {
        const auto arrive = [this, wall, index](const TexturePointer& texture) {
            if (texture) wall->Doors[index].Picture = Sprite::Whole(texture);
            // Failures count down as well, or a single missing picture would keep the wall from
            // ever showing. The last arrival shows the wall, unless Show has started another one
            // meanwhile.
            if (--wall->Missing == 0 && wall == arriving) ShowWall(std::move(wall->Doors));
        };
        // A failed door has no picture and takes the default size of 184 by 128.
        Service<ImageLoader>()->Load(this, Launch::CdnUrl + calendar->DoorPicture(index), arrive,
                                     [arrive](const std::string&) { arrive(nullptr); });
    }
}

void CalendarEventPopup::ShowWall(std::vector<CalendarDoor> wall) {
    loading->SetActive(openingId != 0);
    const size_t spare = FindSpare(wall);
    for (size_t index = 0; index < calendar->Entries.size(); ++index) {
        // Entries from the spare place on move one door further: with the spare at 4, entry 3 goes
        // to door 3 and entry 4 to door 5. The pointers stay valid because the popup and the doors
        // share the calendar.
        wall[index < spare ? index : index + 1].Entry = &calendar->Entries[index];
    }
    // When the doors fit into one row, the spare is the last one and isn't needed.
    if (spare + 1 == wall.size()) wall.pop_back();
    doors.UpdateData(std::move(wall));
}

// Finds the last door of the first row. With doors 184 wide, five and their gaps take 5 * 184 + 4
// * 8 = 952, which just fits; the sixth goes beyond, so the result is index 4. A first door wider
// than the row doesn't count as a break, since index - 1 would wrap around. The wall must not be
// empty.
size_t CalendarEventPopup::FindSpare(const std::vector<CalendarDoor>& wall) {
    constexpr float Room = 952;  // As the layout has it, and the gap.
    constexpr float Gap = 8;
    float width = 0;
    for (size_t index = 0; index < wall.size(); ++index) {
        width += wall[index].Size().x;
        if (index > 0 && width > Room) return index - 1;
        width += Gap;
    }
    return wall.size() - 1;
}

// --- Opening a door

static std::string WhyClosed(const VOCalendarEntry* entry) {
    // Only the spare door has no entry.
    if (!entry) return Loca::Get("calendar_door_spare");
    const double seconds = entry->FreeFrom.Remaining();
    if (seconds <= 0) return "";
    const Service<IUserManager> users;
    if (seconds <= SecondsOfDay) {
        constexpr double Minute = 60;  // Answers take a moment.
        // A door that opens at midnight might come out a few seconds early, at 23:59:58, and be
        // called today's. The extra minute carries it over to the next day.
        const bool isToday = users->LocalDateIn(seconds + Minute).Day() == users->LocalDateIn(0).Day();
        return isToday ? Loca::Get("calendar_door_today", {{"time", DateUtils::TimeSpanString(seconds)}})
                       : Loca::Get("calendar_door_tomorrow");
    }
    const DateTime noon = users->LocalDateIn(seconds + SecondsOfDay / 2.0);  // The same day everywhere.
    return Loca::Get("calendar_door_later", {{"date", DateUtils::DateOnlyString(noon)}});
}

void CalendarEventPopup::OnClick(SceneObject& control) {
    const CalendarDoor* door = doors.ItemOf(control);
    // One door at a time: until the reward is closed, further clicks do nothing.
    if (openingId != 0) return;
    const bool isOpenable =
        door && door->Entry && door->Entry->CurrentOpenState == VOCalendarEntry::OpenState::Openable;
    if (!isOpenable) {
        return Need(control.GetInParents<CalendarEventEntry>()).StayClosed(WhyClosed(door ? door->Entry : nullptr));
    }
    const VOCalendarEntry& entry = *door->Entry;
    // Has to be set before either way on, because OnOpenConfirmed finds the door by it.
    selectedId = entry.Id;
    if (entry.CurrentState == VOCalendarEntry::State::Default) return OnOpenConfirmed();
    if (entry.CanBeBought()) AskForPrice(entry);
}

void CalendarEventPopup::AskForPrice(const VOCalendarEntry& entry) {
    // Without a price there is nothing to ask.
    if (!entry.OpenPrice) return OnOpenConfirmed();
    price->SetPrice(*entry.OpenPrice);
    confirmText->SetText(Loca::Get("calendar_event_purchase_premium_later_text",
                                   {{"name", calendar->NameOf(entry)},
                                    {"price", entry.OpenPrice->Price},
                                    {"currency", Loca::Get(entry.OpenPrice->GetCurrencyLocaKey())}}));
    confirmPopup->SetActive(true);
}

void CalendarEventPopup::OnOpenConfirmed() {
    confirmPopup->SetActive(false);
    // Looked up again instead of being handed over, since the calendar may have changed while the
    // question was open.
    VOCalendarEntry* entry = calendar ? calendar->Find(selectedId) : nullptr;
    if (!entry || openingId != 0) return;
    const bool isBought = entry->OpenPrice.has_value();
    // Without enough money the whole popup closes. openingId is still zero here, so MayLeave
    // allows it.
    if (isBought && !Service<IBalanceProvider>()->IsSufficientCheckWithPopup(*entry->OpenPrice)) return CloseInstant();
    // From here on clicks and a second confirmation are turned away; it must be set before the
    // request goes out.
    openingId = entry->Id;
    for (CalendarEventEntry* view : doors.GetComponents()) {
        const CalendarDoor* door = doors.ItemOf(view->Host());
        if (door && door->Entry == entry) view->PlayOpenEffect();
    }
    ShowThatItIsOpening();
    Service<SeasonEventManager>()->OpenCalendarEntry(entry->Id, isBought);
}

// A quick answer comes without a loading sign. After 1.5 seconds the sign shows if the manager
// still waits, and from then on MayLeave lets the player go.
void CalendarEventPopup::ShowThatItIsOpening() {
    constexpr double Usual = 1.5;
    After(Usual, [this] {
        if (Service<SeasonEventManager>()->OpeningDoor() != 0) loading->SetActive(true);
    });
}

void CalendarEventPopup::OnDoorAnswered(const CalendarDoorMessage& message) {
    // An answer for another door, or after the player has left, stays unseen here, and the manager
    // shows its banner instead.
    if (openingId == 0 || message.EntryId != openingId) return;
    // The manager reads this right after publishing, so it is set here and not in ShowContent,
    // which runs on later.
    message.IsSeen = true;
    Start(ShowContent(message.Content));
}

// After the player has seen the door go.
Task CalendarEventPopup::ShowContent(std::optional<VOSeasonEventReward> content) {
    loading->SetActive(false);
    co_await Seconds(0.6);
    rewardText->SetText(Service<SeasonEventManager>()->DescribeDoor(openingId, content));
    reward->Host().SetActive(content.has_value());
    if (content) reward->SetData(content->AsReward());
    rewardPopup->SetActive(true);
}

void CalendarEventPopup::CloseRewardPopup() {
    rewardPopup->SetActive(false);
    EndOpening();
}

// The doors stand as the back end has told: one that it refused to open is closed again.
void CalendarEventPopup::EndOpening() {
    // Reset before Show, which otherwise would leave the loading sign on.
    openingId = 0;
    Show();
}

// First what lies before the doors, and not before the player has seen what is behind one.
void CalendarEventPopup::Close() {
    if (rewardPopup->Active()) return CloseRewardPopup();
    if (confirmPopup->Active()) return OnOpenCanceled();
    if (MayLeave()) AbstractNotification::Close();
}
void CalendarEventPopup::CloseInstant() {
    // Skips the reward and the question, but is also held back while a door is opening.
    if (MayLeave()) AbstractNotification::CloseInstant();
}

// Nobody has to wait for a slow answer: the present comes in any case.
bool CalendarEventPopup::MayLeave() {
    // Leaving is refused from the confirmation until the loading sign or the reward appears.
    // Resetting openingId on leaving makes a late answer go to the banner.
    if (openingId != 0 && !loading->Active()) return false;
    openingId = 0;
    return true;
}

}  // namespace Verantis::Pavilo
