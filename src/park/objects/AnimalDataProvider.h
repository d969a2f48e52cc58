#pragma once

#include <map>
#include <string>
#include <vector>

#include "park/life/FriendJobs.h"
#include "park/life/JobProvider.h"
#include "park/model/EntityModules.h"
#include "park/model/ParkSimulator.h"
#include "park/model/PinModule.h"
#include "park/objects/AnimalNeeds.h"
#include "park/objects/ResidentDataProvider.h"
#include "park/view/menu/ContextMenu.h"

namespace Verantis::Pavilo {

class EnclosureContainerModule;

// An animal gets hungry, dirty and bored, says so by pins, and is looked after by the player or by keepers.
class AnimalDataProvider : public ResidentDataProvider<VOAnimalsTemplate, VOAnimal>,
                           public IPinActionHandler,
                           public ISimulationListener,
                           public IJobProvider,
                           public IFriendJobProvider,
                           public IContextMenuButtonProvider,
                           public IContextMenuSmileyProvider,
                           public IContextMenuSpecialButtonProvider,
                           public IContextMenuGenderProvider,
                           public ICanCancelEntityRemoval {
public:
    static constexpr const char* DnaPin = "dna";

    AnimalDataProvider(GameEntityType type, const std::shared_ptr<VOAnimalsTemplate>& objectTemplate,
                       const std::shared_ptr<VOAnimal>& data, ExecutionBatchManager* batches);

    bool IsBaby() const override { return Template().ParentId.value_or(0) > 0; }
    AnimalGender Gender() const { return Data().Gender; }
    AnimalGender GetGender() const override { return Gender(); }
    // Until the back end has said which it is.
    void SetTempGender(AnimalGender gender);
    void PreviewGender();  // In the player's hand: it looks as it will in the enclosure below it.
    void UpdateData(const Json& record) override;
    void TakeHelp(const VOAnimal& record);  // Friends have looked after it.

    // A baby is of its parents' species.
    const VOAnimalsTemplate& Species() const;
    bool IsSameSpecies(const VOAnimalsTemplate& another) const;
    bool HasUnmetNeeds() const;

    EnclosureContainerModule* Home() const;  // Null: it has none.

    // Its picture walks about in the enclosure. For the game the animal stays where it is.
    Cell SeenAt() const;  // Or soon will be.
    Cell Walked;          // From its own place.

    // --- Needs
    Happiness GetMood() const;
    Happiness GetHappiness() const override { return GetMood(); }
    float CurrentMoodFactor() const;  // How much it adds to the enclosure's attraction.
    bool MayHandleNeed(const AnimalNeed& need, std::optional<float> threshold = {}) const;
    // Something in the enclosure may help: its id, or -1.
    void HandleNeed(const AnimalNeed& need, int enclosureObjectId);
    int FindEnclosureObjectId(EnclosureObjectType type) const;

    void CommitPinAction(const std::string& pin) override;
    void AdvanceSimulation(const ParkState& state) override;
    void UpdateSimulation() override {}
    bool HasJob(JobType job) const override;
    void DoJob(JobType job) override;
    Cell GetJobDirection(Cell from) const override { return DirectionTo(*Owner, from); }
    std::vector<FriendTask> GetPotentialFriendJobs() override;
    void ActionDone(const ExecutionBatchResult& result) override;
    void OnOwnerSet() override;

    // --- Its menu
    std::vector<ContextMenuButtonConfig> GetButtonConfig() override;
    std::vector<ContextMenuBaseButtonConfig> GetBaseButtonConfigs() override;
    ContextMenuButtonConfig GetSpecialButton() override;
    EntityRemovalCancelResult GetCancelResult() const override;

protected:
    std::string DefaultSound() const override;
    void AddCreationData(PlayerAction& action) override;
    virtual void ShowGain(Cell place, int amount, const ExecutionBatch::Unanswered& action);  // Of experience.

private:
    void ShowGender(AnimalGender gender);
    void ShowNeedPins();
    void HideMetNeeds();
    float AverageNeed() const;
    void ShowExperience(const AnimalNeed& need, float restored, const ExecutionBatch::Unanswered& action);
    void ShowDecorationBonus(const AnimalNeed& need, float base, const ExecutionBatch::Unanswered& action);
    void HandleDna(bool byWorker);
    void SetDnaJob(bool value, const EffectConfig& effect = {});
    void ReceiveDna(const Json& data);
    std::vector<AnimalDataProvider*> GrownCompanions() const;
    std::string WhyNotToRemove() const;

    bool hasDnaJob = false;
    std::map<const AnimalNeed*, ExecutionBatch::Unanswered> met;  // By the player, since the game began.
};

}  // namespace Verantis::Pavilo
