/*
 * Measures letters and pairs of letters, and draws letters into the shared atlas, from a font file
 * held in memory. FreeType supplies widths and outlines, HarfBuzz the distance within a pair;
 * results are kept in maps of Face, so each is worked out once, glyphs once per generation of the
 * atlas. Owner finds which font of the fallback chain has a letter and notes its index there. The
 * other methods read that index with at(), so they must call Owner first.
 */
#include "engine/draw/Font.h"

#include <ft2build.h>
#include <hb.h>

#include <cmath>
#include <stdexcept>
#include <tuple>
#include <unordered_map>
#include <utility>

#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_OUTLINE_H
#include FT_STROKER_H

#include "engine/data/Text.h"
#include "engine/draw/GlyphAtlas.h"

namespace Engine {

namespace {

// A length of 1.5 pixels is passed as 96.
constexpr float Fixed = 64;  // FreeType counts in these.

FT_Library Library() {
    // Started at the first use and never closed, so fonts destroyed late in the program's end
    // still find it. If starting throws, the next call tries again.
    static const FT_Library library = [] {
        FT_Library made = nullptr;
        if (FT_Init_FreeType(&made) != 0) throw std::runtime_error("the font library does not start");
        return made;
    }();
    return library;
}

// T is itself a pointer type such as FT_Face. The deleter is a plain function pointer and has to
// be given with each object.
template <class T>
using Owned = std::unique_ptr<std::remove_pointer_t<T>, void (*)(T)>;

// Expects one byte of coverage per pixel, as FT_RENDER_MODE_NORMAL delivers. It becomes the alpha
// of white, so the colour of the vertices tints the letter.
Picture ToPicture(const FT_Bitmap& bitmap) {
    Picture picture(static_cast<int>(bitmap.width), static_cast<int>(bitmap.rows));
    std::byte* pixel = picture.Pixels.data();
    for (unsigned y = 0; y < bitmap.rows; ++y) {
        for (unsigned x = 0; x < bitmap.width; ++x, pixel += 4) {
            std::fill(pixel, pixel + 3, std::byte{255});
            // Rows lie pitch bytes apart, which may be more than the width. The cast keeps the
            // product signed, as pitch is.
            pixel[3] = std::byte{bitmap.buffer[static_cast<ptrdiff_t>(y) * bitmap.pitch + x]};
        }
    }
    return picture;
}

FT_Glyph Grow(FT_Glyph glyph, float pixels) {
    FT_Stroker stroker = nullptr;
    FT_Stroker_New(Library(), &stroker);
    FT_Stroker_Set(stroker, std::lround(pixels * Fixed), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
    // Takes the outer border alone, which gives a solid, larger letter, not a ring. The old glyph
    // is destroyed on the way, so the caller must go on with the returned one.
    FT_Glyph_StrokeBorder(&glyph, stroker, false, true);
    FT_Stroker_Done(stroker);
    return glyph;
}

// Knows how letters stand together; measures in the units of the font.
Owned<hb_font_t*> MakeShaper(const std::string& file) {
    // The bytes are not copied: the string has to outlive the shaper. Blob and face may be let go
    // at the end, because HarfBuzz counts references and the font holds its own.
    const Owned<hb_blob_t*> blob(
        hb_blob_create(file.data(), static_cast<unsigned>(file.size()), HB_MEMORY_MODE_READONLY, nullptr, nullptr),
        &hb_blob_destroy);
    const Owned<hb_face_t*> face(hb_face_create(blob.get(), 0), &hb_face_destroy);
    return {hb_font_create(face.get()), &hb_font_destroy};
}

// What colours the emoji before it; fonts have a sign of its own for it.
bool IsSkinTone(char32_t letter) { return letter >= U'\U0001F3FB' && letter <= U'\U0001F3FF'; }

// Where no font has a letter, its place must be seen: nobody is to have an empty name. Accents and joiners have none.
bool HasPlace(char32_t letter) {
    const LetterKind kind = KindOf(letter);
    return kind != LetterKind::Space && kind != LetterKind::Other && !IsSkinTone(letter);
}

}  // namespace

struct Font::Face {
    Face(std::string bytes, Fitting fitting) : file(std::move(bytes)), fitting(fitting) {
        FT_Face opened = nullptr;
        const auto* data = reinterpret_cast<const FT_Byte*>(file.data());
        if (FT_New_Memory_Face(Library(), data, static_cast<FT_Long>(file.size()), 0, &opened) != 0) {
            throw std::runtime_error("the font is broken");
        }
        // Handed over before the next check, so that a throw there still closes the face.
        face.reset(opened);
        if (!FT_IS_SCALABLE(opened)) throw std::runtime_error("the font has no outlines");
        shaper = MakeShaper(file);
    }
    // From the font's units to shares of the letter size: 500 of 1000 units at a fitting size of
    // 1.1 are 0.55.
    float Share(FT_Long units) const {
        return fitting.Size * static_cast<float>(units) / static_cast<float>(face->units_per_EM);
    }
    Glyph Render(unsigned index, const Look& look) const;

    // Face and shaper read from these bytes as long as they live. Members are destroyed in reverse
    // order, so the file must stay declared before both.
    std::string file;
    Fitting fitting;
    Owned<FT_Face> face{nullptr, [](FT_Face old) { FT_Done_Face(old); }};
    Owned<hb_font_t*> shaper{nullptr, &hb_font_destroy};
    std::unordered_map<char32_t, unsigned> indices;
    std::unordered_map<char32_t, float> advances;
    std::unordered_map<uint64_t, float> kernings;
    std::unordered_map<uint64_t, Glyph> glyphs;
    unsigned generation = 0;  // Of the atlas that the glyphs lie in.
};

// FreeType gives the descender as negative below the baseline; here it is turned into a positive
// depth.
Font::Font(std::string file, Source fallback, Fitting fitting)
    : face(std::make_unique<Face>(std::move(file), fitting)),
      fallbackSource(std::move(fallback)),
      ascent(face->Share(face->face->ascender)),
      descent(-face->Share(face->face->descender)),
      lineHeight(face->Share(face->face->height)) {}

// Defined here because Face is complete only in this file.
Font::~Font() = default;

const Font& Font::Owner(char32_t letter) const {
    const auto [known, isNew] = face->indices.try_emplace(letter);
    // A new entry starts as 0, FreeType's index for a missing letter. Skin tones keep it in every
    // font, so they get no glyph of their own.
    if (isNew && !IsSkinTone(letter)) known->second = FT_Get_Char_Index(face->face.get(), letter);
    if (known->second != 0) return *this;
    // Emptied as it is taken: the fallback is loaded at the first letter missing here, and at most
    // once.
    if (const Source source = std::exchange(fallbackSource, nullptr)) fallback = source();
    if (!fallback) return *this;
    const Font& other = fallback->Owner(letter);
    // If the whole chain lacks the letter, the first font keeps it and shows its own box.
    // Whichever font is returned has an entry for the letter.
    return other.face->indices[letter] != 0 ? other : *this;
}

float Font::Advance(char32_t letter) const {
    const auto [known, isNew] = face->advances.try_emplace(letter);
    if (!isNew) return known->second;
    const Face& owner = *Owner(letter).face;
    // The 0 stored by try_emplace stays as the answer, so this is decided once.
    if (owner.indices.at(letter) == 0 && !HasPlace(letter)) return 0;
    // Unscaled, the metrics come in the font's units, as Share expects. For a missing letter with
    // a place this is the width of the box.
    FT_Load_Glyph(owner.face.get(), owner.indices.at(letter), FT_LOAD_NO_SCALE);
    return known->second = owner.Share(owner.face->glyph->metrics.horiAdvance);
}

// The pair is laid out by the font's own rules, and compared with the letters alone.
float Font::Kerning(char32_t left, char32_t right) const {
    // The order counts: the left letter fills the upper half of the key, so AV and VA are kept
    // apart.
    const auto [known, isNew] = face->kernings.try_emplace(uint64_t{left} << 32 | right);
    if (!isNew) return known->second;
    const Font& owner = Owner(left);
    // Two fonts have no common rules for a pair; the stored 0 remains.
    if (&owner != &Owner(right)) return 0;
    const Owned<hb_buffer_t*> pair(hb_buffer_create(), &hb_buffer_destroy);
    hb_buffer_add(pair.get(), left, 0);
    hb_buffer_add(pair.get(), right, 1);
    hb_buffer_set_content_type(pair.get(), HB_BUFFER_CONTENT_TYPE_UNICODE);
    hb_buffer_guess_segment_properties(pair.get());
    if (HB_DIRECTION_IS_BACKWARD(hb_buffer_get_direction(pair.get()))) return 0;  // Such letters have none.
    // Otherwise a pair like fi could become a single glyph, with no distance to measure.
    const hb_feature_t noLigatures{HB_TAG('l', 'i', 'g', 'a'), 0, 0, ~0U};
    hb_shape(owner.face->shaper.get(), pair.get(), &noLigatures, 1);
    unsigned count = 0;
    const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(pair.get(), &count);
    if (count != 2) return 0;
    // The advance of the first letter within the pair contains the correction: 0.55 there against
    // 0.60 alone gives -0.05, so the letters move closer.
    return known->second = owner.face->Share(positions[0].x_advance) - Advance(left);
}

Font::Glyph Font::Face::Render(unsigned index, const Look& look) const {
    // With a resolution of 0 FreeType assumes 72 dots per inch, so a point is a pixel.
    FT_Set_Char_Size(face.get(), 0, std::lround(look.size * fitting.Size * Fixed), 0, 0);
    // Light hinting moves outlines up and down only: stems stay where the layout puts them.
    if (FT_Load_Glyph(face.get(), index, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT) != 0) return {};
    const float growth = fitting.Thicker + (look.bold ? BoldShare : 0);
    // Scaled with the letter, so the weight looks alike at all sizes.
    if (growth > 0) FT_Outline_Embolden(&face->glyph->outline, std::lround(look.size * Fixed * growth));
    // Moved before the pixels are made: a shift by part of a pixel changes their coverage.
    FT_Outline_Translate(&face->glyph->outline, std::lround(look.shift * Fixed), 0);
    FT_Glyph loaded = nullptr;
    FT_Get_Glyph(face->glyph, &loaded);
    if (look.outline > 0) loaded = Grow(loaded, look.outline);
    if (FT_Glyph_To_Bitmap(&loaded, FT_RENDER_MODE_NORMAL, nullptr, true) != 0) {
        // On failure the glyph has not been replaced and still has to be freed.
        FT_Done_Glyph(loaded);
        return {};
    }
    const Owned<FT_Glyph> drawn(loaded, &FT_Done_Glyph);
    const auto* bitmap = reinterpret_cast<const FT_BitmapGlyphRec*>(drawn.get());
    // Letters without ink take no place in the atlas.
    if (bitmap->bitmap.width == 0) return {};
    Glyph glyph = GlyphAtlas::Shared().Add(ToPicture(bitmap->bitmap));
    // FreeType counts up from the baseline, the screen down: a top of 12 becomes -12.
    glyph.offset = {static_cast<float>(bitmap->left), -static_cast<float>(bitmap->top)};
    return glyph;
}

const Font::Glyph& Font::Render(char32_t letter, const Look& look) const {
    Face& owner = *Owner(letter).face;
    const unsigned generation = GlyphAtlas::Shared().Generation();
    // In a new generation of the atlas the old places no longer hold, so the letters are drawn
    // again when asked for.
    if (std::exchange(owner.generation, generation) != generation) owner.glyphs.clear();
    const unsigned index = owner.indices.at(letter);
    static const Glyph blank;
    if (index == 0 && !HasPlace(letter)) return blank;  // The first one is a box.
    // Shifts and outlines to a quarter of a pixel, sizes to an eighth. All are drawn so: hinting may make letters of
    // two sizes that are nearly the same differ by a pixel.
    const auto steps = [](float value, float perPixel) {
        // Negative values become 0: as unsigned numbers they would spill over the other fields of
        // the key.
        return static_cast<uint64_t>(std::max(0L, std::lround(value * perPixel)));
    };
    constexpr float PerPixel = 8;
    const uint64_t size = steps(look.size, PerPixel);
    // From the top: index, size from bit 16, outline from bit 4, shift in bits 1 to 3, bold in bit
    // 0. Size 12.05 gives 96 eighths and shares its glyph with 12; a shift of 0.25 gives 1. Shifts
    // must stay below 2 pixels to fit their three bits.
    const uint64_t key = uint64_t{index} << 40 | size << 16 | steps(look.outline, 4) << 4 | steps(look.shift, 4) << 1 |
                         (look.bold ? 1 : 0);
    const auto [known, isNew] = owner.glyphs.try_emplace(key);
    if (isNew) {
        Look drawn = look;
        drawn.size = static_cast<float>(size) / PerPixel;
        known->second = owner.Render(index, drawn);
    }
    // Growth of the map leaves the reference valid, but clearing for a new generation ends it: do
    // not keep it. A letter that could not be drawn is stored as an empty glyph and not tried
    // again until then.
    return known->second;
}

}  // namespace Engine
