/*
 * Drops litter in the player's own park and has it collected. The simulation adds to an amount
 * that is due, and UpdateSimulation turns it into pieces, at most one per call. Each piece is an
 * entity, listed by its cell, with a pin and a job. A click or a worker ends in
 * TrashModule::DoJob, which hands the entity to CollectWaste for the experience, the message to
 * the back end and the removal.
 */
#include "park/life/TrashManager.h"

#include <algorithm>
#include <cmath>

#include "backend/IGameConstants.h"
#include "backend/Statistics.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "core/SoundManager.h"
#include "engine/data/Random.h"
#include "park/definitions/GameEntityFactory.h"
#include "park/definitions/ObjectDefinition.h"
#include "park/life/JobProviderRegistry.h"
#include "park/life/VisitorManager.h"
#include "park/model/ExecutionBatchManager.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkMessages.h"
#include "park/model/RenderModules.h"

namespace Verantis::Pavilo {

static const Offer<TrashManager> offerTrashManager;

TrashManager::TrashManager(IMessageBus* bus, IInstanceManager* parks, ParkSimulator* simulator,
                           VisitorManager* visitors, ExecutionBatchManager* batches)
    : InitializableService(bus), parks(parks), simulator(simulator), visitors(visitors), batches(batches) {
    simulator->RegisterSimulationListener(this);
}

void TrashManager::InitializeSelf() {
    Listen<ParkMessage>([this](const ParkMessage& message) {  // What lay there when the player left.
        const ParkManager& own = *parks->Own().Park;
        // Other parks send this message too, and their litter is not kept here.
        if (message.Sender() != &own) return;
        Plan(parks->Own().Park->ParkData().Waste, own.TotalVisitors());
        LeaveLitter();  // Before the staff tells what it has picked up.
    });
}

void TrashManager::DeInitializeSelf() {
    waste.clear();
    // After the clearing, so that the park state gets 0. The entities themselves are not removed
    // here.
    CountWaste();
    due = 0;
}

// --- Dropping

// A park with few visitors never drowns in it.
void TrashManager::Plan(float more, int visitorCount) {
    const float most = std::floor(static_cast<float>(visitorCount) * 0.1F + 10);
    // With 50 visitors at most 15 pieces may lie about. If 12 do, a due of 5 is cut to 3. The
    // inner max keeps the upper bound from falling below 0, which std::clamp doesn't allow.
    due = std::clamp(due + more, 0.0F, std::max(0.0F, most - static_cast<float>(waste.size())));
}

void TrashManager::CountWaste() { simulator->GetCurrentParkState().WasteCount = static_cast<int>(waste.size()); }

void TrashManager::AdvanceSimulation(const ParkState& state) {
    Plan(state.TrashToSpawn, static_cast<int>(state.Data().Visitors));
}

void TrashManager::UpdateSimulation() {
    // Fractions add up over the steps: 0.4 each time gives 1.2 at the third, one piece falls, and
    // 0.2 remains.
    if (due <= 1) return;
    PathNetwork& paths = *parks->Own().PathNetwork;
    AgentModule* visitor = visitors->GetMostNeedyVisitor(JobType::Wastebins);
    const std::optional<Cell> place = visitor ? std::optional(visitor->Owner->Spatial->Anchor()) : std::nullopt;
    if (place && paths.IsNode(*place) && DropWaste(*place)) {  // Not on a bench, where no dustman gets.
        visitor->GetBehaviour<ParkVisitorBehaviour>()->DropWaste(*visitor);
    } else if (!DropAnywhere()) {
        return;
    }
    due -= 1;
}

// Where something lies already, the next piece finds another place.
void TrashManager::LeaveLitter() {
    // On a short path each cell may hold a piece already. Without a limit the loop would not end.
    constexpr int MostTries = 200;
    for (int tries = 0; due > 1 && tries < MostTries; ++tries) {
        if (DropAnywhere()) due -= 1;
    }
}

bool TrashManager::DropAnywhere() {
    const std::optional<Cell> cell = parks->Own().PathNetwork->GetRandomCell();
    return cell && DropWaste(*cell);
}

// Its looks, as if they were defined with the others.
static std::shared_ptr<GameObjectDefinition> LooksOf(const std::string& picture) {
    auto definition = std::make_shared<GameObjectDefinition>();
    // The same cells as DropWaste gives to Init; change both together.
    definition->Occupation = CellSet(0, 0, 1, 1);
    definition->Components.push_back(
        {.Id = "waste", .CompRef = "picture_1x1", .Type = "object", .Skin = picture, .State = "neutral"});
    return definition;
}

bool TrashManager::DropWaste(Cell cell) {
    // One piece per cell: a second would replace the first in the list, which could then no longer
    // be found by its cell.
    if (waste.contains(cell)) return false;
    const std::string picture = "waste_" + std::to_string(GameRandom().Between(1, 5));
    const GameEntityPointer entity = GameEntityFactory::Create(picture, RenderLayer::GameObject);
    entity->Spatial->Init(static_cast<float>(cell.X), static_cast<float>(cell.Y), CellSet(0, 0, 1, 1));
    entity->AddModule(LooksOf(picture));
    constexpr Vector2 Near{0, 9};  // It lies low, and so does its sign.
    auto& pins = entity->AddModule<PinModule>(bus, Near, PinBase::Standard);
    auto& module = entity->AddModule<TrashModule>(*this);
    // Needs the TrashModule, which therefore goes in first.
    entity->AddModule<JobProviderModule>(module);
    entity->SetCurrentState(GameEntityState::Default);
    parks->Own().EntityManager->AddEntity(entity);
    waste[cell] = entity;
    CountWaste();
    pins.ShowPin(TrashModule::Pin);
    return true;
}

// --- Collecting

bool TrashManager::CollectWasteAt(Cell cell) {
    const auto found = waste.find(cell);
    if (found == waste.end()) return false;
    // Goes through the module, so that the pin is hidden and a second collection ruled out. This
    // erases the entry, so the iterator is of no use afterwards.
    found->second->GetModule<TrashModule>()->DoJob(JobType::TrashCollecting);
    return true;
}

void TrashManager::CollectWaste(const GameEntityPointer& entity) {
    const Cell cell = entity->Spatial->Anchor();
    // Frees the cell at once, though the entity stays until the next frame.
    waste.erase(cell);
    CountWaste();
    Service<ISoundManager>()->PlaySound(Sounds::RemoveWaste);
    // Rounded up, so that 0.5 still gives 1.
    const int experience = static_cast<int>(std::ceil(Const::GetNumber("xp_per_trash_unit")));
    ShowEffectMessage gain(this, EffectType::XpGainEffect, cell, experience);
    gain.Action = batches->LazyBatch.Add(this, {"collectWaste"});
    bus->Publish(gain);
    Start(RemoveLater(entity));
}

// Whoever collects it may be one of its modules.
Task TrashManager::RemoveLater(GameEntityPointer entity) {
    co_await NextFrame();
    if (!entity->Disposed()) entity->EntityManager().RemoveEntity(entity);
}

// Counts when the back end has answered. No need to look at the action, as "collectWaste" is the
// one sent from here.
void TrashManager::ActionDone(const ExecutionBatchResult&) { CountStatistic(StatisticTypes::TrashPicked); }

void TrashModule::CommitPinAction(const std::string& pin) {
    if (pin == Pin) DoJob(JobType::TrashCollecting);
}

void TrashModule::DoJob(JobType type) {
    if (!HasJob(type)) return;
    // Set before the manager is called, so that HasJob refuses a click and a worker who come for
    // the same piece.
    collected = true;
    if (auto* pins = Owner->GetModule<PinModule>()) pins->HidePin(Pin, {{}, EffectType::CollectTrash});
    manager.CollectWaste(Owner->shared_from_this());
}

}  // namespace Verantis::Pavilo
