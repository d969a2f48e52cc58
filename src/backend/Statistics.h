/*
 * Names what is counted and declares how counts are read, raised and announced. Totals go by name
 * through IStatistics or CountStatistic, while amounts per species go by action and id through the
 * providers that AddActionProvider takes. The messages tell other parts of the game that something
 * was counted or received.
 */
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/MessageBus.h"

namespace Verantis::Pavilo {

// The names under which the game counts what the player does.
namespace StatisticTypes {
// These reach IStatistics as text, so a changed value means another statistic. Compare them as
// strings: == on two const char* compares addresses.
inline constexpr const char* Unknown = "unknown";
inline constexpr const char* Species = "species";
inline constexpr const char* ZooExtensions = "zoo_extensions";
inline constexpr const char* VisitorsTotal = "visitors";
inline constexpr const char* VisitorsAtOnce = "visitors_at_once";
inline constexpr const char* Breed = "breed";
inline constexpr const char* Releases = "releases";
inline constexpr const char* Traded = "trades";
inline constexpr const char* PlayedInRow = "played_in_row";
inline constexpr const char* FriendInvites = "friend_invites";
inline constexpr const char* FriendStarsGathered = "friend_stars";
inline constexpr const char* AnimalsFed = "animals_fed";
inline constexpr const char* TrashPicked = "trash_picked";
inline constexpr const char* AnimalsCleaned = "animals_cleaned";
inline constexpr const char* AnimalsEntertained = "animals_entertained";
inline constexpr const char* PlantsWatered = "plants_watered";
inline constexpr const char* CollectedMoney = "collected_money";
inline constexpr const char* CollectedMoneyPark = "collected_money_park";
inline constexpr const char* AcceleratedBuildings = "buildings_accelerated";
inline constexpr const char* EmptiedTrashcans = "trashcans_emptied";
inline constexpr const char* EnclosureExtensions = "enclosure_extensions";
}  // namespace StatisticTypes

// What is counted for each species.
namespace AnimalActions {
// Bred has the same text as StatisticTypes::Breed, and Released differs from Releases by one
// letter. These belong to the methods that take an action, not to those that take a name.
inline constexpr const char* Bred = "breed";
inline constexpr const char* Released = "released";
}  // namespace AnimalActions

struct StatisticChangedMessage : MessageBase {
    std::string Stat;
    float NewValue;
};
// Carries no values of its own, so a receiver has to ask IStatistics for them.
struct StatisticsReceivedMessage : MessageBase {};
// Something was done to an animal of that card.
struct UpdateStatActionMessage : MessageBase {
    // The two numbers have no default here, so the sender has to set both.
    std::string Action;
    int CardId;
    int Progress;
};
struct StatActionChangedMessage : MessageBase {
    // Tells only which action changed. The new amounts come from GetActionAmount or
    // GetActionSetAmount.
    std::string Action;
};

class IStatActionProvider {
public:
    virtual ~IStatActionProvider() = default;
    virtual bool ProvidesAction(const std::string& action) const = 0;
    // Reading goes by animalId, ProgressAction by cardId. The interface doesn't promise that the
    // two are the same number.
    virtual int GetActionAmount(const std::string& action, int animalId) const = 0;
    virtual int GetActionSetAmount(const std::string& action) const = 0;  // Species that have any.
    virtual void ProgressAction(const std::string& action, int cardId, int progress) = 0;
};

class IStatistics {
public:
    virtual ~IStatistics() = default;
    virtual float GetStatValue(const std::string& name) const = 0;
    virtual bool HasStat(const std::string& name) const = 0;
    // The default amount comes from the type that the call goes through, so an override with
    // another default would count differently when called directly.
    virtual void IncrementStat(const std::string& name, float amount = 1) = 0;
    virtual void SetStat(const std::string& name, float value) = 0;
    virtual void RefreshStat(const std::string& name) = 0;  // Asks the back end.
    virtual void RefreshStatistics() = 0;                   // Likewise for all.

    // The plain pointer hands over no ownership, and the interface has no way to take a provider
    // out again. It has to live as long as it may be asked.
    virtual void AddActionProvider(IStatActionProvider* provider) = 0;
    virtual int GetActionAmount(const std::string& action, int id) const = 0;
    virtual int GetActionSetAmount(const std::string& action) const = 0;
    // Tasks of that type count the sum of these.
    virtual void AddTaskStat(const std::string& taskType, const std::vector<std::string>& statistics) = 0;
};

// For those to whom it doesn't matter whether anybody counts.
void CountStatistic(const std::string& name, float amount = 1);

}  // namespace Verantis::Pavilo
