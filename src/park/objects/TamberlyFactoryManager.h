/*
 * Declares the one manager behind both factory interfaces: it owns the factories and passes on to
 * them what is asked for by card, record, id or definition type.
 */
#pragma once

#include "park/definitions/IFactoryManager.h"
#include "park/objects/KindFactories.h"

namespace Verantis::Pavilo {

class TamberlyFactoryManager : public Object, public IFactoryManager, public IInitializableFactoryManager {
public:
    TamberlyFactoryManager(IMessageBus* messageBus, IInstanceManager* instanceManager,
                           ExecutionBatchManager* executionBatchManager, ISoundManager* soundManager);

    GameEntityPointer CreateNewEntityFromCard(int cardId, CardType type) override;
    GameEntityPointer CreateEntity(const std::shared_ptr<VOParkObject>& data) override;
    GameEntityPointer CreateCharacter(const std::string& id) override;
    IPaviloEntityFactory* GetFactoryByCard(CardType type) override;

    void ClearPrototypes() override;
    void HandlePrototypes(const GetGamePrototypesResponse& response) override;
    void Load(const Xml& section) override;

protected:
    const std::vector<std::unique_ptr<IPaviloEntityFactory>>& Factories() const override { return factories; }

private:
    // Null for an unknown type; otherwise a repository that this manager owns.
    GameObjectDefinitionRepository* GetDefinitions(const std::string& type);
    void AddDefinition(const Xml& gameObject);

    // Has to stand before the factories: members are initialised in the order of their
    // declaration, and the factories are built from it.
    const FactoryServices services;
    const std::vector<std::unique_ptr<IPaviloEntityFactory>> factories;
    // Outside the list, so a search by card type or record doesn't reach them.
    CharacterFactory visitors;
    CharacterFactory workers;
};

}  // namespace Verantis::Pavilo
