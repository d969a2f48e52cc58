#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "core/Namespace.h"
#include "engine/data/DateTime.h"
#include "engine/data/EnumNames.h"

namespace Engine {
class DeveloperGui;
}

namespace Verantis::Core {

enum class MemoryDataType { Texture, Script, GameObject, Components };
ENUM_NAMES(MemoryDataType, Texture, Script, GameObject, Components)

// Counts what the scene holds, by kind, and tells what has changed since the last time; or writes down every object
// with its size. Both look at everything, so they run on request only.
class MemoryData {
public:
    void Print(DeveloperGui& gui);
    void RefreshData();
    std::filesystem::path DumpData();                                // The file that it has written.
    const std::vector<std::string>& Lines() const { return lines; }  // Of the last count.

    static std::string GetMemString(int64_t bytes);  // "1.500 kb"
    static std::string GetFilename(const DateTime& time);

private:
    std::map<MemoryDataType, int> typeCount;
    std::vector<std::string> lines;
};

}  // namespace Verantis::Core
