/*
 * Runs the park's buildings: earning ones fill a till, bins fill with waste, and a pin appears
 * when there is enough to collect. The player, staff and the menu all end in the same two
 * collecting methods, which empty the local record at once, queue the action and pass along a
 * callback that can put the amount back. A flag remembers whether the building was under
 * construction, so that its end is noticed by comparison and handled once. The museum replaces the
 * menu and takes its look from its level.
 */
#include "park/objects/BuildingDataProvider.h"

#include <algorithm>
#include <cmath>

#include "backend/IGameConstants.h"
#include "backend/Statistics.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "core/SoundManager.h"
#include "park/model/EffectMessages.h"
#include "park/model/ExecutionBatchManager.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ModuleOf.h"
#include "park/model/ParkAnswers.h"
#include "park/model/ParkSimulator.h"
#include "park/objects/ConstructionModule.h"
#include "park/objects/ObjectRewards.h"
#include "store/IPaymentManager.h"
#include "store/StorePayments.h"
#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

// Only the names are needed here, as arguments of OpenWindow.
class EmployeeWindow;
class TradeWindow;
class BreedingWindow;
class MuseumWindow;

namespace {

constexpr float EnoughToCollect = 100;  // Then the shop says so itself.
constexpr Color MoneyColor{1, 0.92F, 0.016F, 1};
constexpr Color WasteColor{0.9F, 0.3F, 0, 1};

// The completion of these types is reported to the back end by HasBeenFinished.
bool IsUnique(BuildingType type) {
    return type == BuildingType::Administration || type == BuildingType::Breeding || type == BuildingType::Transport;
}

}  // namespace

BuildingDataProvider::BuildingDataProvider(GameEntityType type,
                                           const std::shared_ptr<VOBuildingTemplate>& objectTemplate,
                                           const std::shared_ptr<VOBuilding>& data, ExecutionBatchManager* batches)
    : KindDataProvider(type, objectTemplate, data, batches), wasUnderConstruction(data->UnderConstruction()) {}

// --- Income and waste

bool BuildingDataProvider::Earns() const {
    // Food and souvenirs match by kind, so the types that SameKind groups with them earn too,
    // while a toilet has to match exactly.
    return SameKind(Type(), BuildingType::Food) || SameKind(Type(), BuildingType::Souvenir) ||
           Type() == BuildingType::Toilet;
}

void BuildingDataProvider::AdvanceSimulation(const ParkState& state) {
    if (Data().UnderConstruction()) return;
    if (Earns()) Earn(state);
    if (Type() == BuildingType::Trash) FillUp(state);
}

void BuildingDataProvider::Earn(const ParkState& state) {
    if (state.GetBuildingCoverage(Type()) <= 0) return;
    const float most = Template().FullTill();
    // Income counts per minute. With 480 in a till that holds 500, three minutes at 10 would make
    // 510, so it stops at 500.
    Data().Money = std::min(most, Data().Money + state.IncomeOf(Template()) * state.Minutes);
    // The second test serves tills that hold less than 100: one with room for 60 could not reach
    // the first and shows its pin at 60.
    if (Data().Money >= EnoughToCollect || Data().Money >= most) ShowPin(MoneyPin);
}

// What happened while the player was away is to be seen at once.
void BuildingDataProvider::OnOwnerSet() {
    // A building the back end does not know yet, or one still being built, has nothing to show.
    if (!IsServerKnown() || Data().UnderConstruction()) return;
    ShowFullPin();
}

void BuildingDataProvider::ShowFullPin() {
    if (Earns() && Data().Money >= EnoughToCollect) ShowPin(MoneyPin);
    if (Type() == BuildingType::Trash && IsFilledEnoughForPin()) ShowPin(WastePin);
}

void BuildingDataProvider::FillUp(const ParkState& state) {
    const auto most = static_cast<float>(Template().MaxIncome);
    // The modifier is a share of the capacity for each simulation, whatever its minutes. At 0.1 a
    // bin for 200 gains 20 each time.
    Data().Fillage = std::min(most, Data().Fillage + static_cast<float>(state.Data().TrashFillModifier) * most);
    if (IsFilledEnoughForPin()) ShowPin(WastePin);
}

bool BuildingDataProvider::IsFilledEnoughForPin() const {
    constexpr float Share = 0.75F;
    // Strictly more than three quarters: a bin for 200 shows no pin at 150, but does at 151.
    return Data().Fillage > Share * static_cast<float>(Template().MaxIncome);
}

void BuildingDataProvider::CommitPinAction(const std::string& pin) {
    if (pin == MoneyPin) CollectMoney();
    if (pin == WastePin) EmptyDustbin();
}

void BuildingDataProvider::CollectMoney() {
    // Takes the money and empties the till in one step, so a second click before the answer cannot
    // take the same sum again.
    const float money = std::exchange(Data().Money, 0.0F);
    HidePin(MoneyPin, MoneyColor, EffectType::MoneyGainEffect);
    PlaySound(Type() == BuildingType::Toilet ? Sounds::HandleToilet : Sounds::CollectMoney);
    const auto undo = [this, money](const ExecutionBatchResult& result) {
        // Added rather than assigned, because the till may have earned since. If 120 was taken and
        // 5 came in, it holds 125 again.
        if (!result.Data) Data().Money += money;
        ShowFullPin();
    };
    // The statistic sits in a callback of the action, so the click alone does not count it. Both
    // callbacks belong to the queued action, and undo uses this building, which must still exist
    // then.
    const auto action = batches->LazyBatch.Add(
        this, {"collectBuilding", {{"id", Id()}}, [](auto&) { CountStatistic(StatisticTypes::CollectedMoney); }, undo});
    // Rounds to hundredths before the fraction is cut off: 2.996 shows as 3, while 2.99 shows as
    // 2.
    ShowGain(EffectType::MoneyGainEffect, static_cast<int>(std::nearbyint(money * 100) / 100), action);
}

void BuildingDataProvider::EmptyDustbin() {
    // Works like the till: the waste is gone at once and undo adds it to whatever has gathered
    // meanwhile.
    const float waste = std::exchange(Data().Fillage, 0.0F);
    HidePin(WastePin, WasteColor, EffectType::CollectTrash);
    PlaySound(Sounds::EmptyDustbin);
    const auto undo = [this, waste](const ExecutionBatchResult& result) {
        if (!result.Data) Data().Fillage += waste;
        ShowFullPin();
    };
    const auto action = batches->LazyBatch.Add(
        this, {"emptyDustbin", {{"id", Id()}}, [](auto&) { CountStatistic(StatisticTypes::EmptiedTrashcans); }, undo});
    const float experience = waste * Const::GetNumber("xp_per_trash_unit");
    // Rounded up, so a little waste still shows a point. With 30 units at 0.05 each, 1.5 becomes
    // 2.
    ShowGain(EffectType::XpGainEffect, static_cast<int>(std::ceil(experience)), action);
}

void BuildingDataProvider::ShowPin(const char* pin) {
    // A building without a pin module is passed over silently.
    if (auto* pins = ModuleOf<PinModule>(Owner)) pins->ShowPin(pin);
}
void BuildingDataProvider::HidePin(const char* pin, Color color, EffectType effect) {
    if (auto* pins = ModuleOf<PinModule>(Owner)) pins->HidePin(pin, {color, effect});
}
void BuildingDataProvider::ShowGain(EffectType effect, int amount, const ExecutionBatch::Unanswered& action) {
    ShowEffectMessage gain(this, effect, {Data().CellX, Data().CellY}, amount);
    gain.Action = action;
    Service<IMessageBus>()->Publish(gain);
}

// --- Construction

// Only the back end knows how long a new one takes.
void BuildingDataProvider::UpdateData(const Json& record) {
    KindDataProvider::UpdateData(record);
    // The flag is only raised here, never lowered. A new building starts with false, the record
    // brings its construction time, and UpdateSimulation can later notice the end even if this
    // record already says it is finished.
    wasUnderConstruction = wasUnderConstruction || Data().UnderConstruction();
    if (auto* construction = ModuleOf<ConstructionModule>(Owner)) construction->UpdateSimulation();
}

// The back end has to know of the workers' haste before it hears that they are ready.
void BuildingDataProvider::UpdateSimulation() {
    // Returning before the flag is touched keeps the change for a later update.
    if (batches->LazyBatch.CountUnanswered(ConstructionModule::Acceleration) > 0) return;
    const bool underConstruction = Data().UnderConstruction();
    // The exchange stores the new state and yields the old one, so only the step from under
    // construction to finished gets through, and only once.
    if (std::exchange(wasUnderConstruction, underConstruction) && !underConstruction) HasBeenFinished();
}

bool BuildingDataProvider::IsAwaited() const { return IsUnique(Type()) || Type() == BuildingType::Museum; }

void BuildingDataProvider::HasBeenFinished() {
    if (IsAwaited()) {
        Service<IMessageBus>()->Publish(ShowEffectMessage(this, EffectType::SpawnEmployeeEffect, {}, {}, GetEntity()));
    }
    // The museum gets the effect above but sends no request.
    if (!IsUnique(Type())) return;
    batches->ImmediateBatch.Add(this, {.Name = "uniqueBuildingFinished", .Data = {{"id", Id()}}, .ByItself = true});
}

void BuildingDataProvider::CommitEntityRemoval(IPlacementInputMode* placement) {
    // Has to come before the base call, while the building still has its record and pins to
    // collect from.
    if (Earns() && Data().Money >= LeastToCollect()) CollectMoney();  // It would be lost with the shop.
    KindDataProvider::CommitEntityRemoval(placement);
}

// The fee plus a surcharge for each started stretch of hours. With 50 hours left, a stretch of 24,
// an increase of 2 and a fee of 10, 50 / 24 rounds up to 3, which makes 6 + 10 = 16. With no time
// left only the fee remains.
VOPrice FinishPrice(const VOBuilding& building) {
    const double seconds = building.CompletionTime ? std::max(0.0, building.CompletionTime->Remaining()) : 0;
    const double hours = std::ceil(seconds / SecondsOfHour);
    // At least 1, so that the division below cannot meet a zero.
    const double stretch = std::max(1.0F, Const::GetNumber("finish_building_hour_cap"));
    const double more = Const::GetNumber("finish_building_hour_cap_increase") * std::ceil(hours / stretch);
    const VOPrice& fee = Service<IPaymentManager>()->GetBuyOption(BuyOption::FinishBuildingFee);
    return {.Price = static_cast<int64_t>(more) + fee.Price, .Kind = fee.Kind};
}

void BuildingDataProvider::FinishAtOnce() {
    batches->SendLazyBatch();  // The player may have urged the workers on just now.
    // The price is worked out again at the click, so it can be lower than the one in the tooltip
    // if time has passed.
    finishing.Execute(std::make_shared<FinishBuildingRequest>(*this, FinishPrice(Data())));
}

// --- Work for staff, needs of visitors

bool BuildingDataProvider::HasCashierJob() const {
    constexpr float Simulations = 20;
    // The second test lets a cashier come earlier to small earners: at an income of 2 there is
    // work from 40, at an income of 10 from 100.
    return Earns() && (Data().Money >= EnoughToCollect || Data().Money >= Simulations * Template().Income);
}

// Cashier and TrashCollecting ask whether there is something to collect now. The other jobs only
// ask whether the building is of their kind, full or not.
bool BuildingDataProvider::HasJob(JobType job) const {
    if (!Owner || Data().UnderConstruction()) return false;
    switch (job) {
        case JobType::TrashCollecting:
            return Type() == BuildingType::Trash && IsFilledEnoughForPin();
        case JobType::Wastebins:
            return Type() == BuildingType::Trash;
        case JobType::Toilets:
            return Type() == BuildingType::Toilet;
        case JobType::Souvenirs:
            return SameKind(Type(), BuildingType::Souvenir);
        case JobType::Food:
            return SameKind(Type(), BuildingType::Food);
        case JobType::Cashier:
            return HasCashierJob();
        default:
            return false;
    }
}

void BuildingDataProvider::DoJob(JobType job) {
    // Asked again because the till or bin may have been emptied since the work was given out. Jobs
    // other than the two below change nothing here.
    if (!HasJob(job)) return;
    if (job == JobType::TrashCollecting) EmptyDustbin();
    if (job == JobType::Cashier) CollectMoney();
}

std::vector<FriendTask> BuildingDataProvider::GetPotentialFriendJobs() {
    if (Type() != BuildingType::Trash) return {};
    // Offered however full the bin is. The callback only plays the sound and leaves the fillage
    // alone.
    return {{WastePin, GetEntity(), {{}, EffectType::CollectTrash}, [this] { PlaySound(Sounds::EmptyDustbin); }}};
}

// --- Its menu

ContextMenuButtonConfig BuildingDataProvider::FinishButton() {
    const VOPrice price = FinishPrice(Data());
    return {.Icon = ContextMenuIcons::Finish,
            .ClickDelegate = [this](auto&) { FinishAtOnce(); },
            .ToolTip = Loca::Get("tt_context_menu_construction_complete",
                                 {{"amount", price.Price}, {"currency", Loca::Get(price.GetCurrencyLocaKey())}})};
}

// The tooltip is passed as a key and translated when the button is made. The window opens through
// a message that carries this building.
template <class Window>
ContextMenuButtonConfig BuildingDataProvider::WindowButton(const char* icon, const char* toolTip) {
    return {.Icon = icon,
            .ClickDelegate = [this](auto&) { Service<IMessageBus>()->Publish(OpenWindow<Window>(this)); },
            .ToolTip = Loca::Get(toolTip)};
}

float BuildingDataProvider::LeastToCollect() const {
    constexpr float Most = 5;
    // The income of 100 minutes, but no more than 5: an income of 0.02 asks for 2, an income of 1
    // would ask for 100 and is held to 5.
    return std::min(EnoughToCollect * Template().Income, Most);
}

std::string BuildingDataProvider::GetName() const {
    std::string name = KindDataProvider::GetName();
    const Service<ParkSimulator> park;
    // The income is added only for a finished, earning building with coverage, and only when there
    // is a simulator to ask.
    if (!park || !Earns() || Data().UnderConstruction()) return name;
    const ParkState& state = park->GetCurrentParkState();
    return state.GetBuildingCoverage(Type()) > 0 ? NameWithIncome(name, state.IncomeOf(Template())) : name;
}

std::vector<ContextMenuButtonConfig> BuildingDataProvider::GetButtonConfig() {
    // Comes before the types, so a building under construction offers nothing but its completion.
    if (Data().UnderConstruction()) return {FinishButton()};
    using enum BuildingType;
    if (Type() == Administration) {
        return {WindowButton<EmployeeWindow>(ContextMenuIcons::Administration, "tt_context_menu_building_admin")};
    }
    if (Type() == Transport) {
        return {WindowButton<TradeWindow>(ContextMenuIcons::Trade, "tt_context_menu_building_trade")};
    }
    if (Type() == Breeding) {
        return {WindowButton<BreedingWindow>(ContextMenuIcons::Breeding, "tt_context_menu_building_breed")};
    }
    if (Earns()) {
        // Serves the enabled and the disabled button alike. OnCollectMoney decides by the till at
        // the click, which may have filled since the menu was made.
        const auto collect = [this](auto&) { OnCollectMoney(); };
        return {{.Icon = ContextMenuIcons::Money,
                 .ClickDelegate = collect,
                 .Enabled = Data().Money >= LeastToCollect(),
                 .ToolTip =
                     Loca::Get("tt_context_menu_building_collect_money", {{"amount", static_cast<int>(Data().Money)}}),
                 .ClickWhileDisabledDelegate = collect}};
    }
    if (Type() == Trash) {
        // Any waste will do here, long before the pin appears. The amount is rounded up, so an
        // enabled button never speaks of 0.
        return {{.Icon = ContextMenuIcons::Trash,
                 .ClickDelegate = [this](auto&) { EmptyDustbin(); },
                 .Enabled = Data().Fillage > 0,
                 .ToolTip = Data().Fillage > 0 ? Loca::Get("tt_context_menu_building_empty_dustbin",
                                                           {{"amount", static_cast<int>(std::ceil(Data().Fillage))}})
                                               : Loca::Get("tt_context_menu_building_dustbin_is_empty")}};
    }
    return {};
}

std::vector<ContextMenuBaseButtonConfig> BuildingDataProvider::GetBaseButtonConfigs() {
    auto buttons = BaseButtonsOf("building");
    // Relies on BaseButtonsOf returning at least one button, with the one for removal first.
    buttons.front().ShowConfirm = Template().BuildDuration > 0;  // It would have to be built again.
    buttons.front().ConfirmText = Loca::Get("popup_remove_building_with_building_duration_content");
    return buttons;
}

void BuildingDataProvider::OnCollectMoney() {
    if (Data().Money >= LeastToCollect()) return CollectMoney();
    // Money is rounded down and the least sum up, so the text never shows enough: 2.4 of 2.5 reads
    // as 2 of 3.
    ExplainEmptyTill(*this, static_cast<int>(Data().Money), static_cast<int>(std::ceil(LeastToCollect())));
}

// --- The museum

void MuseumDataProvider::OnOwnerSet() {
    const Service<IInstanceManager> parks;
    // Without an instance manager the park counts as the player's own. This must be settled before
    // RefreshState, which reads it.
    isOwn = !parks || parks->BuildsOwnPark();
    RefreshState();
}

void MuseumDataProvider::RefreshState() {
    if (!Owner || Data().UnderConstruction()) return;
    constexpr int Highest = 6;
    const Service<IMuseumLevel> museum;
    const int level = isOwn && museum ? museum->GetCurrentLevel() : 1;  // Nobody tells that of a friend's.
    // The level is held between 1 and 6, as no other look is asked for: 0 gives upgrade_1 and 9
    // gives upgrade_6.
    Owner->SetLook("upgrade_" + std::to_string(std::clamp(level, 1, Highest)));
}

std::vector<ContextMenuButtonConfig> MuseumDataProvider::GetButtonConfig() {
    // This override does not call the base method, so it has to check for construction itself.
    if (Data().UnderConstruction()) return {FinishButton()};
    return {WindowButton<MuseumWindow>(ContextMenuIcons::Museum, "tt_context_menu_building_museum")};
}

}  // namespace Verantis::Pavilo
