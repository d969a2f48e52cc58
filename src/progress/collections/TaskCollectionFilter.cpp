/*
 * Decides which entries of a collection and which cards a list shows. FilterEntries asks Passes
 * about each entry, and FilterCards asks IsAbout about each card; both take their list by value,
 * remove what doesn't fit and keep the order of the rest. AllFor builds the choices for one
 * collection: three fixed ones and one for each type of task in it.
 */
#include "progress/collections/TaskCollectionFilter.h"

#include <algorithm>

#include "core/ILocalization.h"
#include "engine/base/Contains.h"

namespace Verantis::Pavilo {

// Hands the test the task itself instead of the pointer, so the pointers in an entry must not be
// null. An entry without tasks gives false.
template <class Test>
static bool AnyTask(const VOTaskCollectionEntry& entry, Test test) {
    return std::ranges::any_of(entry.Tasks, [&](const auto& task) { return test(*task); });
}

bool TaskCollectionFilter::Passes(const VOTaskCollectionEntry& entry) const {
    using enum TaskCollectionFilterType;
    switch (Type) {
        case NoFilter:
            return true;
        case Owned:
            // Entries whose tasks are fulfilled pass neither this filter nor the next. The two
            // split the unfinished ones between them, so none appears in both.
            return !entry.TasksFulfilled() && entry.BasicRequirementsSatisfied();
        case NotOwned:
            return !entry.TasksFulfilled() && !entry.BasicRequirementsSatisfied();
        case Task:
            // One task of the type is enough, and it counts even if it is already fulfilled.
            return AnyTask(entry, [&](const auto& task) { return task.Type() == TaskType; });
        default:
            // Reached by a filter by collection, which chooses cards and therefore lets no entry
            // pass.
            return false;
    }
}

bool TaskCollectionFilter::IsAbout(const VOCard& card) const {
    // Needs Collection to be set. Cards are compared by Id, and tasks without a card are passed
    // over.
    return std::ranges::any_of(Collection->Entries, [&](const auto& entry) {
        return AnyTask(*entry, [&](const auto& task) { return task.Card && task.Card->Id == card.Id; });
    });
}

std::vector<TaskCollectionEntryPointer> TaskCollectionFilter::FilterEntries(
    std::vector<TaskCollectionEntryPointer> entries) const {
    std::erase_if(entries, [this](const auto& entry) { return !Passes(*entry); });
    return entries;
}

std::vector<CardPointer> TaskCollectionFilter::FilterCards(std::vector<CardPointer> cards) const {
    if (Type == TaskCollectionFilterType::NoFilter) return cards;
    std::erase_if(cards, [this](const CardPointer& card) {
        // Filters by ownership or task type leave no card at all. The order of the two tests
        // matters: IsAbout dereferences Collection, which may be null for the other types.
        return Type != TaskCollectionFilterType::Collection || !IsAbout(*card);
    });
    return cards;
}

std::vector<TaskCollectionFilter> TaskCollectionFilter::AllFor(const VOTaskCollection& collection) {
    using enum TaskCollectionFilterType;
    std::vector<TaskCollectionFilter> filters;
    filters.emplace_back(NoFilter, "", Loca::Get("task_collections_no_filter"), "icon_filter_grey");
    filters.emplace_back(Owned, "", Loca::Get("task_collections_filter_owned"), "icon_in_stock");
    filters.emplace_back(NotOwned, "", Loca::Get("task_collections_filter_not_owned"), "icon_not_in_stock");
    for (const TaskCollectionEntryPointer& entry : collection.Entries) {
        for (const TaskCollectionTaskPointer& task : entry->Tasks) {
            const std::string type = task->Type();
            // Keeps one filter per type, in the order of first appearance. Tasks of the types a,
            // b, a add two filters, which makes five with the fixed ones.
            if (Contains(filters, type, &TaskCollectionFilter::TaskType)) continue;
            filters.emplace_back(Task, type, Loca::Get("task_type_" + type + "_name"),
                                 TaskUtils::GetTaskCollectionTaskIcon(type));
        }
    }
    return filters;
}

}  // namespace Verantis::Pavilo
