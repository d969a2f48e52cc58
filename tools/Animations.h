#pragma once

#include <filesystem>

namespace pugi {
class xml_node;
}

namespace Tools {

struct Sheet;

// Appends an animation set for everything in the sheet that moves, "lion" with the frames "lion_walk_0", "lion_walk_1"
// and so on, and one set "SHEET.pictures" with the still pictures, so that the client finds these by name.
// The drawing's rig says how fast it moves (fps) and how likely an idle subject starts each animation (chance).
void AppendAnimationSets(const Sheet& sheet, const std::filesystem::path& rigs, pugi::xml_node& section);

}  // namespace Tools
