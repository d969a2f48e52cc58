// What the player has done so far, counted between the answers of the back end.
#include <algorithm>
#include <map>

#include "backend/Statistics.h"
#include "backend/UserService.h"
#include "core/Initializer.h"
#include "core/ServiceManager.h"
#include "engine/base/Contains.h"
#include "park/definitions/IFactoryManager.h"
#include "park/model/ExecutionBatchManager.h"
#include "park/objects/AnimalNeeds.h"
#include "park/objects/KindFactories.h"
#include "tasks/TaskTriggers.h"

namespace Verantis::Pavilo {

namespace {

// --- The numbers

// What the player does for it in the park, as the back end calls it. Empty: nothing of that kind.
std::string ActionFor(const std::string& statistic) {
    // The names on the right are those under which FollowPlayer counts unanswered steps in the
    // batch.
    static const std::map<std::string, const char*> actions{
        {StatisticTypes::AcceleratedBuildings, "accelerateBuilding"},
        {StatisticTypes::AnimalsCleaned, AnimalNeed::Care.Action},
        {StatisticTypes::AnimalsEntertained, AnimalNeed::Fun.Action},
        {StatisticTypes::AnimalsFed, AnimalNeed::Food.Action},
        {StatisticTypes::CollectedMoney, "collectBuilding"},
        {StatisticTypes::CollectedMoneyPark, "collectPark"},
        {StatisticTypes::EmptiedTrashcans, "emptyDustbin"},
        {StatisticTypes::PlantsWatered, "handleDecorations"},
        {StatisticTypes::TrashPicked, "collectWaste"}};
    const auto action = actions.find(statistic);
    return action == actions.end() ? "" : action->second;
}

// Keeps a local copy of the back end's statistics and builds tasks that count on them. A full
// answer replaces the copy, a single answer or a local change goes through SetStat, and tasks read
// their sums from it. Actions counted by id are left to the registered providers.
class Statistics : public InitializableService, public IStatistics, public ITaskHandler {
public:
    Statistics(UserService* userService, IMessageBus* bus, ITaskFactory* tasks)
        : InitializableService(bus), userService(userService) {
        tasks->RegisterTaskHandler(this);
    }

    InitPriority Priority() const override { return InitPriority::PreInit; }

    bool HasStat(const std::string& name) const override { return stats.contains(name); }
    // Gives 0 for an unknown name; only HasStat tells that from a real 0.
    float GetStatValue(const std::string& name) const override {
        const auto found = stats.find(name);
        return found == stats.end() ? 0 : found->second;
    }
    void SetStat(const std::string& name, float value) override {
        // Changes the local copy and tells the bus, even when the value is the same. Nothing is
        // sent to the back end from here, and the next full answer replaces it.
        stats[name] = value;
        bus->Publish(StatisticChangedMessage(this, name, value));
    }
    // An unknown statistic starts from 0, so adding 2 gives 2.
    void IncrementStat(const std::string& name, float amount) override { SetStat(name, GetStatValue(name) + amount); }
    void RefreshStat(const std::string& name) override { userService->getStatistic("", name); }
    void RefreshStatistics() override { userService->getStatistics(); }

    void AddActionProvider(IStatActionProvider* provider) override {
        // A provider entered twice would get each progress twice in the loop of InitializeSelf.
        // The pointers aren't owned.
        if (!Contains(providers, provider)) providers.push_back(provider);
    }
    int GetActionAmount(const std::string& action, int id) const override {
        const IStatActionProvider* provider = ProviderOf(action);
        return provider ? provider->GetActionAmount(action, id) : 0;
    }
    int GetActionSetAmount(const std::string& action) const override {
        const IStatActionProvider* provider = ProviderOf(action);
        return provider ? provider->GetActionSetAmount(action) : 0;
    }

    void AddTaskStat(const std::string& taskType, const std::vector<std::string>& statistics) override {
        // Replaces an earlier list for the same type. It has to be called before CreateTask, which
        // returns null for a type it doesn't find here.
        taskStats[taskType] = statistics;
    }
    TaskPointer CreateTask(const TaskText& text, float startCount, float startProgress) override {
        const auto counted = taskStats.find(text.Type());
        if (counted == taskStats.end()) return nullptr;
        // The names are copied into the function, so a later AddTaskStat doesn't change tasks that
        // exist. The sum is worked out anew on each call: statistics of 3 and 4 give 7. It reads
        // through this object, which must outlive the task's use of it.
        const auto sum = [this, names = counted->second] {
            float value = 0;
            for (const std::string& name : names) value += GetStatValue(name);
            return value;
        };
        auto task = std::make_shared<GameTask>(text.Target, startCount, startProgress, sum);
        // One trigger for each statistic, since a change of any of them changes the sum.
        for (const std::string& name : counted->second) task->AddTrigger(TaskTriggers::StatisticChanged(name));
        FollowPlayer(*task, counted->second);
        return task;
    }

protected:
    void InitializeSelf() override {
        Listen(userService->getStatistics.OnComplete, [this](const OrderedMap<std::string, float>& answer) {
            // Clearing first drops statistics that the answer no longer names. One message is sent
            // for the whole answer instead of one for each value.
            stats.clear();
            for (const auto& [name, value] : answer) stats[name] = value;
            bus->Publish(StatisticsReceivedMessage(this));
        });
        StartedWith(userService->getStatistics);
        Listen(userService->getStatistic.OnComplete, [this](const Json& answer) {
            SetStat(answer["field"].Text(), static_cast<float>(answer["value"].Number()));
        });
        Listen<UpdateStatActionMessage>([this](const UpdateStatActionMessage& message) {
            // Progress goes to each provider that knows the action, while reading asks only the
            // first one.
            for (IStatActionProvider* provider : providers) {
                if (!provider->ProvidesAction(message.Action)) continue;
                provider->ProgressAction(message.Action, message.CardId, message.Progress);
            }
            // Sent after the providers have counted, so that listeners read the new amounts.
            bus->Publish(StatActionChangedMessage(this, message.Action));
        });
        // Comes last, when the listeners for the answer are in place.
        RefreshStatistics();
    }
    void DeInitializeSelf() override { stats.clear(); }

private:
    // Each step shows at once, and the last one hurries to the back end.
    static void FollowPlayer(GameTask& task, const std::vector<std::string>& statistics) {
        std::vector<std::string> actions;
        std::ranges::transform(statistics, std::back_inserter(actions), ActionFor);
        std::erase(actions, "");
        // When no statistic of the task belongs to an action in the park, it follows the
        // statistics alone, without a look at the batch.
        if (actions.empty()) return;
        const Service<ExecutionBatchManager> batches;
        // Steps still on their way count on top of the statistics: two unanswered feedings and one
        // cleaning give 3 for a task that counts both.
        task.Unanswered = [batches, actions] {
            int count = 0;
            for (const std::string& action : actions) count += batches->LazyBatch.CountUnanswered(action);
            return static_cast<float>(count);
        };
        // Looks at the task after each addition to the batch. The function holds a plain reference
        // and doesn't keep the task alive.
        batches->LazyBatch.Added.Connect(&task, [&task, batches](auto*) {
            if (task.WillFinish()) batches->Hurry();
        });
    }
    const IStatActionProvider* ProviderOf(const std::string& action) const {
        // The order of registration decides when several providers know the same action.
        const auto found =
            std::ranges::find_if(providers, [&](const auto* provider) { return provider->ProvidesAction(action); });
        return found == providers.end() ? nullptr : *found;
    }

    UserService* userService;
    std::map<std::string, float> stats;
    std::vector<IStatActionProvider*> providers;
    std::map<std::string, std::vector<std::string>> taskStats;  // By the type of the task.
};

// --- What was done with each species

class AnimalActionProvider : public InitializableService, public IStatActionProvider {
public:
    AnimalActionProvider(IMessageBus* bus, UserService* userService, IStatistics* statistics,
                         IFactoryManager* factories)
        : InitializableService(bus), userService(userService), factories(factories) {
        // From here on, Statistics passes questions about these actions to this object.
        statistics->AddActionProvider(this);
    }

    bool ProvidesAction(const std::string& action) const override {
        return action == AnimalActions::Bred || action == AnimalActions::Released;
    }
    // Takes the animal's own id, not that of its card. An animal or action without an entry gives
    // 0.
    int GetActionAmount(const std::string& action, int animalId) const override {
        const auto animal = counts.find(animalId);
        if (animal == counts.end()) return 0;
        const auto count = animal->second.find(action);
        return count == animal->second.end() ? 0 : count->second;
    }
    int GetActionSetAmount(const std::string& action) const override {
        // Counts species, not deeds: three releases of one species and one of another give 2.
        // Entries that stand at 0 are left out.
        return static_cast<int>(std::ranges::count_if(
            counts, [&](const auto& animal) { return GetActionAmount(action, animal.first) > 0; }));
    }
    // News of a birth come again when the player hasn't read them: only the back end has counted each once.
    void ProgressAction(const std::string& action, int cardId, int progress) override {
        if (action == AnimalActions::Bred) return userService->getAnimalActions();
        // Progress comes with the id of a card, but counts are kept by the animal's id, as in the
        // back end's answer. A card without an animal changes nothing.
        const TemplatePointer animal = factories->GetFactory<AnimalFactory>()->GetTemplateByCardID(cardId);
        // A missing entry is created at 0 before the progress is added.
        if (animal) counts[animal->Id][action] += progress;
    }

protected:
    void InitializeSelf() override {
        Listen(userService->getAnimalActions.OnComplete, [this](const auto& animals) {
            counts.clear();
            for (const auto& animal : animals) {
                // Each entry is a flat map in which the animal's id lies beside its counts:
                // animal_id 12 with a 2 for some action gives counts[12][action] = 2. The id
                // itself must not be stored as an action, and an entry without one is passed over.
                const int* id = animal.Find("animal_id");
                for (const auto& [action, count] : animal) {
                    if (id && action != "animal_id") counts[*id][action] = count;
                }
            }
            // ProgressAction only asks for new counts after a birth; this message tells that they
            // have come.
            bus->Publish(StatActionChangedMessage(this, AnimalActions::Bred));
        });
        StartedWith(userService->getAnimalActions);
        userService->getAnimalActions();
    }
    void DeInitializeSelf() override { counts.clear(); }

private:
    UserService* userService;
    IFactoryManager* factories;
    std::map<int, std::map<std::string, int>> counts;  // By the animal, then by the action.
};

}  // namespace

static const Offer<IStatistics, Statistics> offerStatistics;
static const Offer<IStatActionProvider, AnimalActionProvider> offerActions;

}  // namespace Verantis::Pavilo
