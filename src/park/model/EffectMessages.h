#pragma once

#include <optional>
#include <string>

#include "backend/UnbookedGains.h"
#include "core/MessageBus.h"
#include "engine/base/Math.h"
#include "park/model/CellSet.h"
#include "park/model/GameEntity.h"

namespace Verantis::Pavilo {

enum class EffectType {
    PinEffectWater = 0,  // Up to None: where a pin was.
    CollectTrash = 1,
    AnimalPinEffect = 2,
    None = 3,
    CardFlipEffect = 4,
    StarCollectedEffect = 5,
    BabyPlacementEffect = 6,
    PlacementSmokeEffect = 7,
    XpGainEffect = 8,
    MoneyGainEffect = 9,
    SpawnEmployeeEffect = 10,
    ZoomEffect = 11,
    RechargeEffect = 12,
    RewardText = 13,
    EventCurrencyEffect = 14,
    XpGainVivariumEffect = 15,
};

// Asks the park's view for an effect. Each reads what it needs: a gain its place and its amount.
struct ShowEffectMessage : MessageBase {
    EffectType Effect;
    Cell GameCell;                   // Where it starts.
    int Amount = 0;                  // The number that it shows.
    GameEntityPointer EffectTarget;  // What it belongs to.
    CellSet GameCells;               // Of a placed object.
    std::string Text;                // In place of the number.
    float Delay = 0;                 // Seconds.
    std::optional<Vector3> Place;    // A point of the interface, for what happens there.
    UnbookedGains::Action Action;  // That brings the gain. None: the back end has told of it, so its counter knows it.
};

// Small effects are shown while nothing covers the park.
struct ToggleEffectsMessage : MessageBase {
    bool EnableEffects;
};

// A short text that rises from a place of the screen: interface units from its middle.
struct ShowScrollingUITextMessage : MessageBase {
    std::string Text;
    Vector2 Position;
};

// A bright rim shows which object the player is busy with. Null: none.
struct HighlightEntityMessage : MessageBase {
    GameEntityPointer Entity;
};

// The back end has refused what the player did. The card is that of the object; 0: none.
struct ActionRefusedMessage : MessageBase {
    int CardId;
    std::optional<Cell> Place;
};

// What is to be seen where a pin was.
struct EffectConfig {
    std::optional<Color> EffectColor;
    std::optional<EffectType> Effect;
};

}  // namespace Verantis::Pavilo
