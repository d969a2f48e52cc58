#pragma once

#include <filesystem>
#include <limits>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

#include "core/Namespace.h"

namespace Verantis::Core {

// A bad command line; the text is one clear line.
class BadOption : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

// What the client is started with.
struct ClientOptions {
    std::string Server;  // Address of a back end; empty: the developer start panel asks.
    bool Headless = false;
    int Width = 0;  // 0: the usual size, or that which the window had.
    int Height = 0;
    long Frames = std::numeric_limits<long>::max();
    double Seconds = std::numeric_limits<double>::infinity();
    std::filesystem::path Screenshot;  // Of the last frame.
    std::string Show;                  // The layout to open.
    std::filesystem::path Data;        // Settings and caches.
    std::filesystem::path Editor;      // Definitions that those who draw change in the running game.
    std::string Language;
    std::string Title;
    std::string Device;
    bool Help = false;

    static ClientOptions Read(const std::vector<std::string>& arguments);  // Throws BadOption.
    static const char* Usage();
};

}  // namespace Verantis::Core
