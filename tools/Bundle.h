#pragma once

#include <filesystem>
#include <vector>

namespace Tools {

struct Sheet;

// Packs the sheet's pictures on common textures and writes them with a table of their places. Its format is the one
// that Engine::Bundle reads.
void WriteBundle(const Sheet& sheet, const std::filesystem::path& path);

// Writes each picture as a file of its own; the paths stand in the order of the pictures.
void WriteTextures(const Sheet& sheet, const std::vector<std::filesystem::path>& paths);

}  // namespace Tools
