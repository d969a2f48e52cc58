#pragma once

#include "engine/data/EnumNames.h"
#include "engine/draw/Sprite.h"
#include "engine/widgets/Pointer.h"
#include "engine/widgets/Widget.h"

namespace Engine {

enum class Direction : unsigned char { Horizontal, Vertical };
ENUM_NAMES(Direction, Horizontal, Vertical)

// A thumb on a track: pressing and dragging set the value, from 0 at the left or top to 1.
class Slider : public Widget, public IPointerReceiver {
public:
    float Value() const { return value; }
    void SetValue(float newValue);  // Others are brought into the range, and to the nearest step.
    Event<float> Changed;           // Also by code, but only when the value changes.

    Direction Along = Direction::Horizontal;
    int Steps = 0;  // So many values are possible; 0: all of them.
    SpritePointer Track, Fill, Thumb;

    void ListAttributes(Attributes& has) override;
    void Draw(Canvas& canvas) const override;
    void OnCreated() override { HitBox = true; }
    void OnPress(const PointerState& pointer, bool down) override;
    void OnDragStart(const PointerState&) override {}
    void OnDrag(const PointerState& pointer, Vector2 movement) override;
    void OnDragEnd(const PointerState&) override {}

protected:
    Vector2 Measure(float availableWidth) const override;
    virtual Vector2 ThumbSize() const;
    Rectangle ThumbArea() const;

private:
    float ShareAt(Vector2 screen) const;  // Of the way from the start of the track.

    float value = 0;
    float grip = 0;  // Where on the thumb the pointer holds it, as a share of the way.
};

// Shows which part of a content is to be seen, by place and length of its thumb, and moves it. See ScrollView.
class ScrollBar : public Slider {
public:
    ScrollBar() { Along = Direction::Vertical; }
    float Part() const { return part; }  // Share of the content that is to be seen.
    void SetPart(float value) { part = value; }

    void Draw(Canvas& canvas) const override;  // Nothing while all of the content is to be seen.

protected:
    Vector2 ThumbSize() const override;

private:
    float part = 1;
};

}  // namespace Engine
