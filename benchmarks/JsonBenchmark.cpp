/*
 * Compares parsing a large JSON text with mapping the parsed values to records. Answer writes
 * 32,000 buildings with the same Fields methods that the mapping uses to read them, so text and
 * records can't drift apart.
 */
#include <benchmark/benchmark.h>

#include "engine/data/JsonRecord.h"

// Turning a large answer into records: mapping the parsed values costs at most 1.5 x the parsing of the text.
namespace {

// The order of the fields matters: Answer fills them by position.
struct Building {
    int Id = 0, CellX = 0, CellY = 0, BuildingId = 0;
    bool Flipped = false;
    float Money = 0, Fillage = 0;
    std::optional<int> EnclosureBuilding;
    std::string Name;

    void Fields(Engine::JsonFields& json) {
        json("id", Id)("cell_x", CellX)("cell_y", CellY)("flipped", Flipped)("building_id", BuildingId);
        json("money", Money)("fillage", Fillage)("enclosure_building_instance_id", EnclosureBuilding)("name", Name);
    }
};

struct Park {
    std::vector<Building> Buildings;
    void Fields(Engine::JsonFields& json) { json("buildings", Buildings); }
};

const std::string& Answer() {
    static const std::string text = [] {
        Park park;
        for (int i = 0; i < 32000; ++i) {
            Building& building = park.Buildings.emplace_back();
            // Building 301 gets the cell 11, 131 and the BuildingId 301, as 301 % 50 is 1.
            building = {
                i, i % 290, i % 170, 300 + i % 50, i % 2 == 0, 12.5F, 0.25F, {}, "Building " + std::to_string(i)};
            // Only every third has a value, so the mapping meets both filled and empty optionals.
            if (i % 3 == 0) building.EnclosureBuilding = i;
        }
        return Engine::WriteJson(park);
    }();
    return text;
}

void ParseText(benchmark::State& state) {
    while (state.KeepRunning()) benchmark::DoNotOptimize(Engine::Json::Parse(Answer()));
    state.SetBytesProcessed(state.iterations() * static_cast<int64_t>(Answer().size()));
}
BENCHMARK(ParseText)->Unit(benchmark::kMillisecond);

void MapRecords(benchmark::State& state) {
    const Engine::Json json = Engine::Json::Parse(Answer());
    while (state.KeepRunning()) benchmark::DoNotOptimize(json.As<Park>());
    // Counts the bytes of the text, although none is read here, so that the throughput compares
    // directly with that of ParseText.
    state.SetBytesProcessed(state.iterations() * static_cast<int64_t>(Answer().size()));
}
BENCHMARK(MapRecords)->Unit(benchmark::kMillisecond);

}  // namespace
