#pragma once

#include <vector>

#include "engine/data/Xml.h"

namespace Tools {

class Build;
struct Sheet;
struct Sound;

// Writes "cdn/manifest.xml", the document from which the client learns all content by name: the sections of every file
// in content/definitions (each file is a small manifest of its own) and those that the art brings along, the animations
// that the drawings hold, and everything that was built. Checks first that what the definitions name is there.
void BuildManifest(const std::vector<Sheet>& sheets, const std::vector<Sound>& sounds,
                   const std::vector<Engine::Xml>& moreDefinitions, Build& build);

}  // namespace Tools
