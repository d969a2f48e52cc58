#pragma once

#include <SDL.h>

#include <memory>
#include <vector>

#include "engine/draw/Canvas.h"

namespace Engine {

using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

// Collects triangles into runs of one texture, blend and clip, and hands each run to SDL in one call.
class Device : public Canvas {
public:
    explicit Device(std::shared_ptr<SDL_Renderer> renderer);

    void Aim(const Matrix& worldToScreen, float pixelsPerWorldUnit);
    void SetClip(const Rectangle& pixels);  // Empty width: none.
    void SetOpacity(float value) { opacity = value; }
    bool DrawsFrame = false;    // Another one follows: what is still being decoded may come later.
    bool OnlyPrepares = false;  // Textures for what would be drawn, and draws nothing.
    bool OnlyLooks = false;     // Sums up in Look what would be drawn, and draws nothing.
    size_t Look = 0;
    static inline size_t PicturesSent = 0;     // Grows with every texture whose content changes.
    static inline size_t PicturesAwaited = 0;  // Grows with every one that begins to be decoded, unless it may be late.
    bool ReplacesAll = false;                  // What lies below, also where something transparent is drawn.
    bool HasGaps = false;                      // Something is missing, because it is still being decoded.
    size_t CornersDrawn = 0;
    void Triangles(const Texture* texture, std::span<const Vertex> vertices, std::span<const int> indices, Blend blend,
                   float coarseness) override;
    void Flush();
    SDL_Renderer* Sdl() const { return renderer.get(); }
    void ForgetTextures();  // All are sent again.

private:
    void AddToLook(const SDL_Texture* source, std::span<const Vertex> corners, std::span<const int> triangles,
                   Blend blend);
    bool DrawTurned(std::span<const Vertex> corners, std::span<const int> triangles);
    void PrepareForSoftware();

    std::shared_ptr<SDL_Renderer> renderer;
    bool software;  // Cuts positions off: they are rounded before.
    SDL_Texture* texture = nullptr;
    SDL_BlendMode mode = SDL_BLENDMODE_BLEND;
    Rectangle clip;
    std::vector<Vertex> vertices;
    std::vector<int> indices;
};

bool IsSoftware(SDL_Renderer* renderer);  // Draws without a graphics card.
[[noreturn]] void ThrowSdlError(const char* what);

}  // namespace Engine
