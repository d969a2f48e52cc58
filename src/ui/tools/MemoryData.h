#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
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

// Scripts are the game's own components. The renderer has no shaders, and bundles are let go once they are unpacked.
enum class MemoryDataType {
    Mesh,
    RenderTexture,
    Audio,
    AudioManager,
    Animation,
    Texture,
    Materials,
    Shader,
    AssetBundle,
    Script,
    GameObject,
    Components,
    ScriptableObject,  // Definitions of content.
    Other              // Entities and their modules.
};
ENUM_NAMES(MemoryDataType, Mesh, RenderTexture, Audio, AudioManager, Animation, Texture, Materials, Shader, AssetBundle,
           Script, GameObject, Components, ScriptableObject, Other)

// Counts what the client holds, by kind, and tells what has changed since the last time; or writes down every object
// with its size. Both look at everything, so they run on request only. It can also log every few seconds what was freed
// and how many entities and modules live.
class MemoryData {
public:
    void Print(DeveloperGui& gui);
    void RefreshData();
    void LogGarbage() const;
    // A feature adds how many of its objects live, by their class.
    using InstanceCounts = std::map<std::string, int>;
    static std::vector<std::function<void(InstanceCounts&)>>& InstanceCounters();
    std::filesystem::path DumpData();                                // The file that it has written.
    const std::vector<std::string>& Lines() const { return lines; }  // Of the last count.

    static std::string GetMemString(int64_t bytes);  // "1.500 kb"
    static std::string GetFilename(const DateTime& time);

private:
    std::map<MemoryDataType, int> typeCount;
    double nextLog = 0;  // On the real-time clock; 0: it doesn't log.
    std::vector<std::string> lines;
};

}  // namespace Verantis::Core
