#pragma once

#include <filesystem>

#include "engine/data/Xml.h"

namespace Tools {

struct Sheet;

// Adds an animation set for everything in the sheet that moves, "lion" with the frames "lion_walk_0", "lion_walk_1" and
// so on, and one set "SHEET.pictures" with the still pictures, so that the client finds these by name.
// The drawing's rig says how fast it moves (fps) and how likely an idle subject starts each animation (chance).
void AddAnimationSets(const Sheet& sheet, const std::filesystem::path& rigs, Engine::Xml& section);

}  // namespace Tools
