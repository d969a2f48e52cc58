#pragma once

#include <concepts>
#include <cstdint>
#include <string>

#include "core/Namespace.h"
#include "engine/data/Json.h"

namespace Verantis::Core {

class StringUtils {
public:
    // With the player's separators: "1,234,567", "1.234,5".
    static std::string FormatNumber(std::integral auto value) { return FormatWhole(static_cast<int64_t>(value)); }
    static std::string FormatNumber(float value);
    static std::string FormatPercent(auto value) { return FormatNumber(value) + PercentSign(); }  // "70%", "70 %"
    static std::string BytesToString(int64_t byteCount);                                          // "1.5KB"

    // The back end's lists of conditions, "type:value:amount:data;…", as a list of objects with these members. The data
    // may be missing.
    static Json StringToJson(const std::string& conditions);

private:
    static std::string FormatWhole(int64_t value);
    static const char* PercentSign();
};

}  // namespace Verantis::Core
