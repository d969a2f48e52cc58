#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/data/DateTime.h"
#include "progress/RewardRecords.h"
#include "tasks/Task.h"

namespace Verantis::Pavilo {

class AnimalDataProvider;

// A task about an animal, as the back end keeps it.
struct VOTaskCollectionTask {
    int Id = 0;
    std::string Name;        // The key of a text that describes it; most have none.
    std::string TaskString;  // "breed:lion:2"
    int ProgressDependent = 0;
    int Target = 0;
    int Progress = 0;
    bool Fulfilled = false;  // The back end has agreed.
    bool Finished = false;

    TaskPointer Task;         // Counts it; null when it is fulfilled, or nobody understands it.
    bool Evaluating = false;  // The back end was asked whether it is done.
    CardPointer Card;         // The animal; null for tasks about several.

    std::string Type() const;
    bool IsBuild() const;
    bool IsRelease() const { return Type() == "release"; }
    bool IsBreed() const;
    bool IsDone() const { return Fulfilled || Progress >= Target; }
    // The player has what it takes to begin with it: a card, or a couple in the park.
    bool BasicRequirementsSatisfied() const;
    std::vector<AnimalDataProvider*> AnimalsInPark() const;  // Of its card.
    void RefreshCard();
    void Fields(JsonFields& json);
};
using TaskCollectionTaskPointer = std::shared_ptr<VOTaskCollectionTask>;

// An animal of a collection, with all that is to be done with it.
struct VOTaskCollectionEntry {
    int Id = 0;
    std::vector<TaskCollectionTaskPointer> Tasks;

    CardPointer Card() const;
    std::string Name() const;
    bool TasksFulfilled() const;
    bool BasicRequirementsSatisfied() const;
    void Fields(JsonFields& json) { json("id", Id)("tasks", Tasks); }
};
using TaskCollectionEntryPointer = std::shared_ptr<VOTaskCollectionEntry>;

// Who has done everything in it gets a card.
struct VOTaskCollection {
    int TaskCollectionId = 0;
    std::string Name;                      // Of its texts.
    std::optional<VOReward> ParsedReward;  // None: it makes no sense to this client.
    std::optional<VOPrice> Price;          // Of beginning it. One that costs nothing begins by itself.
    std::optional<VOPrice> AltPrice;
    std::string Condition;
    std::vector<TaskCollectionEntryPointer> Entries;
    std::optional<DateTime> Created;  // When the player began it.
    std::optional<DateTime> Finished;

    std::string Title() const;
    CardPointer RewardCard() const;  // Null when the catalogue doesn't know it.
    bool TasksFinished() const;
    int FinishedEntriesCount() const;
    void Fields(JsonFields& json);
};
using TaskCollectionPointer = std::shared_ptr<VOTaskCollection>;

namespace TaskUtils {

std::string GetTaskCollectionTaskIcon(const std::string& taskType);  // A sprite; empty for unknown types.
std::string GetTaskCollectionTaskDescription(const VOTaskCollectionTask& task);
std::string GetTaskCollectionTitle(const std::string& name);

}  // namespace TaskUtils

}  // namespace Verantis::Pavilo
