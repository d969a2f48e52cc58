#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <string>

// A folder for the layouts of one test.
class LayoutFolder {
public:
    LayoutFolder() { std::filesystem::create_directories(path); }
    ~LayoutFolder() { std::filesystem::remove_all(path); }
    LayoutFolder(const LayoutFolder&) = delete;

    void Write(const std::string& name, const std::string& text) const {
        std::ofstream(path / (name + ".xml")) << text;
    }
    const std::filesystem::path& Path() const { return path; }

private:
    std::filesystem::path path = std::filesystem::path(testing::TempDir()) /
                                 ("layouts-" + std::to_string(getpid()) + "-" + std::to_string(++count));
    static inline int count = 0;
};
