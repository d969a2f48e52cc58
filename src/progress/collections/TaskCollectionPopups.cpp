/*
 * Fills two popups with the card that a collection brings: one announces it beforehand along with
 * the progress so far, the other hands it over once the collection is complete. Both pass their
 * reward through ShowReward, which hides card and text when there is no card to show. The second
 * gets its data from a back end notification; fetching it publishes the prize, and closing it has
 * the collections loaded anew.
 */
#include "progress/collections/TaskCollectionPopups.h"

#include <algorithm>

#include "cards/CardViewModel.h"
#include "core/ILocalization.h"
#include "engine/layout/Views.h"
#include "engine/widgets/Label.h"
#include "progress/RewardMessages.h"
#include "progress/collections/TaskCollectionsService.h"
#include "ui/parts/ProgressBarWithText.h"

namespace Verantis::Pavilo {

static const Views<TaskCollectionRewardInfoNotification, TaskCollectionRewardNotification> knownTaskCollectionPopups;

void ShowGathered(ProgressBarWithText& bar, const std::vector<TaskCollectionEntryPointer>& entries) {
    const auto gathered = std::ranges::count_if(entries, [](const auto& entry) { return entry->TasksFulfilled(); });
    bar.SetText(Loca::Get("task_collections_gather_progress", {{"gather", gathered}, {"target", entries.size()}}));
    // The casts keep the fraction: 3 of 5 gives 0.6, where whole numbers would give 0. An empty
    // list is caught first, as it would divide by zero.
    bar.SetProgress(entries.empty() ? 0 : static_cast<float>(gathered) / static_cast<float>(entries.size()));
}

// "A golden elephant waits for whoever completes the collection …"
static void ShowReward(const VOReward& reward, const std::string& set, const char* key, CardViewModel& card,
                       Label& description) {
    // Null both for a reward that isn't a card and for a card that FindCard() doesn't find; either
    // way card and text are hidden and the key goes unused.
    const CardPointer known = reward.IsCard() ? reward.FindCard() : nullptr;
    card.Host().SetActive(known != nullptr);
    description.SetShown(known != nullptr);
    if (!known) return;
    card.SetCard(known);
    description.SetText(Loca::Get(key, {{"reward", known->Translation()}, {"set", set}}));
}

// --- Before

void TaskCollectionRewardInfoNotification::Bind(Bindings& bind) {
    bind("Description", description)("Reward", reward)("Progress", progress);
}

std::shared_ptr<INotificationData> TaskCollectionRewardInfoNotification::ExampleData() const {
    auto data = std::make_shared<TaskCollectionRewardInfoNotificationData>();
    data->Collection = Service<ITaskCollectionsManager>()->Collections().front();
    return data;
}

void TaskCollectionRewardInfoNotification::ProcessData(TaskCollectionRewardInfoNotificationData& data) {
    const VOTaskCollection& collection = *data.Collection;
    ShowReward(collection.ParsedReward.value_or(VOReward()), collection.Title(), "task_collection_reward_description",
               *reward, *description);
    ShowGathered(*progress, collection.Entries);
}

// --- And after

void TaskCollectionRewardNotification::Bind(Bindings& bind) { bind("Description", description)("Reward", reward); }

std::shared_ptr<INotificationData> TaskCollectionRewardNotification::ExampleData() const {
    const VOTaskCollection& collection = *Service<ITaskCollectionsManager>()->Collections().front();
    auto data = std::make_shared<TaskCollectionRewardNotificationData>();
    data->Name = collection.Name;
    data->Reward = collection.ParsedReward.value_or(VOReward());
    return data;
}

void TaskCollectionRewardNotification::ProcessData(TaskCollectionRewardNotificationData& data) {
    BackendNotification::ProcessData(data);
    // The data carries the collection's name, not its record, so the title is looked up from the
    // name.
    ShowReward(data.Reward, TaskUtils::GetTaskCollectionTitle(data.Name), "task_collection_reward_granted", *reward,
               *description);
}

// That brings it.
void TaskCollectionRewardNotification::SetFetched() {
    // Copied, so that the callback has the prize without going back to the popup's data.
    const VOReward prize = DataOf<TaskCollectionRewardNotificationData>(*this).Reward;
    Service<IBackendNotificationManager>()->SetNotificationFetched(
        id, {}, this, [this, prize] { bus->Publish(RewardsReceivedMessage(this, {prize})); });
}

void TaskCollectionRewardNotification::Close() {
    BackendNotification::Close();
    // The answer reaches the manager's ReceiveCollections, which replaces its records.
    Service<TaskCollectionsService>()->getTaskCollections();
}

}  // namespace Verantis::Pavilo
