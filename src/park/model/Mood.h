#pragma once

#include <string>

#include "core/MessageBus.h"
#include "park/model/Cell.h"

namespace Verantis::Pavilo {

// How a visitor or an animal feels.
enum class Happiness { Sad = 0, Neutral = 1, Happy = 2, VeryHappy = 3 };

// The picture of a mood.
std::string GetSmiley(Happiness mood);

// It feels better or worse than before: a smiley rises there.
struct MoodChanged : MessageBase {
    Happiness OldMood;
    Happiness NewMood;
    Cell Location;
};

}  // namespace Verantis::Pavilo
