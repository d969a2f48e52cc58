#include "devserver/calls/Cards.h"

#include <algorithm>

namespace DevServer {

namespace {

JsonObject& Holding(Request& request, int64_t card) {
    JsonList& library = List(Object(request.State(), "cards"), "library");
    if (JsonObject* known = Find(library, "id", card)) return *known;
    library.push_back(JsonObject{{"id", card}, {"count", 0}, {"built", 0}});
    return library.back().get_object();
}

Json Move(Request& request, int64_t card, int64_t intoPark) {
    JsonObject& holding = Holding(request, card);
    const int64_t left = Whole(holding, "count") - intoPark;
    if (left < 0) return nullptr;
    holding["count"] = left;
    holding["built"] = std::max(int64_t{0}, Whole(holding, "built") + intoPark);
    holding["last_action"] = request.World.Now();
    return holding;
}

}  // namespace

Json PlayCard(Request& request, int64_t card) { return Move(request, card, 1); }
Json TakeBackCard(Request& request, int64_t card, int64_t amount) { return Move(request, card, -amount); }

static const Answers known([](Calls& calls) {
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
});

}  // namespace DevServer
