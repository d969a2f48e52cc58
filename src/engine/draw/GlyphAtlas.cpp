/*
 * Fills texture pages with letters row by row, from left to right. Only the last page takes new
 * letters, and a raised generation means that the glyphs handed out before point to pages that are
 * gone.
 */
#include "engine/draw/GlyphAtlas.h"

namespace Engine {

namespace {
constexpr int PageWidth = 1024;
constexpr int PageHeight = 256;  // Holds the letters of the park and some windows.
constexpr size_t MostPages = 12;
constexpr int Gap = 1;
}  // namespace

GlyphAtlas& GlyphAtlas::Shared() {
    static GlyphAtlas atlas;
    return atlas;
}

void GlyphAtlas::BeginFrame() {
    // Twelve pages may stay. Clearing leaves x and y as they are, since the next Add finds no page
    // and sets them anew.
    if (pages.size() <= MostPages) return;
    pages.clear();
    ++generation;
}

Font::Glyph GlyphAtlas::Add(const Picture& letter) {
    // A letter 20 wide at x 1003 ends at 1024 with its gap and still fits; at 1004 a new row
    // begins.
    if (x + letter.Width + Gap > PageWidth) {
        x = Gap;
        y += rowHeight + Gap;
        rowHeight = 0;
    }
    if (pages.empty() || y + letter.Height + Gap > PageHeight) {
        // A letter larger than a page gets one of its own.
        const Picture blank(std::max(PageWidth, letter.Width + 2 * Gap), std::max(PageHeight, letter.Height + 2 * Gap));
        pages.push_back(std::make_unique<Texture>("letters", blank, Texture::Detail::Full));
        x = y = Gap;
        rowHeight = 0;
    }
    pages.back()->Paint(x, y, letter);
    const Rectangle area{static_cast<float>(x), static_cast<float>(y), static_cast<float>(letter.Width),
                         static_cast<float>(letter.Height)};
    x += letter.Width + Gap;
    rowHeight = std::max(rowHeight, letter.Height);
    return {pages.back().get(), area, {}};
}

}  // namespace Engine
