#pragma once

#include <string>
#include <vector>

#include "engine/draw/Text.h"
#include "engine/widgets/Button.h"

namespace Engine {

// Shows one of several texts; a click opens the list of them to choose another.
class DropDown : public Button {
public:
    Event<const std::string&> Changed;  // Also by code, but only when the value changes.

    const std::vector<std::string>& Items() const { return items; }
    void SetItems(std::vector<std::string> value);
    const std::string& Value() const { return value; }
    void SetValue(const std::string& newValue);
    bool IsOpen() const { return static_cast<bool>(list); }
    void Open();
    void Close();

    void ListAttributes(Attributes& has) override;
    void OnStarted() override;
    void OnFrame(float gameSeconds) override;
    void OnDisabled() override;
    void OnClick(const PointerState& pointer) override;

private:
    void AddRow(SceneObject& rows, const std::string& item);
    bool IsOnScreen(Rectangle area) const;  // Its lower edge, in the space of this widget.
    void ShowValue();

    std::vector<std::string> items;
    std::string value;
    TextStyle style;
    SpritePointer arrow;
    std::string listSprite, rowSprite;
    float rowHeight = 56;
    int visibleRows = 6;
    Ref<SceneObject> list;
    Ref<SceneObject> shownValue;
};

}  // namespace Engine
