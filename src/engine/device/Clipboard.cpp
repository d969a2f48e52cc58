#include "engine/device/Clipboard.h"

#include <SDL.h>

namespace Engine {

namespace {

std::string ownClipboard;

bool HasDevice() { return SDL_WasInit(SDL_INIT_VIDEO) != 0; }

}  // namespace

std::string ReadClipboard() {
    if (!HasDevice()) return ownClipboard;
    char* text = SDL_GetClipboardText();
    std::string copy = text ? text : "";
    SDL_free(text);
    return copy;
}

void WriteClipboard(const std::string& text) {
    if (HasDevice()) SDL_SetClipboardText(text.c_str());
    ownClipboard = text;
}

}  // namespace Engine
