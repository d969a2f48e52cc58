/*
 * Empties the SDL event queue and turns each event into a call on the Application, its Renderer or
 * its Input. Positions are converted on the way to pixels counted from the lower left, and SDL
 * keys to the engine's own. The table of fingers outlives a call, because a touch usually spans
 * many frames. Once the queue is empty, the mouse cursor and SDL's text input are brought in line
 * with what is hovered and focused.
 */
#include "engine/app/WindowEvents.h"

#include <SDL.h>

#include <map>

#include "engine/app/Application.h"
#include "engine/device/Clipboard.h"
#include "engine/draw/Renderer.h"
#include "engine/draw/Window.h"
#include "engine/widgets/Input.h"
#include "engine/widgets/TextInput.h"

namespace Engine {

namespace {

Key ToKey(SDL_Keycode code) {
    // Several SDL keys may share one Key: both Shift keys are Shift, the Enter of the number pad
    // is Return, and the back button of a phone is Escape. The map is built at the first call and
    // kept.
    static const std::map<SDL_Keycode, Key> keys{{SDLK_ESCAPE, Key::Escape},
                                                 {SDLK_AC_BACK, Key::Escape},
                                                 {SDLK_RETURN, Key::Return},
                                                 {SDLK_KP_ENTER, Key::Return},
                                                 {SDLK_BACKSPACE, Key::Backspace},
                                                 {SDLK_DELETE, Key::Delete},
                                                 {SDLK_TAB, Key::Tab},
                                                 {SDLK_SPACE, Key::Space},
                                                 {SDLK_LEFT, Key::Left},
                                                 {SDLK_RIGHT, Key::Right},
                                                 {SDLK_UP, Key::Up},
                                                 {SDLK_DOWN, Key::Down},
                                                 {SDLK_HOME, Key::Home},
                                                 {SDLK_END, Key::End},
                                                 {SDLK_LSHIFT, Key::Shift},
                                                 {SDLK_RSHIFT, Key::Shift},
                                                 {SDLK_LCTRL, Key::Control},
                                                 {SDLK_RCTRL, Key::Control},
                                                 {SDLK_a, Key::A},
                                                 {SDLK_c, Key::C},
                                                 {SDLK_d, Key::D},
                                                 {SDLK_s, Key::S},
                                                 {SDLK_v, Key::V},
                                                 {SDLK_w, Key::W},
                                                 {SDLK_x, Key::X},
                                                 {SDLK_z, Key::Z},
                                                 {SDLK_F1, Key::F1},
                                                 {SDLK_F2, Key::F2},
                                                 {SDLK_F3, Key::F3},
                                                 {SDLK_F4, Key::F4},
                                                 {SDLK_F5, Key::F5},
                                                 {SDLK_F12, Key::F12}};
    const auto found = keys.find(code);
    // Keys without an entry are still reported, but cannot be told from each other.
    return found == keys.end() ? Key::Other : found->second;
}

// The window system tells shares of the window, from the upper left; everything else counts from the lower left.
Vector2 PointOfFinger(const Application& application, float x, float y) {
    const Renderer& renderer = application.GetRenderer();
    // In a window of 800 by 600 pixels, the shares (0.25, 0.25) become (200, 450).
    return {x * static_cast<float>(renderer.Width()), (1 - y) * static_cast<float>(renderer.Height())};
}

// Of the mouse it tells units of the window: on fine screens each has several pixels.
Vector2 PointOfMouse(const Application& application, int x, int y) {
    int width = 0, height = 0;
    SDL_GetWindowSize(application.GetRenderer().GetWindow()->Sdl(), &width, &height);
    // Dividing by the size in units gives shares, which no longer depend on the pixel density.
    // With 800 units across 1600 pixels, x = 200 is the share 0.25 and so pixel 400.
    return PointOfFinger(application, static_cast<float>(x) / static_cast<float>(width),
                         static_cast<float>(y) / static_cast<float>(height));
}

void ReadWindow(Application& application, const SDL_WindowEvent& event) {
    switch (event.event) {
        // SDL sends this one for every change of size, also for those the program makes itself,
        // such as full screen.
        case SDL_WINDOWEVENT_SIZE_CHANGED:
            return application.GetRenderer().ReadWindowSize();
        case SDL_WINDOWEVENT_FOCUS_GAINED:
            return application.Focused(true);
        case SDL_WINDOWEVENT_FOCUS_LOST:
            return application.Focused(false);
        case SDL_WINDOWEVENT_MINIMIZED:
            return application.Paused(true);
        case SDL_WINDOWEVENT_RESTORED:
            return application.Paused(false);
        default:
            return;
    }
}

// An entry stays until its finger is lifted, so a finger keeps its number from one call to the
// next.
std::map<int, SDL_FingerID> fingers;  // Those on the screen, by the pointer that each of them is.

// The first finger is pointer 0, as the mouse is; a further one takes the lowest number that is free.
int PointerOf(SDL_FingerID finger) {
    // A finger that is known keeps its number, even when a lower one has become free meanwhile.
    for (const auto& [pointer, known] : fingers) {
        if (known == finger) return pointer;
    }
    // With 0 and 2 taken, a new finger becomes 1.
    int pointer = 0;
    while (fingers.contains(pointer)) ++pointer;
    fingers[pointer] = finger;
    return pointer;
}

void ReadFinger(Application& application, const SDL_TouchFingerEvent& event, uint32_t type) {
    const Vector2 point = PointOfFinger(application, event.x, event.y);
    Input& input = application.GetInput();
    // Any event of a finger that is not in the table enters it, not only the one that puts it
    // down.
    const int pointer = PointerOf(event.fingerId);
    if (type == SDL_FINGERDOWN) input.Press(point, pointer);
    if (type == SDL_FINGERMOTION) input.Move(point, pointer);
    if (type != SDL_FINGERUP) return;
    input.Release(point, pointer);
    // Frees the number. If it stayed, the next touch with another id would become pointer 1
    // instead of 0, although the screen is empty.
    fingers.erase(pointer);
}

// The middle button takes what is selected anywhere on the desktop, and puts it where it points.
void Paste(Input& input, Vector2 point) {
    const SceneObject* widget = input.WidgetAt(point);
    // Elsewhere the middle button does nothing: neither a click nor text arrives.
    if (!widget || !widget->Get<TextInput>()) return;
    // The same press and release as a click of the left button, sent before the text so that the
    // input has handled the click when the text arrives.
    input.Press(point);
    input.Release(point);
    input.Type(ReadSelection());
}

void ReadButton(Application& application, const SDL_MouseButtonEvent& event) {
    Input& input = application.GetInput();
    const Vector2 point = PointOfMouse(application, event.x, event.y);
    const bool isDown = event.type == SDL_MOUSEBUTTONDOWN;
    // Without a pointer number, as everywhere for the mouse. Buttons other than left and middle
    // are ignored.
    if (event.button == SDL_BUTTON_LEFT) isDown ? input.Press(point) : input.Release(point);
    // Only the way down pastes, otherwise one click would insert the text twice.
    if (event.button == SDL_BUTTON_MIDDLE && isDown) Paste(input, point);
}

void ReadKey(Application& application, const SDL_KeyboardEvent& event) {
    Input& input = application.GetInput();
    const SDL_Keycode code = event.keysym.sym;
    // KMOD_SHIFT and KMOD_ALT each hold the bits of the left and the right key, so one common bit
    // is enough.
    const auto with = [&](int modifier) { return (event.keysym.mod & modifier) != 0; };
    // Must come before the general case, which would pass Insert on as Key::Other. This takes the
    // clipboard, while the middle button takes the selection.
    if (code == SDLK_INSERT && with(KMOD_SHIFT)) return input.Type(ReadClipboard());
    // Everything but F11 and Alt+Return ends here. Return without Alt is an ordinary key.
    if (code != SDLK_F11 && !(code == SDLK_RETURN && with(KMOD_ALT))) return input.KeyDown(ToKey(code));
    // A key that is held down sends repeats; they are skipped, or the window would flip back and
    // forth until it is let go.
    if (event.repeat == 0) application.GetRenderer().GetWindow()->ToggleFullScreen();
}

// The type decides which member of the SDL_Event union is valid, so each case reads only its own.
void ReadEvent(Application& application, const SDL_Event& event) {
    Input& input = application.GetInput();
    switch (event.type) {
        case SDL_QUIT:
            return application.Quit();
        case SDL_WINDOWEVENT:
            return ReadWindow(application, event.window);
        case SDL_MOUSEMOTION:
            return input.Move(PointOfMouse(application, event.motion.x, event.motion.y));
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            return ReadButton(application, event.button);
        case SDL_MOUSEWHEEL:
            // The precise value keeps the fractions of a step that touchpads and fine wheels send.
            return input.Scroll(PointOfMouse(application, event.wheel.mouseX, event.wheel.mouseY),
                                event.wheel.preciseY);
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP:
            return ReadFinger(application, event.tfinger, event.type);
        case SDL_KEYDOWN:
            return ReadKey(application, event.key);
        case SDL_KEYUP:
            return input.KeyUp(ToKey(event.key.keysym.sym));
        case SDL_TEXTINPUT:
            // Characters come from here and not from the key events: SDL has already applied the
            // keyboard layout and joined accents. The text is UTF-8.
            return input.Type(event.text.text);
        default:
            return;
    }
}

// Over a text it is a line.
void ShowPointer(const Input& input) {
    // Both cursors are made at the first call and kept until the program ends, so calling this
    // again creates nothing.
    static SDL_Cursor* const arrow = SDL_CreateSystemCursor(SDL_SYSTEM_CURSOR_ARROW);
    static SDL_Cursor* const line = SDL_CreateSystemCursor(SDL_SYSTEM_CURSOR_IBEAM);
    const SceneObject* widget = input.Main().Hovered.Get();
    SDL_Cursor* const wanted = widget && widget->Get<TextInput>() ? line : arrow;
    // This runs at every call of ReadWindowEvents, so the cursor is set only when it differs.
    if (SDL_GetCursor() != wanted) SDL_SetCursor(wanted);
}

}  // namespace

void ReadWindowEvents(Application& application) {
    // Set before the queue is read, as SDL consults it when it turns touches into events.
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");  // Otherwise a finger is a mouse as well.
    SDL_Event event;
    while (SDL_PollEvent(&event)) ReadEvent(application, event);
    // After the loop, so that it follows the last movement and not one in between.
    ShowPointer(application.GetInput());

    // Phones show their keyboard while there is something to type into.
    const bool typing = application.GetInput().Focus() != nullptr;
    // Compares what is wanted with what SDL is doing and acts only on a difference. SDL_TEXTINPUT
    // events come only while text input is on, so typing depends on this step too.
    if (typing != (SDL_IsTextInputActive() == SDL_TRUE)) typing ? SDL_StartTextInput() : SDL_StopTextInput();
}

}  // namespace Engine
