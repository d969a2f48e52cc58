#include "engine/draw/Renderer.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <map>
#include <optional>

#include "engine/base/Log.h"
#include "engine/base/TypeName.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Device.h"
#include "engine/draw/Drawable.h"
#include "engine/draw/GlyphAtlas.h"
#include "engine/draw/Stage.h"
#include "engine/draw/Window.h"

namespace Engine {

namespace {

using Target = std::unique_ptr<SDL_Texture, decltype(&SDL_DestroyTexture)>;

std::shared_ptr<SDL_Renderer> Own(SDL_Renderer* renderer) {
    if (!renderer) ThrowSdlError("no way to draw was found");
    return {renderer, &SDL_DestroyRenderer};
}

std::shared_ptr<SDL_Renderer> DrawOn(SDL_Window* window) {
    SDL_Renderer* renderer = SDL_CreateRenderer(window, -1, SDL_RENDERER_ACCELERATED);
    return Own(renderer ? renderer : SDL_CreateRenderer(window, -1, SDL_RENDERER_SOFTWARE));
}

Target MakeTarget(SDL_Renderer* renderer, int width, int height) {
    return {SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_TARGET, width, height),
            &SDL_DestroyTexture};
}

}  // namespace

// What a camera saw when it became still.
struct Renderer::StillPicture {
    const Camera* camera;
    Matrix view;
    Target picture;

    bool Shows(const Camera& other, const Matrix& seen) const { return camera == &other && view == seen; }
};

// What the last frame showed above the still picture.
struct Look {
    size_t drawn;
    size_t picturesSent;
    int frames = 1;  // One after the other that showed it.
};

// The ground, or the haze, once the camera stands still: they take more work than everything between them.
struct Renderer::GroundPicture {
    const Camera* camera = nullptr;
    Matrix view;
    unsigned version = 0;
    int frames = 0;  // That nothing has changed.
    Target picture{nullptr, &SDL_DestroyTexture};
    bool isEmpty = false;
};

// Hears from SDL when the graphics card has lost what it drew into pictures, or all that it knew, and when a window may
// have lost what it showed.
class LossWatch {
public:
    LossWatch() { SDL_AddEventWatch(&Note, this); }
    LossWatch(const LossWatch&) = delete;
    ~LossWatch() { SDL_DelEventWatch(&Note, this); }
    std::atomic<bool> LostPictures = false, LostAll = false, WindowChanged = false;

private:
    static int Note(void* self, SDL_Event* event) {
        LossWatch& watch = *static_cast<LossWatch*>(self);
        if (event->type == SDL_WINDOWEVENT) watch.WindowChanged = true;
        if (event->type == SDL_RENDER_TARGETS_RESET) watch.LostPictures = true;
        if (event->type == SDL_RENDER_DEVICE_RESET) watch.LostAll = true;
        return 0;
    }
};

// Where the picture goes: a window or a surface in memory, and the device that draws on it.
struct Renderer::Screen {
    explicit Screen(std::unique_ptr<Window> opened) : window(std::move(opened)), device(DrawOn(window->Sdl())) {
        window->Show();  // Not before: OpenGL has opened it anew by now, which forgets where it was.
    }
    Screen(int width, int height)
        : memory(SDL_CreateRGBSurfaceWithFormat(0, width, height, 32, SDL_PIXELFORMAT_RGBA32), &SDL_FreeSurface),
          device(Own(memory ? SDL_CreateSoftwareRenderer(memory.get()) : nullptr)) {}

    std::unique_ptr<Window> window;
    Surface memory{nullptr, &SDL_FreeSurface};
    Device device;
    std::optional<StillPicture> still;
    std::optional<Look> look;
    std::map<StagePart, GroundPicture> grounds;
    LossWatch losses;
    const std::chrono::steady_clock::time_point openedAt = std::chrono::steady_clock::now();
    size_t awaited = 0;  // Pictures, until the last frame.
    // Some are missing in all frames, and it was so long ago that a new one was asked for.
    std::optional<std::chrono::steady_clock::time_point> gapsSince;

    void ForgetPictures() {
        still.reset();
        grounds.clear();
    }
    void MakeLossesGood() {
        if (losses.WindowChanged.exchange(false)) look.reset();
        const bool lostAll = losses.LostAll.exchange(false);
        if (losses.LostPictures.exchange(false) || lostAll) ForgetPictures();
        if (lostAll) device.ForgetTextures();
    }
    // A window whose pictures are still being decoded opens a moment later: until then the last frame stays. Longer
    // when the game begins, as nobody has tapped anything yet.
    bool IsHeldBack() {
        using namespace std::chrono_literals;
        const auto now = std::chrono::steady_clock::now();
        const auto longestHold = now < openedAt + 10s ? 3s : 500ms;
        const bool awaitsMore = std::exchange(awaited, Device::PicturesAwaited) != Device::PicturesAwaited;
        if (!device.HasGaps) gapsSince.reset();
        if (device.HasGaps && (!gapsSince || awaitsMore)) gapsSince = now;
        return gapsSince && now < *gapsSince + longestHold;
    }
};

Renderer::Renderer(int width, int height)
    : width(width), height(height), screen(std::make_unique<Screen>(width, height)) {
    Stage::Current().Output = this;
}

Renderer::Renderer(std::unique_ptr<Window> window) : screen(std::make_unique<Screen>(std::move(window))) {
    ReadWindowSize();
    Stage::Current().Output = this;
}

Renderer::~Renderer() {
    if (Stage::Current().Output == this) Stage::Current().Output = nullptr;
}

void Renderer::Resize(int newWidth, int newHeight) {
    if (screen->window) {
        screen->window->Resize(newWidth, newHeight);
        return ReadWindowSize();
    }
    screen = std::make_unique<Screen>(newWidth, newHeight);
    width = newWidth;
    height = newHeight;
}

void Renderer::ReadWindowSize() { SDL_GetRendererOutputSize(screen->device.Sdl(), &width, &height); }

Window* Renderer::GetWindow() const { return screen->window.get(); }
bool Renderer::HasGraphicsCard() const { return !IsSoftware(screen->device.Sdl()); }

void Renderer::DrawFrame() {
    ++Drawable::lastFrame;
    GlyphAtlas::Shared().BeginFrame();
    drawing = DrawsFrames && !(screen->window && screen->window->Minimized());
    screen->MakeLossesGood();
    screen->device.DrawsFrame = true;
    screen->device.HasGaps = false;
    const bool isKept = LooksAsBefore();
    if (!isKept) DrawCameras();
    PrepareSurroundings();
    screen->device.DrawsFrame = false;
    drawing = true;
    if (!screen->IsHeldBack() && !isKept) SDL_RenderPresent(screen->device.Sdl());
}

namespace {

// What the camera sees, in the plane of its picture; or so many times as much of it to each side.
Rectangle SeenBy(const Camera& camera, float halfWidth, float times = 1) {
    const Matrix place = camera.Place();
    const Vector2 half{times * halfWidth, times * camera.Size()};
    return {Dot(place.right, place.origin) - half.x, Dot(place.up, place.origin) - half.y, 2 * half.x, 2 * half.y};
}

void TryToDraw(const Drawable& drawable, Device& device) try { drawable.Draw(device); } catch (...) {
    LogException(TypeNameOf(drawable) + ".Draw");
}

}  // namespace

// The textures of what may soon come into view, and of what pictures show, are kept ready: one after the other.
void Renderer::PrepareSurroundings() {
    constexpr unsigned Turns = 30;  // Frames until it is the first one's turn again.
    constexpr float Reach = 2;
    Device& device = screen->device;
    device.OnlyPrepares = true;
    for (const Camera* camera : Stage::Current().Cameras()) {
        if (!drawing || camera->Sees != Layer::Park) continue;
        const float pixelsPerUnit = camera->PixelsPerUnit(height);
        const Rectangle around = SeenBy(*camera, static_cast<float>(width) / 2 / pixelsPerUnit, Reach);
        const std::span<const Stage::Entry> all = Stage::Current().InOrder(camera->Sees, camera->Host().Rotation());
        device.Aim(camera->ToPicture(width, height), pixelsPerUnit);
        for (size_t index = Drawable::lastFrame % Turns; index < all.size(); index += Turns) {
            if (all[index].area.Overlaps(around)) TryToDraw(Stage::Current().Get(all[index]), device);
        }
    }
    device.OnlyPrepares = false;
}

// Below an open window the park is a picture, and most frames look like the one before, which stays then. Now and then
// all is drawn, since a device may have lost it without a word.
bool Renderer::LooksAsBefore() {
    constexpr int MostFrames = 30;
    Device& device = screen->device;
    const std::optional<Look> last = std::exchange(screen->look, std::nullopt);
    if (!drawing || !screen->still) return false;
    device.OnlyLooks = true;
    device.Look = 0;
    bool isStill = true;
    for (const Camera* camera : Stage::Current().Cameras()) {
        if (camera->Still || camera->Sees == Layer::Park) {
            isStill = isStill && camera->Still && screen->still->Shows(*camera, camera->ToPicture(width, height));
        } else {
            DrawCamera(*camera, width, height);
        }
    }
    device.OnlyLooks = false;
    if (std::exchange(device.HasGaps, false) || !isStill) return false;
    screen->look = {device.Look, Device::PicturesSent};
    if (!last || last->drawn != device.Look || last->picturesSent != Device::PicturesSent) return false;
    screen->look->frames = last->frames % MostFrames + 1;
    return last->frames < MostFrames;
}

Picture Renderer::Screenshot() {
    screen->look.reset();
    DrawCameras();
    return ReadPixels(width, height);
}

void Renderer::DrawCameras() {
    std::vector<Camera*> cameras = Stage::Current().Cameras();
    std::ranges::stable_sort(cameras, [](const Camera* a, const Camera* b) { return a->Order < b->Order; });
    Clear();
    if (std::ranges::none_of(cameras, &Camera::Still)) screen->still.reset();
    for (const Camera* camera : cameras) {
        camera->Still ? DrawStill(*camera) : DrawCamera(*camera, width, height);
    }
}

void Renderer::DrawStill(const Camera& camera) {
    if (!drawing) return;
    SDL_Renderer* sdl = screen->device.Sdl();
    std::optional<StillPicture>& still = screen->still;
    const Matrix view = camera.ToPicture(width, height);
    screen->grounds.clear();
    if (!still || !still->Shows(camera, view)) {
        still = {&camera, view, MakeTarget(sdl, width, height)};
        if (still->picture) DrawInto(*still->picture, camera, width, height);
        SDL_SetRenderTarget(sdl, nullptr);
    }
    if (!still->picture) return DrawCamera(camera, width, height);  // Old graphics cards can't keep one.
    SDL_RenderCopy(sdl, still->picture.get(), nullptr, nullptr);
}

void Renderer::Clear() {
    if (!drawing) return;
    const auto channel = [](float value) { return static_cast<Uint8>(std::lround(value * 255)); };
    SDL_Renderer* sdl = screen->device.Sdl();
    SDL_SetRenderDrawColor(sdl, channel(Background.red), channel(Background.green), channel(Background.blue), 255);
    SDL_RenderClear(sdl);
}

Picture Renderer::Capture(const Camera& camera, int pictureWidth, int pictureHeight) {
    SDL_Renderer* sdl = screen->device.Sdl();
    const Target target = MakeTarget(sdl, pictureWidth, pictureHeight);
    if (!target) ThrowSdlError("the picture can't be taken");
    DrawInto(*target, camera, pictureWidth, pictureHeight);
    Picture picture = ReadPixels(pictureWidth, pictureHeight);
    SDL_SetRenderTarget(sdl, nullptr);
    return picture;
}

void Renderer::DrawInto(SDL_Texture& target, const Camera& camera, int pictureWidth, int pictureHeight) {
    SDL_SetRenderTarget(screen->device.Sdl(), &target);
    const bool drewFrame = std::exchange(screen->device.DrawsFrame, false);
    Clear();
    DrawCamera(camera, pictureWidth, pictureHeight);
    screen->device.DrawsFrame = drewFrame;
}

Picture Renderer::ReadPixels(int pictureWidth, int pictureHeight) const {
    Picture picture(pictureWidth, pictureHeight);
    if (SDL_RenderReadPixels(screen->device.Sdl(), nullptr, SDL_PIXELFORMAT_RGBA32, picture.Pixels.data(),
                             4 * pictureWidth) != 0) {
        ThrowSdlError("the picture can't be read");
    }
    for (size_t alpha = 3; alpha < picture.Pixels.size(); alpha += 4) picture.Pixels[alpha] = std::byte{255};
    return picture;
}

void Renderer::DrawCamera(const Camera& camera, int pictureWidth, int pictureHeight) {
    const float pixelsPerUnit = camera.PixelsPerUnit(pictureHeight);
    screen->device.Aim(camera.ToPicture(pictureWidth, pictureHeight), pixelsPerUnit);
    if (camera.Sees == Layer::Interface && CollectInterface) {
        DrawInterface();
    } else {
        DrawScene(camera, static_cast<float>(pictureWidth) / 2 / pixelsPerUnit);
    }
    screen->device.SetOpacity(1);
    screen->device.SetClip({});
    screen->device.Flush();
}

void Renderer::DrawScene(const Camera& camera, float halfWidth) {
    const Rectangle shown = SeenBy(camera, halfWidth);
    const std::span<const Stage::Entry> all = Stage::Current().InOrder(camera.Sees, camera.Host().Rotation());
    std::vector<const Drawable*> seen;
    for (auto next = all.begin(); next != all.end(); seen.clear()) {
        const StagePart part = Stage::PartOf(*next);
        for (; next != all.end() && Stage::PartOf(*next) == part; ++next) {
            if (next->area.Overlaps(shown)) seen.push_back(&Stage::Current().Get(*next));
        }
        if (part != StagePart::Others && ShowGroundPicture(camera, part, seen)) continue;
        for (const Drawable* drawable : seen) DrawOne(*drawable);
    }
}

// False: the camera moves, or nothing can be kept, and all is drawn as usual.
bool Renderer::ShowGroundPicture(const Camera& camera, StagePart part, std::span<const Drawable* const> ground) {
    constexpr int StandsStill = 3;  // Frames.
    SDL_Renderer* sdl = screen->device.Sdl();
    if (camera.Sees != Layer::Park || !drawing || ground.empty() || SDL_GetRenderTarget(sdl)) return false;
    const Matrix view = camera.ToPicture(width, height);
    const unsigned version = Stage::Current().GroundVersion();
    GroundPicture& known = screen->grounds[part];
    if (known.camera != &camera || known.view != view || known.version != version) known = {&camera, view, version};
    if (screen->device.DrawsFrame) ++known.frames;
    if (known.frames < StandsStill) return false;
    screen->device.Flush();
    if (!known.picture) PaintGround(known, part, ground);
    if (!known.picture) return false;  // Old graphics cards can't keep one.
    for (const Drawable* drawable : ground) drawable->seenInFrame = Drawable::lastFrame;
    if (!known.isEmpty) SDL_RenderCopy(sdl, known.picture.get(), nullptr, nullptr);
    return true;
}

void Renderer::PaintGround(GroundPicture& known, StagePart part, std::span<const Drawable* const> ground) {
    Device& device = screen->device;
    SDL_Renderer* sdl = device.Sdl();
    known.picture = MakeTarget(sdl, width, height);
    if (!known.picture) return;
    SDL_SetRenderTarget(sdl, known.picture.get());
    const size_t before = device.CornersDrawn;
    const bool drewFrame = std::exchange(device.DrawsFrame, false);
    device.ReplacesAll = part == StagePart::Haze;  // The park is seen through it.
    SDL_SetTextureBlendMode(known.picture.get(), device.ReplacesAll ? SDL_BLENDMODE_BLEND : SDL_BLENDMODE_NONE);
    if (device.ReplacesAll) {
        SDL_SetRenderDrawColor(sdl, 0, 0, 0, 0);
        SDL_RenderClear(sdl);
    } else {
        Clear();
    }
    for (const Drawable* drawable : ground) DrawOne(*drawable);
    device.Flush();
    device.ReplacesAll = false;
    device.DrawsFrame = drewFrame;
    known.isEmpty = device.CornersDrawn == before;
    SDL_SetRenderTarget(sdl, nullptr);
}

void Renderer::DrawInterface() {
    if (!drawing) return;  // Who touches it looks for what is there.
    const Rectangle all{0, 0, static_cast<float>(width), static_cast<float>(height)};
    for (const DrawItem& item : CollectInterface()) {
        const Bounds area = Stage::BoundsOf(*item.drawable).Transformed(screen->device.ToScreen());
        const Rectangle shown{area.Low().x, area.Low().y, area.size.x, area.size.y};
        if (!shown.Overlaps(item.clip.width > 0 ? item.clip : all)) continue;
        screen->device.SetClip(item.clip);
        screen->device.SetOpacity(item.opacity);
        DrawOne(*item.drawable);
    }
}

void Renderer::DrawOne(const Drawable& drawable) {
    drawable.seenInFrame = Drawable::lastFrame;
    if (drawing) TryToDraw(drawable, screen->device);
}

}  // namespace Engine
