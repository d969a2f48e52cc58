/*
 * A button whose click builds the list of choices as child objects and whose closing destroys
 * them, so nothing of the list is kept between two openings. A click on a row closes the list and
 * sets the value, which renews the shown text and then raises Changed. While the list is open,
 * each frame looks for presses that landed elsewhere.
 */
#include "engine/widgets/DropDown.h"

#include <algorithm>

#include "engine/data/Text.h"
#include "engine/scene/SceneObject.h"
#include "engine/widgets/Attributes.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Input.h"
#include "engine/widgets/Interface.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ScrollView.h"

namespace Engine {

namespace {

constexpr int AboveWindows = 1000;
constexpr float Border = 12;  // Of the list, around its rows.

Label& AddLabel(SceneObject& parent, const TextStyle& style, const std::string& text) {
    auto& label = parent.AddChild("Text").Add<Label>();
    label.SetStyle(style);
    label.SetText(text);
    label.OneLine = true;
    label.Hints.Vertical = Align::Center;
    return label;
}

}  // namespace

void DropDown::SetItems(std::vector<std::string> newItems) {
    items = std::move(newItems);
    Close();
    // Only an empty value is replaced. One that is already set stays, even if it is not among the
    // new items.
    if (value.empty() && !items.empty()) SetValue(items.front());
}

void DropDown::SetValue(const std::string& newValue) {
    if (value == newValue) return;
    value = newValue;
    ShowValue();
    Changed(value);
}

void DropDown::ShowValue() {
    // Before OnStarted there is no label yet; it is then made with the value of that moment.
    if (shownValue) shownValue->Get<Label>()->SetText(value);
}

void DropDown::OnStarted() {
    shownValue = &AddLabel(Host(), style, value).Host();
    auto& image = Host().AddChild("Arrow").Add<Image>();
    image.SetSprite(arrow);
    image.Tint = style.Ink;
    image.Hints.Horizontal = Align::End;
    image.Hints.Height = style.Size;
}

// --- The list

void DropDown::OnClick(const PointerState& pointer) {
    Button::OnClick(pointer);
    if (Usable()) IsOpen() ? Close() : Open();
}

void DropDown::Open() {
    if (IsOpen() || items.empty()) return;
    // Ten items at the default 56 units and 6 visible rows give 6 * 56 + 2 * 12 = 360; the other
    // rows are reached by scrolling.
    const Vector2 size{Width(),
                       rowHeight * static_cast<float>(std::min<size_t>(items.size(), visibleRows)) + 2 * Border};
    const Rectangle area = LocalArea();
    const Rectangle below{area.x, area.y - size.y, size.x, size.y};
    list = &Host().AddChild("List");
    auto& frame = list->Add<Image>();
    frame.SetSpriteName(listSprite);
    frame.Hints.Floating = true;
    frame.SetSortingOrder(AboveWindows);
    frame.SetSize(size);
    // The list hangs from the lower edge, or stands on the upper one if it would reach below the
    // interface.
    const Vector2 center = (IsOnScreen(below) ? below : Rectangle{area.x, area.Top(), size.x, size.y}).Center();
    list->SetLocalPosition({center.x, center.y, 0});

    auto& view = list->AddChild("View").Add<ScrollView>();
    view.SetSize(size - Vector2{2 * Border, 2 * Border});
    SceneObject& rows = view.Host().AddChild("Rows");
    rows.Add<Column>();
    for (const std::string& item : items) AddRow(rows, item);
    // The rows need their places now, since the offset to the chosen one is computed from them.
    view.LayoutNow();
    // Rows are named after their texts, so the value finds its row.
    if (const SceneObject* chosen = rows.FindChild(value)) view.SetOffset(view.OffsetToCenter(*chosen));
}

bool DropDown::IsOnScreen(Rectangle area) const {
    const auto* interface = Host().GetInParents<Interface>();
    const Vector3 corner = Host().ToWorld().Point({area.x, area.y, 0});
    return !interface || interface->Host().WorldToLocal(corner).y >= interface->LocalArea().y;
}

void DropDown::AddRow(SceneObject& rows, const std::string& item) {
    auto& row = rows.AddChild(item).Add<Button>();
    const std::string selected = rowSprite + "_selected";
    row.SetSpriteName(item == value && FindSprite(selected) ? selected : rowSprite);
    row.Hints.Height = rowHeight;
    row.Padding = {16, 4, 16, 4};
    // The handler keeps its own copy of the text, as a listener of Changed may replace the items.
    // Closing first lets listeners find the list closed.
    row.Clicked.Connect(this, [this, item] {
        Close();
        SetValue(item);
    });
    AddLabel(row.Host(), style, item);
}

void DropDown::Close() {
    if (list) list->Destroy();
    list = nullptr;
}

// A press anywhere else closes the list.
void DropDown::OnFrame(float) {
    const Input* input = Input::Current();
    if (!IsOpen() || !input) return;
    // Presses on rows must not count: their click comes only with the release and needs the row to
    // be there still. A press without a target counts as elsewhere.
    const bool elsewhere = std::ranges::any_of(input->Pointers(), [this](const PointerState& pointer) {
        return pointer.PressedNow && !(pointer.Target && pointer.Target->IsBelow(&Host()));
    });
    if (elsewhere) Close();
}

void DropDown::OnDisabled() {
    Button::OnDisabled();
    Close();
}

void DropDown::ListAttributes(Attributes& has) {
    Button::ListAttributes(has);
    ListTextStyle(has, style);
    has("value", value)("change", Changed)("listSprite", listSprite)("rowSprite", rowSprite)("arrow", arrow);
    has("rowHeight", rowHeight)("visibleRows", visibleRows);
    has.Setter("items", [this](const std::string& texts) { SetItems(Split(texts, ',')); });
}

}  // namespace Engine
