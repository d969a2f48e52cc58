#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace Tools {

std::string ReadFile(const std::filesystem::path& path);
// Leaves a file that already holds these bytes alone, so that what depends on it stays up to date.
void WriteFile(const std::filesystem::path& path, std::string_view bytes);
// SHA-256 as text.
std::string Hash(std::string_view bytes);

// All files below a folder with that extension (every file when it is empty), by path; none when there is no folder.
std::vector<std::filesystem::path> FilesBelow(const std::filesystem::path& folder, const std::string& extension = "");

// Runs the work for 0 … count - 1 on all processors. What a run throws comes back as one line, in order.
std::vector<std::string> RunInParallel(size_t count, const std::function<void(size_t)>& work);

}  // namespace Tools
