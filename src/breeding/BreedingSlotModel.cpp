/*
 * Answers what is bred in a place, with what chance and at what price. The state comes from
 * Slot(), which asks the slots manager each time, so copies of a model stay current, but every
 * method has to allow for a missing slot. BreedingCard and Info lead from the slot's animal to its
 * card, ChanceIn adds the bonuses, and the prices build on the time left and the chance.
 */
#include "breeding/BreedingSlotModel.h"

#include <algorithm>
#include <cmath>

#include "backend/IGameConstants.h"
#include "breeding/BreedingManager.h"
#include "breeding/slots/AbstractSlotsManager.h"
#include "cards/BreedingCardInfo.h"
#include "cards/ICardManager.h"
#include "core/ServiceLocator.h"
#include "core/StringUtils.h"
#include "park/definitions/IFactoryManager.h"
#include "park/model/ModuleOf.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/objects/EnclosureDataProvider.h"
#include "park/objects/EnclosureObjectDataProvider.h"
#include "park/objects/KindFactories.h"
#include "store/PriceOfTime.h"

namespace Verantis::Pavilo {

using namespace BreedingConstants;

const VOAbstractSlot* BreedingSlotModel::Slot() const { return Service<AbstractSlotsManager>()->FindSlot(*prototype); }

// No slot, no time and a time already past all give 0.
float BreedingSlotModel::SecondsLeft() const { return Slot() ? std::max(0.0F, Slot()->TimeDelta().value_or(0)) : 0; }

// --- What is bred

CardPointer BreedingSlotModel::BreedingCard() const {
    const auto* slot = Slot();
    // An animal id of 0 means the same as none.
    if (!slot || slot->AnimalId.value_or(0) == 0) return nullptr;
    const auto* animals = Service<IFactoryManager>()->GetFactory<AnimalFactory>();
    const TemplatePointer animal = animals->GetTemplate(*slot->AnimalId);
    return animal ? Service<ICardManager>()->GetCard(animal->CardId) : nullptr;
}

std::shared_ptr<BreedingCardInfo> BreedingSlotModel::Info() const {
    const CardPointer card = BreedingCard();
    return card ? card->GetCardInfo<BreedingCardInfo>() : nullptr;
}

GameEntity* BreedingSlotModel::BreedingEnclosure() const {
    const auto* slot = Slot();
    // The enclosure's id alone isn't enough: a place that isn't busy counts as having no
    // enclosure.
    if (!slot || !slot->EnclosureInstanceId || !IsBusy()) return nullptr;
    for (const GameEntityPointer& enclosure : GetEnclosuresForBreeding()) {
        const auto* data = enclosure->GetModule<EnclosureDataProvider>();
        if (data && data->Id() == *slot->EnclosureInstanceId) return enclosure.get();
    }
    return nullptr;
}

// Asks whether there is one, so a second lair adds nothing to the chance.
bool HasBonus(const GameEntity* enclosure, EnclosureObjectType type) {
    const auto* contents = ModuleOf<EnclosureContainerModule>(enclosure);
    if (!contents) return false;
    return std::ranges::any_of(contents->GetContainedModules<EnclosureObjectDataProvider>(),
                               [type](const auto* object) { return object->Template().Type == type; });
}

CardPointer BreedingSlotModel::CardOfBonus(EnclosureObjectType type) const {
    const auto* data = ModuleOf<EnclosureDataProvider>(BreedingEnclosure());
    const auto* objects = Service<IFactoryManager>()->GetFactory<EnclosureObjectFactory>();
    const TemplatePointer object = data ? objects->GetTemplateByEnclosure(*data, type) : nullptr;
    return object ? Service<ICardManager>()->GetCard(object->CardId) : nullptr;
}

// Not capped: 70 for the species and 35 from upgrades give 105. Only ChanceText cuts it to 100,
// for display.
float ChanceIn(const GameEntity* enclosure, float chanceOfSpecies) {
    return chanceOfSpecies + (HasBonus(enclosure, EnclosureObjectType::Lair) ? ProbGainLair : 0) +
           (HasBonus(enclosure, EnclosureObjectType::Waterhole) ? ProbGainWaterhole : 0) +
           static_cast<float>(Service<IBreedingManager>()->BreedingBonusFromUpgrades());
}

std::string ChanceText(float percent) { return StringUtils::FormatPercent(std::min(percent, 100.0F)); }

float BreedingSlotModel::BreedingProb() const {
    // A sure success is exactly 100, whatever the bonuses would add up to.
    if (Slot() && Slot()->IsSure) return 100;
    const auto info = Info();
    return ChanceIn(BreedingEnclosure(), info ? info->BreedingProb : 0) + (HasFodder() ? ProbGainFodder : 0);
}

float BreedingSlotModel::SecondsOfRest() const {
    const auto* slot = Slot();
    const auto* animals = Service<IFactoryManager>()->GetFactory<AnimalFactory>();
    const auto animal = animals->Templates.GetTemplate(slot ? slot->AnimalId.value_or(0) : 0);
    const float minutes = animal ? static_cast<float>(animal->BreedingDuration) : 0;
    // The factor is 0 unless the constant is set, and then there is no rest. With a factor of 0.5,
    // 90 minutes give 90 * 60 * 0.5 = 2700 seconds.
    return minutes * 60 * Const::GetNumberOr("breeding_rest_factor", 0);
}

// --- What it costs

static VOPrice PriceOfTime(float seconds, const std::string& constants) {
    // Each purpose has two constants, such as "accelerate_breeding_slot_1" and
    // "accelerate_breeding_slot_2"; a missing one counts as 1.
    const float factor = Const::GetNumberOr(constants + "_1", 1);
    const float power = Const::GetNumberOr(constants + "_2", 1);
    return {.Price = PriceOfTime(std::max(0.0F, seconds), factor, power), .Kind = Currency::Premium};
}

VOPrice BreedingSlotModel::FodderPrice() const {
    const auto info = Info();
    return info ? info->BreedingFodderPrice : VOPrice{.Kind = Currency::Premium};
}

VOPrice BreedingSlotModel::InstantFinishPrice() const {
    return PriceOfTime(IsActive() ? SecondsLeft() : 0, "accelerate_breeding_slot");
}

// What is missing to a sure success costs as much as if it were bought as fodder. A chance above it saves no time.
VOPrice BreedingSlotModel::InstantSuccessFinishPrice() const {
    VOPrice time = InstantFinishPrice();
    if (!IsActive()) return time;
    VOPrice price = time;
    const int64_t fodder = FodderPrice().Price;
    // With fodder at 10 and a chance of 80 this is 10 * 20 = 200, which is then divided by
    // ProbGainFodder and rounded up.
    const double missing = static_cast<double>(fodder) * (100.0 - BreedingProb());  // First: it stays exact.
    price.Price += static_cast<int64_t>(std::ceil(missing / ProbGainFodder)) + (HasFodder() ? 0 : fodder);
    // A chance of 120 makes the missing part negative and could push the sum below the plain
    // finish.
    price.Price = std::max(time.Price, price.Price);
    return price;
}

// Unlike the price of finishing, this doesn't ask for IsActive: whatever time is left gets priced.
VOPrice BreedingSlotModel::SkipCooldownPrice() const { return PriceOfTime(SecondsLeft(), "reactivate_breeding_slot"); }

}  // namespace Verantis::Pavilo
