#pragma once

#include <string>
#include <string_view>

#include "core/Namespace.h"
#include "engine/data/Xml.h"

namespace Verantis::Core {

// A whole document as a short text: compressed (LZMA), in Base64.
std::string PackBase64(const Xml& anyNode);
// The top-level element, which must have this name. Throws std::runtime_error for anything else.
Xml UnpackBase64(std::string_view packed, std::string_view rootName);

}  // namespace Verantis::Core
