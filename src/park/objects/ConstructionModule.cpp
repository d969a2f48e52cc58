/*
 * Runs a building's construction from the player's side: the remaining time over it, its look, and
 * the free acceleration by pin or menu button. UpdateSimulation compares the record with what is
 * shown and brings pin, text and look into line, so it can be called at any time, and
 * CommitPinAction does so right after shortening the time. An acceleration changes the local
 * record first and is queued for the back end. The answer either brings a record that replaces the
 * local values, or the change is undone.
 */
#include "park/objects/ConstructionModule.h"

#include <cmath>

#include "backend/Statistics.h"
#include "core/DateUtils.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "core/SoundManager.h"
#include "park/model/ExecutionBatchManager.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ModuleOf.h"
#include "park/model/ObjectModules.h"
#include "park/model/RenderModules.h"
#include "park/model/SpatialModule.h"
#include "park/objects/BuildingDataProvider.h"
#include "park/view/InputManager.h"
#include "park/view/effects/FloatingTexts.h"
#include "park/view/menu/ContextMenuBase.h"

namespace Verantis::Pavilo {

// What is left of the construction, over the building.
class ConstructionTime : public IScrollingMessageStateProvider {
public:
    ConstructionTime(std::shared_ptr<VOBuilding> data, GameEntity& building)
        : data(std::move(data)), building(&building) {}
    std::string Text() override {
        // Clamped at 0, so that a construction whose time has run out doesn't count into the
        // negative. Without a completion time it shows 0 as well.
        const double left = data->CompletionTime ? std::max(0.0, data->CompletionTime->Remaining()) : 0;
        std::string time = DateUtils::TimeSpanString(left, true);
        if (!ExplainsHammer()) return time;
        // When the building is nearly done the text doesn't speak of a part; both texts get the
        // time and the bonus.
        return Loca::Get(data->IsNearlyDone() ? "building_tap_hammer" : "building_tap_hammer_in_part",
                         {{"time", time}, {"bonus", DateUtils::DurationString(VOBuilding::AccelerationBonus)}});
    }
    Pavilo::Cell Cell() const override { return building->Spatial->Anchor(); }  // Also while the player holds it.
    std::string Icon() const override { return "sanduhr"; }
    std::optional<int> FontSize() const override { return 26; }

private:
    // Until the player is used to it: many think that it costs diamonds.
    bool ExplainsHammer() const {
        // The hint shows while the statistic stands at 0 to 3 and is gone from the fourth
        // acceleration on.
        constexpr int64_t TimesToLearn = 4;
        return data->MayAccelerate() && Service<IInstanceManager>()->IsOwn() &&
               Service<InputManager>()->IsDefaultInputMode() &&
               Service<IStatistics>()->GetStatValue(StatisticTypes::AcceleratedBuildings) < TimesToLearn;
    }

    std::shared_ptr<VOBuilding> data;
    Ref<GameEntity> building;  // Its end is that of the text.
};

ConstructionModule::ConstructionModule(std::shared_ptr<VOBuilding> data, ExecutionBatchManager* batches)
    : data(std::move(data)), batches(batches) {}

GameEntityPointer ConstructionModule::GetEntity() { return Owner ? Owner->shared_from_this() : nullptr; }

// The park opens before its first tick.
void ConstructionModule::OnOwnerSet() {
    if (data->UnderConstruction()) Owner->Renderer->State = UnderConstruction;
}

void ConstructionModule::UpdateSimulation() {
    const bool running = data->UnderConstruction();
    if (auto* pins = Owner->GetModule<PinModule>()) {
        // While building goes on but no acceleration is allowed, the pin is left as it is;
        // CommitPinAction has hidden it by then.
        if (running && data->MayAccelerate()) pins->ShowPin(Pin);
        if (!running) pins->HidePin(Pin);
    }
    // A text still standing over a building that is done means that it was finished since the last
    // update. This must come before ShowTime, which clears that text, or the message would never
    // appear. A building that was done from the start has no text and so says nothing.
    if (time && !running && Service<IInstanceManager>()->IsOwn()) {
        Service<IMessageBus>()->Publish(
            ShowScrollingMessageMessage(this, "building_is_ready", Color{1, 1, 1, 1}, Owner->Spatial->Anchor()));
    }
    ShowTime(running);
    CheckState();
}

void ConstructionModule::ShowTime(bool shown) {
    // Called on every update, so it acts when the wish differs from what is there. Otherwise each
    // tick would publish another text.
    if (shown == (time != nullptr)) return;
    // The member is emptied before the text is killed, so time is null again whatever Kill sets
    // off.
    if (!shown) return std::exchange(time, nullptr)->Kill();
    time = std::make_shared<ConstructionTime>(data, *Owner);
    constexpr Color White{1, 1, 1, 1};
    constexpr float NoTime = -1;
    Service<IMessageBus>()->Publish(ShowScrollingMessageMessage(this, time, White, White, 0, NoTime, {0, -60}));
}

void ConstructionModule::CheckState() {
    // The order matters: construction hides any other look, and a museum picks its own by its
    // level, so it must be asked before the plain look is set.
    if (data->UnderConstruction()) return Owner->SetLook(UnderConstruction);
    if (auto* museum = Owner->GetModule<MuseumDataProvider>()) return museum->RefreshState();
    Owner->SetLook("");
}

// --- Faster, for free

void ConstructionModule::CommitPinAction(const std::string& pin) {
    // Pin and menu button both end up here, and either may come late, so the conditions are
    // checked once more.
    if (pin != Pin || !data->UnderConstruction() || !data->MayAccelerate()) return;
    // If the answer carries data, TakeOver hands that record to the provider, and adding the bonus
    // again would falsify it. Without data the bonus goes back onto the remaining time and the
    // wait for the next acceleration drops to 0.
    const auto undo = [this](const ExecutionBatchResult& result) {
        if (result.Data || !data->CompletionTime) return;
        data->CompletionTime->Add(VOBuilding::AccelerationBonus);
        data->AccelerationTime = DeltaTime(0);
    };
    const auto count = [](const auto&) { CountStatistic(StatisticTypes::AcceleratedBuildings); };
    batches->LazyBatch.Add(this, {Acceleration, {{"id", data->Id}}, count, undo});
    data->AccelerationTime = DeltaTime(VOBuilding::AccelerationInterval);
    data->CompletionTime->Add(-VOBuilding::AccelerationBonus);
    if (auto* sound = Owner->GetModule<SoundModule>()) sound->PlaySound(Sounds::AccelerateBuilding);
    if (auto* pins = Owner->GetModule<PinModule>()) pins->HidePin(Pin);
    // Refreshes text, pin and look without waiting for the next tick. If the bonus has ended the
    // construction, this also announces it, so the message about the acceleration below is left
    // out.
    UpdateSimulation();
    if (!data->UnderConstruction()) return;  // It has said so.
    Service<IMessageBus>()->Publish(ShowScrollingMessageMessage(this, "pin_action_scrollingmessage_accelerate_build",
                                                                Color{1, 1, 1, 1}, Owner->Spatial->Anchor()));
}

// The back end knows better how long it takes.
void ConstructionModule::TakeOver(const ExecutionBatchResult& result) {
    if (auto* provider = ModuleOf<ParkObjectDataProvider>(Owner)) {
        provider->UpdateData(result.Data);
    }
}

std::vector<ContextMenuButtonConfig> ConstructionModule::GetButtonConfig() {
    if (!data->UnderConstruction()) return {};
    const bool allowed = data->MayAccelerate();
    const double wait = data->AccelerationTime ? std::max(0.0, data->AccelerationTime->Remaining()) : 0;
    // Rounded up, so that a started minute counts in full: 61 seconds give 2 minutes, and 0
    // appears when nothing is left to wait.
    const std::string minutes = std::to_string(static_cast<int>(std::ceil(wait / 60)));
    const char* toolTip =
        allowed ? "tt_context_menu_construction_accelerate_active" : "tt_context_menu_construction_accelerate_inactive";
    return {{.Icon = ContextMenuIcons::Accelerate,
             .ClickDelegate = [this](auto&) { CommitPinAction(Pin); },
             .Enabled = allowed,
             .ToolTip = Loca::Get(toolTip, {{"amount", minutes}}),
             .ClickWhileDisabledDelegate =
                 [](ContextMenuButton& button) { button.ExplainInPopup("fertigstellen_farbig_gross"); }}};
}

std::vector<ContextMenuBaseButtonConfig> ConstructionModule::GetBaseButtonConfigs() {
    auto* building = Owner->GetModule<BuildingDataProvider>();
    // Once the building stands, its own provider decides on the base buttons; until then, or
    // without such a provider, those for a construction apply.
    if (building && !data->UnderConstruction()) return building->GetBaseButtonConfigs();
    return BaseButtonsOf("construction");
}

}  // namespace Verantis::Pavilo
