#pragma once

#include <optional>
#include <string>
#include <vector>

#include "backend/Balance.h"
#include "core/DeltaTime.h"

namespace Verantis::Pavilo {

struct VOBreedingSubTask {
    int CardId = 0;  // Of the species.
    int Amount = 0;
    int Progress = 0;
    int AnimalId = 0;
    std::string AnimalName;
    int Missing() const { return Amount - Progress; }
    std::string ProgressText() const;  // "1/3"
    void Fields(JsonFields& json) {
        json("card_id", CardId)("amount", Amount)("progress", Progress);
        json("animal_id", AnimalId)("game_object_type", AnimalName);
    }
};

// Asks for young of certain species within some days. Whoever makes it gets the parts of a card.
struct VOBreedingTask {
    int Id = 0;          // Below 1: there is none.
    int Difficulty = 0;  // 1 to 3.
    std::optional<DeltaTime> Expiry;
    std::vector<VOBreedingSubTask> SubTasks;
    int RewardXp = 0;
    std::vector<std::string> Rewards;  // Names of parts: one of them is the prize.
    std::optional<int> SuccessCardId;  // That one, once the task is done.
    int ReceivedRewardCardId = 0;
    int RestartCounter = 0;
    bool Success = false;

    int ExpireDeltaTime() const { return Expiry ? Expiry->GetRemainingSeconds() : 0; }
    void Fields(JsonFields& json);
};

struct RestartBreedingTaskResponse {
    std::optional<Pavilo::Balance> Balance;
    std::optional<VOBreedingTask> Task;
    void Fields(JsonFields& json) { json("balance", Balance)("data", Task); }
};

struct ChangeRewardResponse {
    std::optional<Pavilo::Balance> Balance;
    void Fields(JsonFields& json) { json("balance", Balance); }
};

}  // namespace Verantis::Pavilo
