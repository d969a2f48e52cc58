#include <benchmark/benchmark.h>
#include <malloc.h>

#include <chrono>
#include <thread>

#include "park/definitions/GameEntityFactory.h"
#include "park/life/PathNetwork.h"
#include "tests/park/view/ParkScene.h"

// The largest park there can be: 290 x 170 cells with 3,000 objects, and 8,000 plants around it. Everything but
// rasterising takes at most 20 % of a frame of 33 ms while the camera moves, and 5 % while nothing moves. It is built
// in frames of at most 50 ms, and an object takes at most 2 KB.
namespace Verantis::Pavilo {
namespace {

constexpr Rectangle2D Area{50, 50, 290, 170};
constexpr double FrameTime = 1000 / 30.0;

double Milliseconds(const std::function<void()>& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

size_t BytesInUse() {
    const auto heap = mallinfo2();
    return heap.uordblks + heap.hblkhd;  // Large blocks are counted apart.
}

struct LargePark : ParkScene {
    LargePark() : ParkScene(16, 9) {  // So small that rasterising costs nothing.
        LookAt(200, 130, 20);
        LoadPictures();
        AddGrounds();
        LongestFrame = Build();
        const size_t before = BytesInUse();
        AddObjects();
        const size_t withModel = BytesInUse();
        LongestFrame = std::max(LongestFrame, Build());
        BytesOfModel = static_cast<double>(withModel - before) / Objects;
        BytesOfView = static_cast<double>(BytesInUse() - withModel) / Objects;
        view->SetArea(Area);
        LongestFrame = std::max(LongestFrame, Build());
    }

    // They are decoded in the background, and none of them may be counted as the weight of an object.
    void LoadPictures() {
        for (const char* name : Names) AddObject(name, 200, 130, false, "male");
        AddObject(Enclosure, 210, 130);
        for (int frame = 0; frame < 300; ++frame) {
            Step();
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
    }
    double Build() {  // Returns the longest frame.
        double longest = 0;
        for (int frame = 0; frame < 200; ++frame) longest = std::max(longest, Milliseconds([this] { Step(); }));
        return longest;
    }
    void AddGrounds() {
        for (int x = Area.X; x < Area.X2(); x += 2) {
            for (int y = Area.Y; y < Area.Y2() - 4; y += 2) {
                const bool path = x % 20 == 0 || y % 20 == 0;
                AddGround(path ? "grounds.ground_path_sand" : "grounds.base", {x, y, 2, 2});
            }
        }
    }
    void AddObjects() {
        for (int index = 0; index < Objects; ++index) {
            const char* name = index % 20 == 0 ? Enclosure : Names[index % std::size(Names)];
            const int x = Area.X + 2 + index % 56 * 5;
            const int y = Area.Y + 2 + index / 56 * 3;
            AddObject(name, static_cast<float>(x), static_cast<float>(y), false, "male");
        }
    }

    static constexpr int Objects = 3000;
    static constexpr const char* Names[] = {"tree_oak", "lion", "bench", "food_stall", "elephant", "lamp", "fountain"};
    static constexpr const char* Enclosure = "enc_forest_small";
    double LongestFrame = 0;
    double BytesOfModel = 0;  // Of an object, pictures aside.
    double BytesOfView = 0;
};

// With a fixed number of iterations each of these runs once, and builds the park once.
void Report(benchmark::State& state, LargePark& park, const std::function<void()>& beforeFrame) {
    double total = 0;
    for (auto _ : state) {
        beforeFrame();
        total += Milliseconds([&park] { park.Step(); });
    }
    state.counters["share_of_frame"] = total / static_cast<double>(state.iterations()) / FrameTime;
}

void ParkStandsStill(benchmark::State& state) {
    LargePark park;
    Report(state, park, [] {});
    state.counters["longest_frame_of_building_ms"] = park.LongestFrame;
    state.counters["model_bytes_per_object"] = park.BytesOfModel;
    state.counters["view_bytes_per_object"] = park.BytesOfView;
}
BENCHMARK(ParkStandsStill)->Unit(benchmark::kMillisecond)->Iterations(1000);

void ParkScrolls(benchmark::State& state) {
    LargePark park;
    float x = 100;
    Report(state, park, [&] { park.LookAt(x = x < 300 ? x + 0.5F : 100, 130, 20); });
}
BENCHMARK(ParkScrolls)->Unit(benchmark::kMillisecond)->Iterations(1000);

void ParkPathChanges(benchmark::State& state) {
    LargePark park;
    const int before = park.ground->RebuiltChunks();
    GameEntityPointer path;
    Report(state, park, [&] {
        if (path) park.park.RemoveEntity(path);
        path = park.AddGround("grounds.ground_path_brick", {210, 130, 2, 2});
    });
    state.counters["chunks"] =
        static_cast<double>(park.ground->RebuiltChunks() - before) / static_cast<double>(state.iterations());
}
BENCHMARK(ParkPathChanges)->Unit(benchmark::kMillisecond)->Iterations(1000);

// Asked for each cell of an enclosure that the player drags, with sixty people on the paths.
void ParkFindsWhoStandsThere(benchmark::State& state) {
    LargePark scene;
    for (int count = 0; count < 60; ++count) {
        const GameEntityPointer visitor = GameEntityFactory::Create("visitor", RenderLayer::Agent);
        visitor->Spatial->MoveTo(Cell{200, 130});
        scene.park.AddEntity(visitor);
    }
    int x = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(scene.park.GetNonGroundEntitiesAt({100 + ++x % 100, 130}, false));
    }
}
BENCHMARK(ParkFindsWhoStandsThere)->Iterations(1'000'000);

// From one corner to the other, over a net of paths whose meshes are 20 cells wide.
void FindPath(benchmark::State& state) {
    Core::MessageBus bus;
    EntityManager park(&bus);
    PathNetwork network(&bus, park);
    for (const Cell cell : CellSet(0, 0, Area.Width / 2, Area.Height / 2)) {
        if (cell.X % 10 != 0 && cell.Y % 10 != 0) continue;
        const GameEntityPointer tile = GameEntityFactory::Create("path", RenderLayer::Ground);
        tile->AddModule<PathModule>();
        tile->Spatial->Reset(static_cast<float>(2 * cell.X), static_cast<float>(2 * cell.Y), CellSet(0, 0, 2, 2));
        park.AddEntity(tile);
    }
    std::pair<Cell, Cell> corners{{0, 0}, {281, 161}};
    for (auto _ : state) {
        state.counters["cells"] = static_cast<double>(network.FindPath(corners.first, corners.second).size());
        std::swap(corners.first, corners.second);  // The search from the same start is remembered.
    }
}
BENCHMARK(FindPath)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Verantis::Pavilo
