#pragma once

#include <filesystem>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

struct zip;

namespace Engine {

class ArchiveError : public std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Reads a zip archive.
//
//     const Archive bundle(bytes, "park");
//     const std::string table = bundle.Read("table.json", 1 << 20);
class Archive {
public:
    // The source is only named in messages. Both throw ArchiveError.
    Archive(std::string bytes, std::string source);
    explicit Archive(const std::filesystem::path& file);

    // Throws ArchiveError when the entry is missing, broken or larger than that.
    std::string Read(const std::string& name, size_t largest) const;

private:
    std::string source;
    std::shared_ptr<zip> archive;
};

}  // namespace Engine
