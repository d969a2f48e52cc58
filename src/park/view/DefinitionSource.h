#pragma once

#include <array>
#include <filesystem>

#include "park/definitions/ComponentDefinitions.h"

namespace Verantis::Pavilo {

// What an element can be.
inline constexpr std::array<const char*, 4> ElementTypes{"image", "movieclip", "prefab", "colored"};

// Writes how a component puts its pictures up into every XML file below the folder that has the component, and leaves
// all else there as it is. Returns in how many it was found. Throws std::runtime_error when one can't be written.
int SaveComponent(const GameObjectComponentDefinition& component, const std::filesystem::path& folder);

}  // namespace Verantis::Pavilo
