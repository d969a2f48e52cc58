/*
 * Lets plants dry out with each simulation step and be watered again by the player, by staff or by
 * friends. The water level in the shared record drives everything: at 0 or below the pin appears
 * and the gardening job is open. DoJob goes through CommitPinAction just as a tap on the pin does,
 * so both fill the level at once, show the experience gained and queue the action, with a callback
 * that restores the old level.
 */
#include "park/objects/DecorationModule.h"

#include <algorithm>
#include <cmath>

#include "backend/IGameConstants.h"
#include "backend/Statistics.h"
#include "core/ServiceLocator.h"
#include "core/SoundManager.h"
#include "park/model/ExecutionBatchManager.h"
#include "park/model/ModuleOf.h"
#include "park/model/ObjectModules.h"
#include "park/model/ParkAnswers.h"
#include "park/model/SpatialModule.h"

namespace Verantis::Pavilo {

void DecorationModule::CommitPinAction(const std::string& pin) {
    // A decoration with the id 0 can't be named to the back end; ShowThirst gives it no pin
    // either.
    if (pin != WaterPin || data->Id == 0) return;
    if (auto* pins = Owner->GetModule<PinModule>()) pins->HidePin(WaterPin, {{}, EffectType::PinEffectWater});
    const float before = std::exchange(data->CurrentWater, 100.0F);
    const float factor = std::max(1.0F, Const::GetNumberOr("xp_water_plants_factor", 1));
    // Half of NeedXp times the factor, rounded up: a NeedXp of 5 with factor 1 gives 2.5 and so 3.
    // A factor below 1 counts as 1.
    const int experience = static_cast<int>(std::ceil(factor * static_cast<float>(objectTemplate->NeedXp) * 0.5F));
    ShowEffectMessage gain(this, EffectType::XpGainEffect, Owner->Spatial->Anchor(), experience);
    gain.Action = batches->LazyBatch.AddToMany(this, action, data->Id, {}, [this, before] {
        // The lower value wins: with -2 before and 97 by now it goes back to -2, and the pin
        // returns.
        data->CurrentWater = std::min(before, data->CurrentWater);
        ShowThirst();
    });
    Service<IMessageBus>()->Publish(gain);
    PlayWaterSound();
}

void DecorationModule::TakeHelp(const VODecoration& record) {
    // The record may be older than a watering done here, so help can raise the level but not lower
    // it.
    data->CurrentWater = std::max(data->CurrentWater, record.CurrentWater);
    auto* pins = ModuleOf<PinModule>(Owner);
    if (pins && data->CurrentWater > 0) pins->HidePin(WaterPin);
}

void DecorationModule::AdvanceSimulation(const ParkState& state) {
    // The level may fall below 0, which counts as dry just like 0.
    data->CurrentWater -= static_cast<float>(state.Data().PlantDecay);
    ShowThirst();
}

void DecorationModule::ShowThirst() {
    auto* pins = ModuleOf<PinModule>(Owner);
    if (pins && data->Id > 0 && data->CurrentWater <= 0) pins->ShowPin(WaterPin);
}

bool DecorationModule::HasJob(JobType job) const {
    return Owner && job == JobType::Gardening && data->CurrentWater <= 0 &&
           objectTemplate->Type == DecorationType::Plant;
}

void DecorationModule::DoJob(JobType job) {
    if (HasJob(job)) CommitPinAction(WaterPin);
}

std::vector<FriendTask> DecorationModule::GetPotentialFriendJobs() {
    // Offered for any plant, dry or not.
    if (objectTemplate->Type != DecorationType::Plant) return {};
    return {{"water", GetEntity(), {{}, EffectType::PinEffectWater}, [this] { PlayWaterSound(); }}};
}

// Plants in enclosures don't count.
void DecorationModule::ActionDone(const ExecutionBatchResult& result) {
    if (result.Action != "handleDecorations") return;
    // The number comes from the answer, which lists the decorations that were handled, and not
    // from what was asked for.
    const auto watered = static_cast<float>(result.Objects["decorations"].Size());
    if (watered > 0) CountStatistic(StatisticTypes::PlantsWatered, watered);
}

void DecorationModule::PlayWaterSound() const {
    if (auto* sound = Owner->GetModule<SoundModule>()) sound->PlaySound(Sounds::HandleWater);
}

}  // namespace Verantis::Pavilo
