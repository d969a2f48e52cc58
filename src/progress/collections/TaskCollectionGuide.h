#pragma once

#include <string>

#include "engine/data/EnumNames.h"
#include "progress/collections/TaskCollectionRecords.h"

namespace Verantis::Pavilo {

class AnimalDataProvider;
class BreedingSlotModel;

// What the player can do about a task. The names are also those of the texts on its button.
enum class TaskCollectionTaskState {
    Shop = 0,
    PrimeOffer = 1,
    CooldownBargain = 2,
    MuseumFossil = 3,
    Museum = 4,
    MuseumDna = 5,
    Payment = 6,
    Event = 7,
    PartsComplete = 8,
    PartsRedeem = 9,
    Trade = 10,
    FriendShop = 11,
    Booster = 12,
    Place = 13,
    BreedBuildingMissing = 14,
    BreedPlace = 15,
    BreedRunning = 16,
    BreedMove = 17,
    Breed = 18,
    Release = 19,
    TaskCollection = 20,
    CalendarEvent = 21,
    None = 22,
    BuiltMove = 23,
};
inline const EnumTable& EnumTableOf(TaskCollectionTaskState) {
    using enum TaskCollectionTaskState;
    static const EnumTable table(
        "shop, prime_offer, cooldown_bargain, museum_fossil, museum, museum_dna, payment, Event, parts_complete, "
        "parts_redeem, trade, friend_shop, booster, place, breed_building_missing, breed_place, breed_running, "
        "breed_move, breed, release, task_collection, calendar_event, none, built_move",
        {Shop,    PrimeOffer, CooldownBargain,      MuseumFossil,  Museum,       MuseumDna,
         Payment, Event,      PartsComplete,        PartsRedeem,   Trade,        FriendShop,
         Booster, Place,      BreedBuildingMissing, BreedPlace,    BreedRunning, BreedMove,
         Breed,   Release,    TaskCollection,       CalendarEvent, None,         BuiltMove});
    return table;
}

// Judges by what the player has, and by what the game offers right now, what is to be done about a task, and leads
// there.
class TaskCollectionGuide {
public:
    explicit TaskCollectionGuide(TaskCollectionTaskPointer task);

    TaskCollectionTaskState State() const { return state; }
    // At least two of the animals are in the park, but all that could come together are of one sex.
    bool NoCoupleAvailable() const { return noCoupleAvailable; }
    std::string ButtonText() const;
    std::string ButtonIcon() const;  // A sprite.
    bool MayGo() const;              // The button reacts.
    void Go(Object* sender) const;

private:
    struct Way;  // What a state's button shows and does.
    const Way& FindWay() const;
    TaskCollectionTaskState Judge();
    TaskCollectionTaskState JudgeBreeding() const;
    AnimalDataProvider* AnimalToStore() const;  // In the park; only cards can be set free. Null: there is none.
    bool StandApart();                          // The animals live in several enclosures.
    TaskCollectionTaskState FindSource();
    bool IsWanted(int cardId) const;
    bool IsSoldInStore() const;
    bool IsInPrimeOffer() const;
    TaskCollectionPointer FindOtherCollection() const;
    const BreedingSlotModel* RunningBreeding() const;  // Of such animals, or their rest after it. Null: none.

    TaskCollectionTaskPointer task;
    CardPointer card;
    CardPointer tradeCard;             // The part that makes up the card. May be null.
    TaskCollectionPointer rewardedBy;  // Another collection that brings the card.
    std::string eventName;
    bool noCoupleAvailable = false;
    TaskCollectionTaskState state;
};

}  // namespace Verantis::Pavilo
