#pragma once

#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// What std::filesystem lacks; creating folders and deleting are its create_directories and remove_all.
namespace Engine {

// The whole content; nothing when there is no such file or it can't be read.
std::optional<std::string> ReadFile(const std::filesystem::path& file);

// What nobody can get again is for its owner's eyes only, and lies safe on the disk before it replaces anything.
enum class FileKind { Replaceable, Precious };

// Replaces the file in one step, so that a crash leaves the old content or the new one. Makes missing folders.
// Throws std::system_error.
void WriteFile(const std::filesystem::path& file, std::string_view content, FileKind kind = FileKind::Replaceable);
// Each of them likewise: the disk needs much less time for all together than for one after the other.
void WriteFiles(const std::map<std::filesystem::path, std::string_view>& contents, FileKind kind);

// All files below the folder, in a stable order; none when it does not exist.
std::vector<std::filesystem::path> ListFiles(const std::filesystem::path& folder);

// Where a path that came from outside leads below the folder; nothing when it is absolute, climbs with ".." or leaves
// the folder through a link.
std::optional<std::filesystem::path> ResolveBelow(const std::filesystem::path& folder, std::string_view untrusted);

}  // namespace Engine
