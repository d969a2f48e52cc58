#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace Tools {

struct ArchiveEntry {
    std::string Name, Bytes;
};

// Writes a zip archive; the same entries always give the same bytes.
void WriteArchive(const std::filesystem::path& path, const std::vector<ArchiveEntry>& entries);

}  // namespace Tools
