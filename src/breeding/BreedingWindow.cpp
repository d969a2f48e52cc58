/*
 * Runs the breeding window, which shows either the places of the station or the pairs that could
 * go into one. slotForBreeding tells which: ShowPairs fills it, ShowOverview empties it, and
 * updates, timer ticks and the close button all ask it first. A click on a place unlocks it,
 * selects it or leads to the pairs, depending on its state. Purchases are only sent off here; the
 * messages heard in Init then bring the view up to date. The ticks refresh texts and prices, while
 * lists are rebuilt on updates.
 */
#include "breeding/BreedingWindow.h"

#include <algorithm>
#include <map>
#include <tuple>

#include "breeding/BreedingManager.h"
#include "breeding/slots/AbstractSlotsMessages.h"
#include "breeding/tasks/BreedingService.h"
#include "breeding/tasks/BreedingTaskManager.h"
#include "cards/AnimalInfoComponent.h"
#include "cards/BreedingCardInfo.h"
#include "cards/CardImage.h"
#include "cards/ICardManager.h"
#include "cards/MissingBuilding.h"
#include "cards/ShopWindowAction.h"
#include "core/DateUtils.h"
#include "core/ILocalization.h"
#include "core/SoundManager.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "park/model/EffectMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ModuleOf.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/objects/EnclosureDataProvider.h"
#include "ui/parts/CurrencyLabel.h"

namespace Verantis::Pavilo {

static const Views<BreedingWindow> knownBreedingWindow;

// A declaration is enough, since the type serves just as the template argument of OpenWindow.
class ShopWindow;

void BreedingWindow::Bind(Bindings& bind) {
    bind("Slots", slots)("Selection", selection)("Animals", animals)("Overview", overview)("Pairs", pairs);
    bind("NoPairs", noPairs)("NoPairSelected", noPairSelected)("AnimalDetail", animalDetail)("AnimalCard", animalCard)(
        "BreedButton", breedButton);
    bind("Partner", partner)("BreedingDuration", breedingDuration)("BreedingPrice", breedingPrice)("FodderPrice",
                                                                                                   fodderPrice);
    bind("AnimalInfo", animalInfo)("Cheer", cheer)("CheerIcon", cheerIcon)("CheerText", cheerText);
    bind("PairsHint", pairsHint)("OnBreedingSlotClicked", &BreedingWindow::OnBreedingSlotClicked);
    bind("OnAnimalSlotClicked", &BreedingWindow::OnAnimalSlotClicked);
    bind("OnBreedClicked", &BreedingWindow::OnBreedClicked);
    bind("OnBackClicked", &BreedingWindow::OnBackClicked)("OnFodderClicked", &BreedingWindow::OnFodderClicked);
    bind("OnLairClicked", &BreedingWindow::OnLairClicked)("OnWaterholeClicked", &BreedingWindow::OnWaterholeClicked);
    bind("OnUpgradeClicked", &BreedingWindow::OnUpgradeClicked);
    bind("OnInstandFinishClicked", &BreedingWindow::OnInstandFinishClicked);
    bind("OnInstandSuccessFinishClicked", &BreedingWindow::OnInstandSuccessFinishClicked);
    bind("OnSkipCooldownClicked", &BreedingWindow::OnSkipCooldownClicked);
}

// --- Where it begins

void BreedingWindow::OnAwake() {
    partner->Host().SetLocalScale({-1, 1, 1});  // The two look at each other.
}

void BreedingWindow::Init() {
    // The order counts: ShowOverview hides the cheer, so Cheer has to follow it or its words would
    // vanish at once.
    Listen<BreedingStartedMessage>([this](const auto& started) {
        ShowOverview(&started.Slot);  // Here they can be helped, and the next place is at hand.
        const VOAbstractSlot* place = started.Slot.Slot();
        const bool isSure = place && place->IsSure;  // The chance that the player has read was less.
        Cheer("icon_heart", isSure ? "breeding_window_sure" : "breeding_manager_breed_started");
    });
    Listen<AbstractSlotUnlockedMessage>([this] { Cheer("breeding_eggs", "breeding_window_new_place"); });
    Listen<UpdateAbstractSlotMessage>(&BreedingWindow::OnUpdate);
    Listen<AbstractSlotsReadyMessage>(&BreedingWindow::OnUpdate);
    // The task decides which pairs are marked as wanted, so its arrival is handled like a change
    // of the places.
    Listen(Service<BreedingService>()->getBreedingTask.OnComplete, &BreedingWindow::OnUpdate);
    // This doesn't end Init. Even if the building is missing, the window is filled behind the
    // question.
    CheckRights();
    HandleWindowAction();
    StartTimer(1);
}

void BreedingWindow::CheckRights() {
    if (Service<IInstanceManager>()->Own().Park->HasFinished(BuildingType::Breeding)) return;
    // It closes at once instead of through OnCloseClicked, which would only lead back to the
    // places if the pairs are open by then.
    AskForBuilding(*this, BuildingType::Breeding, "breed_unlock_feature", [this] { CloseImmediatly(); });
}

// There are three ways to begin: an enclosure with a breeding under way gets its place selected,
// one that can breed now gets the pairs if a place is free, and anything else gets the places with
// none selected.
void BreedingWindow::HandleWindowAction() {
    const GameEntity* enclosure = WindowAction ? WindowAction->Enclosure.Get() : nullptr;
    const auto* place = ModuleOf<EnclosureBreedingModule>(enclosure);
    // The model lives in this local optional, so its address is good only for the length of the
    // call.
    if (const auto running = place ? place->CurrentBreeding() : std::nullopt) return ShowOverview(&*running);
    const BreedingSlotModel* free = Service<IBreedingManager>()->FreePlace();
    if (!place || !free || place->IsBreedingPossible() != BreedingState::Possible) return ShowOverview();
    ShowPairs(*free);
}

// From the pairs the first click goes back to the places, and the next one closes the window.
void BreedingWindow::OnCloseClicked() { slotForBreeding ? ShowOverview() : CloseImmediatly(); }

void BreedingWindow::ShowOverview(const BreedingSlotModel* selected) {
    // Emptied first, so that whatever asks from here on already finds the places in charge.
    slotForBreeding.reset();
    overview->SetActive(true);
    pairs->SetActive(false);
    cheer->SetActive(false);
    // The list is filled before the choice is made, so that the choice applies to the present
    // places.
    RefreshSlots();
    SelectSlot(selected);
}

void BreedingWindow::RefreshSlots() { slots.UpdateData(Service<IBreedingManager>()->SlotModels()); }

void BreedingWindow::OnUpdate() {
    // The hidden places can be left alone here, as ShowOverview refreshes them on the way back.
    if (slotForBreeding) return RefreshPairs();
    RefreshSlots();
    const BreedingSlotModel* chosen = slots.Chosen();
    // A place may have become free with this update. It is then no longer selected, and the hint
    // returns.
    SelectSlot(chosen && chosen->IsBusy() ? chosen : nullptr);
}

void BreedingWindow::Cheer(const char* icon, const char* text) {
    constexpr double TimeToRead = 3;
    Service<ISoundManager>()->PlaySound(Sounds::Success);
    cheerIcon->SetSpriteName(icon);
    cheerText->SetKey(text);
    cheer->SetActive(true);
    // The timer of an earlier cheer must go. With cheers at 0 and 2 seconds, the first timer would
    // hide the second cheer at 3; so it stays until 5.
    StopTasks("Cheer");
    After(
        TimeToRead, [this] { cheer->SetActive(false); }, "Cheer");
}

void BreedingWindow::OnTimerTick() {
    // The pairs aren't listed anew on each tick; only the countdown in the hint moves.
    if (slotForBreeding) return RefreshPairsHint();
    for (BreedingSlotViewModel* tile : slots.GetComponents()) tile->RefreshTime();
    selection->RefreshTime();
}

// --- The places

void BreedingWindow::OnBreedingSlotClicked(SceneObject& control) {
    const BreedingSlotModel* item = slots.ItemOf(control);
    if (!item) return;
    // A copy, because the item belongs to the list, whose content may be replaced by a refresh
    // that a purchase sets off.
    const BreedingSlotModel slot = *item;
    if (!slot.IsUnlocked()) return UnlockSlot(slot);
    slot.IsBusy() ? SelectSlot(&slot) : ShowPairs(slot);
}

// Keeps the marked tile and the details beside it in step. Null clears both.
void BreedingWindow::SelectSlot(const BreedingSlotModel* slot) {
    slots.Choose(slot);
    selection->SetSlot(slot);
}

// Serves a click on a locked place as well as the upgrade button, since an upgrade is the next
// place to buy.
void BreedingWindow::UnlockSlot(const BreedingSlotModel& slot) { purchase.Execute(BuyBreedingSlotRequest(slot)); }

void BreedingWindow::OnUpgradeClicked() {
    if (const BreedingSlotModel* next = Service<IBreedingManager>()->NextUpgrade()) UnlockSlot(*next);
}

void BreedingWindow::OnFodderClicked() {
    const BreedingSlotModel* slot = slots.Chosen();
    // The fodder is checked again at the click, so that a pair which has some isn't fed twice.
    if (slot && !slot->HasFodder()) purchase.Execute(std::make_shared<BuyBreedingFodderRequest>(*slot));
}

void BreedingWindow::ShowInShop(EnclosureObjectType type) {
    const BreedingSlotModel* slot = slots.Chosen();
    const CardPointer wanted = slot ? slot->CardOfBonus(type) : nullptr;
    if (!wanted) return;
    GameEntity* enclosure = slot->BreedingEnclosure();
    const int cardId = Need(enclosure->GetModule<EnclosureDataProvider>()).CardId();
    const CardPointer home = Service<ICardManager>()->GetCard(cardId);
    // The shop is narrowed to enclosures and their objects in the category of this home, so that
    // what is offered suits the animals. If the card of the home isn't found, the category is 0.
    const CardFilter fitting(CardType::Enclosure | CardType::EnclosureObject, home ? home->Category : 0);
    const auto action = std::make_shared<ShopWindowAction>(fitting, wanted->Id);
    bus->Publish(OpenWindow<ShopWindow>(this, action));
    bus->Publish(ShowEffectMessage(this, EffectType::ZoomEffect, {}, {}, enclosure->shared_from_this()));
}

void BreedingWindow::OnInstandFinishClicked() {
    // The flag tells the two requests apart: false just ends the wait, true also buys the success.
    if (slots.Chosen()) purchase.Execute(std::make_shared<InstantFinishBreedingRequest>(*slots.Chosen(), false));
}
void BreedingWindow::OnInstandSuccessFinishClicked() {
    if (slots.Chosen()) purchase.Execute(std::make_shared<InstantFinishBreedingRequest>(*slots.Chosen(), true));
}
void BreedingWindow::OnSkipCooldownClicked() {
    if (slots.Chosen()) purchase.Execute(std::make_shared<AbstractSlotSkipCooldownRequest>(*slots.Chosen()));
}

// --- The pairs

// In a large zoo there are pages of them: who can breed now comes first, kind by kind, and the best chance of each.
static std::vector<BreedingSelectionData> FindPairs() {
    std::vector<BreedingSelectionData> pairs;
    std::map<int, size_t> kinds;  // By card, in the order of their first homes.
    for (const GameEntityPointer& enclosure : GetEnclosuresForBreeding()) {
        const auto* place = enclosure->GetModule<EnclosureBreedingModule>();
        // An enclosure without the module is treated as one without animals and is left out.
        // Breeding and resting pairs stay in the list.
        const BreedingState state = place ? place->IsBreedingPossible() : BreedingState::NoAnimals;
        if (state == BreedingState::NoAnimals || state == BreedingState::NotEnoughAnimals) continue;
        const auto* contents = enclosure->GetModule<EnclosureContainerModule>();
        const AnimalDataProvider* animal = contents ? contents->GetAnyGrownAnimal() : nullptr;
        const CardPointer card = animal ? animal->Card() : nullptr;
        if (!card || !card->HasCardInfo<BreedingCardInfo>()) continue;  // It has no young.
        // The chance includes the helps in this very enclosure, so two homes of one kind may
        // differ. Fodder isn't part of it, as it is given only later.
        pairs.push_back({.Card = card,
                         .State = state,
                         .BreedingDuration = animal->Template().BreedingDuration,
                         .Chance = ChanceIn(enclosure.get(), card->GetCardInfo<BreedingCardInfo>()->BreedingProb),
                         .Enclosure = Ref(enclosure.get()),
                         .Wanted = Service<BreedingTaskManager>()->Wanted(card->Id)});
        // A kind gets its number at its first home and keeps it: the first is 0, the next new one
        // 1, and a repeated card changes nothing.
        kinds.try_emplace(card->Id, kinds.size());
    }
    std::ranges::stable_sort(pairs, {}, [&kinds](const BreedingSelectionData& pair) {
        // The order of the values in BreedingState decides what comes first, so changing it
        // changes the list. The chance is negated to put the higher one in front: 45 gives -45 and
        // comes before 30 with -30. Equal pairs keep the order of their enclosures.
        return std::tuple(pair.State, kinds[pair.Card->Id], -pair.Chance);
    });
    return pairs;
}

void BreedingWindow::ShowPairs(const BreedingSlotModel& place) {
    slotForBreeding = place;
    overview->SetActive(false);
    pairs->SetActive(true);
    // The list has to be filled before the searches below, which look through its items, as
    // IsMissing does too.
    ListPairs(FindPairs(), 0);
    const auto canBreed = [](const BreedingSelectionData& pair) { return pair.State == BreedingState::Possible; };
    const BreedingSelectionData* chosen = animals.JumpToItem([&](const auto& pair) {  // For whom the player has come.
        return canBreed(pair) && WindowAction && pair.Enclosure.Get() == WindowAction->Enclosure.Get();
    });
    // Second choice is a pair the task still needs, and last any pair that can breed. If there is
    // none, null reaches UpdateSelectedAnimal and the details are hidden.
    if (!chosen) chosen = animals.JumpToItem([&](const auto& pair) { return canBreed(pair) && IsMissing(pair); });
    UpdateSelectedAnimal(chosen ? chosen : animals.JumpToItem(canBreed));
}

// The breeding task needs its young, also if all pairs in love have some.
bool BreedingWindow::IsMissing(const BreedingSelectionData& pair) const {
    const auto inLove = std::ranges::count_if(animals.Items(), [&](const BreedingSelectionData& each) {
        return each.Card == pair.Card && each.State == BreedingState::InProgress;
    });
    // Each breeding under way is counted as one young. With 3 missing and 2 pairs in love another
    // is needed; with 3 in love it isn't.
    return pair.Wanted && pair.Wanted->Missing() > inLove;
}

void BreedingWindow::RefreshPairsHint() {
    const std::string twins = TwinsText();
    pairsHint->SetText(twins.empty() ? Loca::Get("breeding_window_pairs_live_together") : twins);
}

void BreedingWindow::ListPairs(const std::vector<BreedingSelectionData>& found, int page) {
    RefreshPairsHint();
    noPairs->SetActive(found.empty());
    animals.UpdateData(found, page);
    // The choice is tested again with the new data, so a pair that can no longer breed loses its
    // details and the button.
    UpdateSelectedAnimal(animals.Chosen());
}

// Some may have rested meanwhile. The finger may be on its way to where they stand.
void BreedingWindow::RefreshPairs() {
    const std::vector<BreedingSelectionData> shown = animals.Items();
    std::vector<BreedingSelectionData> found = FindPairs();
    // Sorts by the place in the old list; what wasn't there gets its length and so goes to the
    // end. With A, B, C shown and C, D, A found, the keys are 2, 3 and 0, which gives A, C, D.
    // Several new ones keep the order of FindPairs.
    std::ranges::stable_sort(found, {}, [&shown](const BreedingSelectionData& pair) {
        return std::ranges::find(shown, pair.Enclosure, &BreedingSelectionData::Enclosure) - shown.begin();
    });
    ListPairs(found, animals.CurrentPageIndex());
}

void BreedingWindow::OnAnimalSlotClicked(SceneObject& control) { UpdateSelectedAnimal(animals.ItemOf(control)); }

void BreedingWindow::UpdateSelectedAnimal(const BreedingSelectionData* animal) {
    const bool isPossible = animal && animal->State == BreedingState::Possible;
    // Only a pair that can breed now is chosen here; for any other one, or null, the choice is
    // cleared. OnBreedClicked builds on that and doesn't ask for the state.
    animals.Choose(isPossible ? animal : nullptr);
    animalDetail->SetActive(isPossible);
    noPairSelected->SetActive(!isPossible);
    breedButton->SetUsable(isPossible);
    if (!isPossible) return;
    animalCard->SetCard(animal->Card);
    partner->SetCard(animal->Card, true);
    // The info is there without a test, because FindPairs leaves out cards that lack it.
    const auto info = animal->Card->GetCardInfo<BreedingCardInfo>();
    animalInfo->ShowChance(ChanceText(animal->Chance));
    const std::string time = DateUtils::DurationString(animal->BreedingDuration * 60.0);
    breedingDuration->SetText(Loca::Get("breeding_window_breeding_duration") + " " + time);
    breedingPrice->SetPrice(info->BreedingPrice);
    fodderPrice->SetPrice(info->BreedingFodderPrice);
}

void BreedingWindow::OnBreedClicked() {
    const BreedingSelectionData* pair = animals.Chosen();
    // The enclosure may have gone since the pairs were listed, so the reference is tested before
    // it is followed.
    if (!pair || !slotForBreeding || !pair->Enclosure) return;
    // The pairs stay open until the breeding has really begun; then the message heard in Init
    // leads back to the places.
    purchase.Execute(std::make_shared<StartBreedingRequest>(*slotForBreeding, pair->Card, *pair->Enclosure));
}

}  // namespace Verantis::Pavilo
