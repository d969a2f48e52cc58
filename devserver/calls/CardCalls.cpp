#include "devserver/Calls.h"
#include "devserver/calls/AllCalls.h"

namespace DevServer {

void RegisterCardCalls(Calls& calls) {
    calls.Add("Shop", "getLibraryCards", [](Request& request) {
        JsonObject& cards = Object(request.State(), "cards");
        return JsonObject{{"library", List(cards, "library")}, {"unlocked_cards", List(cards, "unlocked")}};
    });
    calls.Add("Shop", "getUnlockCardPrice", [](Request& request) {
        JsonObject price = request.World.Data("buy-options").at("unlock_card").as_object();
        price["identifier"] = "unlock_card";
        return price;
    });
    calls.Add("trade", "getCardParts",
              [](Request& request) { return List(Object(request.State(), "cards"), "parts"); });
    calls.Add("Booster", "getBoosterCount", [](Request& request) {
        return JsonObject{{"booster_count", List(Object(request.State(), "cards"), "boosters").size()}};
    });
}

}  // namespace DevServer
