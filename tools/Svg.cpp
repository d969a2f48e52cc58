/*
 * Loads drawings as XML trees, picks variants out of them and paints them. LoadDrawing adds the
 * shared definitions and a viewBox, KeepOnly removes in place what the chosen words rule out, and
 * Paint writes the tree back to text, because librsvg reads SVG from bytes. Cairo draws straight
 * into the pixels of the Picture, which Straight finally converts.
 */
#include "tools/Svg.h"

#include <librsvg/rsvg.h>

#include <algorithm>
#include <iterator>
#include <memory>
#include <pugixml.hpp>
#include <sstream>
#include <stdexcept>

#include "tools/Artwork.h"
#include "tools/Cairo.h"

namespace Tools {

using namespace std::string_literals;

namespace {

using Handle = std::unique_ptr<RsvgHandle, Deleter<g_object_unref>>;

// Takes over the error: its text is copied before g_error_free releases it. Null means that all
// went well.
void Check(GError* error) {
    if (!error) return;
    const std::string reason = error->message;
    g_error_free(error);
    throw std::runtime_error(reason);
}

Handle Parse(const pugi::xml_document& drawing) {
    std::ostringstream text;
    drawing.save(text, "", pugi::format_raw | pugi::format_no_declaration);
    const std::string bytes = text.str();
    GError* error = nullptr;
    Handle handle(rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(bytes.data()), bytes.size(), &error));
    Check(error);
    return handle;
}

// From cairo's ARGB multiplied by alpha to straight bytes R, G, B, A.
uint32_t Straight(uint32_t pixel) {
    const uint32_t alpha = pixel >> 24;
    if (alpha == 0) return 0;
    // Undoes the multiplication, rounded: at alpha 128 a stored 64 becomes (64 * 255 + 64) / 128 =
    // 128. Alpha 0 has left already, as it would divide by zero.
    const auto channel = [&](int shift) { return ((pixel >> shift & 255) * 255 + alpha / 2) / alpha; };
    return channel(16) | channel(8) << 8 | channel(0) << 16 | alpha << 24;
}

void AddShared(pugi::xml_node root, const std::filesystem::path& folder) {
    if (!std::filesystem::is_directory(folder)) return;
    std::vector<std::filesystem::path> files(std::filesystem::directory_iterator(folder), {});
    // A directory lists its files in no particular order; sorted, the definitions come out the
    // same each time.
    std::ranges::sort(files);
    auto definitions = root.append_child("defs");
    for (const auto& each : files) {
        pugi::xml_document shared;
        Load(shared, each);
        for (const auto& child : shared.document_element()) definitions.append_copy(child);
    }
}

}  // namespace

std::vector<std::string> Words(const std::string& text) {
    std::istringstream stream(text);
    return {std::istream_iterator<std::string>(stream), {}};
}

// Stops at the first word that is no number: "10 20 M 30" gives 10 and 20.
std::vector<float> Numbers(const char* text) {
    std::istringstream stream(text);
    return {std::istream_iterator<float>(stream), {}};
}

void Load(pugi::xml_document& xml, const std::filesystem::path& file) {
    const auto result = xml.load_file(file.c_str());
    if (!result) throw std::runtime_error(file.string() + ": " + result.description());
}

void LoadDrawing(pugi::xml_document& svg, const std::filesystem::path& file) {
    Load(svg, file);
    auto root = svg.document_element();
    AddShared(root, file.parent_path().parent_path() / "shared");
    if (root.attribute("viewBox")) return;
    const std::string size = root.attribute("width").value() + " "s + root.attribute("height").value();
    root.append_attribute("viewBox") = ("0 0 " + size).c_str();
}

void KeepOnly(pugi::xml_node parent, std::initializer_list<std::string_view> chosen) {
    const auto names = [&](const pugi::xml_node& node, const char* attribute) {
        const auto listed = Words(node.attribute(attribute).value());
        return std::find_first_of(listed.begin(), listed.end(), chosen.begin(), chosen.end()) != listed.end();
    };
    for (auto node = parent.first_child(); node;) {
        // Fetched first, since a removed node has no next one to go on from.
        const auto next = node.next_sibling();
        // Whole words are compared, so male does not match female. One common word is enough,
        // data-except wins over data-only, and an element with neither stays.
        const bool dropped = (node.attribute("data-only") && !names(node, "data-only")) || names(node, "data-except");
        if (dropped)
            parent.remove_child(node);
        else
            KeepOnly(node, chosen);
        node = next;
    }
}

void Paint(const pugi::xml_document& drawing, Picture& picture) {
    picture.Pixels.resize(static_cast<size_t>(picture.Width) * picture.Height);
    // The surface borrows the vector's memory, which must not move until the drawing is done.
    const Surface surface(cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(picture.Pixels.data()),
                                                              CAIRO_FORMAT_ARGB32, picture.Width, picture.Height,
                                                              picture.Width * 4));
    const Canvas canvas(cairo_create(surface.get()));
    const RsvgRectangle area{0, 0, static_cast<double>(picture.Width), static_cast<double>(picture.Height)};
    GError* error = nullptr;
    rsvg_handle_render_document(Parse(drawing).get(), canvas.get(), &area, &error);
    Check(error);
    // Cairo may hold back drawing until this call, so it comes before the pixels are read.
    cairo_surface_flush(surface.get());
    for (uint32_t& pixel : picture.Pixels) pixel = Straight(pixel);
}

}  // namespace Tools
