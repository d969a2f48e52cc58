#pragma once

#include <string>
#include <vector>

#include "engine/data/Xml.h"

namespace Tools {

struct Sheet;

// Looks for what the client would stumble over when it reads the definitions: names of sprites, animations, textures,
// components and resources that do not exist, and numbers that are missing. `manifest` is the whole, finished document.
std::vector<std::string> CheckDefinitions(const std::vector<Engine::Xml>& files, const std::vector<Sheet>& sheets,
                                          const Engine::Xml& manifest);

}  // namespace Tools
