/*
 * Reads the command line into ClientOptions and throws BadOption with a one-line text at the first
 * argument that does not fit. Read walks the arguments once: the flags are handled there, while an
 * option with a value is looked up in the Readers table, whose function checks the text and stores
 * it. Checks here need the text alone; whether a layout or folder exists is tested later by
 * CheckValues in Client.cpp.
 */
#include "client/ClientOptions.h"

#include <cmath>
#include <cstdlib>
#include <functional>
#include <map>

#include "engine/data/Text.h"

namespace Verantis::Core {

namespace {

// Infinity and NaN are refused like 0. Running without a limit is the default of Seconds and
// cannot be asked for by value.
double PositiveNumber(const std::string& option, const std::string& text) {
    const auto number = ParseNumber(text);
    const bool good = number && std::isfinite(*number) && *number > 0;
    if (!good) throw BadOption(option + " wants a number above 0, not \"" + text + "\"");
    return *number;
}

long PositiveWhole(const std::string& option, const std::string& text) {
    const auto number = ParseWhole(text);
    if (!number || *number <= 0) throw BadOption(option + " wants a whole number above 0, not \"" + text + "\"");
    return *number;
}

// For 1280x720 the cross is at 4, which gives 1280 before it and 720 after it. Without a cross the
// height stays empty and the text is refused. Both sides must lie from 64 to 8192, so the casts to
// int lose nothing.
void ReadSize(ClientOptions& options, const std::string& text) {
    const size_t cross = text.find('x');
    const auto width = ParseWhole(text.substr(0, cross));
    const auto height = cross == std::string::npos ? std::nullopt : ParseWhole(text.substr(cross + 1));
    const bool good = width && height && *width >= 64 && *height >= 64 && *width <= 8192 && *height <= 8192;
    if (!good) throw BadOption("--size wants a size like 1280x720, not \"" + text + "\"");
    options.Width = static_cast<int>(*width);
    options.Height = static_cast<int>(*height);
}

void ReadServer(ClientOptions& options, const std::string& text) {
    if (!text.starts_with("http://") && !text.starts_with("https://")) {
        throw BadOption("--server wants an address that begins with http:// or https://, not \"" + text + "\"");
    }
    // Takes off one closing slash; Bootstrap::LoadConfiguration removes what is left of them
    // before it appends its paths.
    options.Server = text.ends_with("/") ? text.substr(0, text.size() - 1) : text;
}

// The spelling must match exactly: "german" is refused.
void ReadLanguage(ClientOptions& options, const std::string& text) {
    if (text != "English" && text != "German")
        throw BadOption("--language wants English or German, not \"" + text + "\"");
    options.Language = text;
}

using Reader = std::function<void(ClientOptions&, const std::string&)>;
// Built at the first call and kept. Each function may count on a text that is not empty, because
// Read checks that first. An option with a value needs an entry here and a line in Usage, which is
// written by hand.
const std::map<std::string, Reader>& Readers() {
    static const std::map<std::string, Reader> readers{
        {"--server", ReadServer},
        {"--size", ReadSize},
        {"--frames", [](auto& options, const auto& text) { options.Frames = PositiveWhole("--frames", text); }},
        {"--seconds", [](auto& options, const auto& text) { options.Seconds = PositiveNumber("--seconds", text); }},
        {"--screenshot", [](auto& options, const auto& text) { options.Screenshot = text; }},
        {"--show", [](auto& options, const auto& text) { options.Show = text; }},
        {"--data", [](auto& options, const auto& text) { options.Data = text; }},
        {"--editor", [](auto& options, const auto& text) { options.Editor = text; }},
        {"--language", ReadLanguage},
        {"--title", [](auto& options, const auto& text) { options.Title = text; }},
        {"--device", [](auto& options, const auto& text) { options.Device = text; }}};
    return readers;
}

// A variable that is set but empty counts as missing. The folder is only named here; CheckValues
// creates it.
std::filesystem::path UsualDataFolder() {
    if (const char* folder = std::getenv("XDG_DATA_HOME"); folder && *folder)
        return std::filesystem::path(folder) / "zoo";
    if (const char* home = std::getenv("HOME"); home && *home) return std::filesystem::path(home) / ".local/share/zoo";
    return std::filesystem::temp_directory_path() / "zoo";
}

}  // namespace

ClientOptions ClientOptions::Read(const std::vector<std::string>& arguments) {
    ClientOptions options;
    // Set before the loop, so that --data can replace it.
    options.Data = UsualDataFolder();
    for (size_t index = 0; index < arguments.size(); ++index) {
        const std::string& name = arguments[index];
        if (name == "--help" || name == "-h") {
            // Reading goes on after this, so a bad option further on still throws.
            options.Help = true;
        } else if (name == "--headless") {
            options.Headless = true;
        } else if (const auto reader = Readers().find(name); reader == Readers().end()) {
            throw BadOption("unknown option " + name + " (--help lists them)");
        } else if (++index == arguments.size() || arguments[index].empty()) {
            // The index has already moved on to the value. It is compared with the size before it
            // is used, so an option at the very end gets this message.
            throw BadOption(name + " wants a value");
        } else {
            // The value is taken as it stands, even if it looks like an option: --title --headless
            // gives the title "--headless" and keeps the window. If an option is repeated, the
            // last value wins.
            reader->second(options, arguments[index]);
        }
    }
    return options;
}

const char* ClientOptions::Usage() {
    return R"(zoo: the client of the zoo-building game

  --server URL       play against this back end, without the developer start panel
  --headless         no window and no sound; everything else is the same
  --size 1280x720    size of the picture, or of the window instead of what it was the last time
  --frames N         quit after N frames
  --seconds S        quit after S seconds
  --screenshot FILE  write the last frame as PNG
  --show LAYOUT      open this window, popup or piece of the interface
  --data DIR         where settings and caches go
  --editor DIR       a tapped object shows how its pictures are placed; changes are saved
                     into the definitions there, usually content/definitions
  --language NAME    of the texts: English, German
  --title TEXT       stands on the window, to tell several apart
  --device ID        log in as this device
)";
}

}  // namespace Verantis::Core
