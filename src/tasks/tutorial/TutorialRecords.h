#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/Namespace.h"
#include "engine/data/JsonRecord.h"

namespace Verantis::Pavilo {

// --- What the back end keeps: how far the player has come

struct ConditionProgress {
    int Id = 0;
    int Progress = 0;
    void Fields(JsonFields& json) { json("id", Id)("progress", Progress); }
};

struct ProgressEntry {
    std::string Type;  // "main"
    std::string StepId;
    bool Fulfilled = false;
    std::vector<ConditionProgress> ConditionsProgress;
    void Fields(JsonFields& json) {
        json("type", Type)("stepID", StepId)("fullfilled", Fulfilled)("conditions", ConditionsProgress);
    }
};

struct TutorialProgress {
    std::string Type;
    bool Fulfilled = false;
    std::vector<ProgressEntry> Progress;
    void Fields(JsonFields& json) { json("type", Type)("fullfilled", Fulfilled)("progress", Progress); }
};

// --- What the definitions say about a step

struct PointerConfig {  // Where the hand is that points at a button.
    float OffsetX = 0;
    float OffsetY = 0;
    float Rotation = 0;
    float Delay = 0;  // Seconds until it shows itself.
};

struct TutorialActiveButton {  // One that the player may use during the step.
    std::string Id;
    std::string SubId;  // Empty: any.
    std::optional<PointerConfig> Pointer;
    bool IsNeeded = true;  // Others only help to find it.
};

struct TutorialStepAction {
    std::string Name;
    std::string Value;
};

}  // namespace Verantis::Pavilo
