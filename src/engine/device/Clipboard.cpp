/*
 * Reads and writes text through SDL while its video part runs, and otherwise keeps it in a string
 * of this process.
 */
#include "engine/device/Clipboard.h"

#include <SDL.h>

namespace Engine {

namespace {

std::string ownClipboard;

bool HasDevice() { return SDL_WasInit(SDL_INIT_VIDEO) != 0; }

// SDL's text belongs to the caller and must go back through SDL_free; null becomes an empty
// string.
std::string Take(char* text) {
    std::string copy = text ? text : "";
    SDL_free(text);
    return copy;
}

}  // namespace

std::string ReadClipboard() { return HasDevice() ? Take(SDL_GetClipboardText()) : ownClipboard; }
std::string ReadSelection() { return HasDevice() ? Take(SDL_GetPrimarySelectionText()) : ""; }

void WriteClipboard(const std::string& text) {
    if (HasDevice()) SDL_SetClipboardText(text.c_str());
    ownClipboard = text;
}

}  // namespace Engine
