/*
 * Puts the state of breeding places, helps and pairs on the screen. In each view Bind ties widgets
 * to names, and SetData, Show or SetSlot then pushes a whole state into them. The views of a place
 * keep a copy of its model, so that RefreshTime can be called again and again without new data and
 * rewrites just what runs with the clock. BreedingSelection works out the state of its four help
 * buttons and leaves it to BreedingButton to choose between tick, price, buy icon and lock.
 */
#include "breeding/BreedingViews.h"

#include <algorithm>
#include <cmath>

#include "backend/IGameConstants.h"
#include "backend/ILevel.h"
#include "breeding/BreedingManager.h"
#include "cards/AnimalInfoComponent.h"
#include "cards/CardImage.h"
#include "cards/LockComponent.h"
#include "core/DateUtils.h"
#include "core/ILocalization.h"
#include "core/StringUtils.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Label.h"
#include "events/IMiniEventManager.h"
#include "ui/parts/CurrencyLabel.h"
#include "ui/parts/ProgressBarWithText.h"

namespace Verantis::Pavilo {

static const Views<BreedingSlotViewModel, BreedingButton, BreedingSelection, BreedingSelectionSlotViewModel>
    knownBreedingViews;

using namespace BreedingConstants;

// Both limits matter: exactly 50 is still red, 99.9 is amber, and from 100 on, sums above it
// included, it is green.
static Color ColorOfChance(float percent) {
    return percent <= 50   ? Color{0.8F, 0.2F, 0.15F, 1}
           : percent < 100 ? Color{0.75F, 0.5F, 0.05F, 1}
                           : Color{0.2F, 0.55F, 0.15F, 1};
}

// Cooldown is asked first, so a resting place keeps its own sentence even in its last second. For
// a running one, anything below 1 second gets a fixed sentence instead of a time of nearly
// nothing.
static std::string TimeText(const BreedingSlotModel& slot) {
    const std::string time = DateUtils::TimeSpanString(slot.SecondsLeft());
    if (slot.IsOnCooldown()) return Loca::Get("breeding_cooldown_timer_label", {{"cooldown", time}});
    if (slot.SecondsLeft() < 1) return Loca::Get("breeding_slot_view_model_finished_in_short_time");
    return Loca::Get("breeding_slot_view_model_finished_in", {{"time", time}});
}

// The time left is worked out on each call, so callers get a running countdown by asking again.
// They also use the empty text as the sign to show something else.
std::string TwinsText() {
    const VOMiniEvent* twins = RunningMiniEvent(VOMiniEvent::EventTypeBreedingAmount);
    if (!twins) return "";
    return Loca::Get("breeding_window_twins", {{"time", DateUtils::TimeSpanString(twins->End.Remaining())}});
}

// --- A place

void BreedingSlotViewModel::Bind(Bindings& bind) {
    bind("Empty", empty)("Occupied", occupied)("Locked", locked)("SelectedSprite", selectedSprite);
    bind("AnimalName", animalName)("ProbValue", probValue)("Time", time)("ProbGain", probGain)("Picture", picture);
    bind("Price", price);
}

// Just one of the three states is visible. A busy place has a slot, and whoever has a slot has
// unlocked the place, so locked and occupied can't meet.
void BreedingSlotViewModel::SetData(const BreedingSlotModel& model) {
    slot = model;
    const bool busy = model.IsBusy();
    locked->SetActive(!model.IsUnlocked());
    occupied->SetActive(busy);
    empty->SetActive(model.IsUnlocked() && !busy);
    if (!model.IsUnlocked()) {
        // The price can be read without a test: a place counts as locked only if it has a price
        // and the player lacks its slot.
        price->SetPrice(*model.Prototype().Price);
        probGain->SetText(Loca::Get("breeding_slot_item_renderer_breeding_station_improvement_prob_gain",
                                    {{"amount", ProbGainUpgrade}}));
    }
    // The fields below belong to a pair. A free or locked place leaves them as they were.
    if (!busy) return;
    const CardPointer card = model.BreedingCard();
    animalName->SetText(card ? card->Translation() : "");
    picture->SetCard(card);
    // While the pair rests there is no chance left to tell, so the text is blank and the tint has
    // nothing to colour.
    probValue->SetText(model.IsActive() ? ChanceText(model.BreedingProb()) : "");
    probValue->Tint = ColorOfChance(model.BreedingProb());
    RefreshTime();
}

void BreedingSlotViewModel::RefreshTime() {
    // Before the first SetData there is no model, and a free place has no time to show. The model
    // holds nothing but its prototype, so the kept copy still asks for the present state.
    if (slot && slot->IsBusy()) time->SetText(TimeText(*slot));
}

void BreedingSlotViewModel::SetSelected(bool value) { selectedSprite->SetActive(value); }

// --- A help

void BreedingButton::Bind(Bindings& bind) {
    bind("Base", base)("Label", label)("BonusLabel", bonusLabel)("BuyIcon", buyIcon)("CheckIcon", checkIcon);
    bind("Price", price)("Lock", lock);
}

// Of tick, buy icon and price one is shown: the tick if the help is active, else the price if
// there is one, else the buy icon. ShowLock may take the buy icon away again.
void BreedingButton::Show(const State& state) {
    label->SetText(state.Text);
    bonusLabel->SetText("+" + StringUtils::FormatPercent(state.Bonus));
    checkIcon->SetActive(state.IsActive);
    buyIcon->SetActive(!state.IsActive && !state.Price);
    price->Host().SetActive(!state.IsActive && state.Price);
    if (state.Price) price->SetPrice(*state.Price);
    base->SetUsable(state.IsUsable && !state.IsActive);
    // This has to come last, since ShowLock narrows what was set above. Hiding the lock first
    // clears what an earlier state left.
    lock->Hide();
    if (state.Card && !state.IsActive) ShowLock(*state.Card);
}

// The shop sells it at higher levels only, but may unlock it before.
void BreedingButton::ShowLock(const VOCard& card) {
    const int level = Service<IUserLevelProvider>()->Level().Level;
    const bool isSold = card.InShop || card.InGiftshop;
    // No lock is needed once the level is reached; a level equal to MinLevel is enough. A card
    // that isn't sold at all goes on and gets a lock, whatever the level.
    if (isSold && (card.ManuallyUnlocked || card.Price.MinLevel <= level)) return;
    constexpr const char* Most = "unlock_shop_card_max_level_difference";
    const auto difference = static_cast<float>(card.Price.MinLevel - level);
    // With MinLevel 12, level 10 and an allowed difference of 3, the gap of 2 can be unlocked
    // early; at level 8 the gap of 4 can't. Without the constant nothing can be unlocked early.
    const bool mayUnlock = isSold && Const::Has(Most) && difference <= Const::GetNumber(Most);
    lock->Show(card.Price.MinLevel, mayUnlock);
    // The old value is kept in the condition, so that a lock never enables a button which Show has
    // just disabled.
    base->SetUsable(base->Usable() && mayUnlock);
    buyIcon->SetActive(false);
}

// --- The chosen place

void BreedingSelection::Bind(Bindings& bind) {
    bind("Occupied", occupied)("Empty", empty)("Hint", hint)("ActiveSection", activeSection)("CooldownSection",
                                                                                             cooldownSection);
    bind("Animal", animal)("AnimalInfo", animalInfo)("Progress", progress)("Time", time)("CooldownTime", cooldownTime)(
        "FinishProb", finishProb)("Chance", chance);
    bind("FodderButton", fodder)("LairButton", lair)("WaterholeButton", waterhole)("UpgradeButton", upgrade);
    bind("FinishPrice", finishPrice)("SuccessPrice", successPrice)("SuccessButton", successButton)("SkipPrice",
                                                                                                   skipPrice);
}

void BreedingSelection::SetSlot(const BreedingSlotModel* model) {
    // No place and a free place are treated alike: both empty the slot and lead to the hint.
    slot = model && model->IsBusy() ? std::optional(*model) : std::nullopt;
    occupied->SetActive(slot.has_value());
    empty->SetActive(!slot);
    if (!slot) return RefreshTime();
    animal->SetCard(slot->BreedingCard());
    activeSection->SetActive(slot->IsActive());
    cooldownSection->SetActive(slot->IsOnCooldown());
    const std::string probability = ChanceText(slot->BreedingProb());
    animalInfo->ShowChance(probability);
    finishProb->SetText(probability);
    // Without fodder, a chance of 40 could reach 90, so the sure finish is offered; 55 could reach
    // 105, so it isn't. If fodder has been given, BreedingProb counts as it is and nothing is
    // added.
    const float withFodder = slot->BreedingProb() + (slot->HasFodder() ? 0 : ProbGainFodder);
    successButton->SetActive(withFodder < 100);  // Else it would cost more than fodder, and bring no more.
    progress->SetActive(slot->IsActive());
    chance->SetProgress(slot->BreedingProb() / 100);
    chance->SetText(probability);
    ShowChances();
    RefreshTime();
}

// Needs a slot, so SetSlot calls it only after its test for none. Help is of use just while the
// breeding runs and success isn't certain yet.
void BreedingSelection::ShowChances() {
    const Service<IBreedingManager> manager;
    const bool canHelp = slot->IsActive() && slot->BreedingProb() < 100;
    // Things for the enclosure carry no price here, so their button shows the buy icon. Without a
    // fitting card the button is unusable and has no lock.
    const auto thing = [&](EnclosureObjectType type, float bonus, const char* key) {
        const CardPointer card = slot->CardOfBonus(type);
        return BreedingButton::State{.Text = Loca::Get(key),
                                     .Bonus = bonus,
                                     .IsActive = slot->HasBonus(type),
                                     .IsUsable = canHelp && card,
                                     .Card = card};
    };
    fodder->Show({.Text = Loca::Get("breeding_window_fodder"),
                  .Bonus = ProbGainFodder,
                  .IsActive = slot->HasFodder(),
                  .IsUsable = canHelp,
                  .Price = slot->FodderPrice()});
    lair->Show(thing(EnclosureObjectType::Lair, ProbGainLair, "breeding_window_lair"));
    waterhole->Show(thing(EnclosureObjectType::Waterhole, ProbGainWaterhole, "breeding_window_waterhole"));
    // With an upgrade left, a place with Number 3 is announced as step 2, and the bonus is that of
    // one step. With none left, the button counts as active and shows the sum of all upgrades. It
    // doesn't depend on canHelp, because an upgrade is not tied to this pair.
    const BreedingSlotModel* next = manager->NextUpgrade();
    upgrade->Show({.Text = next ? Loca::Get("breeding_window_view_model", {{"step", next->Prototype().Number - 1}})
                                : Loca::Get("breeding_window_view_model_upgrade_breeding_station"),
                   .Bonus = next ? ProbGainUpgrade : static_cast<float>(manager->BreedingBonusFromUpgrades()),
                   .IsActive = !next,
                   .IsUsable = next != nullptr});
}

// What to do when none is chosen. How long a pair will rest is known once it does.
static std::string HintText() {
    const Service<IBreedingManager> manager;
    std::vector<BreedingSlotModel> taken = manager->SlotModels();
    std::erase_if(taken, [](const BreedingSlotModel& model) { return !model.IsBusy(); });
    // The test for an empty list also guards the line below, which reads the smallest element
    // without asking whether there is one.
    if (manager->FreePlace() || taken.empty()) return Loca::Get("breeding_window_nothing_selected");
    // Resting and breeding places compete: with 300 seconds of rest in one and 40 seconds of
    // breeding in another, the hint tells of the 40 and of the pair.
    const auto next = std::ranges::min_element(taken, {}, &BreedingSlotModel::SecondsLeft);
    return Loca::Get(next->IsOnCooldown() ? "breeding_window_next_place" : "breeding_window_next_pair",
                     {{"time", DateUtils::TimeSpanString(next->SecondsLeft())}});
}

void BreedingSelection::RefreshTime() {
    if (!slot) {
        const std::string twins = TwinsText();
        return hint->SetText(HintText() + (twins.empty() ? "" : "\n\n" + twins));
    }
    time->SetText(TimeText(*slot));
    cooldownTime->SetText(TimeText(*slot));
    // The prices are asked for together with the time, so that what is shown keeps up with what is
    // left to skip.
    finishPrice->SetPrice(slot->InstantFinishPrice());
    successPrice->SetPrice(slot->InstantSuccessFinishPrice());
    skipPrice->SetPrice(slot->SkipCooldownPrice());
}

// --- A pair

void BreedingSelectionSlotViewModel::Bind(Bindings& bind) {
    // This override replaces the Bind of the base class, whose own widgets would stay unbound
    // without the call.
    AnimalSlot::Bind(bind);
    bind("Name", name)("StateText", stateText)("SelectedSprite", selectedSprite);
    bind("Wanted", wanted)("WantedYoung", wantedYoung);
}

// Only asked when the state isn't Possible. Every state but the two named ones ends as a missing
// couple.
static const char* WhyNot(BreedingState state) {
    return state == BreedingState::InProgress   ? "breeding_window_in_progress"
           : state == BreedingState::OnCooldown ? "breeding_window_resting"
                                                : "breeding_window_no_couple";
}

void BreedingSelectionSlotViewModel::SetData(const BreedingSelectionData& value) {
    SetCard(value.Card);
    const bool isPossible = value.State == BreedingState::Possible;
    Overlay->SetActive(!isPossible);
    SelectableBorder->SetActive(isPossible);
    name->SetText(value.Card ? value.Card->Translation() : "");
    // The duration comes in minutes and is turned into seconds: 90 becomes 5400.
    const std::string time = DateUtils::DurationString(value.BreedingDuration * 60.0);
    stateText->SetText(isPossible ? time + " \u00B7 " + ChanceText(value.Chance) : Loca::Get(WhyNot(value.State)));
    wanted->SetActive(value.Wanted.has_value());
    if (value.Wanted) wantedYoung->SetText(value.Wanted->ProgressText());
}

}  // namespace Verantis::Pavilo
