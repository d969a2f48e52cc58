/*
 * Fills the till with the park's income as simulated time passes, shows a pin once enough lies
 * there, and takes the money out when the player taps the pin or the menu's button. The shared
 * state is park.Money: the simulation and ParkMoneyAddedMessage raise it, Collect empties it, and
 * each rise is followed by RefreshPin so that the pin agrees. Collecting empties the till at once
 * and leaves the request to a batch, with a callback that can return the sum. The screen offers
 * videos through the same kind of pin and keeps no state.
 */
#include "park/objects/ParkEntranceModule.h"

#include <algorithm>
#include <limits>

#include "backend/IGameConstants.h"
#include "backend/IUserManager.h"
#include "backend/Statistics.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "core/SoundManager.h"
#include "engine/draw/Text.h"
#include "park/model/EffectMessages.h"
#include "park/model/ExecutionBatchManager.h"
#include "park/model/ModuleOf.h"
#include "park/model/ParkAnswers.h"
#include "park/model/ParkMessages.h"
#include "park/model/ParkSimulator.h"
#include "park/model/SpatialModule.h"
#include "park/objects/ObjectRewards.h"
#include "park/view/menu/ContextMenuBase.h"
#include "services/IAdsManager.h"

namespace Verantis::Pavilo {

namespace {

// Coins on their way from the till to the balance. The entrance may be rebuilt before the back end answers.
class Collection : public Object, public IExecutionBatchTarget {
public:
    Collection(GameEntityPointer entrance, int amount) : entrance(std::move(entrance)), amount(amount) {}
    GameEntityPointer GetEntity() override { return entrance; }
    void ActionDone(const ExecutionBatchResult&) override { CountStatistic(StatisticTypes::CollectedMoneyPark); }
    void ActionFailed(const ExecutionBatchResult&) override {}
    // Goes over the bus and not to the entrance it came from, so that the module listening by then
    // takes the money and refreshes its own pin.
    void PutBack() { Service<IMessageBus>()->Publish(ParkMoneyAddedMessage(this, amount)); }

private:
    const GameEntityPointer entrance;
    const int amount;
};

}  // namespace

// Without the constant a single coin is enough.
static int EnoughInTill() { return Const::GetWholeOr("park_money_pin_cap", 1); }

ParkEntranceModule::ParkEntranceModule(VOPark& park) : park(park) {
    Service<IMessageBus>()->Subscribe<ParkMoneyAddedMessage>(this, [this](const ParkMoneyAddedMessage& message) {
        this->park.Money += message.Amount;
        RefreshPin();
    });
}

// Larger parks have larger tills.
void ParkEntranceModule::AdvanceSimulation(const ParkState& state) {
    constexpr float AnySum = std::numeric_limits<float>::infinity();
    // With a cap of 500 and two expansions the till holds 1500: 1400 and 20 minutes at 10 each
    // would make 1600, so it stops at 1500. If a reward has brought it to 1700, the outer max
    // keeps it there. Without the constant there is no limit.
    const float most = Const::GetNumberOr("park_money_cap", AnySum) * static_cast<float>(park.Expansions + 1);
    const float money = static_cast<float>(park.Money) + state.Data().ParkIncome * state.Minutes;
    park.Money = std::max(park.Money, static_cast<int>(std::min(most, money)));  // What a reward brought stays.
    RefreshPin();
}

// After a night it holds more than all the stalls.
void ParkEntranceModule::RefreshPin() {
    constexpr int Much = 1000;
    constexpr float LargeSign = 1.6F;
    auto* pins = ModuleOf<PinModule>(Owner);
    if (!pins) return;
    pins->Scale = park.Money >= Much ? LargeSign : 1;
    // The pin's threshold grows with the park, the menu's does not: at 100 and two expansions the
    // pin waits for 300, while the button is enabled from 100.
    EnoughInTill() * (park.Expansions + 1) <= park.Money ? pins->ShowPin(MoneyPin) : pins->HidePin(MoneyPin);
}

void ParkEntranceModule::CommitPinAction(const std::string& pin) {
    if (pin == MoneyPin) Collect();
}

void ParkEntranceModule::Collect() {
    if (auto* pins = Owner->GetModule<PinModule>()) pins->HidePin(MoneyPin, {{}, EffectType::MoneyGainEffect});
    Service<ISoundManager>()->PlaySound(Sounds::CollectMoney);
    // Emptied before the request is queued, so that a second tap can't collect the same coins. The
    // callback adds the amount and doesn't restore the old sum: if 300 were taken and 20 have come
    // in since, the till ends at 320.
    const int amount = std::exchange(park.Money, 0);
    const auto collection = std::make_shared<Collection>(Owner->shared_from_this(), amount);
    const auto putBack = [collection](const auto&) { collection->PutBack(); };  // It lives as long as the action.
    ShowEffectMessage gain(this, EffectType::MoneyGainEffect, Owner->Spatial->Anchor(), amount);
    gain.Action = Service<ExecutionBatchManager>()->LazyBatch.Add(collection.get(),
                                                                  {"collectPark", {{"id", park.Id}}, {}, putBack});
    Service<IMessageBus>()->Publish(gain);
}

// --- Its menu

std::vector<ContextMenuButtonConfig> ParkEntranceModule::GetButtonConfig() {
    // Decides how the button looks when the menu asks. A click on the disabled button runs the
    // same delegate, which reads the till again and explains if there is still too little.
    const bool enough = EnoughInTill() <= park.Money;
    const auto collect = [this](auto&) { CollectIfWorthwhile(); };
    return {{.Icon = ContextMenuIcons::Money,
             .ClickDelegate = collect,
             .Enabled = enough,
             .ToolTip = enough ? Loca::Get("tt_context_menu_park_collect_money", {{"amount", park.Money}})
                               : EmptyTillText(park.Money, EnoughInTill()),
             .ClickWhileDisabledDelegate = collect}};
}

// It may have been collected by its pin while the menu was open.
void ParkEntranceModule::CollectIfWorthwhile() {
    EnoughInTill() <= park.Money ? Collect() : ExplainEmptyTill(*this, park.Money, EnoughInTill());
}

std::vector<ContextMenuBaseButtonConfig> ParkEntranceModule::GetBaseButtonConfigs() {
    using enum ContextMenuBaseButtonConfig::BaseButtonType;
    return {{.Type = Remove, .Hide = true}, {.Type = Move, .Hide = true}, {.Type = Flip, .Hide = true}};
}

std::string ParkEntranceModule::GetName() const {
    const auto* user = Service<IUserManager>()->User();
    const std::string name = Loca::Get("zoo_default_name", {{"username", user ? WithoutMarkup(user->Username()) : ""}});
    return NameWithIncome(name, Service<ParkSimulator>()->GetCurrentParkState().Data().ParkIncome);
}

// --- The screen

void VideoAdScreenModule::UpdateSimulation() {
    auto* pins = ModuleOf<PinModule>(Owner);
    const Service<IAdsManager> ads;
    if (!pins || !ads) return;
    ads->OffersVideos() ? pins->ShowPin(VideoPin) : pins->HidePin(VideoPin);
}

void VideoAdScreenModule::CommitPinAction(const std::string& pin) {
    if (pin == VideoPin) OnEntityClicked();
}

void VideoAdScreenModule::OnEntityClicked() const {
    if (const Service<IAdsManager> ads; ads) ads->OnShowVideoAdPopup();
}

}  // namespace Verantis::Pavilo
