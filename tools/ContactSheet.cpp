/*
 * Draws all pictures of some drawings on one sheet with their names below them. The pictures are
 * rendered and collected first, because Arrange has to know all their sizes before the height of
 * the sheet is settled. It also sets the positions at which Draw then paints each picture.
 */
#include "tools/ContactSheet.h"

#include <algorithm>
#include <stdexcept>

#include "tools/Artwork.h"
#include "tools/Cairo.h"

namespace Tools {

namespace {

constexpr int Width = 1600, Gap = 8, LineHeight = 12;

struct ShownPicture {
    Picture Shown;
    int X = 0, Y = 0;
};

// Fills rows from left to right; a row's pictures stand on one line. Returns the height of all rows.
int Arrange(std::vector<ShownPicture>& places) {
    int x = Gap, bottom = 0;
    for (auto row = places.begin(); row != places.end(); x = Gap) {
        int height = 0;
        auto end = row;
        // The first picture of a row is taken whatever its width; otherwise one wider than the
        // sheet would never be placed and the loop would not end.
        for (; end != places.end() && (end == row || x + end->Shown.Width + Gap <= Width); ++end) {
            end->X = x;
            x += end->Shown.Width + Gap;
            height = std::max(height, end->Shown.Height);
        }
        bottom += height + Gap + LineHeight;
        // With heights 30 and 20 in the first row, bottom is 30 + 8 + 12 = 50. The pictures start
        // at 8 and 18, and both end at 38, above the line for the names.
        for (; row != end; ++row) row->Y = bottom - LineHeight - row->Shown.Height;
    }
    return bottom + Gap;
}

// Back to cairo's order of bytes, multiplied by alpha.
uint32_t Premultiplied(uint32_t pixel) {
    uint32_t alpha = pixel >> 24;
    // Adding 127 before the division rounds to the nearest value instead of down.
    auto channel = [&](int shift) { return ((pixel >> shift & 255) * alpha + 127) / 255; };
    return alpha << 24 | channel(0) << 16 | channel(8) << 8 | channel(16);
}

// Changes the pixels in place, so a picture may be drawn only once: a second call would multiply
// by alpha again. The surface uses the picture's own memory, which must outlive it.
void Draw(cairo_t* canvas, ShownPicture& place) {
    auto& [picture, x, y] = place;
    std::transform(picture.Pixels.begin(), picture.Pixels.end(), picture.Pixels.begin(), Premultiplied);
    Surface surface(cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(picture.Pixels.data()),
                                                        CAIRO_FORMAT_ARGB32, picture.Width, picture.Height,
                                                        picture.Width * 4));
    cairo_set_source_surface(canvas, surface.get(), x, y);
    cairo_paint(canvas);
    cairo_set_source_rgba(canvas, 0, 0, 0, 0.6);
    cairo_move_to(canvas, x, y + picture.Height + LineHeight - 2);
    cairo_show_text(canvas, picture.Name.c_str());
}

}  // namespace

void WriteContactSheet(const std::vector<std::filesystem::path>& drawings, float scale,
                       const std::filesystem::path& png) {
    std::vector<ShownPicture> places;
    for (auto& drawing : drawings)
        for (auto& picture : RenderArtwork(drawing, scale)) places.push_back({std::move(picture)});
    Surface sheet(cairo_image_surface_create(CAIRO_FORMAT_RGB24, Width, Arrange(places)));
    const Canvas canvas(cairo_create(sheet.get()));
    cairo_set_source_rgb(canvas.get(), 0x92 / 255.0, 0xc9 / 255.0, 0x68 / 255.0);
    cairo_paint(canvas.get());
    cairo_set_font_size(canvas.get(), 9);
    for (auto& place : places) Draw(canvas.get(), place);
    if (cairo_surface_write_to_png(sheet.get(), png.c_str()) != CAIRO_STATUS_SUCCESS)
        throw std::runtime_error("cannot write " + png.string());
}

}  // namespace Tools
