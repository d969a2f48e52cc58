#pragma once

#include <string>

#include "engine/data/EnumNames.h"
#include "engine/draw/Sprite.h"
#include "engine/widgets/Widget.h"

namespace Engine {

// How a picture without stretchable borders lies in its widget. It keeps its proportions unless it is stretched.
enum class Fit : unsigned char {
    Shrink,  // In its own size, smaller where the room is.
    Inside,  // As large as the room allows.
    Cover,   // Fills the room; what stands out is cut off.
    Stretch
};
ENUM_NAMES(Fit, Shrink, Inside, Cover, Stretch)

enum class FillDirection : unsigned char { Right, Up, Clockwise };
ENUM_NAMES(FillDirection, Right, Up, Clockwise)

// A sprite. Frames with borders stretch to the widget's size.
class Image : public Widget {
public:
    const SpritePointer& GetSprite() const { return sprite; }
    void SetSprite(SpritePointer value);  // Null: nothing is drawn.
    std::string SpriteName() const { return name; }
    void SetSpriteName(const std::string& value);  // May be empty.

    Fit Fitting = Fit::Shrink;
    float ClosestLook = 1;  // How much larger the room lets small things become that lie in a large sprite.
    float FillAmount = 1;   // Draws only a part.
    FillDirection Filling = FillDirection::Right;

    void ListAttributes(Attributes& has) override;
    void Draw(Canvas& canvas) const override;

protected:
    Vector2 Measure(float availableWidth) const override;

private:
    SpritePointer sprite;
    std::string name;
};

Vector2 NaturalSize(const Sprite& sprite);  // In interface units.
bool Stretches(const Sprite& sprite);       // A frame: it has borders that keep their size.
// Draws a sprite into a rectangle: frames with borders stretched, others scaled with their transparent margins.
void DrawInto(Canvas& canvas, const Widget& widget, Rectangle area, const Sprite& sprite, Color color);
// The part of an area that a frame fills from the left: however little it is, its round ends are whole.
Rectangle FilledPart(const Sprite& frame, Rectangle area, float amount);

}  // namespace Engine
