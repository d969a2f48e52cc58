#pragma once

#include <memory>
#include <string>

struct SDL_Window;

namespace Engine {

class Settings;
class Texture;

// The player's window. It stays hidden until Show. Without a size it opens as the player has left it the last time.
class Window {
public:
    Window(const std::string& title, int width, int height, Settings& settings);  // Throws std::runtime_error.
    ~Window();

    void Show();
    void Hide();       // For good: its place is kept.
    void StepAside();  // Where another window may be, unless the player has chosen a place.
    void Resize(int width, int height);
    void SetIcon(const Texture& icon);  // For its frame and the list of tasks.
    void ToggleFullScreen();
    bool Minimized() const;
    SDL_Window* Sdl() const { return window.get(); }

private:
    struct Place;
    bool Is(unsigned flag) const;
    void MoveTo(int x, int y);

    Settings& settings;
    const bool keepsPlace;
    std::unique_ptr<Place> place;  // While it is neither maximized nor as large as the screen.
    std::unique_ptr<SDL_Window, void (*)(SDL_Window*)> window;
};

}  // namespace Engine
