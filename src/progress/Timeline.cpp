/*
 * Fills the sliding panel that shows what the levels bring, and opens popups from it. A
 * LevelOverviewMessage reaches Setup, which picks the entries near the player's level and groups
 * them into rows; each row then hands its entries on to its elements. A tap goes the other way,
 * from the tapped control through its row to the entry, a copy of which travels to one of two
 * popups. The whole view is active only while both worthwhile and atHome hold, whichever message
 * changed them last.
 */
#include "progress/Timeline.h"

#include <algorithm>
#include <map>

#include "backend/ILevel.h"
#include "backend/UserMessages.h"
#include "cards/CardImage.h"
#include "cards/ICardManager.h"
#include "cards/ShopWindowAction.h"
#include "core/ParkSwitchedMessage.h"
#include "engine/app/Application.h"
#include "engine/layout/Views.h"
#include "engine/scene/Tween.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ScrollView.h"
#include "ui/parts/RemoteImage.h"
#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

static const Views<TimelineView, TimelineLevelEntry, TimelineLevelEntryElement, TimelineNotification,
                   TimelineCardPreviewNotification>
    knownTimeline;

class ShopWindow;

// Null for an entry whose CardId is missing, 0 or negative, so callers have to cope with a null
// card.
static CardPointer CardOf(const VOTimelineEntry& entry) {
    return entry.CardId.value_or(0) > 0 ? Service<ICardManager>()->GetCard(*entry.CardId) : nullptr;
}

// --- The panel

void TimelineLevelEntryElement::Bind(Bindings& bind) { bind("Picture", picture); }

void TimelineLevelEntryElement::SetData(const VOTimelineEntry& entry) {
    picture->SetCard(CardOf(entry));
    if (!entry.PreviewImage.empty()) RemoteImage::Show(Need(picture->Host().Get<Image>()), entry.PreviewImage);
}

void TimelineLevelEntry::Bind(Bindings& bind) { bind("Level", levelLabel)("Entries", entries); }

void TimelineLevelEntry::SetData(const TimelineLevel& level) {
    // The level is read from the first entry, so a row must not be empty and its entries must
    // share one level. Setup groups them that way.
    number = level.front().Level;
    levelLabel->SetText(Loca::Get("timeline_level", {{"level", number}}));
    entries.UpdateData(level);
}

void TimelineView::Bind(Bindings& bind) {
    bind("Panel", panel)("Arrow", arrow)("View", view)("Levels", levels);
    bind("OnClick", &TimelineView::OnClick)("OnEntryClicked", &TimelineView::OnEntryClicked);
}

void TimelineView::OnAwake() {
    bus->Subscribe<LevelOverviewMessage>(this, [this](const auto& message) { Setup(message.Entries); });
    bus->Subscribe<ParkSwitchedMessage>(this, [this](const auto& message) {
        atHome = message.IsOwn;
        ShowAtHome();
    });
    panel->SetShown(false);  // Only its handle is to be seen, until the player pulls it in.
    Host().SetActive(false);
}

void TimelineView::Setup(const std::vector<VOTimelineEntry>& entries) {
    constexpr int FirstLevel = 5;
    constexpr int Ahead = 4;
    const int level = Service<IUserLevelProvider>()->Level().Level;
    worthwhile = level >= FirstLevel && std::ranges::any_of(entries, [level](const VOTimelineEntry& entry) {
                     return entry.Level > level && entry.Level <= level + Ahead + 1;
                 });
    ShowAtHome();
    if (!worthwhile) return;
    // The map sorts the rows by ascending level, which NextLevel relies on, and a level without
    // entries gets no row. At level 7 the rows can reach from 1 to 11.
    std::map<int, TimelineLevel> byLevel;
    for (const VOTimelineEntry& entry : entries) {
        if (entry.Level >= 1 && entry.Level <= level + Ahead) byLevel[entry.Level].push_back(entry);
    }
    std::vector<TimelineLevel> rows;
    for (auto& [number, row] : byLevel) rows.push_back(std::move(row));
    levels.UpdateData(rows);
}

// The player knows those before it.
const TimelineLevelEntry* TimelineView::NextLevel() const {
    const int level = Service<IUserLevelProvider>()->Level().Level;
    const std::vector<TimelineLevelEntry*> all = levels.GetComponents();
    // Rows ascend, so the first match is the nearest level above the player's: at level 7, rows 5,
    // 7 and 9 give 9.
    const auto next = std::ranges::find_if(all, [level](const auto* each) { return each->Level() > level; });
    return next == all.end() ? nullptr : *next;
}

void TimelineView::OnClick() {
    // The target is reckoned from the current position, so a click halfway through a slide would
    // leave the panel resting in the wrong place.
    if (slide && !slide->AtEnd()) return;
    const bool in = !panel->Host().Active();
    arrow->SetSpriteName(in ? "icon_next" : "icon_previous");
    panel->SetShown(in);
    // The offset and the width below come from the layout, which has to be up to date after the
    // panel was shown or hidden.
    Need(Host().Get<Widget>()).LayoutNow();
    if (const TimelineLevelEntry* next = NextLevel()) view->SetOffset(view->OffsetToCenter(next->Host()));
    const Vector3 place = Host().LocalPosition();
    const float width = panel->Width();
    slide = &TweenFrom(Host(), TweenProperty::Position, {place.x + (in ? width : -width), place.y, 0},
                       {.Duration = 0.3F, .Shape = Ease::CubicOut});
}

void TimelineView::OnEntryClicked(SceneObject& control) {
    constexpr int64_t DoubleClick = 3;  // Frames.
    const int64_t frame = Application::Current().Time.FrameNumber();
    // The exchange stores the frame of a dropped click too, so a quick series stays dropped: after
    // a click at frame 100, those at 102 and 105 are ignored and one at 109 counts. The initial
    // -10 lets a click at frame 0 through.
    if (frame - std::exchange(lastClickFrame, frame) <= DoubleClick) return;
    for (const TimelineLevelEntry* level : levels.GetComponents()) {
        const VOTimelineEntry* entry = control.IsBelow(&level->Host()) ? level->EntryOf(control) : nullptr;
        if (!entry) continue;
        auto data = std::make_shared<TimelineNotificationData>();
        // Copied, because the next Setup may replace the rows that the entry points into.
        data->Entry = *entry;
        return bus->Publish(entry->BackgroundImage.empty() ? Popup<TimelineCardPreviewNotification>(this, data)
                                                           : Popup<TimelineNotification>(this, data));
    }
}

// --- The popups

static std::string Headline(const VOTimelineEntry& entry, const std::string& feature) {
    return Loca::Get("timeline_title_level", {{"level", entry.Level}, {"feature", feature}});
}

void TimelineNotification::Bind(Bindings& bind) { bind("Header", header)("Content", content)("Picture", picture); }

void TimelineNotification::ProcessData(TimelineNotificationData& data) {
    // An entry with Id 12 takes its texts from leveloverview_12_title and
    // leveloverview_12_longdesc.
    const std::string key = "leveloverview_" + std::to_string(data.Entry.Id);
    header->SetText(Headline(data.Entry, Loca::Get(key + "_title")));
    content->SetText(Loca::Get(key + "_longdesc"));
    RemoteImage::Show(*picture, data.Entry.BackgroundImage);
}

void TimelineCardPreviewNotification::Bind(Bindings& bind) {
    bind("Header", header)("Content", content)("Picture", picture);
    bind("OnClick", &TimelineCardPreviewNotification::OnClick);
}

void TimelineCardPreviewNotification::ProcessData(TimelineNotificationData& data) {
    // Kept for OnClick. Without a card the texts stay empty and a tap does nothing.
    card = CardOf(data.Entry);
    picture->SetCard(card);
    header->SetText(card ? Headline(data.Entry, card->Translation()) : "");
    content->SetText(card ? card->Description() : "");
}

void TimelineCardPreviewNotification::OnClick() {
    if (!card) return;
    const auto action = std::make_shared<ShopWindowAction>(card);
    CloseInstant();
    bus->Publish(OpenWindow<ShopWindow>(this, action));
}

}  // namespace Verantis::Pavilo
