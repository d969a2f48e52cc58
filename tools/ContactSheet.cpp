#include "ContactSheet.h"

#include <cairo.h>

#include <algorithm>
#include <memory>
#include <stdexcept>

#include "Artwork.h"

namespace {

constexpr int Width = 1600, Gap = 8, LineHeight = 12;

using Surface = std::unique_ptr<cairo_surface_t, decltype(&cairo_surface_destroy)>;

struct Place {
    Picture picture;
    int x = 0, y = 0;
};

// Fills rows from left to right; a row's pictures stand on one line. Returns the height of all rows.
int arrange(std::vector<Place>& places) {
    int x = Gap, bottom = 0;
    for (auto row = places.begin(); row != places.end(); x = Gap) {
        int height = 0;
        auto end = row;
        for (; end != places.end() && (end == row || x + end->picture.width + Gap <= Width); ++end) {
            end->x = x;
            x += end->picture.width + Gap;
            height = std::max(height, end->picture.height);
        }
        bottom += height + Gap + LineHeight;
        for (; row != end; ++row) row->y = bottom - LineHeight - row->picture.height;
    }
    return bottom + Gap;
}

// Back to cairo's order of bytes, multiplied by alpha.
uint32_t premultiplied(uint32_t pixel) {
    uint32_t alpha = pixel >> 24;
    auto channel = [&](int shift) { return ((pixel >> shift & 255) * alpha + 127) / 255; };
    return alpha << 24 | channel(0) << 16 | channel(8) << 8 | channel(16);
}

void draw(cairo_t* canvas, Place& place) {
    auto& [picture, x, y] = place;
    std::transform(picture.pixels.begin(), picture.pixels.end(), picture.pixels.begin(), premultiplied);
    Surface surface(
        cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(picture.pixels.data()),
                                            CAIRO_FORMAT_ARGB32, picture.width, picture.height, picture.width * 4),
        cairo_surface_destroy);
    cairo_set_source_surface(canvas, surface.get(), x, y);
    cairo_paint(canvas);
    cairo_set_source_rgba(canvas, 0, 0, 0, 0.6);
    cairo_move_to(canvas, x, y + picture.height + LineHeight - 2);
    cairo_show_text(canvas, picture.name.c_str());
}

}  // namespace

void WriteContactSheet(const std::vector<std::filesystem::path>& drawings, float scale,
                       const std::filesystem::path& png) {
    std::vector<Place> places;
    for (auto& drawing : drawings)
        for (auto& picture : RenderArtwork(drawing, scale)) places.push_back({std::move(picture)});
    Surface sheet(cairo_image_surface_create(CAIRO_FORMAT_RGB24, Width, arrange(places)), cairo_surface_destroy);
    std::unique_ptr<cairo_t, decltype(&cairo_destroy)> canvas(cairo_create(sheet.get()), cairo_destroy);
    cairo_set_source_rgb(canvas.get(), 0x92 / 255.0, 0xc9 / 255.0, 0x68 / 255.0);
    cairo_paint(canvas.get());
    cairo_set_font_size(canvas.get(), 9);
    for (auto& place : places) draw(canvas.get(), place);
    if (cairo_surface_write_to_png(sheet.get(), png.c_str()) != CAIRO_STATUS_SUCCESS)
        throw std::runtime_error("cannot write " + png.string());
}
