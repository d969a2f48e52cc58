/*
 * Works out what exhibits and museum staff can do, from their templates and the present slots and
 * cards. Slot() asks the slots manager at each call, so the answers change with the slots and
 * should not be kept for long. Whether an exhibit is locked depends on the others of its era,
 * which are looked up in the museum manager's list.
 */
#include "breeding/museum/MuseumSlots.h"

#include <algorithm>

#include "breeding/museum/MuseumManager.h"
#include "breeding/slots/AbstractSlotsManager.h"
#include "cards/CardUtils.h"
#include "cards/ICardManager.h"
#include "core/ServiceLocator.h"

namespace Verantis::Pavilo {

// --- Exhibits

static CardPointer UnknownFind(const std::string& era) {
    auto card = std::make_shared<VOCard>();
    card->Id = -115;
    card->Name = "random_card_era_slot_" + era;
    card->Type = CardType::Animal;
    card->Rarity = CardRarity::Wonder;
    // Marks the card as a placeholder: TellFind does not announce it, and IsDnaUsable refuses it.
    card->IsRandom = true;
    return card;
}

CardPointer EraSlotModel::CardFossil() const {
    if (!prototype->CardIdFossil) return UnknownFind(prototype->Group);
    return Service<ICardManager>()->GetCard(*prototype->CardIdFossil);
}

CardPointer EraSlotModel::CardDna() const {
    return prototype->CardIdDna ? Service<ICardManager>()->GetCard(*prototype->CardIdDna) : nullptr;
}

const VOAbstractSlot* EraSlotModel::Slot() const { return Service<AbstractSlotsManager>()->FindSlot(*prototype); }

bool IsBuilt(const CardPointer& card) {
    const CardPointer whole = card ? CardUtils::WholeCard(card) : nullptr;
    return whole && whole->Built > 0;
}

bool AwaitsAssembly(const CardPointer& part) { return CardUtils::HasAllParts(part) && !IsBuilt(part); }

bool EraSlotModel::IsFossilLocked() const {
    const VOAbstractSlot* slot = Slot();
    // An unlocked slot or a missing price settles it, whatever the rest of the era looks like.
    if ((slot && slot->Unlocked) || !prototype->Price) return false;
    bool hasEarlier = false;
    for (const EraSlotModel& other : Service<MuseumManager>()->EraSlotModels()) {
        const VOAbstractEraSlotTemplate& earlier = other.Prototype();
        if (earlier.Group != prototype->Group || earlier.Number >= prototype->Number) continue;
        hasEarlier = true;
        // Number 3 stays locked while the known fossil of 1 or 2 is not built. An earlier exhibit
        // without a fossil card holds nothing up.
        if (earlier.CardIdFossil && !IsBuilt(other.CardFossil())) return true;
    }
    // With no earlier exhibit in its era, it is locked until it has a slot.
    return !slot && !hasEarlier;
}

// An unknown fossil gives false here, so callers also need IsDnaUsable.
bool EraSlotModel::IsDnaLocked() const { return prototype->CardIdFossil && !IsBuilt(CardFossil()); }

bool EraSlotModel::IsDnaUsable() const {
    const CardPointer fossil = CardFossil();
    return fossil && !fossil->IsRandom && fossil->Count() > 0;
}

const EraSlotModel* ExhibitOf(const VOAbstractSlot& slot) {
    if (!slot.EraSlotId) return nullptr;
    const auto& exhibits = Service<MuseumManager>()->EraSlotModels();
    const auto found = std::ranges::find(exhibits, *slot.EraSlotId, &EraSlotModel::Id);
    // Points into the manager's vector, so it must not be kept beyond the next BuildModels.
    return found == exhibits.end() ? nullptr : &*found;
}

// --- Staff

const VOAbstractSlot* MuseumSlotModel::Slot() const { return Service<AbstractSlotsManager>()->FindSlot(*prototype); }

MuseumSlotState MuseumSlotModel::State() const {
    using enum MuseumSlotState;
    const VOAbstractSlot* slot = Slot();
    // Without a slot the price decides: a place that has one must be unlocked first.
    if (!slot) return prototype->Price ? Locked : Free;
    // The time is tested for being there, not for being above 0, so an active slot at 0 seconds is
    // still Occupied.
    if (slot->IsActive() && slot->TimeDelta()) return Occupied;
    return slot->IsOnCooldown() ? Paused : Free;
}

// A time of -3 is raised to 0; a missing slot or time gives 0 as well.
float MuseumSlotModel::SecondsLeft() const { return Slot() ? std::max(0.0F, Slot()->TimeDelta().value_or(0)) : 0; }

CardPointer MuseumSlotModel::Card() const {
    const EraSlotModel* exhibit = EraSlot();
    return !exhibit ? nullptr : IsExplorer() ? exhibit->CardFossil() : exhibit->CardDna();
}

}  // namespace Verantis::Pavilo
