#pragma once

#include <string>

namespace Engine {

enum class DeviceKind { Phone, Desktop, Editor };
enum class OperatingSystem { Android, Ios, Windows, Linux, Web };

// What the client knows about where it runs. Values, so that a test can be any device.
struct Platform {
    DeviceKind Kind = DeviceKind::Desktop;
    OperatingSystem System = OperatingSystem::Linux;
    bool DebugBuild = false;
    bool DevelopmentBuild = false;
    std::string SystemLanguage = "English";  // By its English name.
    std::string Version = "1.0.0";           // Of the client.
    std::string DeviceModel = "Desktop";
    std::string SystemName = "Linux";
    std::string DeviceId;
    int MemoryMegabytes = 4096;
    int GraphicsMemoryMegabytes = 1024;
    int GraphicsVendor = 0;
    int ProcessorMegahertz = 2000;

    static Platform Detect();  // This machine.
};

}  // namespace Engine
