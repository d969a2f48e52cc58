/*
 * Sends two queues of player actions to the back end and spreads each answer over experience, park
 * objects, cards, targets, balance and placements. Both batches send through ExecuteBatch;
 * answers, mismatches and errors alike end in HandleResults, which pairs results with entries by
 * position and then frees the batch with Reset. The immediate batch takes along what waits in the
 * lazy one, so that the order is kept. TimedUpdate decides from three timers and isHurried when
 * the lazy batch leaves.
 */
#include "park/model/ExecutionBatchManager.h"

#include <algorithm>
#include <iterator>
#include <map>

#include "backend/Balance.h"
#include "backend/ILevel.h"
#include "cards/ICardManager.h"
#include "core/GamePausedMessage.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "core/TerminateGameMessage.h"
#include "engine/base/Log.h"
#include "park/model/EffectMessages.h"
#include "park/model/EntityMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/model/ParkService.h"
#include "park/model/SpatialModule.h"
#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

static const Offer<ExecutionBatchManager> offerExecutionBatchManager;

namespace {

// Counts entries, so an action on many objects is one. At thirty the batch sends itself, whatever
// the timers in TimedUpdate say, unless it is paused or an earlier call is under way.
constexpr size_t LazyBatchSize = 30;

std::vector<ExecutionBatchResult> Refusals(const ExecutionBatchEntries& entries) {
    std::vector<ExecutionBatchResult> results(entries.size());
    for (size_t index = 0; index < entries.size(); ++index) results[index].Action = entries[index]->Action.Name;
    return results;
}

// One result for each action, in their order. Of anything else nobody can tell what it is about.
bool Fits(const std::vector<ExecutionBatchResult>& results, const ExecutionBatchEntries& entries) {
    // HandleResults indexes the results by the entries, so a shorter list must not get through:
    // two results for three entries fail here, as do three whose names come in another order.
    return std::ranges::equal(results, entries, {}, &ExecutionBatchResult::Action,
                              [](const auto& entry) { return entry->Action.Name; });
}

}  // namespace

ExecutionBatchManager::ExecutionBatchManager(IMessageBus* bus, ParkService* parkService, ICardManager* cardManager,
                                             IBalanceProvider* balanceProvider, IUserLevelProvider* userLevelProvider)
    : InitializableService(bus),
      ImmediateBatch(1, "main",
                     [this](auto& batch, const auto& entries) {
                         // The small things that came before go first: they may be about what leaves the park now.
                         auto inOrder = LazyBatch.TakeWaiting();
                         // With four lazy entries waiting and one removal, five leave in a single
                         // call, the removal last. TakeWaiting counts no call for LazyBatch, so
                         // only the immediate batch is reset when the answer comes.
                         inOrder.insert(inOrder.end(), entries.begin(), entries.end());
                         ExecuteBatch(batch, inOrder);
                     }),
      LazyBatch(LazyBatchSize, "lazy", [this](auto& batch, const auto& entries) { ExecuteBatch(batch, entries); }),
      parkService(parkService),
      cardManager(cardManager),
      balanceProvider(balanceProvider),
      userLevelProvider(userLevelProvider) {}

// The player has seen all of it happen. A game in the background may never come back.
void ExecutionBatchManager::InitializeSelf() {
    Listen(LazyBatch.Added, [this] { restTimer = 0; });
    Listen<ShowEffectMessage>(&ExecutionBatchManager::ExpectLevel);
    Listen<GamePausedMessage>([this] {
        // Flush doesn't wait for a call under way, as Execute would. If this batch holds anything
        // it takes the lazy entries along, and the next Flush finds nothing to do.
        ImmediateBatch.Flush();
        LazyBatch.Flush();
    });
    Listen<WindowOpenedMessage>(&ExecutionBatchManager::SendLazyBatch);  // What was earned may be spent there.
    // Heard after all services have been reset, which add nothing more.
    Listen<DeInitializeApplicationMessage>(&ExecutionBatchManager::SendRest);
}

// Nobody waits for the answer any more.
void ExecutionBatchManager::SendRest() {
    ExecutionBatchEntries rest = LazyBatch.DeInitialize();
    std::ranges::move(ImmediateBatch.DeInitialize(), std::back_inserter(rest));
    if (!rest.empty()) parkService->executeBatch(ActionsOf(rest), 0, LazyBatch.Id);
}

void ExecutionBatchManager::SendLazyBatch() {
    LazyBatch.Flush();
    lazyBatchTimer = 0;
    isHurried = false;
}

ILevel ExecutionBatchManager::ShownLevel() {
    ILevel level = userLevelProvider->Level();
    // Unbooked gains don't lift the display into the next level: with 90 points, 20 expected and
    // the next level at 100, it shows 99. The inner max keeps booked points that already exceed
    // that limit, such as 500 with a next level at 400.
    level.Xp = std::min(level.Xp + experience.Sum(), std::max(level.Xp, level.NextLevelXp - 1));
    return level;
}

void ExecutionBatchManager::ExpectLevel(const ShowEffectMessage& gain) {
    const bool isExperience =
        gain.Effect == EffectType::XpGainEffect || gain.Effect == EffectType::XpGainVivariumEffect;
    if (!isExperience || gain.Action.expired()) return;
    experience.Add(gain.Amount, gain.Action);
    const ILevel& level = userLevelProvider->Level();
    const bool isLast = level.NextLevelXp <= level.CurrentLevelXp;
    // With 90 points booked, 100 needed and 12 expected, 102 is enough to hurry. On the last level
    // there is no threshold left to reach.
    if (!isLast && level.Xp + experience.Sum() >= level.NextLevelXp) Hurry();
}

// The praise for what the player does comes with the answer: whoever has just paused need not wait for it, as long as
// each player's calls keep their distance.
bool ExecutionBatchManager::TimedUpdate(float seconds) {
    constexpr float Pause = 0.7F;
    constexpr float Distance = 2;
    lazyBatchTimer += seconds;
    restTimer += seconds;
    waitTimer = LazyBatch.IsEmpty() ? 0 : waitTimer + seconds;
    // The immediate batch may have taken what was to be hurried; the flag must not carry over to
    // later actions.
    isHurried = isHurried && !LazyBatch.IsEmpty();
    // Someone who stops after one action has it sent 0.7 seconds later; someone who adds another
    // every half second, 5 seconds after the first. Either way at least 2 seconds must have passed
    // since the last SendLazyBatch, which a hurried batch need not wait for.
    const bool isTime = waitTimer >= BatchTimerDelay || (waitTimer > 0 && restTimer >= Pause);
    const bool isDue = isHurried || (isTime && lazyBatchTimer >= Distance);
    // SendLazyBatch flushes without looking for a call under way, so that is checked here; a due
    // batch is tried again at the next update.
    if (isDue && !LazyBatch.IsUnderWay()) SendLazyBatch();
    return true;
}

// The call layer has told the player of an error; what was sent counts as refused.
void ExecutionBatchManager::ExecuteBatch(ExecutionBatch& batch, const ExecutionBatchEntries& entries) {
    // Both handlers copy the vector of shared pointers, which keeps the entries alive until the
    // answer once the queue has let them go; the batch itself holds only weak ones to what it has
    // sent.
    parkService->executeBatch.Call(
        this, [=, this, &batch](const auto& response) { HandleAnswer(batch, entries, response); },
        [=, this, &batch](const auto&) { HandleResults(batch, entries, Refusals(entries)); }, ActionsOf(entries), 0,
        batch.Id);
}

void ExecutionBatchManager::HandleAnswer(ExecutionBatch& batch, const ExecutionBatchEntries& entries,
                                         const ExecuteBatchResponse& response) {
    if (response.BatchId == batch.Id && Fits(response.Batch, entries)) {
        return HandleResults(batch, entries, response.Batch);
    }
    // The actions may have been carried out all the same: only a new start shows how the park stands.
    const std::string problem = "the answer to the batch " + batch.Id + " belongs to other actions";
    bus->Publish(TerminateGameMessage(this, TerminateError::UncaughtException, {problem}));
    // The refusals still have to be handled, so that undos and placements are settled and Reset
    // lets the batch send again.
    HandleResults(batch, entries, Refusals(entries));
}

void ExecutionBatchManager::HandleResults(ExecutionBatch& batch, const ExecutionBatchEntries& entries,
                                          const std::vector<ExecutionBatchResult>& results) {
    for (size_t index = 0; index < entries.size(); ++index) HandleResult(*entries[index], results[index]);
    // Comes last: what a consequence adds to this batch waits until all results of the call are
    // handled, and may then leave from here.
    batch.Reset();
}

// The other consequences follow, whatever one fails at.
void ExecutionBatchManager::HandleResult(ExecutionBatchEntry& entry, const ExecutionBatchResult& result) {
    // Cleared first, so that CountUnanswered leaves this action out and the handle from Add has
    // expired when the consequences run.
    entry.Unanswered = nullptr;
    Guard("GrantExperience", [&] { GrantExperience(result); });
    Guard("UpdateEntitiesWithData", [&] { UpdateEntitiesWithData(result.Objects); });
    // Ahead of UpdateTargetEntity, where CardOf fetches the updated card from the manager by its
    // id.
    Guard("UpdateCards", [&] { UpdateCards(result); });
    Guard("UpdateTargetEntity", [&] { UpdateTargetEntity(entry, result); });
    UndoAll(entry, result);
    Guard("UpdateBalance", [&] { UpdateBalance(result); });
    Guard("EndPlacement", [&] { EndPlacement(entry, result); });
}

void ExecutionBatchManager::GrantExperience(const ExecutionBatchResult& result) {
    if (result.GrantedXp && result.GrantedXp->XpGranted >= 1) userLevelProvider->GrantedXp(result.GrantedXp);
}

void ExecutionBatchManager::UpdateBalance(const ExecutionBatchResult& result) {
    if (balanceProvider && result.Balance) balanceProvider->UpdateBalance(result.Balance.As<BalanceChange>());
}

void ExecutionBatchManager::EndPlacement(const ExecutionBatchEntry& entry, const ExecutionBatchResult& result) {
    const auto& placement = entry.Action.Placement;
    if (placement) result.Success ? placement->ServerConfirmed() : placement->ServerCanceled();
}

void ExecutionBatchManager::UpdateCards(const ExecutionBatchResult& result) {
    if (!cardManager) return;
    std::vector<Json> cards = result.Cards.Items();
    cards.insert(cards.begin(), result.Card);
    for (const Json& card : cards) {
        if (card) cardManager->UpdateUserCard(*card.As<CardPointer>());
    }
}

// The objects come as lists of records under the name of a type. Each list is indexed by id, then
// the park's providers of that type are walked once; a record whose id no provider has is ignored,
// and of two records with one id the later wins.
void ExecutionBatchManager::UpdateEntitiesWithData(const Json& objects) {
    const IEntityManager& park = *Service<IInstanceManager>()->Own().EntityManager;
    for (const auto& [type, records] : objects.Members()) {
        std::map<int64_t, Json> news;
        for (const Json& record : records.Items()) news[record["id"].Whole()] = record;
        for (auto* provider : park.GetModules<ParkObjectDataProvider>(GameEntityType{type})) {
            const auto found = news.find(provider->Id());
            if (found != news.end()) provider->UpdateData(found->second);
        }
    }
}

void ExecutionBatchManager::UpdateTargetEntity(const ExecutionBatchEntry& entry, const ExecutionBatchResult& result) {
    // Holding this pointer keeps the entity alive to the end, even when PublishDone takes it out
    // of the park. Without an entity neither a consequence nor a message follows.
    const GameEntityPointer entity = entry.Target ? entry.Target->GetEntity() : nullptr;
    if (!entity) return;
    Guard("ActionDone",
          [&] { result.Success ? entry.Target->ActionDone(result) : entry.Target->ActionFailed(result); });
    const PlayerAction::Consequence& consequence = result.Success ? entry.Action.Done : entry.Action.Failed;
    if (consequence) Guard("Consequence", [&] { consequence(result); });
    if (result.Success) return PublishDone(entity, result);
    if (entry.Action.Placement || entry.Action.ByItself) return;  // A placement speaks for itself.
    const auto* provider = entity->GetModule<ParkObjectDataProvider>();
    bus->Publish(ActionRefusedMessage(this, provider ? provider->CardId() : 0,
                                      entity->Spatial ? std::optional(entity->Spatial->Anchor()) : std::nullopt));
}

void ExecutionBatchManager::UndoAll(const ExecutionBatchEntry& entry, const ExecutionBatchResult& result) {
    if (result.Success || result.Objects) return;  // Of those the back end has told how they are.
    // Several targets may have joined one entry, so each undo depends on its own target still
    // being there.
    for (const ExecutionBatchEntry::Undo& undo : entry.Undos) {
        if (undo.Target) Guard("Undo", undo.Run);
    }
}

CardPointer ExecutionBatchManager::CardOf(const GameEntity& entity, const ExecutionBatchResult& result) const {
    if (!cardManager) return nullptr;
    if (result.Card) return cardManager->GetCard(result.Card.As<CardPointer>()->Id);
    const auto* provider = entity.GetModule<ParkObjectDataProvider>();
    const bool isMovedAnimal = result.Action.starts_with("update") && IsOfType(entity, GameEntityType::Animals);
    return provider && isMovedAnimal ? cardManager->GetCard(provider->CardId()) : nullptr;
}

void ExecutionBatchManager::PublishDone(const GameEntityPointer& entity, const ExecutionBatchResult& result) {
    const std::string& action = result.Action;
    const CardPointer card = CardOf(*entity, result);
    // The kind of action is read from the start of its name. One such as collectPark matches no
    // branch and publishes nothing here.
    if (action.starts_with("create") || action.starts_with("build")) {
        bus->Publish(GameEntityBuiltMessage(this, entity, card, result.GrantedXp != nullptr));
    } else if (action.starts_with("update")) {
        bus->Publish(GameEntityMovedMessage(this, entity, card));
    } else if (action.starts_with("remove")) {
        // Published before the removal, so that listeners still find the entity in its manager.
        bus->Publish(GameEntityRemovingMessage(this, entity, card));
        entity->EntityManager().RemoveEntity(entity);
    }
}

}  // namespace Verantis::Pavilo
