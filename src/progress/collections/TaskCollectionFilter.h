#pragma once

#include <string>
#include <vector>

#include "progress/collections/TaskCollectionRecords.h"

namespace Verantis::Pavilo {

enum class TaskCollectionFilterType { NoFilter = 0, Owned = 1, NotOwned = 2, Task = 3, Collection = 4 };

// Chooses what lists show, in its order.
class ITaskCollectionFilter {
public:
    virtual ~ITaskCollectionFilter() = default;
    virtual std::vector<TaskCollectionEntryPointer> FilterEntries(
        std::vector<TaskCollectionEntryPointer> entries) const = 0;
    virtual std::vector<CardPointer> FilterCards(std::vector<CardPointer> cards) const = 0;
};

// Which animals of a collection are listed. A filter by collection chooses cards instead, for other lists.
class TaskCollectionFilter : public ITaskCollectionFilter {
public:
    explicit TaskCollectionFilter(TaskCollectionFilterType type = TaskCollectionFilterType::NoFilter,
                                  std::string taskType = "", std::string title = "", std::string spriteName = "",
                                  TaskCollectionPointer collection = nullptr)
        : Type(type),
          TaskType(std::move(taskType)),
          Title(std::move(title)),
          SpriteName(std::move(spriteName)),
          Collection(std::move(collection)) {}

    TaskCollectionFilterType Type;
    std::string TaskType, Title, SpriteName;
    TaskCollectionPointer Collection;

    std::vector<TaskCollectionEntryPointer> FilterEntries(
        std::vector<TaskCollectionEntryPointer> entries) const override;
    std::vector<CardPointer> FilterCards(std::vector<CardPointer> cards) const override;

    // All that make sense for a collection. The first one lets everything pass.
    static std::vector<TaskCollectionFilter> AllFor(const VOTaskCollection& collection);

private:
    bool Passes(const VOTaskCollectionEntry& entry) const;
    bool IsAbout(const VOCard& card) const;
};

}  // namespace Verantis::Pavilo
