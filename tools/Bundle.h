#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <vector>

namespace Tools {

struct Sheet;
struct Sprite;

// Packs the sheet's pictures on common textures and writes them with a table of their places. Its format is the one
// that Engine::Bundle reads.
void WriteBundle(const Sheet& sheet, const std::filesystem::path& path,
                 const std::map<std::string, std::string>& texts = {});

// Writes each picture as a file of its own; the paths stand in the order of the pictures.
void WriteTexture(const Sprite& sprite, const std::filesystem::path& path);
void WriteTextures(const Sheet& sheet, const std::vector<std::filesystem::path>& paths);

}  // namespace Tools
