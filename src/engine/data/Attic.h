#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <string>

namespace Engine {

// Keeps on the disk what is rarely needed, in a file that nobody else sees and that ends with the program.
class Attic {
public:
    static Attic& Shared();
    // Until then, and where the disk takes nothing, all stays in memory.
    void Open(const std::filesystem::path& folder);

    // What reads the bytes again, from any thread. Once it is gone, so are they.
    std::function<std::string()> Put(std::string bytes);

private:
    struct File;
    std::shared_ptr<File> file;
};

}  // namespace Engine
