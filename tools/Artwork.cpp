/*
 * Turns an SVG drawing and its optional rig into finished pictures: stills, shadows and the frames
 * of animations. The constructor loads both documents, and from then on they serve as patterns
 * that are copied before a change. Shape cuts a copy down to one variant and view, Apply bends its
 * parts for a moment of an animation, Measure works out size, pivot and border, and PaintDrawing
 * fills in the pixels. RenderArtwork gives the whole collection for the park, RenderStills one
 * enlarged still for each variant.
 */
#include "tools/Artwork.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <pugixml.hpp>
#include <sstream>
#include <stdexcept>

#include "tools/Shadow.h"
#include "tools/Svg.h"

namespace Tools {

namespace {

using namespace std::string_literals;
using SvgDocument = pugi::xml_document;

// What a move adds to its part at one moment of the animation.
float ValueAt(const pugi::xml_node& move, const char* attribute, float time, float neutral) {
    auto keys = Numbers(move.attribute(attribute).value());
    // A move that doesn't mention the attribute has no keys and leaves the part as it is: 0 for
    // shifts and turns, 1 for sizes.
    if (keys.empty()) return neutral;
    // Keys stand evenly on a circle, so that every animation loops; limbs slow down before they turn back.
    float turn = time + move.attribute("phase").as_float();
    // Subtracting the floor keeps the place on the circle for negative phases too. With the keys
    // "0 10 0 -10", time 0.125 gives place 0.5, halfway from key 0 to key 1, so the value is 5.
    float place = (turn - std::floor(turn)) * keys.size();
    float share = place - std::floor(place);
    // Rounding can lift the place to the number of keys itself; the remainder brings it back to
    // key 0.
    size_t key = static_cast<size_t>(place) % keys.size();
    // Runs from 0 to 1 like the share, but flat at both ends: a share of 0.25 becomes about 0.15,
    // while 0.5 stays 0.5.
    float eased = (1 - std::cos(share * std::numbers::pi_v<float>)) / 2;
    return std::lerp(keys[key], keys[(key + 1) % keys.size()], eased);
}

// One drawing with its rig. Every pose works on a fresh copy of the drawing.
class Artwork {
public:
    Artwork(const std::filesystem::path& file, float scale) : file(file), scale(scale) {
        LoadDrawing(svg, file);
        // Rigs lie in a folder next to the drawing's own: "art/animals/lion.svg" looks in
        // "art/rigs". Without a rig the document stays empty, and the loops over its animations
        // and moves do nothing.
        if (auto name = Root().attribute("data-rig")) LoadRig(file.parent_path().parent_path() / "rigs", name.value());
    }

    std::vector<Picture> Render() {
        std::vector<Picture> pictures;
        for (auto& variant : Choices("data-variants"))
            for (auto& view : Choices("data-views")) RenderView(variant, view, pictures);
        return pictures;
    }

    // As cards show them.
    std::vector<Picture> RenderStills() {
        constexpr float Closer = 1.5F;  // Popups show them much larger than the park does,
        constexpr float Foal = 2.5F;    // and a foal as large as a horse.
        std::vector<Picture> stills;
        for (const std::string& variant : Choices("data-variants")) {
            // The last view is the one for stills, as in RenderView; a drawing without named views
            // has just the plain one.
            const SvgDocument drawing = Shape(variant, Choices("data-views").back());
            stills.push_back(RenderPicture(drawing, NameOf(variant), variant == "baby" ? Foal : Closer));
        }
        return stills;
    }

private:
    std::filesystem::path file;
    // Pixels for one unit of the drawing.
    float scale;
    SvgDocument svg, rig;

    pugi::xml_node Root() const { return svg.document_element(); }
    [[noreturn]] void Fail(const std::string& reason) const { throw std::runtime_error(file.string() + ": " + reason); }

    // The plain drawing comes first and has no name.
    std::vector<std::string> Choices(const char* attribute) const {
        auto names = Words(Root().attribute(attribute).value());
        // "baby old" becomes "", "baby", "old". The list is never empty, so callers may take
        // back(), and a drawing without the attribute is still rendered once.
        names.insert(names.begin(), "");
        return names;
    }

    // A rig may build on another one: <rig base="human"> has that one's animations too.
    void LoadRig(const std::filesystem::path& folder, const std::string& name) {
        Load(rig, folder / (name + ".xml"));
        std::string base = rig.document_element().attribute("base").value();
        if (base.empty()) return;
        SvgDocument other;
        Load(other, folder / (base + ".xml"));
        // The base's entries go behind the rig's own, so a variant found by name is the rig's own
        // if both have it. Attributes of the base's root are not taken over, and a base named by
        // the base is not followed.
        for (auto& child : other.document_element()) rig.document_element().append_copy(child);
    }

    // The variant "baby" of "lion.svg" is called "lion_baby".
    std::string NameOf(const std::string& variant) const {
        return file.stem().string() + (variant.empty() ? "" : "_" + variant);
    }

    SvgDocument Shape(const std::string& variant, const std::string& view) const {
        SvgDocument drawing;
        drawing.reset(svg);
        KeepOnly(drawing.document_element(), {variant, view});
        auto shape = rig.document_element().find_child_by_attribute("variant", "name", variant.c_str());
        // A variant's moves are applied once, at time 0, and stay in the drawing. Poses made from
        // it later add their transforms behind these, so a foal keeps its proportions while it
        // walks.
        for (auto& move : shape.children("move")) Apply(drawing, move, 0);
        return drawing;
    }

    void RenderView(const std::string& variant, const std::string& view, std::vector<Picture>& pictures) {
        const SvgDocument drawing = Shape(variant, view);
        const std::string name = NameOf(variant);
        // The still picture shows the face.
        if (view == Choices("data-views").back()) {
            pictures.push_back(RenderPicture(drawing, name));
            // Must follow the still directly, as AddShadows works on the last picture in the list.
            if (Root().attribute("data-shadow")) AddShadows(pictures);
        }
        for (auto& animation : rig.document_element().children("animation"))
            RenderFrames(drawing, animation, name, view, pictures);
    }

    static void AddShadows(std::vector<Picture>& pictures) {
        // A copy, since push_back may move the pictures in memory. It is taken before Shadow is
        // set, so the shadows are cast from a still that has none noted.
        const Picture still = pictures.back();
        pictures.back().Shadow = still.Name;
        for (const bool mirrored : {false, true}) pictures.push_back(CastShadow(still, mirrored));
    }

    void RenderFrames(const SvgDocument& drawing, const pugi::xml_node& animation, const std::string& name,
                      const std::string& view, std::vector<Picture>& pictures) {
        // For example "lion_walk_back_" for the view "back", and "lion_walk_" for the plain one;
        // the number follows.
        auto prefix = name + "_" + animation.attribute("name").value() + (view.empty() ? "" : "_" + view) + "_";
        int frames = animation.attribute("frames").as_int(1);
        int hold = animation.attribute("hold").as_int(1);  // Slow animations show each frame several times.
        for (int frame = 0; frame < frames; ++frame) {
            SvgDocument posed;
            // Each frame starts from the unposed drawing; otherwise the moves of one frame would
            // pile up on those before.
            posed.reset(drawing);
            // Time runs from 0 to just below 1. Time 1 would be the same pose as 0 and make the
            // loop stumble.
            for (auto& move : animation.children("move")) Apply(posed, move, static_cast<float>(frame) / frames);
            auto picture = RenderPose(posed);
            if (Root().attribute("data-shadow")) picture.Shadow = name;
            for (int held = 0; held < hold; ++held) {
                // The pose is painted once and stored under several numbers: with a hold of 3,
                // frame 2 becomes 6, 7 and 8.
                picture.Name = prefix + std::to_string(frame * hold + held);
                pictures.push_back(picture);
            }
        }
    }

    // Parts that this drawing lacks are passed over: a rig serves animals with and without a tail.
    void Apply(SvgDocument& drawing, const pugi::xml_node& move, float time) const {
        auto part = drawing.document_element().find_node([&](auto& node) {
            return std::string_view(node.attribute("id").value()) == move.attribute("part").value();
        });
        if (!part) return;
        auto joint = Numbers(part.attribute("data-joint").value());
        // The joint is the point that a part turns and grows around, so a part that is moved can't
        // do without it.
        if (joint.size() != 2) Fail("the part "s + move.attribute("part").value() + " needs data-joint=\"x y\"");
        auto value = [&](const char* attribute, float neutral) { return ValueAt(move, attribute, time, neutral); };
        float size = value("scale", 1);
        std::ostringstream transform;
        // Read from the right: the joint goes to the origin, the part is scaled and turned there,
        // then put back with its shift. The part's earlier transform stays in front. The joint's
        // height above y = 0 serves as the length of the leg.
        transform << part.attribute("transform").value() << " translate(" << joint[0] + value("x", 0) << ' '
                  << joint[1] + value("y", 0) << ") rotate("
                  << value("turn", 0) + StepAngle(value("step", 0), -joint[1]) << ") scale("
                  << size * value("scaleX", 1) << ' ' << size * value("scaleY", 1) << ") translate(" << -joint[0] << ' '
                  << -joint[1] << ")";
        Set(part, "transform", transform.str().c_str());
        // Set only on request, so that a part keeps its own opacity otherwise. The value replaces
        // the old one and isn't multiplied with it.
        if (move.attribute("opacity")) Set(part, "opacity", value("opacity", 1));
    }

    // Feet go equally far on short and on long legs, as everybody walks equally fast; very short ones make small steps.
    static float StepAngle(float step, float legLength) {
        constexpr float Widest = 24;
        // The lower limit of 1 avoids a division by zero, and the clamp keeps the sine where asin
        // is defined. A step of 10 gives about 14.5 degrees on a leg of 40; on one of 20 it would
        // be 30, which the next line cuts to 24.
        const float sine = std::clamp(step / std::max(legLength, 1.0F), -1.0F, 1.0F);
        return std::clamp(std::asin(sine) * 180 / std::numbers::pi_v<float>, -Widest, Widest);
    }

    static void Set(pugi::xml_node& node, const char* name, auto value) {
        auto attribute = node.attribute(name);
        (attribute ? attribute : node.append_attribute(name)) = value;
    }

    // Limbs and heads reach beyond the drawing: a pose has as much more room on each side as it uses.
    Picture RenderPose(SvgDocument& posed) const {
        constexpr float Room = .5F;  // Of the drawing's size.
        auto root = posed.document_element();
        const auto box = Numbers(root.attribute("viewBox").value());
        if (box.size() != 4) Fail("the viewBox needs four numbers");
        std::ostringstream wider;
        // The box "0 0 100 80" becomes "-50 -40 200 160": twice the size around the same middle.
        wider << box[0] - Room * box[2] << ' ' << box[1] - Room * box[3] << ' ' << (1 + 2 * Room) * box[2] << ' '
              << (1 + 2 * Room) * box[3];
        Set(root, "viewBox", wider.str().c_str());
        // Measure reads the loaded drawing and not the posed copy, so the size is still that
        // without the extra room.
        const Picture still = Measure("");
        Picture picture = still;
        // Whole pixels on both sides. A still of 50 by 40 gets 25 and 20 more on each side and
        // becomes 100 by 80, and its pivot moves along by 25 and 20.
        const int across = std::lround(still.Width * Room), down = std::lround(still.Height * Room);
        picture.Width += 2 * across, picture.Height += 2 * down;
        picture.PivotX += across, picture.PivotY += down;
        Set(root, "width", picture.Width), Set(root, "height", picture.Height);
        PaintDrawing(posed, picture);
        DropEmptyRoom(picture, across, down);
        return picture;
    }

    static void DropEmptyRoom(Picture& picture, int across, int down) {
        // Starts with the still's own area, so the result is never smaller than that, even if
        // nothing is painted. With 100 pixels across and a room of 25 it spans 25 to 75; a painted
        // pixel at x = 10 moves the left edge to 10. Right and bottom lie one past the last pixel.
        int left = across, top = down, right = picture.Width - across, bottom = picture.Height - down;
        for (int y = 0; y < picture.Height; ++y) {
            for (int x = 0; x < picture.Width; ++x) {
                if (picture.Pixels[static_cast<size_t>(y) * picture.Width + x] == 0) continue;
                left = std::min(left, x), right = std::max(right, x + 1);
                top = std::min(top, y), bottom = std::max(bottom, y + 1);
            }
        }
        std::vector<uint32_t> kept;
        for (int y = top; y < bottom; ++y) {
            // Rows are found by the old width, so the picture gets its new size only after the
            // copying.
            const auto row = picture.Pixels.begin() + static_cast<ptrdiff_t>(y) * picture.Width;
            kept.insert(kept.end(), row + left, row + right);
        }
        picture.Pixels = std::move(kept);
        picture.Width = right - left, picture.Height = bottom - top;
        // Frames of one animation can be cut differently; moving the pivot along keeps the figure
        // in its place from one to the next.
        picture.PivotX -= left, picture.PivotY -= top;
    }

    // Errors from painting are thrown again with the name of the drawing in front.
    void PaintDrawing(const SvgDocument& drawing, Picture& picture) const try {
        Paint(drawing, picture);
    } catch (const std::runtime_error& error) {
        Fail(error.what());
    }

    Picture RenderPicture(const SvgDocument& drawing, std::string name, float detail = 1) const {
        Picture picture = Measure(std::move(name), detail);
        PaintDrawing(drawing, picture);
        return picture;
    }

    Picture Measure(std::string name, float detail = 1) const {
        Picture picture{.Name = std::move(name), .Detail = detail};
        // Detail multiplies all measures alike: a width of 60 at scale 0.5 and detail 1.5 gives 45
        // pixels, and pivot and border grow with it.
        const float pixels = scale * detail;
        auto size = [&](const char* side) { return std::lround(Root().attribute(side).as_float() * pixels); };
        picture.Width = size("width"), picture.Height = size("height");
        // A missing attribute reads as 0 and ends here, and so does a size that rounds down to
        // nothing.
        if (picture.Width < 1 || picture.Height < 1) Fail("width and height are missing");
        picture.PivotX = picture.Width / 2.0F, picture.PivotY = picture.Height / 2.0F;
        // Takes the place of the middle, which holds unless exactly two numbers are given. A
        // border likewise counts only with four.
        if (auto pivot = Numbers(Root().attribute("data-pivot").value()); pivot.size() == 2)
            picture.PivotX = pivot[0] * pixels, picture.PivotY = pivot[1] * pixels;
        if (auto border = Numbers(Root().attribute("data-border").value()); border.size() == 4)
            std::transform(border.begin(), border.end(), picture.Border.begin(),
                           [&](float edge) { return std::lround(edge * pixels); });
        return picture;
    }
};

}  // namespace

std::vector<Picture> RenderArtwork(const std::filesystem::path& svg, float scale) {
    return Artwork(svg, scale).Render();
}

std::vector<Picture> RenderStills(const std::filesystem::path& svg, float scale) {
    return Artwork(svg, scale).RenderStills();
}

}  // namespace Tools
