/*
 * Shows one page of many with a few objects that are filled again as it moves. The place is
 * counted in pages, with fractions, and follows the finger; page is the whole number it is bound
 * for. MoveTo gives the objects their pages and then arranges them. Drags, flicks and the wheel
 * end in TurnTo, and OnFrame lets the place glide to the page while nothing is dragged.
 */
#include "engine/widgets/PageView.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Clock.h"
#include "engine/scene/Scene.h"
#include "engine/widgets/Attributes.h"
#include "engine/widgets/Interface.h"

namespace Engine {

namespace {

constexpr float Coasting = 0.25F;      // Seconds that the speed of the finger counts for after its release.
constexpr double ShortestFlick = 0.1;  // Seconds.
constexpr double LongestFlick = 0.4;
constexpr float SlowestFlick = 100;  // Pixels per second.

}  // namespace

// --- Pages

int PageView::Nearest(float position) const {
    // With 5 pages, 2.6 gives 3 and 7.2 gives 4; without pages it is 0.
    return std::clamp(static_cast<int>(std::lround(position)), 0, std::max(0, count - 1));
}

void PageView::SetPages(int newCount, int at) {
    count = std::max(0, newCount);
    // Forgets who shows what, so that objects are filled again even for the same page numbers.
    shows.clear();
    const int before = std::exchange(page, Nearest(static_cast<float>(at)));
    MoveTo(page == before ? place : static_cast<float>(page));
    MarkChanged();
}

void PageView::TurnTo(int newPage) {
    newPage = Nearest(static_cast<float>(newPage));
    // Of a long way only the last page is shown.
    const auto end = static_cast<float>(newPage);
    // From page 1 to 9 the place jumps to 8 and glides only the rest.
    if (std::abs(end - place) > 2) MoveTo(end > place ? end - 1 : end + 1);
    SetPage(newPage);
}

void PageView::SetPage(int newPage) {
    if (std::exchange(page, newPage) != newPage) Turned();
}

SceneObject* PageView::Shown() const {
    const std::vector<Widget*> objects = Items();
    return objects.empty() || count == 0 ? nullptr : &objects[page % objects.size()]->Host();
}

// --- Objects

void PageView::MoveTo(float newPlace) {
    place = newPlace;
    // First, because ArrangeItems places each object by the page noted here.
    FillNear();
    ArrangeItems(Items(), Padding.Inside(LocalArea()));
}

// Page 7 of three objects is shown by the second, so that neighbours never share one.
void PageView::FillNear() {
    const std::vector<Widget*> objects = Items();
    const int objectCount = static_cast<int>(objects.size());
    const int first = static_cast<int>(std::lround(place)) - objectCount / 2;
    for (int shown = first; shown < first + objectCount; ++shown) {
        // The remainder of a negative number is negative: page -1 of three objects becomes -1 + 3
        // = 2.
        const int index = (shown % objectCount + objectCount) % objectCount;
        SceneObject& object = objects[index]->Host();
        const bool exists = shown >= 0 && shown < count;
        object.SetActive(exists);
        const auto known = shows.find(index);
        const bool isNew = known == shows.end() || known->second != shown;
        shows[index] = shown;
        if (exists && isNew) Filled(object, shown);
    }
}

void PageView::ArrangeItems(const std::vector<Widget*>& items, Rectangle area) {
    for (size_t index = 0; index < items.size(); ++index) {
        const auto known = shows.find(static_cast<int>(index));
        // At place 2.25, page 3 lies 0.75 of a width to the right, or of a height below.
        const float pages = static_cast<float>(known == shows.end() ? index : known->second) - place;
        Place(*items[index], {area.x + (Across() ? pages * area.width : 0),
                              area.y - (Across() ? 0 : pages * area.height), area.width, area.height});
    }
}

// --- Moving

void PageView::OnFrame(float) {
    const float seconds = InScene().GetTasks().GetClock().RealFrameTime();
    if (dragged && seconds > 0) {
        // Smoothed over about a twentieth of a second: at 60 frames a second the newest one counts
        // for 28 percent, and a finger that rests lets the speed fade.
        speed += (std::exchange(draggedNow, 0.0F) / seconds - speed) * (1 - std::exp(-20 * seconds));
    }
    const auto end = static_cast<float>(page);
    if (dragged || place == end) return;
    // Exponential, so that the pace doesn't depend on the frame rate; the last thousandth of a
    // page is skipped, or it would hardly end.
    const float left = (end - place) * std::exp(-SpringStrength * seconds);
    MoveTo(std::abs(left) < 1e-3F ? end : end - left);
}

void PageView::OnDragStart(const PointerState& pointer) {
    const Vector2 way = pointer.Position - pointer.Pressed;
    dragged = count > 1 && (std::abs(way.x) > std::abs(way.y)) == Across();
    if (!dragged) return PassOn();  // A list around it may want the other direction.
    draggedSince = InScene().GetTasks().GetClock().RealTime();
    draggedFrom = page;
    speed = draggedNow = 0;
}

void PageView::OnDrag(const PointerState& pointer, Vector2 movement) {
    if (!dragged) return PassOn();
    // A finger that goes left or up leads to later pages, hence the minus.
    const float step = -Way(pointer.Position - movement, pointer.Position);
    draggedNow += step;
    const bool outside = place + step < 0 || place + step > static_cast<float>(count - 1);
    MoveTo(place + (outside ? step / 2 : step));  // Beyond the ends it follows with half of the way.
    SetPage(Nearest(place));
}

void PageView::OnDragEnd(const PointerState& pointer) {
    if (!dragged) return PassOn();
    dragged = false;
    const int flicked = FlickedPages(pointer);
    // A flick counts from where the drag began, since OnDrag may have turned the page already.
    // Otherwise the speed carries the place on: 3.3 at 1 page per second gives 3.55, so page 4.
    TurnTo(flicked ? draggedFrom + flicked : std::clamp(Nearest(place + speed * Coasting), page - 1, page + 1));
}

void PageView::LetGo() {
    if (std::exchange(dragged, false)) TurnTo(draggedFrom);
}

float PageView::Way(Vector2 from, Vector2 to) const {
    const Vector2 way = Interface::PointOn(Host(), to) - Interface::PointOn(Host(), from);
    const Rectangle area = Padding.Inside(LocalArea());
    return Across() ? way.x / std::max(1.0F, area.width) : -way.y / std::max(1.0F, area.height);
}

// Short and quick: it turns the page although the finger has not gone half of the way.
int PageView::FlickedPages(const PointerState& pointer) const {
    const double seconds = InScene().GetTasks().GetClock().RealTime() - draggedSince;
    const Vector2 way = pointer.Position - pointer.Pressed;
    const float along = Across() ? way.x : -way.y;
    const float aside = Across() ? way.y : way.x;
    // A drag that has lasted 0.2 seconds needs at least 20 pixels.
    const bool isFlick = seconds > ShortestFlick && seconds < LongestFlick && std::abs(along) > std::abs(aside) &&
                         std::abs(along) >= SlowestFlick * static_cast<float>(seconds);
    return !isFlick ? 0 : along < 0 ? 1 : -1;
}

void PageView::OnScroll(const PointerState&, float wheel) {
    if (count < 2) return PassOn();
    // While the place is further away the wheel does nothing, so that quick steps of it turn one
    // page and not many.
    if (std::abs(place - static_cast<float>(page)) < 0.3F) TurnTo(page + (wheel < 0 ? 1 : -1));
}

// --- Component

void PageView::OnCreated() {
    HitBox = true;
    Clip = true;
    KeepInactive = true;
}

// Hidden on its way to a page, it comes back with that page.
void PageView::OnEnabled() {
    Panel::OnEnabled();
    if (place != static_cast<float>(page)) MoveTo(static_cast<float>(page));
}

void PageView::OnDisabled() {
    Panel::OnDisabled();
    // No TurnTo here: OnEnabled puts the place right.
    dragged = false;
}

void PageView::ListAttributes(Attributes& has) {
    Panel::ListAttributes(has);
    has("direction", Along);
}

}  // namespace Engine
