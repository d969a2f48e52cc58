/*
 * Declares what a character consists of and how it gets into the park. The data provider holds the
 * state that clicks and ticks change, the behaviour reads it while strolling, the factory joins
 * both in one entity, and the manager orders new ones from the back end.
 */
#pragma once

#include <string>

#include "core/Initializer.h"
#include "park/definitions/EntityFactory.h"
#include "park/definitions/ParkTemplates.h"
#include "park/life/Agent.h"
#include "park/model/ParkAnswers.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/model/ParkRecords.h"
#include "park/model/PinModule.h"
#include "park/view/menu/ContextMenu.h"

namespace Verantis::Pavilo {

// A character of the player's who strolls through the park, does a trick now and then, and gives something for it.
class NpcDataProvider : public KindDataProvider<VONpcTemplate, VONpc>,
                        public IPinActionHandler,
                        public IContextMenuButtonProvider {
public:
    NpcDataProvider(const std::shared_ptr<VONpcTemplate>& objectTemplate, const std::shared_ptr<VONpc>& data,
                    ExecutionBatchManager* batches);

    // Written by OnGameTick and Use, emptied by NpcBehaviour::FillQueue. Use overwrites an "idle"
    // that is still pending.
    std::string Animation;  // That it does next; empty: it walks on.

    std::string GetName() const override;
    void Use();
    // The pin's name doesn't matter: whatever pin is clicked, it comes down to Use, with the same
    // checks as the menu button.
    void CommitPinAction(const std::string&) override { Use(); }
    std::vector<ContextMenuButtonConfig> GetButtonConfig() override;
    std::vector<ContextMenuBaseButtonConfig> GetBaseButtonConfigs() override;
    // Shows the star at once where the character is ready, without waiting for the first tick.
    void OnOwnerSet() override { CheckCooldown(); }

private:
    bool MayBeUsed() const;
    void CheckCooldown();
    void OnGameTick();
    void ReceiveUse(const ExecutionBatchResult& result);
    // Set by Use and cleared by both of its callbacks. A new path through Use has to clear it too,
    // or the character stays unusable.
    bool waiting = false;  // For the back end's answer.
};

class NpcBehaviour : public StrollBehaviour {
public:
    NpcBehaviour(PathNetwork& paths, NpcDataProvider& provider) : StrollBehaviour(paths), provider(&provider) {}
    void FillQueue(JobQueue& jobs, GameEntity& owner, float seconds) override;

private:
    // FillQueue tests it first, and without a provider the character just strolls.
    const Ref<NpcDataProvider> provider;
};

class NpcFactory : public TemplateFactory<IPaviloEntityFactory, VONpcTemplate, VONpc> {  // Its definitions go by skin.
public:
    explicit NpcFactory(const FactoryServices& services)
        : TemplateFactory(&GetGamePrototypesResponse::Npcs, FactoryKind{"npc", "", CardType::Npc}),
          services(services) {}

    GameEntityPointer CreateNewEntityByTemplateId(int templateId) override;
    GameEntityPointer CreateNewEntityFromCard(int cardId) override;
    GameEntityPointer CreateEntity(const std::shared_ptr<VOParkObject>& data) override;
    // The id is a skin here, the same key that Create looks up.
    GameObjectDefinitionPointer GetGameObjectDefinition(const std::string& id) const override {
        return Definitions.GetDefinition(id);
    }
    std::string GetCardImageName(int) const override { return ""; }

private:
    GameEntityPointer Create(const std::shared_ptr<VONpcTemplate>& kind, const std::shared_ptr<VONpc>& data) const;
    // A copy, read each time Create runs for the instances, the bus and the batches.
    const FactoryServices services;
};

class VOCard;

// Lets characters into the park.
class NpcManager : public InitializableService, public IExecutionBatchTarget {
public:
    NpcManager(IMessageBus* bus, ExecutionBatchManager* batches) : InitializableService(bus), batches(batches) {}

    void Spawn(const std::shared_ptr<VOCard>& card);

    GameEntityPointer GetEntity() override { return nobody; }
    void ActionDone(const ExecutionBatchResult& result) override;
    // Nothing to do: the callback that Spawn sends along gives the card back.
    void ActionFailed(const ExecutionBatchResult&) override {}

protected:
    void InitializeSelf() override {}

private:
    // Not owned. It has to outlive the manager.
    ExecutionBatchManager* batches;
    double spawnedAt = 0;                                             // On the real-time clock: the last one.
    const GameEntityPointer nobody = std::make_shared<GameEntity>();  // There is no character yet.
};

}  // namespace Verantis::Pavilo
