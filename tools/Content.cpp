/*
 * Runs all steps of the build in order: sheets, sounds and tanks first, then the manifest made
 * from them, then plain copies and the list of dependencies. Errors collected on the way don't
 * stop the later steps, but they keep the manifest from being built and old files from being
 * removed. An exception ends the run and is added to the same list.
 */
#include "tools/Content.h"

#include <algorithm>

#include "engine/data/Files.h"
#include "tools/Build.h"
#include "tools/Files.h"
#include "tools/Manifest.h"
#include "tools/Sheets.h"
#include "tools/Sounds.h"
#include "tools/Vivarium.h"

namespace Tools {

namespace fs = std::filesystem;

namespace {

// Debian's packages fonts-quicksand (the interface), fonts-comfortaa, fonts-dejavu-core, fonts-wqy-microhei and
// fonts-symbola (letters that it lacks).
constexpr const char* Fonts[] = {
    "/usr/share/fonts/truetype/quicksand/Quicksand-Medium.ttf",
    "/usr/share/fonts/truetype/quicksand/Quicksand-Bold.ttf",
    "/usr/share/fonts/truetype/comfortaa/Comfortaa-Bold.ttf",
    "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf",
    "/usr/share/fonts/truetype/dejavu/DejaVuSans-Bold.ttf",
    "/usr/share/fonts/truetype/wqy/wqy-microhei.ttc",
    "/usr/share/fonts/truetype/ancient-scripts/Symbola_hint.ttf",
};

void CopyFonts(Build& build) {
    for (const fs::path font : Fonts) WriteOutput(build.Output("builtin/fonts" / font.filename()), ReadSource(font));
}

void CopyFiles(Build& build) {
    for (const char* folder : {"layouts", "texts", "config"}) {
        for (const fs::path& file : Engine::ListFiles(build.Source / folder)) {
            // Paths keep their folder below the source: layouts/a.xml goes to
            // builtin/layouts/a.xml, while misc/b.png goes to cdn/misc/b.png.
            WriteOutput(build.Output("builtin" / file.lexically_relative(build.Source)), ReadSource(file));
        }
    }
    for (const fs::path& file : Engine::ListFiles(build.Source / "misc")) {
        WriteOutput(build.Output("cdn" / file.lexically_relative(build.Source)), ReadSource(file));
    }
}

// Tells the build system what this run depends on: all source files, and folders, whose time changes with their list.
void WriteDependencies(Build& build) {
    // The stamp is only named here, as the target of the rule. Asking Output for it also keeps
    // RemoveStaleOutputs from deleting it.
    std::string rule = build.Output("content.stamp").string() + ":";
    const auto add = [&](const fs::path& path) {
        rule += " \\\n ";
        // A bare space would split a path in two, so it gets a backslash.
        for (const char letter : path.string()) rule += letter == ' ' ? "\\ " : std::string(1, letter);
    };
    // The iterator below gives only what is inside the folder, not the folder itself.
    add(build.Source);
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(build.Source)) add(entry.path());
    for (const char* font : Fonts) add(font);
    WriteOutput(build.Output("content.d"), rule + "\n");
}

void BuildAll(Build& build) {
    const std::vector<Sheet> sheets = BuildSheets(build);
    const std::vector<Sound> sounds = BuildSounds(build);
    const std::vector<Engine::Xml> tanks = BuildVivarium(build);
    if (build.Errors.empty()) BuildManifest(sheets, sounds, tanks, build);
    CopyFonts(build);
    CopyFiles(build);
    WriteDependencies(build);
    // Must stay last, since files not yet asked for through Output would count as stale. After an
    // error some may never have been asked for, so everything is kept.
    if (build.Errors.empty()) build.RemoveStaleOutputs();
}

}  // namespace

void BuildContent(Build& build) {
    try {
        BuildAll(build);
    } catch (const std::exception& error) {
        build.Errors.emplace_back(error.what());
    }
}

}  // namespace Tools
