#pragma once

#include <filesystem>

#include "engine/data/Hash.h"

// A folder for one test, gone when the test ends. Its name is unique, because tests run in several processes at once.
class TemporaryFolder {
public:
    TemporaryFolder() { std::filesystem::create_directories(Path); }
    ~TemporaryFolder() { std::filesystem::remove_all(Path); }
    TemporaryFolder(const TemporaryFolder&) = delete;

    const std::filesystem::path Path =
        std::filesystem::temp_directory_path() / ("zoo-" + Engine::Hex(Engine::SecureBytes(8)));
};
