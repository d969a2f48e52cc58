/*
 * Sets up the calls about places and unpacks the two big answers, prototypes and the player's
 * places, into flat lists. The records don't read their kind from the JSON, so it is set here from
 * the part of the answer in which they lie. Eras are nested one level deeper than the other kinds
 * and are handled apart.
 */
#include "breeding/slots/AbstractSlotsService.h"

#include "breeding/BreedingPayments.h"
#include "breeding/museum/MuseumPayments.h"
#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<AbstractSlotsService> offerAbstractSlotsService;

AbstractSlotsService::AbstractSlotsService(IRemoteServices* remoting) : BaseService(remoting, "abstractSlots") {
    AskUntilAnswered(getPrototypes, getAbstractSlots);
    OnlyLogFailuresOf(assumeFinished);
}
AbstractSlotsService::~AbstractSlotsService() = default;

template <class Prototype>
static void Read(const Json& json, AbstractSlotType type, VOAbstractSlotsPrototypesResponse<Prototype>& kind) {
    // A kind that comes as something other than an object keeps the defaults for its own fields.
    if (json.IsObject()) FillFromJson(kind, json);
    const auto add = [&](const Json& list, const std::string& group) {
        for (const auto& prototype : list.As<std::vector<std::shared_ptr<Prototype>>>()) {
            if (!prototype) continue;
            prototype->Type = type;
            if (!group.empty()) prototype->Group = group;
            kind.Slots.push_back(prototype);
        }
    };
    if (type != AbstractSlotType::Era) return add(json["slots"], "");
    // Going by this list and not by the JSON puts the places of the latest era first. The back
    // end's own order is only kept in Order.
    for (const char* era : SlotGroup::All) {
        const Json group = json["groups"][era];
        kind.Order[era] = static_cast<int>(group["order"].Whole());
        add(group["slots"], era);
    }
}

// A back end without a museum has no places there, and says so. One that tells nothing of a kind is asked again.
void GetAbstractSlotsPrototypesResponse::FromJson(const Json& json) {
    // Checked before anything is assigned, so an incomplete answer throws without leaving half of
    // it here.
    for (const char* kind : {"breeding", "fossil", "dna", "era"}) {
        if (!json[kind]) throw JsonError("the places of one kind are missing");
    }
    // The whole answer is kept because ToJson gives it back in the form that FromJson reads.
    Record = json;
    Read(json["breeding"], AbstractSlotType::Breeding, Breeding);
    Read(json["fossil"], AbstractSlotType::Fossil, Fossil);
    Read(json["dna"], AbstractSlotType::Dna, Dna);
    Read(json["era"], AbstractSlotType::Era, Era);
}

void GetAbstractSlotsResponse::FromJson(const Json& json) {
    const auto add = [this](const Json& list, AbstractSlotType type) {
        for (VOAbstractSlot& slot : list.As<std::vector<VOAbstractSlot>>()) {
            slot.Type = type;
            Slots.push_back(slot);
        }
    };
    for (const auto type : {AbstractSlotType::Breeding, AbstractSlotType::Fossil, AbstractSlotType::Dna}) {
        // Breedings, for example, are read from json["breeding"]["static_building"].
        add(json[EnumName(type)][AbstractSlotsService::OwnerType], type);
    }
    // Here each item is itself a list of places.
    for (const Json& era : json["era"][AbstractSlotsService::OwnerType].Items()) add(era, AbstractSlotType::Era);
}

}  // namespace Verantis::Pavilo
