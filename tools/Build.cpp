#include "tools/Build.h"

#include "engine/data/Files.h"

namespace Tools {

Build::Build(const std::filesystem::path& source, const std::filesystem::path& target, const std::string& version)
    : Source(source), Target(target), Version(version) {}

std::filesystem::path Build::Output(const std::string& name) {
    const std::lock_guard lock(guard);
    return *outputs.insert(Target / name).first;
}

void Build::RemoveStaleOutputs() {
    for (const std::filesystem::path& file : Engine::ListFiles(Target)) {
        if (!outputs.contains(file)) std::filesystem::remove(file);
    }
}

}  // namespace Tools
