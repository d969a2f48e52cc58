/*
 * Turns dotted version texts into three numbers and compares the running client with a required
 * minimum.
 */
#include "client/VersionCheck.h"

#include <array>
#include <optional>

#include "client/Bootstrap.h"
#include "engine/data/Text.h"

namespace Verantis::Core {

namespace {

using Version = std::array<int64_t, 3>;

std::optional<Version> ReadVersion(const std::string& text) {
    const std::vector<std::string> parts = Split(text, '.');
    if (parts.size() < 2 || parts.size() > 4) return {};
    Version version{0, 0, -1};  // Every build is later than none.
    for (size_t index = 0; index < parts.size(); ++index) {
        const auto number = ParseWhole(parts[index]);
        if (!number || *number < 0) return {};
        if (index < version.size()) version[index] = *number;
    }
    return version;
}

}  // namespace

bool VersionCheck::CheckMinimumVersion(const std::string& version, bool skipOnDevServer) {
    if (skipOnDevServer && !Bootstrap::Instance().IsConnectedToLiveServer) return true;
    const std::optional<Version> minimum = ReadVersion(version);
    // Compares numbers, not text, so 1.10 is later than 1.9, while 1.2 becomes {1, 2, -1} and is
    // older than 1.2.0. An unreadable client version is an empty optional, which is less than a
    // minimum.
    return minimum && ReadVersion(Bootstrap::GameVersion()) >= minimum;
}

}  // namespace Verantis::Core
