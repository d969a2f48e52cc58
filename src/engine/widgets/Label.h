#pragma once

#include <string>
#include <vector>

#include "engine/data/EnumNames.h"
#include "engine/draw/Text.h"
#include "engine/widgets/Widget.h"

namespace Engine {

ENUM_NAMES(TextAlign, Left, Center, Right, Justified)
ENUM_NAMES(TextEffect, None, Shadow, Outline)
ENUM_NAMES(TextFit, Overflow, Shrink, Ellipsis)

void ListTextStyle(Attributes& has, TextStyle& style);

// A text. It breaks into lines where its room ends, unless it is to stay in one line, and shrinks where even that does
// not help: translations are longer than one thinks.
class Label : public Widget {
public:
    Label() { style.Fit = TextFit::Shrink; }

    const std::string& Text() const { return text; }
    void SetText(const std::string& value);
    // The text of a localization key; it follows the language. The next SetText ends that.
    void SetKey(const std::string& value);
    const std::string& Key() const { return key; }  // Empty after SetText.

    const TextStyle& Style() const { return style; }
    void SetStyle(TextStyle value);
    void SetInk(Color value);
    bool OneLine = false;

    float WidthOf(const std::string& other) const;  // That a text would take in one line.

    void ListAttributes(Attributes& has) override;
    void Draw(Canvas& canvas) const override;
    void OnCreated() override;
    bool Yields() const override { return !Hints.Width; }

protected:
    Vector2 Measure(float availableWidth) const override;

private:
    TextStyle style;
    std::string text, key;
    mutable TextLayout layout;  // For the size below.
    mutable Vector2 layoutSize{-1, -1};
};

}  // namespace Engine
