/*
 * A user interface that is described anew in each late frame instead of being kept as objects.
 * OnLateFrame raises Drawing, whose handlers call Area, Label, Button and the like; these record
 * items for Draw and areas for Hit, and answer at once from the click that the pointer callbacks
 * stored before. Rows need an Area or ScrollArea around them, which sets where they start and what
 * is visible. Positions are in pixels from the upper left with y downwards, so Draw and Hit turn y
 * over.
 */
#include "engine/widgets/DeveloperGui.h"

#include <algorithm>

#include "engine/data/Text.h"
#include "engine/draw/Canvas.h"
#include "engine/scene/SceneObject.h"
#include "engine/widgets/Interface.h"
#include "engine/widgets/Services.h"

namespace Engine {

namespace {

constexpr float RowHeight = 20;
constexpr float Gap = 3;
constexpr int AboveEverything = 1'000'000;
const Color GroundOfAreas{0, 0, 0, 0.75F};
const Color GroundOfButtons{0.25F, 0.3F, 0.38F, 1};
const Color GroundOfFields{0.1F, 0.1F, 0.12F, 1};

TextStyle Style() {
    TextStyle style;
    style.Face = FindFont("DejaVuSans");
    style.Size = 13;
    style.Fit = TextFit::Ellipsis;
    style.Markup = false;
    return style;
}

}  // namespace

DeveloperGui& DeveloperGui::Of(const Interface& interface) {
    // One for each interface, made when it is first asked for.
    if (auto* made = interface.Host().GetBelow<DeveloperGui>()) return *made;
    auto& gui = interface.Host().AddChild("DeveloperGui").Add<DeveloperGui>();
    // Keeps containers from placing it, as OnLateFrame sets its position and size itself.
    gui.Hints.Floating = true;
    gui.SetPivot(Pivot::TopLeft);
    gui.SetSortingOrder(AboveEverything);
    return gui;
}

// --- What is described

void DeveloperGui::OnLateFrame() {
    const Interface& interface = Need(Host().GetInParents<Interface>());
    const Rectangle screen = interface.LocalArea();
    // The length of one pixel in units of the interface. As the scale, it makes local units
    // pixels: with 0.5, a screen 960 units wide becomes 1920 pixels wide.
    const float unit = Interface::PointOn(interface.Host(), {0, 1}).y - Interface::PointOn(interface.Host(), {0, 0}).y;
    Host().SetLocalPosition({screen.x, screen.Top(), 0});
    Host().SetLocalScale({unit, unit, 1});
    SetSize({screen.width / unit, screen.height / unit});

    items.clear();
    areas.clear();
    Drawing(*this);
    // Cleared after Drawing, so that input nobody took doesn't reach a control described in a
    // later frame.
    clicked.reset();
    scrolled = 0;
}

void DeveloperGui::Area(Rectangle pixels, const std::function<void()>& content) {
    float start = 0;
    ScrollArea(pixels, start, content);
}

void DeveloperGui::ScrollArea(Rectangle pixels, float& position, const std::function<void()>& content) {
    areas.push_back(pixels);
    Add(pixels, "", GroundOfAreas);
    // Only the area under the pointer scrolls.
    if (pixels.Contains(pointer)) position -= scrolled;
    shown = {pixels.x + Gap, pixels.y + Gap, pixels.width - 2 * Gap, pixels.height - 2 * Gap};
    nextRow = shown.y - position;
    content();
    const float length = nextRow + position - shown.y;
    // The length is known only once the content has been described, so the limit takes effect in
    // the next frame. Ten rows take 230; with 100 visible, the position ends at 130.
    position = std::clamp(position, 0.0F, std::max(0.0F, length - shown.height));
}

Rectangle DeveloperGui::NextRow(float width) {
    // Moves on even for rows out of sight, or ScrollArea would get a wrong length.
    return {shown.x, std::exchange(nextRow, nextRow + RowHeight + Gap), std::min(width, shown.width), RowHeight};
}

// Nothing is clipped, so a row that sticks out is left out as a whole.
bool DeveloperGui::IsShown(Rectangle row) const { return row.y >= shown.y && row.Top() <= shown.Top(); }

void DeveloperGui::Add(Rectangle area, const std::string& text, Color ground, Color ink) {
    items.push_back({area, text, ground, ink});
}

void DeveloperGui::Label(const std::string& text, Color ink) {
    const Rectangle row = NextRow(shown.width);
    if (IsShown(row)) Add(row, text, {0, 0, 0, 0}, ink);
}

bool DeveloperGui::Button(const std::string& text, float maxWidth, Color ink) {
    const Rectangle row = NextRow(maxWidth);
    if (!IsShown(row)) return false;
    Add(row, text, GroundOfButtons, ink);
    // True just in the one frame that takes the click.
    return TakeClick(row);
}

bool DeveloperGui::Button(const std::string& text, Rectangle pixels) {
    // Stands outside the areas, so it has to register its own for Hit.
    areas.push_back(pixels);
    Add(pixels, text, GroundOfButtons);
    return TakeClick(pixels);
}

void DeveloperGui::TextField(std::string& text) {
    const Rectangle row = NextRow(shown.width);
    if (TakeClick(row)) {
        focusedField = {row, text, {}};
        focusedField->editing.SetText(CodePoints(text));
        Need(Input::Current()).SetFocus(this);
    }
    // A field has no identity but its place, so the focus belongs to the row that was clicked.
    const bool focused = focusedField && focusedField->area == row;
    if (focused) {
        // If the owner has changed the text since the last frame, that replaces what was being
        // edited; otherwise the edited text goes to the owner.
        const bool changedByOwner = text != focusedField->text;
        if (changedByOwner) focusedField->editing.SetText(CodePoints(text));
        focusedField->text = text = Utf8(focusedField->editing.Text());
    }
    Add(row, focused ? text + "|" : text, GroundOfFields);
}

bool DeveloperGui::TakeClick(Rectangle area) {
    if (!clicked || !area.Contains(*clicked)) return false;
    // Used up, so that where controls overlap, the first one described gets it.
    clicked.reset();
    return true;
}

// --- Drawing

void DeveloperGui::Draw(Canvas& canvas) const {
    const Matrix& place = Host().ToWorld();
    TextStyle style = Style();
    for (const Item& item : items) {
        // An item at y 10 with a height of 20 gets its lower edge at -30.
        const Rectangle area{item.area.x, -item.area.Top(), item.area.width, item.area.height};
        if (item.ground.alpha > 0) canvas.Quad(place, area, nullptr, {}, item.ground);
        if (item.text.empty() || !style.Face) continue;
        style.Ink = item.ink;
        const TextLayout text(item.text, style, {area.width - 2 * Gap, area.height});
        text.Draw(canvas, place, {area.x + Gap, area.Top() - (area.height - text.Size().y) / 2});
    }
}

// --- Pointers and keys

bool DeveloperGui::Hit(Vector3 world) const {
    const Vector3 local = Host().WorldToLocal(world);
    // Tests against the areas from the last description.
    return std::ranges::any_of(areas, [local](const Rectangle& area) { return area.Contains({local.x, -local.y}); });
}

// Only stored; the button learns of it when it is described next.
void DeveloperGui::OnClick(const PointerState& state) { clicked = FromUpperLeft(state.Position); }

void DeveloperGui::OnDrag(const PointerState& state, Vector2 movement) {
    pointer = FromUpperLeft(state.Position);
    scrolled -= movement.y;
}

void DeveloperGui::OnScroll(const PointerState& state, float wheel) {
    pointer = FromUpperLeft(state.Position);
    // One step of the wheel moves three row heights, 60 pixels.
    scrolled += wheel * 3 * RowHeight;
}

void DeveloperGui::OnFocus(bool focused) {
    if (!focused) focusedField.reset();
}

void DeveloperGui::OnKey(Key key) {
    const Input& input = Need(Input::Current());
    if (focusedField) focusedField->editing.HandleKey(key, input.Held(Key::Shift), input.Held(Key::Control));
}

void DeveloperGui::OnText(const std::string& text) {
    // Changes only the editing state; TextField hands it to the owner when it is described next.
    if (focusedField) focusedField->editing.Insert(CodePoints(text));
}

}  // namespace Engine
