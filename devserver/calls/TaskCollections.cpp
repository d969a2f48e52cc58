// Collections of tasks about animals. Who has solved them all gets a card.
#include <algorithm>

#include "devserver/Catalogue.h"
#include "devserver/Life.h"
#include "devserver/calls/Cards.h"
#include "devserver/calls/Journal.h"
#include "devserver/calls/Notifications.h"
#include "devserver/calls/TaskCounting.h"
#include "engine/base/Contains.h"
#include "engine/data/Text.h"

namespace DevServer {

namespace {

// The first entry of collection 3 is 301, and the second task of that entry is 30102. Dividing an
// entry's id by this number gives back the collection, which FinishTask relies on; it holds for up
// to 99 entries in a collection and 99 tasks in an entry.
constexpr int64_t EntryNumbers = 100;  // Between the entries of two collections, and between the tasks of two entries.

// What the player has of a collection: {"created", "finished", "fulfilled": [ids of tasks]}
JsonObject& HeldCollection(Request& request, int64_t collection) {
    // A reference into the player's state, so that dates and fulfilled tasks written through it
    // are kept.
    return Object(Object(request.State(), "task_collections"), std::to_string(collection));
}

// "breed:2" of the entry "lion" is the task "breed:lion:2".
JsonObject CollectedTaskAnswer(Request& request, JsonObject& held, int64_t id, const std::string& species,
                               const Json& text) {
    // The text needs a colon with a number after it; without the colon, at(1) throws.
    const std::vector<std::string> parts = Engine::Split(Text(text), ':');
    const std::string task = parts.at(0) + ":" + species + ":" + parts.at(1);
    const double target = TargetOfTask(task);
    const JsonList& fulfilled = List(held, "fulfilled");
    const bool done = Engine::Contains(fulfilled, Json(id));
    // A fulfilled task shows its full target whatever the count says now. Otherwise the count is
    // cut off at the target: with 5 lions bred, "breed:lion:2" shows 2. No start is subtracted, so
    // what the player did before beginning the collection counts too.
    return {{"id", id},
            {"task", task},
            {"progress_dependent", 0},
            {"target", static_cast<int64_t>(target)},
            {"progress", static_cast<int64_t>(done ? target : std::min(target, CountOfTask(request, task)))},
            {"fulfilled", done},
            {"finished", done}};
}

// Joins the table's collection with what the player has of it. The other calls here use this
// answer as well, to check tasks and completeness, so clients and server go by the same numbers.
JsonObject CollectionAnswer(Request& request, const JsonObject& collection) {
    JsonObject& held = HeldCollection(request, Whole(collection, "id"));
    JsonList entries;
    int64_t entry = Whole(collection, "id") * EntryNumbers;
    // Entries and tasks are numbered by their order in the table, while "fulfilled" stores the
    // finished numbers. Changing that order would assign players' finished tasks to other ones.
    for (const auto& [species, texts] : collection.at("entries").as_object()) {
        int64_t task = ++entry * EntryNumbers;
        JsonList tasks;
        for (const Json& text : texts.as_array()) {
            tasks.push_back(CollectedTaskAnswer(request, held, ++task, species, text));
        }
        entries.push_back(JsonObject{{"id", entry}, {"tasks", tasks}});
    }
    return {{"task_collection_id", collection.at("id")},
            {"name", collection.at("name")},
            {"reward", collection.at("reward")},
            {"price", nullptr},
            {"alt_price", nullptr},
            {"condition", nullptr},
            {"created", Member(held, "created")},
            {"finished", Member(held, "finished")},
            {"entries", entries}};
}

// Returns a copy, as the table it searches exists only during this call.
JsonObject FindCollection(Request& request, int64_t id) {
    JsonList all = ReadTable(request.World, "task-collections");
    const JsonObject* found = Find(all, "id", id);
    if (!found) throw ServerException("There is no such collection.");
    return *found;
}

JsonList TaskCollections(Request& request) {
    JsonList answer;
    for (const Json& each : ReadTable(request.World, "task-collections")) {
        answer.push_back(CollectionAnswer(request, each.as_object()));
    }
    return answer;
}

JsonObject BeginCollection(Request& request, int64_t id, bool, bool) {
    const JsonObject collection = FindCollection(request, id);
    JsonObject& held = HeldCollection(request, id);
    // Beginning again keeps the first date and the tasks already fulfilled.
    if (!held.contains("created")) held["created"] = DateAndTime(request.World.Now());
    return {{"result", "0"}, {"data", CollectionAnswer(request, collection)}};
}

// Marks a task as fulfilled once its count has reached the target. The client names entry and
// task, but the progress is counted here.
JsonObject FinishTask(Request& request, int64_t entryId, int64_t taskId) {
    const JsonObject collection = FindCollection(request, entryId / EntryNumbers);
    JsonObject& held = HeldCollection(request, entryId / EntryNumbers);
    if (!held.contains("created")) throw ServerException("This collection has not begun.");
    // Builds the whole answer anew at each call. The second call, after the task has been noted,
    // therefore returns it as fulfilled. It throws if the entry is unknown or the task isn't one
    // of that entry's.
    const auto find = [&]() -> JsonObject {
        JsonObject answer = CollectionAnswer(request, collection);
        const JsonObject* entry = Find(List(answer, "entries"), "id", entryId);
        JsonList tasks = entry ? entry->at("tasks").as_array() : JsonList();
        const JsonObject* task = Find(tasks, "id", taskId);
        if (!task) throw ServerException("There is no such task.");
        return *task;
    };
    const JsonObject task = find();
    if (Whole(task, "progress") < Whole(task, "target")) return {{"success", false}, {"task", task}};
    // An id enters the list once only; finishing the same task again succeeds without changing
    // anything.
    if (!Flag(task, "fulfilled")) List(held, "fulfilled").push_back(taskId);
    return {{"success", true}, {"task", find()}};
}

// Goes by the fulfilled marks and not by progress: a task that has reached its target still has to
// pass through FinishTask before the collection is complete.
bool IsComplete(const JsonObject& collection) {
    return std::ranges::all_of(collection.at("entries").as_array(), [](const Json& entry) {
        return std::ranges::all_of(entry.at("tasks").as_array(),
                                   [](const Json& task) { return Flag(task.at("fulfilled")); });
    });
}

// "card:114"
int64_t RewardOfCollection(const JsonObject& collection) {
    // Gives 114 for "card:114". A reward without a colon or without a whole number after it
    // throws.
    return Engine::ParseWhole(Engine::Split(Text(collection, "reward"), ':').at(1)).value();
}

// The card waits in the message: the player has it when the message is read.
JsonObject FinishCollection(Request& request, int64_t id) {
    const JsonObject collection = FindCollection(request, id);
    if (!IsComplete(CollectionAnswer(request, collection))) return {{"success", false}};
    JsonObject& held = HeldCollection(request, id);
    // The date guards the reward: a second call still answers with success, but sends no second
    // message and so no second card.
    if (!held.contains("finished")) {
        held["finished"] = DateAndTime(request.World.Now());
        RememberCard(request, "collection", RewardOfCollection(collection));
        Notify(request.World, request.Player(), NotificationType::CollectionFinished,
               JsonObject{{"name", collection.at("name")}, {"reward", collection.at("reward")}});
    }
    return {{"success", true}, {"collection", CollectionAnswer(request, collection)}};
}

const ChoiceOf knownReward(NotificationType::CollectionFinished,
                           [](Request& request, const JsonObject& parameters, const Json&) {
                               // The message carries "reward" under the same name as the
                               // collection does, so the same function reads the card's number
                               // from both.
                               AddCards(request, RewardOfCollection(parameters), 1);
                           });

}  // namespace

static const Answers knownTaskCollections([](Calls& calls) {
    calls.Add("taskCollection", "getTaskCollections", TaskCollections);
    calls.Add("taskCollection", "init", BeginCollection);
    calls.Add("taskCollection", "assumeTaskFinish", FinishTask);
    calls.Add("taskCollection", "assumeFinish", FinishCollection);
});

}  // namespace DevServer
