#pragma once

#include <string>
#include <vector>

#include "backend/UserRecords.h"
#include "cards/Card.h"
#include "ui/parts/ListProvider.h"
#include "ui/popups/AbstractNotification.h"

namespace Verantis::Pavilo {

class CardImage;

// Something that a level brings.
class TimelineLevelEntryElement : public ViewModelBehavior {
public:
    void SetData(const VOTimelineEntry& entry);
    void Bind(Bindings& bind) override;

private:
    Ref<CardImage> picture;
};

using TimelineLevel = std::vector<VOTimelineEntry>;  // All that one level brings.

class TimelineLevelEntry : public ViewModelBehavior {
public:
    void SetData(const TimelineLevel& level);
    void Bind(Bindings& bind) override;
    int Level() const { return number; }
    const VOTimelineEntry* EntryOf(const SceneObject& control) const { return entries.ItemOf(control); }

private:
    Ref<Label> levelLabel;
    ListProvider<TimelineLevelEntryElement, VOTimelineEntry> entries;
    int number = 0;
};

// What the levels bring, up to some beyond the player's, on a panel that slides in from the side.
class TimelineView : public ViewModelBehavior {
public:
    bool IsOpen() const { return panel->Host().ActiveInHierarchy(); }
    void Hide() { OnClick(); }
    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;

private:
    void Setup(const std::vector<VOTimelineEntry>& entries);
    void ShowAtHome() { Host().SetActive(worthwhile && atHome); }
    const TimelineLevelEntry* NextLevel() const;
    void OnClick();
    void OnEntryClicked(SceneObject& control);

    Ref<Widget> panel;
    Ref<Image> arrow;
    Ref<ScrollView> view;
    ListProvider<TimelineLevelEntry, TimelineLevel> levels;
    Ref<Tween> slide;
    int64_t lastClickFrame = -10;
    bool worthwhile = false;  // There is something to look forward to.
    bool atHome = true;       // Not in a friend's park.
};

struct TimelineNotificationData : INotificationData {
    VOTimelineEntry Entry;
};

// A feature that a level unlocks.
class TimelineNotification : public AbstractNotification<TimelineNotificationData> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(TimelineNotificationData& data) override;

private:
    Ref<Label> header, content;
    Ref<Image> picture;
};

// A card that it unlocks. A tap leads to the shop.
class TimelineCardPreviewNotification : public AbstractNotification<TimelineNotificationData> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(TimelineNotificationData& data) override;

private:
    void OnClick();
    Ref<Label> header, content;
    Ref<CardImage> picture;
    CardPointer card;
};

}  // namespace Verantis::Pavilo
