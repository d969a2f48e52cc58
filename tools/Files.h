#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/Xml.h"

namespace Tools {

// Both throw std::runtime_error with the file's name; errors in the XML name the line too.
std::string ReadSource(const std::filesystem::path& path);
Engine::Xml ReadXml(const std::filesystem::path& path);

// Leaves a file that already holds these bytes alone, so that what depends on it stays up to date.
void WriteOutput(const std::filesystem::path& path, std::string_view bytes);

// All files below a folder with that extension, in a stable order; none when there is no folder.
std::vector<std::filesystem::path> FilesBelow(const std::filesystem::path& folder, const std::string& extension);

// Short text that stands for these bytes.
std::string Fingerprint(std::string_view bytes);

// Runs the work for 0 … count - 1 on all processors. What a run throws comes back as one line, in order.
std::vector<std::string> RunInParallel(size_t count, const std::function<void(size_t)>& work);

}  // namespace Tools
