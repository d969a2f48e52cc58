#include "Artwork.h"

#include <librsvg/rsvg.h>

#include <algorithm>
#include <cmath>
#include <memory>
#include <numbers>
#include <pugixml.hpp>
#include <sstream>
#include <stdexcept>

namespace {

using namespace std::string_literals;
using Xml = pugi::xml_document;

std::vector<std::string> words(const std::string& text) {
    std::istringstream stream(text);
    return {std::istream_iterator<std::string>(stream), {}};
}

std::vector<float> numbers(const char* text) {
    std::istringstream stream(text);
    return {std::istream_iterator<float>(stream), {}};
}

void load(Xml& xml, const std::filesystem::path& file) {
    auto result = xml.load_file(file.c_str());
    if (!result) throw std::runtime_error(file.string() + ": " + result.description());
}

// What a move adds to its part at one moment of the animation.
float valueAt(const pugi::xml_node& move, const char* attribute, float time, float neutral) {
    auto keys = numbers(move.attribute(attribute).value());
    if (keys.empty()) return neutral;
    // Keys stand evenly on a circle, so that every animation loops; limbs slow down before they turn back.
    float turn = time + move.attribute("phase").as_float();
    float place = (turn - std::floor(turn)) * keys.size();
    float share = place - std::floor(place);
    size_t key = static_cast<size_t>(place) % keys.size();
    float eased = (1 - std::cos(share * std::numbers::pi_v<float>)) / 2;
    return std::lerp(keys[key], keys[(key + 1) % keys.size()], eased);
}

// One drawing with its rig. Each request works on a fresh copy of the drawing.
class Drawing {
public:
    Drawing(const std::filesystem::path& file, float scale) : file(file), scale(scale) {
        load(svg, file);
        auto folder = file.parent_path().parent_path();
        if (auto name = root().attribute("data-rig")) loadRig(folder / "rigs", name.value());
        addShared(folder / "shared");
        if (!root().attribute("viewBox"))
            root().append_attribute("viewBox") =
                ("0 0 "s + root().attribute("width").value() + " " + root().attribute("height").value()).c_str();
    }

    std::vector<Picture> Render() {
        std::vector<Picture> pictures;
        for (auto& variant : choices("data-variants"))
            for (auto& view : choices("data-views")) renderView(variant, view, pictures);
        return pictures;
    }

private:
    std::filesystem::path file;
    float scale;
    Xml svg, rig;

    pugi::xml_node root() const { return svg.document_element(); }
    [[noreturn]] void fail(const std::string& reason) const { throw std::runtime_error(file.string() + ": " + reason); }

    // The plain drawing comes first and has no name.
    std::vector<std::string> choices(const char* attribute) const {
        auto names = words(root().attribute(attribute).value());
        names.insert(names.begin(), "");
        return names;
    }

    // A rig may build on another one: <rig base="human"> has that one's animations too.
    void loadRig(const std::filesystem::path& folder, const std::string& name) {
        load(rig, folder / (name + ".xml"));
        std::string base = rig.document_element().attribute("base").value();
        if (base.empty()) return;
        Xml other;
        load(other, folder / (base + ".xml"));
        for (auto& child : other.document_element()) rig.document_element().append_copy(child);
    }

    void addShared(const std::filesystem::path& folder) {
        if (!std::filesystem::is_directory(folder)) return;
        std::vector<std::filesystem::path> files(std::filesystem::directory_iterator(folder), {});
        std::sort(files.begin(), files.end());
        // At the end: where a drawing has an id of its own, that one counts.
        auto definitions = root().append_child("defs");
        for (auto& each : files) {
            Xml shared;
            load(shared, each);
            for (auto& child : shared.document_element()) definitions.append_copy(child);
        }
    }

    void renderView(const std::string& variant, const std::string& view, std::vector<Picture>& pictures) {
        Xml drawing;
        drawing.reset(svg);
        keepOnly(drawing.document_element(), variant, view);
        auto name = file.stem().string() + (variant.empty() ? "" : "_" + variant);
        auto shape = rig.document_element().find_child_by_attribute("variant", "name", variant.c_str());
        for (auto& move : shape.children("move")) apply(drawing, move, 0);
        // The still picture shows the face.
        if (view == choices("data-views").back()) pictures.push_back(render(drawing, name));
        for (auto& animation : rig.document_element().children("animation"))
            renderFrames(drawing, animation, name, view, pictures);
    }

    void renderFrames(const Xml& drawing, const pugi::xml_node& animation, const std::string& name,
                      const std::string& view, std::vector<Picture>& pictures) {
        auto prefix = name + "_" + animation.attribute("name").value() + (view.empty() ? "" : "_" + view) + "_";
        int frames = animation.attribute("frames").as_int(1);
        int hold = animation.attribute("hold").as_int(1);  // Slow animations show each frame several times.
        for (int frame = 0; frame < frames; ++frame) {
            Xml posed;
            posed.reset(drawing);
            for (auto& move : animation.children("move")) apply(posed, move, static_cast<float>(frame) / frames);
            auto picture = render(posed, "");
            for (int held = 0; held < hold; ++held) {
                picture.name = prefix + std::to_string(frame * hold + held);
                pictures.push_back(picture);
            }
        }
    }

    // Elements may belong to some variants and views only: data-only="female forward", data-except="baby".
    static void keepOnly(pugi::xml_node parent, const std::string& variant, const std::string& view) {
        auto names = [&](const pugi::xml_node& node, const char* attribute) {
            auto listed = words(node.attribute(attribute).value());
            return std::any_of(listed.begin(), listed.end(),
                               [&](auto& each) { return each == variant || each == view; });
        };
        for (auto node = parent.first_child(); node;) {
            auto next = node.next_sibling();
            bool dropped = (node.attribute("data-only") && !names(node, "data-only")) || names(node, "data-except");
            if (dropped)
                parent.remove_child(node);
            else
                keepOnly(node, variant, view);
            node = next;
        }
    }

    // Parts that this drawing lacks are passed over: a rig serves animals with and without a tail.
    void apply(Xml& drawing, const pugi::xml_node& move, float time) const {
        auto part = drawing.document_element().find_node([&](auto& node) {
            return std::string_view(node.attribute("id").value()) == move.attribute("part").value();
        });
        if (!part) return;
        auto joint = numbers(part.attribute("data-joint").value());
        if (joint.size() != 2) fail("the part "s + move.attribute("part").value() + " needs data-joint=\"x y\"");
        auto value = [&](const char* attribute, float neutral) { return valueAt(move, attribute, time, neutral); };
        float size = value("scale", 1);
        std::ostringstream transform;
        transform << part.attribute("transform").value() << " translate(" << joint[0] + value("x", 0) << ' '
                  << joint[1] + value("y", 0) << ") rotate(" << value("turn", 0) << ") scale("
                  << size * value("scaleX", 1) << ' ' << size * value("scaleY", 1) << ") translate(" << -joint[0] << ' '
                  << -joint[1] << ")";
        set(part, "transform", transform.str().c_str());
        if (move.attribute("opacity")) set(part, "opacity", value("opacity", 1));
    }

    static void set(pugi::xml_node& node, const char* name, auto value) {
        auto attribute = node.attribute(name);
        (attribute ? attribute : node.append_attribute(name)) = value;
    }

    Picture render(const Xml& drawing, std::string name) const {
        Picture picture{.name = std::move(name)};
        auto size = [&](const char* side) { return std::lround(root().attribute(side).as_float() * scale); };
        picture.width = size("width"), picture.height = size("height");
        if (picture.width < 1 || picture.height < 1) fail("width and height are missing");
        picture.pivotX = picture.width / 2.0F, picture.pivotY = picture.height / 2.0F;
        if (auto pivot = numbers(root().attribute("data-pivot").value()); pivot.size() == 2)
            picture.pivotX = pivot[0] * scale, picture.pivotY = pivot[1] * scale;
        if (auto border = numbers(root().attribute("data-border").value()); border.size() == 4)
            std::transform(border.begin(), border.end(), picture.border.begin(),
                           [&](float edge) { return std::lround(edge * scale); });
        paint(drawing, picture);
        return picture;
    }

    void paint(const Xml& drawing, Picture& picture) const {
        std::ostringstream text;
        drawing.save(text, "", pugi::format_raw | pugi::format_no_declaration);
        auto bytes = text.str();
        GError* error = nullptr;
        std::unique_ptr<RsvgHandle, decltype(&g_object_unref)> handle(
            rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(bytes.data()), bytes.size(), &error),
            g_object_unref);
        auto check = [&] {
            if (!error) return;
            std::string reason = error->message;
            g_error_free(error);
            fail(reason);
        };
        check();
        picture.pixels.resize(static_cast<size_t>(picture.width) * picture.height);
        std::unique_ptr<cairo_surface_t, decltype(&cairo_surface_destroy)> surface(
            cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(picture.pixels.data()),
                                                CAIRO_FORMAT_ARGB32, picture.width, picture.height, picture.width * 4),
            cairo_surface_destroy);
        std::unique_ptr<cairo_t, decltype(&cairo_destroy)> canvas(cairo_create(surface.get()), cairo_destroy);
        RsvgRectangle area{0, 0, static_cast<double>(picture.width), static_cast<double>(picture.height)};
        rsvg_handle_render_document(handle.get(), canvas.get(), &area, &error);
        check();
        cairo_surface_flush(surface.get());
        for (auto& pixel : picture.pixels) pixel = straight(pixel);
    }

    // From cairo's ARGB multiplied by alpha to straight bytes R, G, B, A.
    static uint32_t straight(uint32_t pixel) {
        uint32_t alpha = pixel >> 24;
        if (alpha == 0) return 0;
        auto channel = [&](int shift) { return ((pixel >> shift & 255) * 255 + alpha / 2) / alpha; };
        return channel(16) | channel(8) << 8 | channel(0) << 16 | alpha << 24;
    }
};

}  // namespace

std::vector<Picture> RenderArtwork(const std::filesystem::path& svg, float scale) {
    return Drawing(svg, scale).Render();
}
