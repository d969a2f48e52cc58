/*
 * Ties the members of the back end's answers to their JSON keys, and adds two helpers. Each Fields
 * method passes its members to JsonFields in chained calls, one key and one member at a time. The
 * answer with a complete park can also hand out its objects as a list of packages, and the one
 * with the prototypes can tell whether any kind is lacking.
 */
#include "park/model/ParkAnswers.h"

#include "backend/ILevel.h"

namespace Verantis::Pavilo {

// There are nine packages in a fixed order, empty ones included, so the position tells the kind:
// enclosures are at index 0, animals at 5 and enclosure decorations at 8.
std::vector<RecordList<VOParkObject>> GetCompleteParkOfUserResponse::GetAllObjectsPackageWise() const {
    // Builds a list of the common record type from each typed member, so that all of them fit into
    // one vector.
    const auto package = [](const auto& list) { return RecordList<VOParkObject>(list.begin(), list.end()); };
    return {package(Enclosures),         package(Buildings), package(EnclosureObjects),
            package(Decorations),        package(Npcs),      package(Animals),
            package(EnclosureBuildings), package(Landmarks), package(EnclosureDecorations)};
}

// The keys mix their styles, such as "EnclosureObjects" beside "enclosure_decoration". JSON tells
// upper from lower case, so they must not be evened out.
void GetCompleteParkOfUserResponse::Fields(JsonFields& json) {
    json("park", Park)("path", Path)("animals", Animals)("buildings", Buildings)("decorations", Decorations);
    json("enclosures", Enclosures)("EnclosureObjects", EnclosureObjects)("Npcs", Npcs);
    json("EnclosureBuildings", EnclosureBuildings)("landmarks", Landmarks);
    json("enclosure_decoration", EnclosureDecorations);
}

// One empty list among the ten is enough to make the answer incomplete. What the lists contain is
// not looked at.
bool GetGamePrototypesResponse::IsComplete() const {
    const bool lacksAny = Buildings.empty() || Attachments.empty() || Animals.empty() || Enclosures.empty() ||
                          EnclosureObjects.empty() || Npcs.empty() || Landmarks.empty() ||
                          EnclosureDecorations.empty() || EnclosureBuildings.empty() || Decorations.empty();
    return !lacksAny;
}

// Some keys differ from those of the complete park for the same kind: "enclosureObjects" here,
// "EnclosureObjects" there. The two lists cannot be shared.
void GetGamePrototypesResponse::Fields(JsonFields& json) {
    json("buildings", Buildings)("attachments", Attachments)("animals", Animals)("enclosures", Enclosures);
    json("enclosureObjects", EnclosureObjects)("Npcs", Npcs)("landmarks", Landmarks);
    json("enclosureDecorations", EnclosureDecorations)("enclosureBuildings", EnclosureBuildings);
    json("decorations", Decorations);
}

// A single card and the list of cards have keys and members of their own; neither is filled from
// the other here.
void ExecutionBatchResult::Fields(JsonFields& json) {
    json("action", Action)("success", Success)("card", Card)("cards", Cards)("granted_xp", GrantedXp);
    json("balance", Balance)("npc", Npc)("rewards", Rewards)("data", Data)("objects", Objects);
}

// Five levels, one more than the Happiness enum has: it knows no angry, so code that converts
// between them must place those visitors somewhere.
void GetParkSimulationResponse::Moods::Fields(JsonFields& json) {
    json("veryhappy", VeryHappy)("happy", Happy)("neutral", Neutral)("sad", Sad)("angry", Angry);
}

void GetParkSimulationResponse::Fields(JsonFields& json) {
    json("visitors", Visitors)("unhappy_visitors_food", UnhappyVisitorsFood);
    json("unhappy_visitors_trash", UnhappyVisitorsTrash)("unhappy_visitors_toilet", UnhappyVisitorsToilet);
    json("unhappy_visitors_souvenir", UnhappyVisitorsSouvenir);
    json("unhappy_visitors_decoration", UnhappyVisitorsDecoration)("unhappy_visitors_animal", UnhappyVisitorsAnimal);
    json("alltime_max_visitors", AlltimeMaxVisitors)("total_visitors", TotalVisitors)("new_visitors", NewVisitors);
    json("coverage_food", CoverageFood)("coverage_trash", CoverageTrash)("coverage_toilet", CoverageToilet);
    json("coverage_souvenir", CoverageSouvenir)("coverage_administration", CoverageAdministration);
    json("coverage_transport", CoverageTransport)("coverage_breeding", CoverageBreeding);
    json("income_modifier", IncomeModifier)("park_income", ParkIncome)("animal_need_modifier", AnimalNeedModifier);
    json("plant_decay", PlantDecay)("trash_in_park", TrashInPark)("trash_fill_modifier", TrashFillModifier);
    // The keys of this answer are the member names in snake case, except for EmployeeData, which
    // travels as "absence_employee_work".
    json("trimness_factor", TrimnessFactor)("happiness", Happiness)("absence_employee_work", EmployeeData);
    json("simulated_until", SimulatedUntil);
}

// The moods are flat keys here, each with the prefix "visitors_", and "visitors_very_happy" has an
// underscore that "veryhappy" in Moods lacks.
void GetForeignParkStateResponse::Fields(JsonFields& json) {
    json("park_id", ParkId)("visitors_total", VisitorsTotal)("visitors_max", VisitorsMax);
    json("visitors_current", VisitorsCurrent)("visitors_very_happy", VisitorsVeryHappy);
    json("visitors_happy", VisitorsHappy)("visitors_neutral", VisitorsNeutral)("visitors_sad", VisitorsSad);
    json("visitors_angry", VisitorsAngry);
}

}  // namespace Verantis::Pavilo
