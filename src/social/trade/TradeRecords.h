#pragma once

#include <optional>
#include <string>

#include "cards/Card.h"
#include "core/DeltaTime.h"

// What the back end tells about the trade with parts of cards.
namespace Verantis::Pavilo {

namespace TradeStates {
inline constexpr const char* New = "new";  // Waits for a partner.
inline constexpr const char* Accepted = "accepted";
inline constexpr const char* Canceled = "canceled";
}  // namespace TradeStates

// One part for another: an offer of somebody else, or what lies in a slot of the player.
struct VOTradeOffer {
    int Id = 0;  // 0: one of several like offers.
    std::optional<DeltaTime> ExpirationDeltaTime;
    std::string State;
    int UserId = 0;  // Who offers.
    bool IsPersonalOffer = false;
    std::string Username;  // Who offers; in a slot whom it is for, if not for all.
    int Amount = 0;        // Of like offers.
    int OfferedCardId = 0;
    std::optional<int> RequestedCardId;  // None: any part that is as rare.
    CardPointer Offer, Request;          // These cards; the trade manager finds them.

    bool IsOver() const { return ExpirationDeltaTime && ExpirationDeltaTime->Passed(); }
    bool IsSame(const VOTradeOffer& other) const {
        return Id == other.Id && Offer == other.Offer && Request == other.Request;
    }
    void Fields(JsonFields& json);
    void FieldsInSlot(JsonFields& json);  // Those that the record of a slot has too.
};

// A place for one offer of the player. After a trade it rests for a while.
struct VOTradeSlot {
    int Id = 0;
    std::string Identifier;                      // Names it in purchases.
    VOPrice Price;                               // Of putting an offer in, or of accepting one.
    std::optional<DeltaTime> OccupiedDeltaTime;  // The end of its rest.
    VOTradeOffer Offer;

    bool IsEmpty() const { return !Offer.Offer; }
    bool IsResting() const { return Offer.State == TradeStates::Accepted || Offer.State == TradeStates::Canceled; }
    // Of its rest, or of the offer.
    const std::optional<DeltaTime>& End() const { return IsResting() ? OccupiedDeltaTime : Offer.ExpirationDeltaTime; }
    bool IsOver() const { return !IsEmpty() && End() && End()->Passed(); }  // The back end knows it as empty.
    VOPrice FinishPrice() const;                                            // Of ending its rest now.
    void Fields(JsonFields& json);
};

// For texts. Not everybody has chosen a name.
std::string NameOfPartner(const std::string& username);

// Stands for any part as rare as this one.
CardPointer RandomPart(const VOCard& like);

}  // namespace Verantis::Pavilo
