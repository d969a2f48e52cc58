#pragma once

#include <string>
#include <vector>

#include "progress/collections/TaskCollectionRecords.h"

namespace Verantis::Pavilo {

enum class TaskCollectionFilterType { NoFilter = 0, Owned = 1, NotOwned = 2, Task = 3, Collection = 4 };

// Which animals of a collection are listed. A filter by collection chooses cards instead, for other lists.
struct TaskCollectionFilter {
    TaskCollectionFilterType Type = TaskCollectionFilterType::NoFilter;
    std::string TaskType = {};
    std::string Title;
    std::string SpriteName;
    TaskCollectionPointer Collection = {};

    std::vector<TaskCollectionEntryPointer> FilterEntries(std::vector<TaskCollectionEntryPointer> entries) const;
    std::vector<CardPointer> FilterCards(std::vector<CardPointer> cards) const;

    // All that make sense for a collection. The first one lets everything pass.
    static std::vector<TaskCollectionFilter> AllFor(const VOTaskCollection& collection);

private:
    bool Passes(const VOTaskCollectionEntry& entry) const;
    bool IsAbout(const VOCard& card) const;
};

}  // namespace Verantis::Pavilo
