/*
 * Collects triangles in screen pixels and sends them to SDL in runs that share texture, blend mode
 * and clip. Triangles picks the version of the texture and the mode, and calls Flush before either
 * changes; SetClip does the same for the clip, so what is drawn later stays on top. With the
 * software renderer, turned rectangles leave at once by a path of their own, and the rest is
 * rounded and thinned out in Flush. Whatever was collected last waits until somebody calls Flush,
 * so a frame has to end with it.
 */
#include "engine/draw/Device.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

namespace Engine {

// SDL keeps one message, which a later failure may replace: call this directly after the call that
// failed.
void ThrowSdlError(const char* what) { throw std::runtime_error(std::string(what) + ": " + SDL_GetError()); }

// A renderer that does not tell its kind counts as software, which costs time but no correctness.
bool IsSoftware(SDL_Renderer* renderer) {
    SDL_RendererInfo info;
    return SDL_GetRendererInfo(renderer, &info) != 0 || (info.flags & SDL_RENDERER_SOFTWARE) != 0;
}

// The second initializer reads the member, not the emptied parameter. That works because the class
// declares renderer before software.
Device::Device(std::shared_ptr<SDL_Renderer> sdl) : renderer(std::move(sdl)), software(IsSoftware(renderer.get())) {}

// Needs no Flush: waiting vertices are in pixels already, so a new camera does not move them.
void Device::Aim(const Matrix& worldToScreen, float pixelsPerWorldUnit) {
    toScreen = worldToScreen;
    pixelsPerUnit = pixelsPerWorldUnit;
}

// They know the renderer by its owner.
void Device::ForgetTextures() {
    // Triangles still waiting would lose their texture here, so Flush comes before.
    texture = nullptr;
    SDL_Renderer* same = renderer.get();
    // The same renderer gets a new control block, and the old owner lives on inside the deleter.
    // So the renderer is not destroyed, yet a comparison of owners sees a different one. The raw
    // pointer is taken beforehand because the move empties the member.
    renderer = {same, [owner = std::move(renderer)](SDL_Renderer*) {}};
}

void Device::SetClip(const Rectangle& pixels) {
    if (clip == pixels) return;
    // What waits was meant for the old clip and must be drawn under it.
    Flush();
    clip = pixels;
    const int left = static_cast<int>(std::lround(clip.x));
    const int top = static_cast<int>(std::lround(clip.y));
    // The edges are rounded, not the size, so neighbouring clips share an edge without gap or
    // overlap. From 10.4 with a width of 5.3 the right edge is 15.7: 16 - 10 gives 6 pixels, where
    // rounding the width gives 5.
    const SDL_Rect area{left, top, static_cast<int>(std::lround(clip.Right())) - left,
                        static_cast<int>(std::lround(clip.Top())) - top};
    SDL_RenderSetClipRect(renderer.get(), clip.width > 0 ? &area : nullptr);
}

namespace {

// The cross product of two sides. Without its sign the winding does not matter, and corners on one
// line give 0.
float DoubleArea(Vector2 a, Vector2 b, Vector2 c) {
    return std::abs((b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x));
}

// Halves always go up, also below zero: -2.5 becomes -2 and 2.5 becomes 3. std::round would send
// them away from zero, and a shape would change its width on its way over the screen's edge.
Vector2 WholePixels(Vector2 position) { return {std::floor(position.x + 0.5F), std::floor(position.y + 0.5F)}; }

// How many pixels of the picture fall on one of the screen, along a side; judged by the first triangle with an area.
// Without any there is nothing to draw.
std::optional<float> Density(const Texture& texture, std::span<const Vertex> vertices, std::span<const int> indices) {
    for (size_t index = 0; index + 2 < indices.size(); index += 3) {
        const Vertex& a = vertices[indices[index]];
        const Vertex& b = vertices[indices[index + 1]];
        const Vertex& c = vertices[indices[index + 2]];
        const float shown = DoubleArea(a.position, b.position, c.position);
        const float taken = DoubleArea(a.texture, b.texture, c.texture) * static_cast<float>(texture.Width()) *
                            static_cast<float>(texture.Height());
        // The root turns a ratio of areas into one of lengths: 200 by 100 pixels of the picture
        // shown on 100 by 50 give 4, so a density of 2.
        if (shown > 0) return std::sqrt(taken / shown);
    }
    return {};
}

// Without a graphics card, ground is drawn three times as fast when it need not be blended.
bool Covers(const Texture* texture, std::span<const Vertex> vertices) {
    // Plain colour never counts as covering, even when it is opaque. The top byte of a packed
    // colour is its alpha.
    return texture && texture->Opaque() &&
           std::ranges::all_of(vertices, [](const Vertex& vertex) { return vertex.color >> 24 == 255; });
}

// SDL's software renderer samples turned triangles roughly, but turns whole rectangles smoothly.
struct TurnedQuad {
    Vector2 along, down;  // Where the right and the lower side of the picture go.
    Vector2 center;
    SDL_FRect area;  // Shares of the texture.

    // Expects the corners in order around the rectangle, so that 0 and 2 lie opposite and the
    // middle between them is the centre.
    explicit TurnedQuad(const Vertex* corners) : center((corners[0].position + corners[2].position) * 0.5F) {
        const Vertex& start = corners[0];
        // The second corner may follow along the picture's width or its height. Canvas::Quad goes
        // up the left side first, so there corner 3 is the one across.
        const bool acrossFirst = corners[1].texture.x != start.texture.x;
        const Vertex& across = corners[acrossFirst ? 1 : 3];
        const Vertex& below = corners[acrossFirst ? 3 : 1];
        const float width = across.texture.x - start.texture.x;
        const float height = below.texture.y - start.texture.y;
        // Where the texture coordinate falls from the start to the neighbour, the side is
        // reversed. So both vectors follow the picture's own right and down, whichever corner came
        // first.
        along = (across.position - start.position) * std::copysign(1.0F, width);
        down = (below.position - start.position) * std::copysign(1.0F, height);
        area = {std::min(start.texture.x, across.texture.x), std::min(start.texture.y, below.texture.y),
                std::abs(width), std::abs(height)};
    }
    bool Turned() const {
        // One percent of the product of both lengths. Sides of 100 and 50 turned by 30 degrees
        // give a slack of 50: 86.6 * 50 is far above it, and the right angle keeps the second
        // product near 0. Upright and quarter-turned rectangles fail the first test, sheared ones
        // the second; they stay triangles.
        const float slack = 0.01F * along.Length() * down.Length();
        return std::abs(along.x * along.y) > slack && std::abs(along.x * down.x + along.y * down.y) < slack;
    }
    void Draw(SDL_Renderer* renderer, SDL_Texture* texture, uint32_t color) const {
        int width = 0;
        int height = 0;
        // Measured on the texture in hand, as a coarser version has fewer pixels than the source.
        SDL_QueryTexture(texture, nullptr, nullptr, &width, &height);
        const auto pixels = [](float share, int all) {
            return static_cast<int>(std::lround(share * static_cast<float>(all)));
        };
        SDL_Rect from{pixels(area.x, width), pixels(area.y, height), pixels(area.w, width), pixels(area.h, height)};
        Vector2 size{along.Length(), down.Length()};
        // The outermost pixels get lost in turning: take the transparent ones around the picture along.
        if (from.x > 0 && from.y > 0 && from.x + from.w < width && from.y + from.h < height) {
            // The target grows in the same proportion, so the scale stays: 30 pixels shown on 60
            // become 32 on 64, around the same centre.
            size = {size.x * static_cast<float>(from.w + 2) / static_cast<float>(from.w),
                    size.y * static_cast<float>(from.h + 2) / static_cast<float>(from.h)};
            from = {from.x - 1, from.y - 1, from.w + 2, from.h + 2};
        }
        // The rectangle before turning; without a given pivot SDL turns it around its middle,
        // clockwise in degrees.
        const SDL_FRect to{center.x - size.x / 2, center.y - size.y / 2, size.x, size.y};
        const double degrees = std::atan2(along.y, along.x) * 180 / std::numbers::pi;
        // Turning alone cannot swap the sides. The angle follows the picture's right, so a
        // mirrored picture is flipped top to bottom.
        const bool mirrored = along.x * down.y < along.y * down.x;
        SDL_SetTextureColorMod(texture, color & 0xFF, color >> 8 & 0xFF, color >> 16 & 0xFF);
        SDL_SetTextureAlphaMod(texture, color >> 24);
        SDL_RenderCopyExF(renderer, texture, &from, &to, degrees, nullptr,
                          mirrored ? SDL_FLIP_VERTICAL : SDL_FLIP_NONE);
        // The tint belongs to the texture, not to the call: left in place, it would colour later
        // copies too.
        SDL_SetTextureColorMod(texture, 255, 255, 255);
        SDL_SetTextureAlphaMod(texture, 255);
    }
};

}  // namespace

void Device::Triangles(const Texture* source, std::span<const Vertex> newVertices, std::span<const int> newIndices,
                       Blend blend, float coarseness) {
    if (newIndices.size() < 3) return;
    // Plain colour gets a density of 1 and goes on; a textured mesh without any area ends at the
    // next line.
    const std::optional<float> density = source ? Density(*source, newVertices, newIndices) : 1;
    if (!density) return;
    // Asked for before the modes are looked at, since preparing consists of just this call.
    SDL_Texture* needed = source ? source->OnDevice(renderer, coarseness * *density, DrawsFrame) : nullptr;
    if (OnlyPrepares) return;
    if (source && !needed) {
        HasGaps = true;
        return;
    }
    if (OnlyLooks) return AddToLook(needed, newVertices, newIndices, blend);
    // Without blending the target's pixels are overwritten, transparent ones included. Additive
    // drawing takes precedence over both reasons.
    const bool isOpaque = ReplacesAll || Covers(source, newVertices);
    const SDL_BlendMode newMode = blend == Blend::Add ? SDL_BLENDMODE_ADD
                                  : isOpaque          ? SDL_BLENDMODE_NONE
                                                      : SDL_BLENDMODE_BLEND;
    if (needed != texture || newMode != mode) {
        Flush();
        texture = needed;
        mode = newMode;
    }
    if (software && texture && DrawTurned(newVertices, newIndices)) return;
    // Indices count from the start of their own call. With 4 vertices waiting, 0, 1, 2 become 4,
    // 5, 6.
    const int first = static_cast<int>(vertices.size());
    vertices.insert(vertices.end(), newVertices.begin(), newVertices.end());
    for (const int index : newIndices) indices.push_back(first + index);
}

void Device::AddToLook(const SDL_Texture* source, std::span<const Vertex> corners, std::span<const int> triangles,
                       Blend blend) {
    // Each value is mixed into the sum so far, so order counts as well. Hashing raw bytes suits
    // only types without padding, whose content would be arbitrary.
    const auto add = [this](const auto* values, size_t count) {
        const std::string_view bytes(reinterpret_cast<const char*>(values), count * sizeof(*values));
        Look = Look * 31 + std::hash<std::string_view>()(bytes);
    };
    // The address is hashed, not the pixels: new content in the same texture leaves the sum as it
    // was.
    add(&source, 1);
    add(&clip, 1);
    std::vector<Vertex> rounded(corners.begin(), corners.end());
    // Rounded as Flush will do it, so movements that change no pixel do not change the sum.
    for (Vertex& corner : rounded) corner.position = software ? WholePixels(corner.position) : corner.position;
    add(rounded.data(), rounded.size());
    add(triangles.data(), triangles.size());
    add(&blend, 1);
}

bool Device::DrawTurned(std::span<const Vertex> corners, std::span<const int> triangles) {
    // Four corners and six indices for each rectangle. The nine pieces of DrawStretched have 16
    // and 54, so 4 against 9, and stay a mesh. The first rectangle's turn decides for the whole
    // call.
    const bool separateQuads = corners.size() % 4 == 0 && corners.size() / 4 == triangles.size() / 6;
    if (!separateQuads || !TurnedQuad(corners.data()).Turned()) return false;
    // Earlier triangles of the run lie below and must be drawn first.
    Flush();
    SDL_SetTextureBlendMode(texture, mode);
    for (size_t first = 0; first < corners.size(); first += 4) {
        // One colour tints the whole rectangle: that of its first corner.
        TurnedQuad(&corners[first]).Draw(renderer.get(), texture, corners[first].color);
    }
    return true;
}

// Whether all corners of the rectangle lie beyond one of the triangle's sides, or the other way round.
static bool Misses(const std::array<Vector2, 3>& triangle, Vector2 size) {
    const auto [left, right] = std::minmax({triangle[0].x, triangle[1].x, triangle[2].x});
    const auto [top, bottom] = std::minmax({triangle[0].y, triangle[1].y, triangle[2].y});
    // The cheap test comes first: the box around the triangle against the screen.
    if (right < 0 || left > size.x || bottom < 0 || top > size.y) return true;
    const auto side = [](Vector2 from, Vector2 to, Vector2 point) {
        return (to.x - from.x) * (point.y - from.y) - (to.y - from.y) * (point.x - from.x);
    };
    for (size_t corner = 0; corner < 3; ++corner) {
        const Vector2 from = triangle[corner], to = triangle[(corner + 1) % 3];
        // The third corner shows which side is inside, so either winding works. Points exactly on
        // the line are not beyond it, and a triangle that merely touches is kept.
        const float inner = side(from, to, triangle[(corner + 2) % 3]);
        const auto isBeyond = [&](Vector2 point) { return side(from, to, point) * inner < 0; };
        if (isBeyond({0, 0}) && isBeyond({size.x, 0}) && isBeyond(size) && isBeyond({0, size.y})) return true;
    }
    return false;
}

// SDL's software renderer wants whole pixels, and takes triangles beside one without an area for rectangles. It tries
// every pixel of the rectangle around a triangle, also where none is to be seen.
void Device::PrepareForSoftware() {
    int width = 0;
    int height = 0;
    SDL_GetRendererOutputSize(renderer.get(), &width, &height);
    const Vector2 size{static_cast<float>(width), static_cast<float>(height)};
    // Rounding comes before the test for an area, because it can take the area away: corners at
    // 10.1 and 10.4 both land on 10.
    for (Vertex& vertex : vertices) vertex.position = WholePixels(vertex.position);
    size_t kept = 0;
    for (size_t index = 0; index < indices.size(); index += 3) {
        const std::array<int, 3> corners{indices[index], indices[index + 1], indices[index + 2]};
        const auto at = [&](size_t corner) { return vertices[static_cast<size_t>(corners[corner])].position; };
        if (DoubleArea(at(0), at(1), at(2)) == 0 || Misses({at(0), at(1), at(2)}, size)) continue;
        // Kept triangles move forward within the same list. The write position never passes the
        // read position, and the corners were copied out before.
        std::copy(corners.begin(), corners.end(), indices.begin() + static_cast<std::ptrdiff_t>(kept));
        kept += 3;
    }
    indices.resize(kept);
}

void Device::Flush() {
    if (indices.empty()) return;
    if (software) PrepareForSoftware();
    // The vertices of dropped triangles must go too, or the next run would carry them along.
    if (indices.empty()) return vertices.clear();
    if (texture) {
        SDL_SetTextureBlendMode(texture, mode);
    } else {
        // Without a texture SDL takes the blend mode from the renderer.
        SDL_SetRenderDrawBlendMode(renderer.get(), mode);
    }
    CornersDrawn += indices.size();
    const Vertex& start = vertices.front();
    // SDL reads the three fields straight from the vertices, with the size of a Vertex as the
    // stride; the layout of Vertex must therefore fit SDL_Color and pairs of floats.
    SDL_RenderGeometryRaw(renderer.get(), texture, &start.position.x, sizeof(Vertex),
                          reinterpret_cast<const SDL_Color*>(&start.color), sizeof(Vertex), &start.texture.x,
                          sizeof(Vertex), static_cast<int>(vertices.size()), indices.data(),
                          static_cast<int>(indices.size()), sizeof(int));
    // Texture and mode stay, so the next triangles of the same kind need no change of state.
    vertices.clear();
    indices.clear();
}

}  // namespace Engine
