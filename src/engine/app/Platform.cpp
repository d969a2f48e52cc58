/*
 * Gathers what can be learned of the machine into a Platform, with SDL and the files that Linux
 * keeps about itself. Detect starts from the defaults of the struct and replaces single fields, so
 * those it does not touch, such as Kind and Version, keep theirs. A file that cannot be read
 * counts as an empty line, which sends each helper to its fallback.
 */
#include "engine/app/Platform.h"

#include <SDL.h>

#include <array>
#include <fstream>
#include <string_view>
#include <utility>

#include "engine/data/Hash.h"
#include "engine/data/Text.h"

namespace Engine {

namespace {

constexpr std::array<std::pair<std::string_view, const char*>, 20> Languages{
    {{"bg", "Bulgarian"}, {"cs", "Czech"},    {"da", "Danish"},  {"de", "German"},        {"el", "Greek"},
     {"en", "English"},   {"es", "Spanish"},  {"fr", "French"},  {"hr", "SerboCroatian"}, {"hu", "Hungarian"},
     {"it", "Italian"},   {"ja", "Japanese"}, {"nl", "Dutch"},   {"pl", "Polish"},        {"pt", "Portuguese"},
     {"ro", "Romanian"},  {"ru", "Russian"},  {"sv", "Swedish"}, {"tr", "Turkish"},       {"zh", "Chinese"}}};

std::string DetectLanguage() {
    std::string language = "English";
    SDL_Locale* preferred = SDL_GetPreferredLocales();
    for (const auto& [code, name] : Languages) {
        // Only the first of the preferred languages is looked at. One that is not in the table
        // leaves English.
        if (preferred && preferred->language && code == preferred->language) language = name;
    }
    SDL_free(preferred);
    return language;
}

std::string FirstLine(const char* file) {
    std::ifstream stream(file);
    std::string line;
    // When the file cannot be opened, this leaves the line empty; no error is raised.
    std::getline(stream, line);
    return std::string(Trim(line));
}

// The machine's own number must not leave it: programs derive theirs from it.
std::string DetectId() {
    const std::string machine = FirstLine("/etc/machine-id");
    // Without the check, all machines that lack the file would share the hash of the bare prefix.
    return machine.empty() ? "" : Hex(Sha256("zoo " + machine)).substr(0, 32);
}

// As it changes with the load, the highest counts where it is known.
int DetectMegahertz() {
    const auto kilohertz = ParseWhole(FirstLine("/sys/devices/system/cpu/cpu0/cpufreq/cpuinfo_max_freq"));
    // The file tells kilohertz: 3600000 becomes 3600.
    if (kilohertz) return static_cast<int>(*kilohertz / 1000);
    std::ifstream processors("/proc/cpuinfo");
    for (std::string line; std::getline(processors, line);) {
        const auto megahertz =
            line.starts_with("cpu MHz") ? ParseNumber(line.substr(line.find(':') + 1)) : std::nullopt;
        if (megahertz) return static_cast<int>(*megahertz);
    }
    // Neither file helped, so the default of a fresh Platform holds, 2000.
    return Platform().ProcessorMegahertz;
}

}  // namespace

Platform Platform::Detect() {
    Platform platform;
    if (const std::string model = FirstLine("/sys/class/dmi/id/product_name"); !model.empty()) {
        platform.DeviceModel = model;
    }
    platform.DeviceId = DetectId();
    platform.ProcessorMegahertz = DetectMegahertz();
    platform.SystemLanguage = DetectLanguage();
    platform.SystemName = SDL_GetPlatform();
    platform.MemoryMegabytes = SDL_GetSystemRAM();
    return platform;
}

}  // namespace Engine
