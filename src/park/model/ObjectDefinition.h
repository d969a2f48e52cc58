#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/base/Object.h"
#include "engine/data/Xml.h"
#include "park/model/CellSet.h"

namespace Verantis::Pavilo {

// One part of an object's looks.
struct GameObjectComponentRef {
    std::string Id;            // Its role: "base", "constructionsite".
    std::string CompRef;       // The component definition that puts its pictures up.
    std::string Type;          // "object", "animatedobject", "fence", "ground" or "agent".
    std::string Skin;          // The name of its picture or animation set.
    std::string ResourcePack;  // From which the skin is loaded.
    std::string State;         // In which it is seen; "neutral": in each.
};

// The layout of a kind of object. All entities of the kind share it, as one of their modules.
class GameObjectDefinition : public Engine::Object {
public:
    static std::shared_ptr<GameObjectDefinition> Read(const Engine::Xml& gameObject);  // Throws an XmlError.

    std::string Type;
    CellSet Occupation;
    std::vector<GameObjectComponentRef> Components;
};

}  // namespace Verantis::Pavilo
