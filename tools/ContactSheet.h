#pragma once

#include <filesystem>
#include <vector>

namespace Tools {

// Puts all pictures of some drawings side by side on grass, to be looked at: content-tool --show SHEET FILE.png
void WriteContactSheet(const std::vector<std::filesystem::path>& drawings, float scale,
                       const std::filesystem::path& png);

}  // namespace Tools
