#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/base/Math.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

class Camera;
class Drawable;

// One entry of what a camera draws, in drawing order. Pointers walk the interface's entries from the end.
struct DrawItem {
    const Drawable* drawable;
    Rectangle clip;     // Pixels from the upper left; empty width: not clipped.
    float opacity = 1;  // Of the panels around it.
};

// Draws all cameras once per frame, into a window or, without one, into memory: the pictures are the same.
class Renderer {
public:
    enum class Output { Window, Memory };
    Renderer(Output output, int width, int height, const char* title);
    Renderer(const Renderer&) = delete;
    ~Renderer();

    int Width() const;  // Pixels of the screen.
    int Height() const;
    void Resize(int width, int height);

    void DrawFrame();
    Picture Screenshot() const;  // Of the last frame.
    Color Background{0.56F, 0.78F, 0.42F, 1};

    // The interface knows its own order (panels, clipping, opacity): it fills the list of its layer every frame.
    std::function<void(const Camera&, std::vector<DrawItem>&)> CollectInterface;

private:
    friend class Drawable;
    friend class Camera;
    friend class Texture;
    struct Device;
    std::unique_ptr<Device> device;
};

}  // namespace Engine
