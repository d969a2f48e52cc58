#include <iostream>
#include <string_view>

#include "tools/Build.h"
#include "tools/Content.h"
#include "tools/Files.h"

namespace {

constexpr const char* usage = R"(content-tool SOURCE TARGET

Builds the game's content folder SOURCE into TARGET; only what changed since the last run is made again.
  art/SHEET/NAME.svg   drawings, packed into sprite sheets as art/sheets.xml says
  sounds/*.xml         recipes of sounds and music
  definitions/*.xml    sections of the content server's manifest, checked against sprites, textures and sounds
  layouts, texts, config   copied as they are
TARGET/builtin ships with the client, TARGET/cdn is what the content server serves.
)";

}  // namespace

int main(int count, char** arguments) {
    if (count != 3 || std::string_view(arguments[1]).starts_with("-")) {
        const bool asked = count == 2 && std::string_view(arguments[1]) == "--help";
        (asked ? std::cout : std::cerr) << usage;
        return asked ? 0 : 2;
    }
    Tools::Build build(arguments[1], arguments[2], Tools::Hash(Tools::ReadFile("/proc/self/exe")));
    Tools::BuildContent(build);
    for (const std::string& error : build.Errors) std::cerr << error << '\n';
    return build.Errors.empty() ? 0 : 1;
}
