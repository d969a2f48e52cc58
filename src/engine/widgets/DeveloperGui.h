#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/draw/Text.h"
#include "engine/widgets/Input.h"
#include "engine/widgets/TextEditing.h"
#include "engine/widgets/Widget.h"

namespace Engine {

class Interface;

// Plain tools for developers, above everything else and at fixed pixels from the upper left. There are no objects for
// them: who wants to show something describes it anew in every frame. Width and height are those of the screen.
//
//     gui.Drawing.Connect(this, [this](DeveloperGui& gui) {
//         gui.Area({10, 10, 400, 60}, [&] {
//             gui.TextField(command);
//             if (gui.Button("Okay", 60)) Run(command);
//         });
//     });
class DeveloperGui : public Widget, public IPointerReceiver, public IKeyReceiver {
public:
    static DeveloperGui& Of(const Interface& interface);  // Made when it is first asked for.
    Event<DeveloperGui&> Drawing;

    // What stands in an area lies one below the other, and takes the pointer from everything below.
    void Area(Rectangle pixels, const std::function<void()>& content);
    // The same with more content than room. The position is that of the first row; the wheel and drags change it.
    void ScrollArea(Rectangle pixels, float& position, const std::function<void()>& content);

    void Label(const std::string& text, Color ink = {1, 1, 1, 1});
    bool Button(const std::string& text, float maxWidth = 10000,
                Color ink = {1, 1, 1, 1});  // True once for each click.
    bool Button(const std::string& text, Rectangle pixels);
    void TextField(std::string& text);

    void OnCreated() override { HitBox = true; }
    void OnLateFrame() override;
    bool Hit(Vector3 world) const override;
    void Draw(Canvas& canvas) const override;
    void OnClick(const PointerState& pointer) override;
    void OnDragStart(const PointerState&) override {}
    void OnDrag(const PointerState& pointer, Vector2 movement) override;
    void OnScroll(const PointerState& pointer, float wheel) override;
    void OnFocus(bool value) override;
    void OnKey(Key key) override;
    void OnText(const std::string& text) override;

private:
    struct Item {
        Rectangle area;  // Pixels from the upper left, like all rectangles here.
        std::string text;
        Color ground;
        Color ink;
    };
    struct Field {
        Rectangle area;
        std::string text;  // As its owner knows it.
        TextEditing editing;
    };
    Rectangle NextRow(float width);
    bool IsShown(Rectangle row) const;  // Whole rows only.
    void Add(Rectangle area, const std::string& text, Color ground, Color ink = {1, 1, 1, 1});
    bool TakeClick(Rectangle area);
    Vector2 FromUpperLeft(Vector2 screen) const { return {screen.x, Height() - screen.y}; }

    std::vector<Item> items;
    std::vector<Rectangle> areas;  // Where it takes the pointer.
    Rectangle shown;               // Of the area that is being described: rows outside are left out.
    float nextRow = 0;
    std::optional<Vector2> clicked;  // Since the last description.
    Vector2 pointer;
    float scrolled = 0;
    std::optional<Field> focusedField;
};

}  // namespace Engine
