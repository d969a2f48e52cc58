#pragma once

#include <map>
#include <string>
#include <vector>

#include "park/definitions/CardType.h"
#include "park/definitions/EntityFactory.h"

namespace Engine {
class Xml;
}

namespace Verantis::Pavilo {

struct GetGamePrototypesResponse;

// Through this service others create park objects and reach their templates and layouts.
class IFactoryManager {
public:
    virtual ~IFactoryManager() = default;

    // A new object that the player is about to place, in the own park. Null for cards that place nothing.
    virtual GameEntityPointer CreateNewEntityFromCard(int cardId, CardType type) = 0;
    // What the back end knows of. The caller adds it to its park. Null without a definition, throws std::out_of_range
    // without a template.
    virtual GameEntityPointer CreateEntity(const std::shared_ptr<VOParkObject>& data) = 0;

    // Somebody who walks: "visitor.boy", "worker.keeper". What they do comes with an agent module.
    virtual GameEntityPointer CreateCharacter(const std::string& id) = 0;

    virtual IPaviloEntityFactory* GetFactoryByCard(CardType type) = 0;  // Null for cards that place nothing.
    // factories->GetFactory<EnclosureFactory>()
    template <class T>
    T* GetFactory() {
        for (const auto& factory : Factories()) {
            if (T* found = dynamic_cast<T*>(factory.get())) return found;
        }
        return nullptr;
    }

protected:
    virtual const std::vector<std::unique_ptr<IPaviloEntityFactory>>& Factories() const = 0;
};

// The same, for those who bring the content.
class IInitializableFactoryManager {
public:
    virtual ~IInitializableFactoryManager() = default;
    virtual void ClearPrototypes() = 0;
    virtual void HandlePrototypes(const GetGamePrototypesResponse& response) = 0;
    virtual void Load(const Xml& section) = 0;  // The manifest's "gameobjects".
};

}  // namespace Verantis::Pavilo
