// Tasks about breeding, and about setting animals free.
#include "backend/Statistics.h"
#include "breeding/BreedingWindowAction.h"
#include "cards/ICardManager.h"
#include "cards/ShopWindowAction.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "park/definitions/IFactoryManager.h"
#include "park/objects/KindFactories.h"
#include "tasks/TaskTriggers.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Pavilo {

class ShopWindow;

namespace {

// "breed:lion:2" names a species, "breed:2" does not.
bool NamesSpecies(const TaskText& text) { return text.Parts.size() == 3; }

// Throws instead of returning null, so callers use the result unchecked. Ask NamesSpecies first:
// in "breed:2" the first parameter is the number, which would be looked up as a species.
std::shared_ptr<VOAnimalsTemplate> SpeciesOf(const TaskText& text) {
    const auto* animals = Service<IFactoryManager>()->GetFactory<AnimalFactory>();
    auto species = animals->Templates.GetTemplateByType(text.Parameter(1));
    if (!species) throw std::invalid_argument("nobody knows the species of the task " + text.Text);
    return species;
}
int CardOfSpecies(const TaskText& text) { return SpeciesOf(text)->CardId; }

class BreedingTasks : public Object, public ITaskHandler {
public:
    BreedingTasks(ITaskFactory* tasks, IStatistics* statistics) : statistics(statistics) {
        tasks->RegisterTaskHandler(this);
    }

    TaskPointer CreateTask(const TaskText& text, float startCount, float startProgress) override {
        // Holds its surroundings by reference and is used only inside this call. The count
        // functions passed to it live on in the task, so they copy what they need and keep just
        // the handler's pointer.
        const auto counting = [&](const char* action, GameTask::Count count) {
            auto task = std::make_shared<GameTask>(text.Target, startCount, startProgress, std::move(count));
            task->AddTrigger(TaskTriggers::StatAction(action));
            return task;
        };
        if (text.Type() == "breedrace") {  // So many different species.
            return counting(AnimalActions::Bred,
                            [this] { return static_cast<float>(statistics->GetActionSetAmount(AnimalActions::Bred)); });
        }
        // "breedrace" has to be dealt with above, because IsMine doesn't include it.
        if (!IsMine(text)) return nullptr;
        const bool isBreeding = text.Type() == "breed";
        if (!NamesSpecies(text)) {
            // Without a species one running total is enough, and the trigger watches that same
            // statistic. With a species the count is asked by action and species, so the trigger
            // listens to the action.
            const char* statistic = isBreeding ? StatisticTypes::Breed : StatisticTypes::Releases;
            auto task = std::make_shared<GameTask>(text.Target, startCount, startProgress,
                                                   [this, statistic] { return statistics->GetStatValue(statistic); });
            task->AddTrigger(TaskTriggers::StatisticChanged(statistic));
            return task;
        }
        const char* action = isBreeding ? AnimalActions::Bred : AnimalActions::Released;
        // The species is looked up now and its id copied: an unknown name fails when the task is
        // created, not at some later count.
        return counting(action, [this, action, species = SpeciesOf(text)->Id] {
            return static_cast<float>(statistics->GetActionAmount(action, species));
        });
    }

    std::function<void()> CreateTaskAction(const TaskText& text) override {
        const bool isBreeding = text.Type() == "breed" || text.Type() == "breedrace";
        // Covers "breed:2" and "breedrace:3". "release:2" falls through to the next line and gets
        // no action, as no card can be shown for it.
        if (isBreeding && !NamesSpecies(text)) return [this] { OpenBreedingWindow(this, nullptr); };
        if (!IsMine(text) || !NamesSpecies(text)) return {};
        const CardPointer card = Service<ICardManager>()->GetCard(CardOfSpecies(text));
        if (isBreeding) return [this, card] { LeadToBreeding(this, card); };
        const auto action = std::make_shared<ShopWindowAction>(card);
        // The card is settled when the action is made, but the way back only at the tap, since it
        // depends on where the player is then. Repeated taps share one action object and overwrite
        // its Back.
        return [this, action] {
            action->Back = Navigator::WayBack();
            Service<IMessageBus>()->Publish(OpenWindow<ShopWindow>(this, action));
        };
    }

    void SetIcon(GameTask& task, const TaskText& text) override {
        // 0 stands for no card. Breeding tasks then show the fodder, while a release task keeps
        // the icon it had.
        const int card = IsMine(text) && NamesSpecies(text) ? CardOfSpecies(text) : 0;
        if (card != 0) {
            task.Icon = {.CardId = card};
        } else if (text.Type() == "breed" || text.Type() == "breedrace") {
            task.Icon = {"breeding_fodder"};
        }
    }

private:
    static bool IsMine(const TaskText& text) { return text.Type() == "breed" || text.Type() == "release"; }
    IStatistics* statistics;
};

}  // namespace

static const Offer<BreedingTasks> offerBreedingTasks;

}  // namespace Verantis::Pavilo
