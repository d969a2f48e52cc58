#pragma once

#include <string>

#include "core/Namespace.h"

namespace Verantis::Core {

// Where the device's player gets apps.
struct AppStoreObject {
    std::string Name;
    std::string Url;
    std::string Scheme;  // Links that begin so open the store's own app.
};

class OsAndStoreHelper {
public:
    static std::string OS();  // "windows", "ios" or "android", as other systems of the house know them.
    static const AppStoreObject& AppStore();
};

}  // namespace Verantis::Core
