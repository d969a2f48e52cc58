#pragma once

#include <vector>

#include "cards/Card.h"

// What the back end tells about the cards of the player.
namespace Verantis::Pavilo {

struct UserHasCardData {
    int Id = 0;
    int Count = 0;
    int LastAction = 0;  // In seconds since 1970.
    int XpCount = 0;
    int Built = 0;
    bool ManuallyUnlocked = false;

    void Fields(JsonFields& json) {
        json("id", Id)("count", Count)("last_action", LastAction)("xp_count", XpCount)("built", Built);
        json("man_unlocked", ManuallyUnlocked);
    }
};

struct GetLibraryCardsResponse {
    std::vector<UserHasCardData> Library;
    std::vector<int> UnlockedCards;
    void Fields(JsonFields& json) { json("library", Library)("unlocked_cards", UnlockedCards); }
};

}  // namespace Verantis::Pavilo
