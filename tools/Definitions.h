#pragma once

#include <string>
#include <vector>

namespace pugi {
class xml_node;
}

namespace Tools {

struct Sheet;
class XmlFile;

// Looks for what the client would stumble over when it reads the definitions: names of sprites, animations, textures,
// components and resources that do not exist, and numbers that are missing. `manifest` is the whole, finished document.
std::vector<std::string> CheckDefinitions(const std::vector<XmlFile>& files, const std::vector<Sheet>& sheets,
                                          const pugi::xml_node& manifest);

}  // namespace Tools
