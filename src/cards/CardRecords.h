#pragma once

#include <memory>
#include <vector>

#include "backend/ILevel.h"
#include "cards/Card.h"

// What the back end tells about cards.
namespace Verantis::Pavilo {

// An entry of the catalogue, with its record for what features read of it.
struct CatalogueEntry {
    CardPointer Card;
    Json Record;
    void FromJson(const Json& json) {
        Card = json.As<CardPointer>();
        Record = json;
    }
};

// What the player has.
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

// The answer to a sale, a release or a throw into the bin.
struct GiveCardResponse {
    CardPointer Card;  // With what is left.
    bool Success = false;
    std::shared_ptr<ReceivedXp> GrantedXp;  // For a release.
    void Fields(JsonFields& json) { json("card", Card)("success", Success)("granted_xp", GrantedXp); }
};

}  // namespace Verantis::Pavilo
