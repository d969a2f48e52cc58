#pragma once

#include <memory>
#include <vector>

#include "engine/draw/Particles.h"
#include "events/season/CalendarRecords.h"
#include "events/season/SeasonEventMessages.h"
#include "ui/parts/ListProvider.h"
#include "ui/popups/AbstractNotification.h"
#include "ui/popups/Popups.h"

namespace Verantis::Pavilo {

class RewardViewModel;

// A place in the wall of doors. There is one more than there are doors.
struct CalendarDoor {
    std::shared_ptr<const VOCalendarEvent> Calendar;
    const VOCalendarEntry* Entry = nullptr;  // Of the calendar; null: the wall is closed here as long as a door is.
    SpritePointer Picture;                   // Null: it couldn't be loaded, and the door is a plain one.

    Vector2 Size() const;
};

class CalendarEventEntry : public ViewModelBehavior {
public:
    void SetData(const CalendarDoor& shown);
    void PlayOpenEffect();
    void StayClosed(const std::string& reason);  // It may be empty.
    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;

private:
    void ShowLabels(const CalendarDoor& shown);

    Ref<SceneObject> door;  // What goes away when it opens.
    Ref<Image> image;
    Ref<Label> label, lowerLabel;
    Ref<Image> activeBackground;
    Ref<ParticleSystem> particles;
    Ref<Tween> opening;
};

// The calendar: a wall of doors before a picture. One opens each day; those of earlier days cost something.
class CalendarEventPopup : public AbstractNotification<> {
public:
    void Bind(Bindings& bind) override;
    void Close() override;
    void CloseInstant() override;

    // The place without a door ends the first row. When there is only one row, it lies behind all of them.
    static size_t FindSpare(const std::vector<CalendarDoor>& wall);

protected:
    void Init() override;
    void ProcessData(INotificationData& data) override;
    void OnCloseMessage() override { Close(); }  // The back key leads there, too.

private:
    void Show();
    void LoadWall();
    void ShowWall(std::vector<CalendarDoor> wall);
    void ShowPictures() const;
    void OnCalendarChanged();
    void OnClick(SceneObject& control);
    void AskForPrice(const VOCalendarEntry& entry);
    void OnOpenConfirmed();
    void OnOpenCanceled() { confirmPopup->SetActive(false); }
    void ShowThatItIsOpening();
    void OnDoorAnswered(const CalendarDoorMessage& message);
    Task ShowContent(std::optional<VOSeasonEventReward> content);
    void CloseRewardPopup();
    void EndOpening();
    bool MayLeave();

    std::shared_ptr<VOCalendarEvent> calendar;  // As it was when the doors were shown.
    int selectedId = 0;                         // The door that the player has tapped,
    int openingId = 0;                          // and the one that is being opened; 0: none.

    struct ArrivingWall {
        std::vector<CalendarDoor> Doors;
        size_t Missing;  // So many pictures are still to come.
    };
    std::shared_ptr<ArrivingWall> arriving;  // The latest.

    ListProvider<CalendarEventEntry, CalendarDoor> doors;
    Ref<Image> background, upper;
    std::vector<Ref<Image>> lowerLeft, lowerRight;
    Ref<SceneObject> wall, confirmPopup, rewardPopup, loading;
    Ref<Label> explanation, confirmText, rewardText;
    Ref<CurrencyLabel> price;
    Ref<RewardViewModel> reward;
};

}  // namespace Verantis::Pavilo
