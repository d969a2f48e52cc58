/*
 * Reads small JSON texts into the park's records and checks what reaches the fields, then tries
 * the helpers built on them: levels of needs, remaining times, lists of templates, kinds of
 * buildings and the figures of a ParkState. Many cases are about input that is missing, mistyped
 * or unknown, and fix how much of an answer is lost by it. The tests on ParkRecordsTest have an
 * application, and one of them moves its clock by hand; the last two do without.
 */
#include <gmock/gmock.h>

#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "engine/data/Hash.h"
#include "park/model/ParkAnswers.h"
#include "park/model/ParkState.h"
#include "tests/Folders.h"

using namespace Verantis::Pavilo;
using Engine::Json;
using Engine::ReadJson;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

class ParkRecordsTest : public testing::Test {
protected:
    Engine::Application application{{.ContentFolder = ContentFolder("builtin")}};
};

TEST_F(ParkRecordsTest, TakesNumbersAsTheyCome) {
    // Numbers may come as numbers or as text, and "1" stands for true. The nested "nobody" is a
    // key that the record has no field for, and it must not stop the rest from being read.
    const auto animal = ReadJson<VOAnimal>(
        R"({"id": "17", "cell_x": 4, "cell_y": "9", "flipped": "1", "animal_id": 301, "current_food": "55.5",
            "current_fun": 80.25, "current_care": 100, "gender": "female", "nobody": {"knows": ["this"]}})");
    EXPECT_EQ(animal.Id, 17);
    EXPECT_TRUE(animal.CellX == 4 && animal.CellY == 9 && animal.Flipped);
    EXPECT_EQ(animal.TemplateId(), 301);
    EXPECT_THAT((std::array{animal.CurrentFood, animal.CurrentFun, animal.CurrentCare}),
                ElementsAre(55.5F, 80.25F, 100.F));
    EXPECT_EQ(GenderIcon(animal.Gender, false), "female_n");
    EXPECT_FALSE(animal.EnclosureInstanceId || animal.AdultTime);
}

TEST_F(ParkRecordsTest, FillsARecordAgainFromLaterAnswers) {
    VOEnclosureDecoration decoration;
    decoration.CurrentWater = 12;
    // Filled through the base type on purpose of the test: enclosure_decoration_id still has to
    // reach TemplateId(). The water level isn't in the JSON, so it keeps what it had.
    VOParkObject& record = decoration;
    Engine::FillFromJson(record, Json::Parse(R"({"id": 5, "enclosure_decoration_id": 12})"));
    EXPECT_EQ(record.TemplateId(), 12);
    EXPECT_EQ(decoration.CurrentWater, 12);
}

TEST_F(ParkRecordsTest, TellsNeedsOfAllKindsOfObjects) {
    VOAnimal animal;
    VODecoration plant;
    plant.Id = animal.Id = 7;
    const std::pair<NeedData, float*> needs[] = {{animal.FoodData(), &animal.CurrentFood},
                                                 {animal.CareData(), &animal.CurrentCare},
                                                 {animal.FunData(), &animal.CurrentFun},
                                                 {plant.WaterData(), &plant.CurrentWater}};
    // A NeedData refers to the level in the record instead of holding a copy, so a change on
    // either side shows on the other: first 40 goes in through the need, then 30 through the
    // record.
    for (const auto& [need, level] : needs) {
        EXPECT_EQ(need.Record.Id, 7);
        need.CurrentNeed = 40;
        EXPECT_EQ(*level, 40);
        *level = 30;
        EXPECT_EQ(need.CurrentNeed, 30);
    }
}

TEST_F(ParkRecordsTest, CountsDownToMomentsOfTheBackEnd) {
    auto building = ReadJson<VOBuilding>(R"({"completion_delta_time": "5", "next_acc_delta_time": 0})");
    EXPECT_TRUE(building.UnderConstruction() && building.MayAccelerate());
    // Text that is no number leaves the time unset, which is not the same as a time that has run
    // out.
    EXPECT_FALSE(ReadJson<VOBuilding>(R"({"completion_delta_time": "soon"})").CompletionTime);
    // Exactly the 5 seconds that were left. A remainder of zero already counts as finished.
    application.Step(5);
    EXPECT_FALSE(building.UnderConstruction());

    // Hours appear only when there are some: 3725 is 3600 + 2 * 60 + 5, while 125 has two parts.
    // Time that is over shows as zero, and hours run on past a day, as 90000 / 3600 is 25.
    for (const auto& [seconds, text] :
         {std::pair(3725, "01:02:05"), {125, "02:05"}, {-3, "00:00"}, {90000, "25:00:00"}})
        EXPECT_EQ(DeltaTime(seconds).GetRemainingTimeString(), text);
    // Halves go to the even neighbour, so 2.5 gives 2 and 3.5 gives 4. Unlike the text, the number
    // may be negative, and what doesn't fit into an int ends at INT_MAX.
    for (const auto& [seconds, rounded] : {std::pair(2.5, 2), {3.5, 4}, {-3.0, -3}, {1e12, INT_MAX}})
        EXPECT_EQ(DeltaTime(seconds).GetRemainingSeconds(), rounded);
}

TEST_F(ParkRecordsTest, BrokenRecordsLoseOnlyThemselves) {
    std::string log;
    Engine::Connection listening = Engine::Logged().Connect(
        [&](Engine::LogType, const std::string& text, const std::string&) { log += text + "\n"; });
    // Of five animals only the one with id 1 is sound. The others have an id that is no number,
    // are null, have a list for a gender, or are no object at all.
    const auto park = ReadJson<GetCompleteParkOfUserResponse>(
        R"({"park": {"cell_x": 50, "cell_width": 40}, "path": {"Park": []},
            "animals": [{"id": "x"}, {"id": 1}, null, {"id": 2, "gender": []}, 7], "Buildings": null,
            "enclosures": [{"id": 3, "game_object_data": "AQAAAAEA"}], "enclosure_decoration": [{"id": 4}]})");
    listening.Disconnect();
    // The keys for y and height are absent and count as 0.
    EXPECT_EQ(park.Park.Area(), (Rectangle2D{50, 0, 40, 0}));
    ASSERT_EQ(park.Animals.size(), 1);
    EXPECT_EQ(park.Animals[0]->Id, 1);
    // An enclosure whose shape can't be read stays in the list, only without a shape.
    EXPECT_FALSE(park.Enclosures.at(0)->Shape);
    // The path counts from 0 in the list as it was sent, so the animal with id 2 is number 3,
    // although only one was kept.
    EXPECT_THAT(log, HasSubstr("$.animals[3].gender"));

    std::vector<int> ids;
    for (const auto& package : park.GetAllObjectsPackageWise()) {
        for (const auto& object : package) ids.push_back(object->Id);
    }
    // Enclosures come before the animals, and the decorations after both, whatever the order in
    // the answer.
    EXPECT_THAT(ids, ElementsAre(3, 1, 4));
}

TEST_F(ParkRecordsTest, KindsThatNobodyKnowsCostNoTemplates) {
    const auto prototypes = ReadJson<GetGamePrototypesResponse>(
        R"({"decorations": [{"id": 1, "decoration_type": "moss"}, {"id": 2, "decoration_type": "plant"}],
            "enclosureObjects": [{"id": 3, "enclosure_object_type": "slide"}], "animals": {},
            "buildings": [{"id": 4, "building_type": "cinema"}]})");
    // An unknown kind turns into None, but its template stays in the list, and its neighbours are
    // read as usual.
    EXPECT_EQ(prototypes.Decorations.at(0)->Type, DecorationType::None);
    EXPECT_EQ(prototypes.Decorations.at(1)->Type, DecorationType::Plant);
    EXPECT_EQ(prototypes.EnclosureObjects.at(0)->Type, EnclosureObjectType::None);
    EXPECT_EQ(prototypes.Buildings.at(0)->Type, BuildingType::None);
}

TEST_F(ParkRecordsTest, ReadsTheShapeOfEnclosures) {
    const CellSet shape(0, 0, 4, 6);
    const Json json = Json::Object({{"game_object_data", Engine::Base64(shape.Serialize())}});
    EXPECT_TRUE(json.As<VOEnclosure>().Shape->HasSameCells(shape));
    // Only two cells, but 65535 columns apart. Such a shape is refused when it is read, though it
    // could be written.
    const CellSet torn({{-32768, 0}, {32767, 0}});
    const Json endless = Json::Object({{"game_object_data", Engine::Base64(torn.Serialize())}});
    EXPECT_FALSE(endless.As<VOEnclosure>().Shape);
}

TEST_F(ParkRecordsTest, KeepsTemplatesThatOthersHold) {
    const auto read = [](const char* text) { return ReadJson<RecordList<VOAttachmentTemplate>>(text); };
    auto templates = read(R"([{"id": 1}, {"id": 2, "ground_type": "old"}])");
    const auto held = templates[1];
    // The template with id 2 is overwritten in place, so whoever holds it sees "new". Number 1 is
    // missing from the new list and goes, and 3 is added behind what was kept, although it was
    // sent first.
    UpdateOrExtendTemplates(templates, read(R"([{"id": 3}, {"id": 2, "ground_type": "new"}])"));
    ASSERT_EQ(templates.size(), 2);
    EXPECT_EQ(templates[0], held);
    EXPECT_EQ(held->GroundType, "new");
    EXPECT_EQ(templates[1]->Id, 3);
    UpdateOrExtendTemplates(templates, {});
    EXPECT_TRUE(templates.empty());
}

TEST(BuildingTypeTest, ShopsAreWhatSellsThings) {
    using enum BuildingType;
    // Shop matches the kinds that sell, from either side, yet Food and Souvenir don't match each
    // other. None doesn't even match itself.
    EXPECT_TRUE(SameKind(Shop, Food) && SameKind(Souvenir, Shop) && SameKind(Museum, Museum));
    EXPECT_FALSE(SameKind(Food, Souvenir) || SameKind(Shop, Toilet) || SameKind(None, None));
}

TEST(ParkStateTest, WorksOutWhatTheParkShows) {
    ParkState state;
    EXPECT_EQ(state.GetNormalizedNeedCount(JobType::Food, 20), 0);
    EXPECT_EQ(state.CalcHappinessLevel(), 1);

    int news = 0;
    state.OnDataReceived.Connect([&] { ++news; });
    state.WasteCount = 2;
    auto answer = ReadJson<GetParkSimulationResponse>(
        R"({"visitors": 57.9, "unhappy_visitors_food": 6.2, "unhappy_visitors_toilet": 4, "trash_in_park": 20,
            "unhappy_visitors_trash": -1, "coverage_food": 1, "coverage_breeding": 1, "income_modifier": 2,
            "absence_employee_work": {"plant": 3}, "happiness": {"veryhappy": 0, "happy": 2, "neutral": 2, "sad": 0, "angry": 3}})");
    state.SetData(answer);
    EXPECT_EQ(news, 1);
    EXPECT_EQ(state.TargetVisitorCount(), 54);
    EXPECT_EQ(state.TrashToSpawn, 13);
    EXPECT_FLOAT_EQ(state.CalcHappinessLevel(), 0.375);
    EXPECT_EQ(state.GetNormalizedNeedCount(JobType::Food, 20), 6);
    EXPECT_EQ(state.GetNormalizedNeedCount(JobType::Food, 4), 2);
    EXPECT_EQ(state.GetNormalizedNeedCount(JobType::Wastebins, 20), 0);
    EXPECT_TRUE(state.HasFeature(ParkFeature::Breeding) && !state.HasFeature(ParkFeature::Transport));
    // The answer has a coverage for food and none for shops, and both kinds report it.
    for (const BuildingType type : {BuildingType::Food, BuildingType::Shop})
        EXPECT_EQ(state.GetBuildingCoverage(type), 1);
    VOBuildingTemplate stall;
    stall.Type = BuildingType::Food;
    stall.Income = 5;
    // The template's income of 5 times the income_modifier of 2.
    EXPECT_EQ(state.IncomeOf(stall), 10);

    answer.TrashInPark = 10;
    state.SetData(answer);
    // A later answer replaces the number instead of adding to the 13 from before.
    EXPECT_EQ(state.TrashToSpawn, 10);
}

}  // namespace
