#include <benchmark/benchmark.h>

#include <algorithm>

#include "benchmarks/ProcessorTime.h"
#include "engine/widgets/View.h"
#include "progress/achievements/AchievementWindow.h"
#include "progress/collections/TaskCollectionsManager.h"
#include "progress/collections/TaskCollectionsWindow.h"
#include "tests/Game.h"

// What the player has achieved and gathered is there at once: its first page takes two frames, and none of them longer
// than 33 ms of processor time, rasterising aside.
namespace Verantis::Pavilo {
namespace {

// In its first seconds a game still fetches content, which takes up to 20 ms of single frames.
void StartAndSettle(Game& game) {
    game.Start();
    game.Wait(20);
}

void MeasureTwoFrames(benchmark::State& state, Game& game, const std::function<void()>& open) {
    const double first = ProcessorMilliseconds([&] {
        open();
        game.Step();
    });
    const double second = ProcessorMilliseconds([&] { game.Step(); });
    benchmark::Counter& longest = state.counters["longest_ms"];
    longest = std::max({longest.value, first, second});
}

template <class Window>
void Open(Game& game) {
    game.Service<IMessageBus>().Publish(OpenWindow<Window>(game.Find("MainMenu")));
}

void Close(Game& game) {
    game.Service<IMessageBus>().Publish(CloseCurrentWindowMessage(game.Find("MainMenu")));
    game.Wait(1);
}

void OpenAchievements(benchmark::State& state) {
    Game game({.Width = 64, .Height = 36});
    StartAndSettle(game);
    for (auto _ : state) {
        MeasureTwoFrames(state, game, [&] { Open<AchievementWindow>(game); });
        if (!game.Shows("UserAchievementViewModel")) state.SkipWithError("no achievement is shown");
        Close(game);
    }
}
BENCHMARK(OpenAchievements)->Unit(benchmark::kMillisecond)->Iterations(10);

// The window, and then the largest collection by its tab.
void OpenLargestCollection(benchmark::State& state) {
    Game game({.Width = 64, .Height = 36});
    StartAndSettle(game);
    const auto& all = game.Service<ITaskCollectionsManager>().Collections();
    for (auto _ : state) {
        MeasureTwoFrames(state, game, [&] { Open<TaskCollectionsWindow>(game); });
        if (!game.Shows("TaskCollectionEntryViewModel")) state.SkipWithError("no animal is shown");
        game.Wait(1);
        const auto largest = std::ranges::max_element(all, {}, [](const auto& each) { return each->Entries.size(); });
        const auto tabs = Need(game.Find("TaskCollectionsWindow")).GetAllBelow<TaskCollectionsCategoryComponent>();
        SceneObject& tab = tabs.at(largest - all.begin())->Host();
        MeasureTwoFrames(state, game, [&] { CallOperation(tab, "OnCategorySelected"); });
        if (game.Read("CollectionTitle") != (*largest)->Title()) state.SkipWithError("another collection is shown");
        Close(game);
    }
}
BENCHMARK(OpenLargestCollection)->Unit(benchmark::kMillisecond)->Iterations(10);

}  // namespace
}  // namespace Verantis::Pavilo
