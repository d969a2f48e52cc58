/*
 * Measures and draws one sprite in its widget. Sprites with borders are frames: they ask for no
 * size and stretch over the filled part of the area. Others get their size from Fitting, are
 * placed with their transparent margins and are then cut to the room and the fill. Cuts shorten
 * the place and the pixels by the same shares, so the picture is cropped and never squeezed.
 */
#include "engine/widgets/Image.h"

#include <algorithm>
#include <numbers>

#include "engine/draw/Canvas.h"
#include "engine/scene/SceneObject.h"
#include "engine/widgets/Attributes.h"

namespace Engine {

namespace {

// The part of a texture, and of the place that it is drawn to, that a share of the whole covers.
struct Part {
    Rectangle place, pixels;

    // From 0 to 0.25, a place 200 wide with 80 pixels becomes 50 wide with 20 pixels.
    void KeepAcross(float from, float to) {
        place = {place.x + place.width * from, place.y, place.width * (to - from), place.height};
        pixels = {pixels.x + pixels.width * from, pixels.y, pixels.width * (to - from), pixels.height};
    }
    void KeepDown(float from, float to) {  // Shares from the top.
        // Places count upwards and pixels downwards, hence 1 - to here and from below. Shares 0.75
        // to 1 of a height of 100 keep the lowest 25 of the place, and the pixels from 75 on.
        place = {place.x, place.y + place.height * (1 - to), place.width, place.height * (to - from)};
        pixels = {pixels.x, pixels.y + pixels.height * from, pixels.width, pixels.height * (to - from)};
    }
    // A place from 0 to 100 in a room from 20 to 80 keeps the shares 0.2 to 0.8. The clamp leaves
    // sides alone that do not stand out.
    void KeepWithin(Rectangle room) {
        const auto share = [](float length, float whole) { return std::clamp(length / whole, 0.0F, 1.0F); };
        const float top = place.y + place.height;
        KeepDown(share(top - room.y - room.height, place.height), share(top - room.y, place.height));
        KeepAcross(share(room.x - place.x, place.width), share(room.x + room.width - place.x, place.width));
    }
};

// Without the transparent margins that the sprite sheet has cut off.
Part WithoutMargins(const Sprite& sprite, Rectangle area) {
    const Vector2 full = sprite.FullSize();
    const auto& [left, top, right, bottom] = sprite.Padding;
    // The area stands for the full size, margins included. A sprite 100 wide with 10 cut off at
    // the left and 80 left over, drawn 200 wide, starts at 20 and is 160 wide.
    const Vector2 scale{area.width / full.x, area.height / full.y};
    return {
        {area.x + left * scale.x, area.y + bottom * scale.y, sprite.Area.width * scale.x, sprite.Area.height * scale.y},
        sprite.Area};
}

// So much larger the sprite can be while what one sees of it still fits.
float RoomToGrow(const Sprite& sprite) {
    const Vector2 full = sprite.FullSize();
    // If the visible part takes half of the width and a quarter of the height, the width decides:
    // 1 / 0.5 = 2.
    return 1 / std::max(sprite.Area.width / full.x, sprite.Area.height / full.y);
}

void DrawPart(Canvas& canvas, const Widget& widget, const Part& part, const Sprite& sprite, Color color) {
    canvas.Quad(widget.Host().ToWorld(), part.place, sprite.Source.get(), part.pixels, color);
}

// A fan of triangles from the middle, clockwise from the top.
void DrawClockwise(Canvas& canvas, const Widget& widget, const Part& part, const Sprite& sprite, Color color,
                   float amount) {
    constexpr int Steps = 32;
    const Matrix toPixels = canvas.ToScreen() * widget.Host().ToWorld();
    const uint32_t packed = canvas.Pack(color);
    const auto corner = [&](Vector2 share) {  // From the middle: -0.5 to 0.5, y up.
        const Vector3 point = toPixels.Point({part.place.x + part.place.width * (0.5F + share.x),
                                              part.place.y + part.place.height * (0.5F + share.y), 0});
        // Texture coordinates are shares of the whole texture and run downwards, hence the minus
        // before share.y.
        return Vertex{
            {point.x, point.y},
            {(part.pixels.x + part.pixels.width * (0.5F + share.x)) / static_cast<float>(sprite.Source->Width()),
             (part.pixels.y + part.pixels.height * (0.5F - share.y)) / static_cast<float>(sprite.Source->Height())},
            packed};
    };
    std::vector<Vertex> vertices{corner({})};
    std::vector<int> indices;
    for (int step = 0; step <= Steps; ++step) {
        const float angle = 2 * std::numbers::pi_v<float> * amount * static_cast<float>(step) / Steps;
        const Vector2 direction{std::sin(angle), std::cos(angle)};
        // Dividing by the longer component moves the point from a circle to the edge of the
        // square: at 45 degrees, (0.71, 0.71) becomes the corner (0.5, 0.5).
        vertices.push_back(corner(direction * (0.5F / std::max(std::abs(direction.x), std::abs(direction.y)))));
        // Vertex 0 is the middle and each step adds vertex step + 1, so a triangle needs the step
        // before it.
        if (step > 0) indices.insert(indices.end(), {0, step, step + 1});
    }
    canvas.Triangles(sprite.Source.get(), vertices, indices);
}

}  // namespace

bool Stretches(const Sprite& sprite) { return sprite.Border != std::array<float, 4>{}; }

// Art of the park is measured in its own units: 45 pixels each, which are as large here as there.
Vector2 NaturalSize(const Sprite& sprite) {
    constexpr float ParkUnit = 45;
    const bool ofPark = sprite.PixelsPerUnit >= ParkUnit;
    // At 90 pixels per unit, a sprite of 180 pixels is 2 park units and thus 90 here; at 1 pixel
    // per unit it stays 180.
    return sprite.FullSize() * ((ofPark ? ParkUnit : 1) / sprite.PixelsPerUnit);
}

void DrawInto(Canvas& canvas, const Widget& widget, Rectangle area, const Sprite& sprite, Color color) {
    if (Stretches(sprite)) {
        canvas.DrawStretched(widget.Host().ToWorld(), area, sprite, color);
    } else {
        DrawPart(canvas, widget, WithoutMargins(sprite, area), sprite, color);
    }
}

Rectangle FilledPart(const Sprite& frame, Rectangle area, float amount) {
    const float ends = (frame.Border[0] + frame.Border[2]) / frame.PixelsPerUnit;
    // An area of 200 with ends of 40 is 40 wide at 0.1 and 100 at 0.5. The outer limit counts
    // where the area is narrower than the ends.
    area.width = std::min(std::max(area.width * amount, ends), area.width);
    return area;
}

void Image::SetSprite(SpritePointer value) {
    if (sprite == value) return;
    sprite = std::move(value);
    name = sprite ? sprite->Name : "";
    MarkChanged();
}

void Image::SetSpriteName(const std::string& value) {
    // The same name is looked up again as long as no sprite was found for it.
    if (name == value && sprite) return;
    SetSprite(FindSprite(value));
    // SetSprite stores the sprite's own name, or none; the name that was asked for is kept
    // instead.
    name = value;
}

Vector2 Image::Measure(float availableWidth) const {
    if (!sprite) return {};
    const Vector2 natural = NaturalSize(*sprite);
    if (Stretches(*sprite)) return {0, 0};  // A frame takes the size of what it frames.
    if (Hints.Height && !Hints.Width) return natural * (*Hints.Height / natural.y);
    // A set width also enlarges, while a sprite without one only shrinks: 200 by 100 in a width of
    // 50 becomes 50 by 25.
    const bool scaled = Hints.Width || natural.x > availableWidth;
    return scaled ? natural * (availableWidth / natural.x) : natural;
}

void Image::Draw(Canvas& canvas) const {
    if (!sprite || FillAmount <= 0) return;
    const Rectangle room = LocalArea();
    // Frames fill from the left whatever Filling says.
    if (Stretches(*sprite)) return DrawInto(canvas, *this, FilledPart(*sprite, room, FillAmount), *sprite, Tint);

    const Vector2 natural = NaturalSize(*sprite);
    const Vector2 ratio{room.width / natural.x, room.height / natural.y};
    // This is Inside; the other fits replace it. A sprite of 100 by 50 in a room of 200 by 200
    // becomes 200 by 100 Inside, stays 100 by 50 with Shrink and becomes 400 by 200 with Cover.
    Vector2 size = natural * std::min(ratio.x, ratio.y);
    if (Fitting == Fit::Shrink) size = natural * std::min({ratio.x, ratio.y, 1.0F});
    if (Fitting == Fit::Cover) size = natural * std::max(ratio.x, ratio.y);
    if (Fitting == Fit::Stretch) size = {room.width, room.height};
    if (ClosestLook > 1) size = size * std::min(ClosestLook, RoomToGrow(*sprite));
    const Vector2 middle = room.Center();
    Part part = WithoutMargins(*sprite, {middle.x - size.x / 2, middle.y - size.y / 2, size.x, size.y});
    // RoomToGrow counts on the visible part being centered; with uneven margins it would stand out
    // at one side.
    if (ClosestLook > 1)
        part.place = {middle.x - part.place.width / 2, middle.y - part.place.height / 2, part.place.width,
                      part.place.height};
    // Cut before filling, so that the fill is a share of what can be seen.
    if (Fitting == Fit::Cover) part.KeepWithin(room);
    if (FillAmount < 1 && Filling == FillDirection::Clockwise) {
        return DrawClockwise(canvas, *this, part, *sprite, Tint, FillAmount);
    }
    if (FillAmount < 1 && Filling == FillDirection::Right) part.KeepAcross(0, FillAmount);
    if (FillAmount < 1 && Filling == FillDirection::Up) part.KeepDown(1 - FillAmount, 1);
    DrawPart(canvas, *this, part, *sprite, Tint);
}

void Image::ListAttributes(Attributes& has) {
    Widget::ListAttributes(has);
    has("fit", Fitting)("fill", FillAmount)("filling", Filling);
    has.Setter("sprite", [this](SpritePointer value) { SetSprite(std::move(value)); });
}

}  // namespace Engine
