#include "engine/draw/Device.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>
#include <string>

namespace Engine {

void ThrowSdlError(const char* what) { throw std::runtime_error(std::string(what) + ": " + SDL_GetError()); }

bool IsSoftware(SDL_Renderer* renderer) {
    SDL_RendererInfo info;
    return SDL_GetRendererInfo(renderer, &info) != 0 || (info.flags & SDL_RENDERER_SOFTWARE) != 0;
}

Device::Device(std::shared_ptr<SDL_Renderer> sdl) : renderer(std::move(sdl)), wholePixels(IsSoftware(renderer.get())) {}

void Device::Aim(const Matrix& worldToScreen, float pixelsPerWorldUnit) {
    toScreen = worldToScreen;
    pixelsPerUnit = pixelsPerWorldUnit;
}

void Device::SetClip(const Rectangle& pixels) {
    if (clip == pixels) return;
    Flush();
    clip = pixels;
    const int left = static_cast<int>(std::lround(clip.x));
    const int top = static_cast<int>(std::lround(clip.y));
    const SDL_Rect area{left, top, static_cast<int>(std::lround(clip.Right())) - left,
                        static_cast<int>(std::lround(clip.Top())) - top};
    SDL_RenderSetClipRect(renderer.get(), clip.width > 0 ? &area : nullptr);
}

namespace {

float DoubleArea(Vector2 a, Vector2 b, Vector2 c) {
    return std::abs((b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x));
}

// How many pixels of the picture fall on one of the screen, along a side; judged by the first triangle.
float Density(const Texture& texture, std::span<const Vertex> vertices, std::span<const int> indices) {
    const Vertex& a = vertices[indices[0]];
    const Vertex& b = vertices[indices[1]];
    const Vertex& c = vertices[indices[2]];
    const float shown = DoubleArea(a.position, b.position, c.position);
    const float taken = DoubleArea(a.texture, b.texture, c.texture) * static_cast<float>(texture.Width()) *
                        static_cast<float>(texture.Height());
    return shown > 0 ? std::sqrt(taken / shown) : 1;
}

// Without a graphics card, ground is drawn three times as fast when it need not be blended.
bool Covers(const Texture* texture, std::span<const Vertex> vertices) {
    return texture && texture->Opaque() && std::all_of(vertices.begin(), vertices.end(), [](const Vertex& vertex) {
               return vertex.color >> 24 == 255;
           });
}

}  // namespace

void Device::Triangles(const Texture* source, std::span<const Vertex> newVertices, std::span<const int> newIndices,
                       Blend blend) {
    if (newIndices.size() < 3) return;
    SDL_Texture* needed = source ? source->OnDevice(renderer, Density(*source, newVertices, newIndices)) : nullptr;
    const SDL_BlendMode newMode = blend == Blend::Add           ? SDL_BLENDMODE_ADD
                                  : Covers(source, newVertices) ? SDL_BLENDMODE_NONE
                                                                : SDL_BLENDMODE_BLEND;
    if (needed != texture || newMode != mode) {
        Flush();
        texture = needed;
        mode = newMode;
    }
    const int first = static_cast<int>(vertices.size());
    vertices.insert(vertices.end(), newVertices.begin(), newVertices.end());
    for (const int index : newIndices) indices.push_back(first + index);
}

void Device::Flush() {
    if (indices.empty()) return;
    if (wholePixels) {
        for (Vertex& vertex : vertices) {
            vertex.position = {std::floor(vertex.position.x + 0.5F), std::floor(vertex.position.y + 0.5F)};
        }
    }
    if (texture) {
        SDL_SetTextureBlendMode(texture, mode);
    } else {
        SDL_SetRenderDrawBlendMode(renderer.get(), mode);
    }
    const Vertex& start = vertices.front();
    SDL_RenderGeometryRaw(renderer.get(), texture, &start.position.x, sizeof(Vertex),
                          reinterpret_cast<const SDL_Color*>(&start.color), sizeof(Vertex), &start.texture.x,
                          sizeof(Vertex), static_cast<int>(vertices.size()), indices.data(),
                          static_cast<int>(indices.size()), sizeof(int));
    vertices.clear();
    indices.clear();
}

}  // namespace Engine
