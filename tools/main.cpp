/*
 * Reads the command line and either builds the whole content folder or draws one contact sheet.
 * The exit code tells how it went: 0 for success or for help that was asked for, 1 for work that
 * failed, 2 for arguments that fit no form.
 */
#include <iostream>
#include <string_view>

#include "engine/data/Files.h"
#include "tools/Build.h"
#include "tools/ContactSheet.h"
#include "tools/Content.h"
#include "tools/Files.h"

namespace {

constexpr const char* Usage = R"(content-tool SOURCE TARGET
    Builds the game's content folder SOURCE into TARGET; only what changed since the last run is made again.
      art/sheets.xml           one entry for each folder of drawings: its scale, and who delivers it
      art/SHEET/NAME.svg       drawings, packed into sprite sheets
      art/SHEET/aliases.xml    further names for pictures
      art/vivarium             tanks with their animals, which move by themselves; tools/Vivarium.h explains them
      art/rigs, art/shared     how drawings move, and what they have in common
      sounds/*.xml             recipes of sounds and music; tools/Sounds.h explains them
      definitions/*.xml        sections of the content server's manifest, each file a manifest of its own; what they name
                               is checked against the sprites, animations, textures and sounds that were built
      layouts, texts, config   copied as they are
      misc                     likewise, for the content server
    TARGET/builtin ships with the client, TARGET/cdn is what the content server delivers.

content-tool --show FOLDER FILE.png
    Puts all pictures of a folder of drawings side by side, to be looked at.
)";

int Show(const char* folder, const char* file) {
    try {
        Tools::WriteContactSheet(Tools::FilesBelow(folder, ".svg"), 1, file);
        return 0;
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        return 1;
    }
}

int BuildAll(const char* source, const char* target) {
    // The fingerprint is taken from the text of the tool's own sources, so it changes with the
    // code even if the drawings and sounds stay the same.
    std::string code = Tools::ReadSource(PACKING_SOURCE);
    for (const auto& file : Engine::ListFiles(TOOL_SOURCES)) code += Tools::ReadSource(file);
    Tools::Build build(source, target, Tools::Fingerprint(code));
    Tools::BuildContent(build);
    // The build collects its errors instead of stopping at the first, so one run can report
    // several. One is enough for exit code 1.
    for (const std::string& error : build.Errors) std::cerr << error << '\n';
    return build.Errors.empty() ? 0 : 1;
}

}  // namespace

int main(int count, char** arguments) {
    const std::string_view first = count > 1 ? arguments[1] : "";
    if (first == "--show" && count == 4) return Show(arguments[2], arguments[3]);
    // A leading dash is not taken for a folder: a mistyped "--shw FOLDER" has the right count for
    // a build but gets the usage. Without arguments the count fails.
    if (!first.starts_with("-") && count == 3) return BuildAll(arguments[1], arguments[2]);
    const bool asked = first == "--help";
    (asked ? std::cout : std::cerr) << Usage;
    return asked ? 0 : 2;
}
