#pragma once

#include <filesystem>

#include "engine/data/Hash.h"

// A folder for one test, gone when the test ends; or that of an earlier part of it, which stays. Its name is unique,
// because tests run in several processes at once.
class TemporaryFolder {
public:
    explicit TemporaryFolder(const std::filesystem::path& earlier = {})
        : Path(earlier.empty() ? FreshPath() : earlier), isOwn(earlier.empty()) {
        std::filesystem::create_directories(Path);
    }
    ~TemporaryFolder() {
        if (isOwn) std::filesystem::remove_all(Path);
    }
    TemporaryFolder(const TemporaryFolder&) = delete;

    const std::filesystem::path Path;

private:
    static std::filesystem::path FreshPath() {
        return std::filesystem::temp_directory_path() / ("zoo-" + Engine::Hex(Engine::SecureBytes(8)));
    }
    const bool isOwn;
};
