#pragma once

#include <optional>
#include <string>
#include <vector>

#include "cards/Card.h"

// What the back end tells about boosters.
namespace Verantis::Pavilo {

enum class BoosterQuality { Bronze = 1, Silver = 2, Gold = 3 };
ENUM_NAMES(BoosterQuality, Bronze, Silver, Gold)

struct VOBooster {
    BoosterQuality Quality = BoosterQuality::Bronze;
    int Count = 0;  // That the player has.
    void Fields(JsonFields& json) { json("quality", Quality)("count", Count); }
};

struct VOBoosterPrice : VOPrice {
    BoosterQuality Quality = BoosterQuality::Bronze;
    void Fields(JsonFields& json) {
        VOPrice::Fields(json);
        json("quality", Quality);
    }
};

// One of the cards on the table. Nobody knows what lies face down.
struct VOBoosterCard {
    CardPointer Card;  // Null while it does.
    bool Revealed = false;
    int BoosterId = 0;
    void FromJson(const Json& json) {
        const bool isStored = json.Has("BoosterId");
        Revealed = json[isStored ? "Revealed" : "revealed"].Flag();
        BoosterId = static_cast<int>(json[isStored ? "BoosterId" : "booster_id"].Whole());
        if (Revealed) Card = isStored ? json.As<StoredCard>().Card : json.As<CardPointer>();
    }
    Json ToJson() const {  // As it is kept on the device.
        Json json = Card ? Engine::ToJson(StoredCard{Card}) : Json::Object();
        return json.Set("Revealed", Revealed).Set("BoosterId", BoosterId);
    }
};

// What is in the booster, whether it lies face up or not.
struct VOBoosterListEntry {
    int CardId = 0;
    bool Revealed = false;
    CardPointer Card;  // Of the catalogue.
    void Fields(JsonFields& json) { json("id", CardId)("revealed", Revealed); }
};

// A booster that is open, and where its game stands.
struct BoosterGameData {
    int RevealsLeft = 0;
    int CardsLeft = 0;  // Face down.
    std::optional<VOPrice> RevealPrice;
    std::vector<VOBoosterCard> Cards;
    std::vector<VOBoosterListEntry> Names;
    int BoosterId = 0;
};

struct GetOpenBoosterResponse : BoosterGameData {
    bool Available = false;  // Otherwise there is no game, but these:
    std::vector<VOBooster> Boosters;
    std::vector<VOBoosterPrice> BoosterPrices;
    void Fields(JsonFields& json) {
        json("available", Available)("reveals_left", RevealsLeft)("cards_left", CardsLeft)("price", RevealPrice);
        json("cards", Cards)("names", Names)("boosters", Boosters)("booster_prices", BoosterPrices);
    }
};

struct RevealCardResponse {
    std::string Error;  // Empty when the card was turned over.
    int RevealsLeft = 0;
    int CardsLeft = 0;
    std::optional<VOPrice> RevealPrice;
    VOBoosterCard Card;
    int SlotId = 0;  // Of eight.
    void Fields(JsonFields& json) {
        json("error", Error)("reveals_left", RevealsLeft)("cards_left", CardsLeft)("price", RevealPrice);
        json("card", Card)("nr", SlotId);
    }
};

struct GetBoosterCountResponse {
    int Count = 0;
    void Fields(JsonFields& json) { json("booster_count", Count); }
};

}  // namespace Verantis::Pavilo
