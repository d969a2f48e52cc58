#include "engine/app/Platform.h"

#include <SDL.h>

#include <array>
#include <string_view>
#include <utility>

namespace Engine {

namespace {

constexpr std::array<std::pair<std::string_view, const char*>, 12> Languages{{{"de", "German"},
                                                                              {"en", "English"},
                                                                              {"es", "Spanish"},
                                                                              {"fr", "French"},
                                                                              {"it", "Italian"},
                                                                              {"ja", "Japanese"},
                                                                              {"nl", "Dutch"},
                                                                              {"pl", "Polish"},
                                                                              {"pt", "Portuguese"},
                                                                              {"ru", "Russian"},
                                                                              {"tr", "Turkish"},
                                                                              {"zh", "Chinese"}}};

std::string DetectLanguage() {
    std::string language = "English";
    SDL_Locale* preferred = SDL_GetPreferredLocales();
    for (const auto& [code, name] : Languages) {
        if (preferred && preferred->language && code == preferred->language) language = name;
    }
    SDL_free(preferred);
    return language;
}

}  // namespace

Platform Platform::Detect() {
    Platform platform;
    platform.SystemLanguage = DetectLanguage();
    platform.SystemName = SDL_GetPlatform();
    platform.MemoryMegabytes = SDL_GetSystemRAM();
    return platform;
}

}  // namespace Engine
