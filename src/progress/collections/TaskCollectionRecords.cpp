/*
 * Reads collections, their entries and their tasks from JSON, and works out what is done, what
 * could be begun and how it is called. Nothing about completion is stored above the tasks: an
 * entry asks its tasks for Fulfilled, and a collection counts such entries each time. A task's
 * Card doesn't come with the JSON either; RefreshCard has to derive it from TaskString before
 * names, requirements or generic descriptions can make use of it.
 */
#include "progress/collections/TaskCollectionRecords.h"

#include <algorithm>

#include "cards/ICardManager.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "engine/base/Contains.h"
#include "engine/data/Text.h"
#include "park/model/IInstanceManager.h"
#include "park/objects/AnimalDataProvider.h"

namespace Verantis::Pavilo {

// --- A task

void VOTaskCollectionTask::Fields(JsonFields& json) {
    json("id", Id)("name", Name)("task", TaskString)("progress_dependent", ProgressDependent)("target", Target);
    json("progress", Progress)("fulfilled", Fulfilled)("finished", Finished);
}

std::string VOTaskCollectionTask::Type() const { return Split(TaskString, ':').front(); }

bool VOTaskCollectionTask::IsBuild() const {
    return Contains(
        {"build", "buildcard", "buildnew", "buildnewtype", "buildtype", "animalsinenclosure", "buildanimal"}, Type());
}
bool VOTaskCollectionTask::IsBreed() const { return Contains({"breed", "breedrace"}, Type()); }

void VOTaskCollectionTask::RefreshCard() {
    Card = nullptr;
    const std::vector<std::string> parts = Split(TaskString, ':');
    // "breed:lion:2" looks up "lion", while a bare "breed" has no second part and stays without a
    // card. So do types outside this list, such as "breedrace", although IsBreed() holds for them.
    if (parts.size() < 2 || !Contains({"breed", "release", "buildanimal", "animalsinenclosure"}, parts[0])) return;
    Card = Service<ICardManager>()->GetCardByNameAndType(parts[1], CardType::Animal);
}

bool VOTaskCollectionTask::BasicRequirementsSatisfied() const {
    if (Fulfilled) return true;
    if (!Card) return false;
    if ((IsBuild() || IsRelease()) && Card->Count() < 1) return false;
    if (!IsBreed()) return true;
    const std::vector<AnimalDataProvider*> animals = AnimalsInPark();
    // Comparing with the first animal is enough: male, male, female differs at the third. In an
    // empty park the lambda never runs, so front() isn't called on an empty list.
    return std::ranges::any_of(animals, [&](const auto* each) { return each->Gender() != animals.front()->Gender(); });
}

std::vector<AnimalDataProvider*> VOTaskCollectionTask::AnimalsInPark() const {
    const IEntityManager& park = *Service<IInstanceManager>()->Own().EntityManager;
    auto animals = park.GetModules<AnimalDataProvider>(GameEntityType::Animals);
    // Without a card every animal is removed, so the result is empty rather than the whole park.
    std::erase_if(animals, [this](const auto* animal) { return !Card || animal->CardId() != Card->Id; });
    return animals;
}

// --- An entry

CardPointer VOTaskCollectionEntry::Card() const {
    // The first task with a card speaks for the entry. If none has one, Name() falls back to a
    // text by id, such as "task_entry_7_name".
    const auto about = std::ranges::find_if(Tasks, [](const auto& task) { return task->Card != nullptr; });
    return about == Tasks.end() ? nullptr : (*about)->Card;
}
std::string VOTaskCollectionEntry::Name() const {
    const CardPointer card = Card();
    return card ? card->Name : Loca::Get("task_entry_" + std::to_string(Id) + "_name");
}
bool VOTaskCollectionEntry::TasksFulfilled() const {
    // Counts only what the back end has confirmed, not a Progress that has merely reached its
    // Target. An entry without tasks counts as fulfilled.
    return std::ranges::all_of(Tasks, [](const auto& task) { return task->Fulfilled; });
}
bool VOTaskCollectionEntry::BasicRequirementsSatisfied() const {
    return std::ranges::all_of(Tasks, [](const auto& task) { return task->BasicRequirementsSatisfied(); });
}

// --- A collection

void VOTaskCollection::Fields(JsonFields& json) {
    json("task_collection_id", TaskCollectionId)("name", Name)("price", Price)("alt_price", AltPrice);
    json("condition", Condition)("entries", Entries)("created", Created)("finished", Finished);
    json("reward", *this, [](const Json& text, VOTaskCollection& collection) {
        const std::vector<VOReward> rewards = VOReward::ParseList(text.Text());
        // Only the first reward of the list is kept; an empty list leaves ParsedReward as it was.
        if (!rewards.empty()) collection.ParsedReward = rewards.front();
    });
}

std::string VOTaskCollection::Title() const { return TaskUtils::GetTaskCollectionTitle(Name); }

CardPointer VOTaskCollection::RewardCard() const {
    return ParsedReward && ParsedReward->IsCard() ? ParsedReward->FindCard() : nullptr;
}
// Also true for a collection without entries, as 0 equals 0; whoever acts on it has to check for
// that.
bool VOTaskCollection::TasksFinished() const { return FinishedEntriesCount() == static_cast<int>(Entries.size()); }
int VOTaskCollection::FinishedEntriesCount() const {
    return static_cast<int>(std::ranges::count_if(Entries, [](const auto& entry) { return entry->TasksFulfilled(); }));
}

// --- Icons and texts

std::string TaskUtils::GetTaskCollectionTaskIcon(const std::string& taskType) {
    if (Contains({"animalsinenclosure", "buildanimal"}, taskType)) return "b_insert_animal_n";
    if (taskType == "release") return "release";
    return Contains({"breed", "breedrace"}, taskType) ? "züchten_n" : "";
}

std::string TaskUtils::GetTaskCollectionTitle(const std::string& name) {
    return Loca::Get("collection_" + name + "_name");
}

std::string TaskUtils::GetTaskCollectionTaskDescription(const VOTaskCollectionTask& task) {
    // A text of the task's own wins, and needs no card. The generic ones below do, since they are
    // written for a single animal.
    if (Loca::Has(task.Name)) return Loca::Get(task.Name, {{"current", task.Progress}, {"amount", task.Target}});
    if (!task.Card || task.Card->Type != CardType::Animal) return "";
    if (task.IsRelease()) return Loca::Get("achievement_task_release", {{"amount", task.Target}});
    const std::string type = task.Type();
    const char* key = type == "buildanimal"          ? "task_place_animal_generic"
                      : type == "animalsinenclosure" ? "task_place_generic"
                      : task.IsBreed()               ? "task_breed_generic"
                                                     : nullptr;
    if (!key) return "";
    return Loca::Get(key, {{"animal", task.Card->Translation()}, {"current", task.Progress}, {"amount", task.Target}});
}

}  // namespace Verantis::Pavilo
