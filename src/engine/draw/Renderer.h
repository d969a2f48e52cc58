#pragma once

#include <functional>
#include <memory>
#include <span>

#include "engine/base/Math.h"
#include "engine/base/Object.h"
#include "engine/draw/Sprite.h"

struct SDL_Texture;

namespace Engine {

class Camera;
class Drawable;
class Window;
enum class StagePart : unsigned char;

// One entry of what a camera draws, in drawing order. Pointers walk the interface's entries from the end.
struct DrawItem {
    const Drawable* drawable;
    Rectangle clip;     // Pixels from the upper left; empty width: not clipped.
    float opacity = 1;  // Of the panels around it.
};

// Draws all cameras once per frame, into a window or, without one, into memory: the pictures are the same.
class Renderer : public Object {
public:
    Renderer(int width, int height);  // Into memory. Both throw std::runtime_error.
    explicit Renderer(std::unique_ptr<Window> window);
    Renderer(const Renderer&) = delete;
    ~Renderer() override;

    int Width() const { return width; }  // Pixels of the screen.
    int Height() const { return height; }
    void Resize(int newWidth, int newHeight);  // Of the picture in memory, or of the window.
    void ReadWindowSize();                     // After the player has changed it.
    Window* GetWindow() const;                 // Null when it draws into memory.
    bool HasGraphicsCard() const;

    void DrawFrame();
    Picture Screenshot();  // What the cameras see now, without a new frame.
    Picture Capture(const Camera& camera, int pictureWidth, int pictureHeight);
    // Off: a frame only finds out what can be seen, and pixels are drawn when a picture is asked for. For tests.
    bool DrawsFrames = true;
    Color Background{0.56F, 0.78F, 0.42F, 1};

    // The interface knows its own order (panels, clipping, opacity): it lists what there is in its layer every frame.
    std::function<std::span<const DrawItem>()> CollectInterface;

private:
    struct Screen;
    struct StillPicture;
    struct GroundPicture;

    bool LooksAsBefore();
    void PrepareSurroundings();
    void DrawCameras();
    void DrawStill(const Camera& camera);
    void DrawInto(SDL_Texture& target, const Camera& camera, int pictureWidth, int pictureHeight);
    void Clear();
    void DrawCamera(const Camera& camera, int pictureWidth, int pictureHeight);
    void DrawScene(const Camera& camera, float halfWidth);
    bool ShowGroundPicture(const Camera& camera, StagePart part, std::span<const Drawable* const> ground);
    void PaintGround(GroundPicture& known, StagePart part, std::span<const Drawable* const> ground);
    void DrawInterface();
    void DrawOne(const Drawable& drawable);
    Picture ReadPixels(int pictureWidth, int pictureHeight) const;

    int width = 0;
    int height = 0;
    bool drawing = true;
    std::unique_ptr<Screen> screen;
};

}  // namespace Engine
