/*
 * Opens an SDL window out of sight, puts it where a screen can show it, and carries its place from
 * one run to the next through the settings. The constructor takes a `Place` from there or from the
 * given size, Show applies it, and Hide reads it back from SDL before it is stored. A window with
 * a given size takes the same path, but its place is neither loaded nor stored.
 */
#include "engine/draw/Window.h"

#include <algorithm>
#include <stdexcept>
#include <string_view>

#include "engine/data/Settings.h"
#include "engine/draw/Device.h"

namespace Engine {

namespace {

constexpr const char* PlaceKey = "window";  // Of the settings.
constexpr int UsualWidth = 1280;
constexpr int UsualHeight = 720;
constexpr int SmallestWidth = 960;  // Everything can still be read.
constexpr int TitleBar = 40;

void StartVideo() {
    // A game in a window lets the screen go dark and be locked, and leaves the desktop its effects.
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
    // The hint about the screensaver is read while video starts, so it has to be set before.
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) ThrowSdlError("no screen to open a window on");
    // When no screen answers, SDL draws where nobody sees it.
    const bool isUnseen = SDL_GetCurrentVideoDriver() == std::string_view("offscreen");
    // Whoever names a driver in the environment gets it, even the unseen one.
    if (isUnseen && !SDL_getenv("SDL_VIDEODRIVER")) throw std::runtime_error("no screen to open a window on");
}

// Where a screen has many pixels they are small: there the window is larger from the beginning.
float Enlargement() {
    // The smaller ratio counts, so that the window fits both ways: 3840 x 2160 gives 2 and a
    // window of 2560 x 1440, but 2560 x 1080 gives 1.
    SDL_Rect screen;
    if (SDL_GetDisplayBounds(0, &screen) != 0) return 1;
    return std::max(1.0F, std::min(static_cast<float>(screen.w) / 1920, static_cast<float>(screen.h) / 1080));
}

}  // namespace

struct Window::Place {
    int Width = 0;
    int Height = 0;
    int X = SDL_WINDOWPOS_CENTERED;
    int Y = SDL_WINDOWPOS_CENTERED;
    bool Maximized = false;
    bool FullScreen = false;
    void Fields(JsonFields& json) {
        json("width", Width)("height", Height)("x", X)("y", Y)("maximized", Maximized)("fullScreen", FullScreen);
    }
};

Window::Window(const std::string& title, int width, int height, Settings& settings)
    : settings(settings),
      keepsPlace(width <= 0 || height <= 0),
      place(std::make_unique<Place>(keepsPlace ? settings.Record<Place>(PlaceKey) : Place{width, height})),
      window(nullptr, &SDL_DestroyWindow) {
    StartVideo();
    // Nothing usable was stored. Assigning a whole `Place` also centres the window and clears both
    // states.
    if (place->Width <= 0 || place->Height <= 0) {
        *place = {static_cast<int>(UsualWidth * Enlargement()), static_cast<int>(UsualHeight * Enlargement())};
    }
    constexpr Uint32 Flags = SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI | SDL_WINDOW_HIDDEN;
    window.reset(SDL_CreateWindow(title.c_str(), place->X, place->Y, place->Width, place->Height, Flags));
    if (!window) ThrowSdlError("the window can't be opened");
}

Window::~Window() = default;

// Its frame must be within reach: a screen may be smaller than the window, or gone since the last time.
void Window::MoveTo(int x, int y) {
    SDL_Rect room;
    // Moved first, because the screen on which the window then lies decides about the room.
    SDL_SetWindowPosition(Sdl(), x, y);
    if (SDL_GetDisplayUsableBounds(SDL_GetWindowDisplayIndex(Sdl()), &room) != 0) return;
    room.h -= TitleBar;
    // The minimum may exceed neither the window nor the room. With 1366 x 728 usable, 688 are left
    // below the title bar: a window of 1280 x 720 gets the minimum 960 x 688 and is maximized,
    // being too high.
    SDL_SetWindowMinimumSize(Sdl(), std::min({place->Width, SmallestWidth, room.w}),
                             std::min({place->Height, UsualHeight, room.h}));
    place->Maximized |= place->Width > room.w || place->Height > room.h;
    // Read back, since x and y may have been the marker for "centred" and not a real position.
    SDL_GetWindowPosition(Sdl(), &x, &y);
    SDL_SetWindowPosition(Sdl(), std::clamp(x, room.x, room.x + std::max(0, room.w - place->Width)),
                          std::clamp(y, room.y, room.y + std::max(0, room.h - place->Height)));
}

void Window::Show() {
    MoveTo(place->X, place->Y);
    if (place->Maximized) SDL_MaximizeWindow(Sdl());
    SDL_ShowWindow(Sdl());
    if (place->FullScreen) ToggleFullScreen();
}

void Window::StepAside() {
    // X keeps the marker until Hide stores a real position, so it tells that no place was chosen.
    if (place->X != SDL_WINDOWPOS_CENTERED || place->Maximized) return;
    int x = 0;
    int y = 0;
    SDL_GetWindowPosition(Sdl(), &x, &y);
    MoveTo(x + 2 * TitleBar, y + 2 * TitleBar);
}

void Window::Hide() {
    place->Maximized = Is(SDL_WINDOW_MAXIMIZED);
    place->FullScreen = Is(SDL_WINDOW_FULLSCREEN);
    // Otherwise the former size and position stay, to return to when the window is made smaller
    // again.
    if (!place->Maximized && !place->FullScreen) {
        SDL_GetWindowSize(Sdl(), &place->Width, &place->Height);
        SDL_GetWindowPosition(Sdl(), &place->X, &place->Y);
        int top = 0;  // A new window is placed by the corner of its frame.
        int left = 0;
        SDL_GetWindowBordersSize(Sdl(), &top, &left, nullptr, nullptr);
        // With a border of 8 and a title of 31, contents at (108, 131) are stored as (100, 100).
        // Without this the window would wander at every start.
        place->X -= left;
        place->Y -= top;
    }
    SDL_HideWindow(Sdl());
    if (!keepsPlace) return;
    settings.SetText(PlaceKey, WriteJson(*place));
    settings.TrySave();
}

void Window::Resize(int width, int height) { SDL_SetWindowSize(Sdl(), width, height); }

void Window::SetIcon(const Texture& icon) {
    // The surface only borrows these pixels, so the copy must outlive it.
    Picture picture = icon.Pixels();
    const Surface surface(SDL_CreateRGBSurfaceWithFormatFrom(picture.Pixels.data(), picture.Width, picture.Height, 32,
                                                             4 * picture.Width, SDL_PIXELFORMAT_RGBA32),
                          &SDL_FreeSurface);
    if (surface) SDL_SetWindowIcon(Sdl(), surface.get());
}

void Window::ToggleFullScreen() {
    // This flag contains the bit of SDL_WINDOW_FULLSCREEN, so the test recognizes it, and the
    // screen keeps its resolution.
    SDL_SetWindowFullscreen(Sdl(), Is(SDL_WINDOW_FULLSCREEN) ? 0 : SDL_WINDOW_FULLSCREEN_DESKTOP);
}

bool Window::Is(unsigned flag) const { return (SDL_GetWindowFlags(Sdl()) & flag) != 0; }
bool Window::Minimized() const { return Is(SDL_WINDOW_MINIMIZED); }

}  // namespace Engine
