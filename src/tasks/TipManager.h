#pragma once

#include <string>
#include <vector>

#include "core/Namespace.h"
#include "engine/data/Xml.h"

namespace Verantis::Pavilo {

// The keys of a short text that helps the player.
struct Tip {
    std::string Name;
    std::string Content;
};

class ITipManager {
public:
    virtual ~ITipManager() = default;
    virtual void Load(const Xml& section) = 0;  // The manifest's "tipps".
    virtual const std::vector<Tip>& GetTips() const = 0;
};

}  // namespace Verantis::Pavilo
