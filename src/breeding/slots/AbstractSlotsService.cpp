#include "breeding/slots/AbstractSlotsService.h"

#include "breeding/BreedingPayments.h"
#include "breeding/museum/MuseumPayments.h"
#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<AbstractSlotsService> offer;

AbstractSlotsService::AbstractSlotsService(IRemoteServices* remoting) : BaseService(remoting, "abstractSlots") {
    OnlyLogFailuresOf(getPrototypes, getAbstractSlots, assumeFinished);  // The manager asks again.
}
AbstractSlotsService::~AbstractSlotsService() = default;

template <class Record>
static void AddPrototypes(const Json& list, AbstractSlotType type, const std::string& group,
                          std::vector<std::shared_ptr<const Record>>& prototypes) {
    for (const auto& prototype : list.As<std::vector<std::shared_ptr<Record>>>()) {
        if (!prototype) continue;
        prototype->Type = type;
        if (!group.empty()) prototype->Group = group;
        prototypes.push_back(prototype);
    }
}

void GetAbstractSlotsPrototypesResponse::FromJson(const Json& json) {
    Record = json;
    AddPrototypes(json["breeding"]["slots"], AbstractSlotType::Breeding, "", Breeding);
    AddPrototypes(json["fossil"]["slots"], AbstractSlotType::Fossil, "", Fossil);
    AddPrototypes(json["dna"]["slots"], AbstractSlotType::Dna, "", Dna);
    for (const char* era : SlotGroup::All) {
        const Json list = json["era"]["groups"][era]["slots"];
        AddPrototypes(list, AbstractSlotType::Era, era, Era);
    }
}

void GetAbstractSlotsResponse::FromJson(const Json& json) {
    const auto add = [this](const Json& list, AbstractSlotType type) {
        for (VOAbstractSlot& slot : list.As<std::vector<VOAbstractSlot>>()) {
            slot.Type = type;
            Slots.push_back(slot);
        }
    };
    for (const auto type : {AbstractSlotType::Breeding, AbstractSlotType::Fossil, AbstractSlotType::Dna}) {
        add(json[EnumName(type)][AbstractSlotsService::OwnerType], type);
    }
    for (const Json& era : json["era"][AbstractSlotsService::OwnerType].Items()) add(era, AbstractSlotType::Era);
}

}  // namespace Verantis::Pavilo
