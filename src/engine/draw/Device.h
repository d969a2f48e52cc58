#pragma once

#include <SDL.h>

#include <memory>
#include <vector>

#include "engine/draw/Canvas.h"

namespace Engine {

// A texture as the graphics card has it: the picture and smaller versions, each made when it is first needed.
struct Texture::Levels {
    Levels(Picture picture, Detail detail);
    ~Levels() { Forget(); }
    Levels(const Levels&) = delete;

    // The version to draw where one pixel of the screen covers so many of the picture.
    SDL_Texture* For(const std::shared_ptr<SDL_Renderer>& renderer, float pixelsPerPixel);
    void Forget();
    void SendPainted(SDL_Texture* texture);

    std::vector<Picture> pictures;
    std::vector<SDL_Texture*> textures;
    std::weak_ptr<SDL_Renderer> owner;  // Takes its textures along when it goes.
    Detail detail;
    bool opaque;
    std::vector<SDL_Rect> painted;  // Not sent yet.
};

// Collects triangles into runs of one texture, blend and clip, and hands each run to SDL in one call.
class Device : public Canvas {
public:
    explicit Device(std::shared_ptr<SDL_Renderer> renderer);

    void Aim(const Matrix& worldToScreen, float pixelsPerWorldUnit);
    void SetClip(const Rectangle& pixels);  // Empty width: none.
    void SetOpacity(float value) { opacity = value; }
    void Triangles(const Texture* texture, std::span<const Vertex> vertices, std::span<const int> indices,
                   Blend blend) override;
    void Flush();
    SDL_Renderer* Sdl() const { return renderer.get(); }

private:
    std::shared_ptr<SDL_Renderer> renderer;
    bool wholePixels;  // The software renderer cuts positions off: round them before.
    SDL_Texture* texture = nullptr;
    SDL_BlendMode mode = SDL_BLENDMODE_BLEND;
    Rectangle clip;
    std::vector<Vertex> vertices;
    std::vector<int> indices;
};

[[noreturn]] void ThrowSdlError(const char* what);

}  // namespace Engine
