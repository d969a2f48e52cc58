/*
 * Measures the lookup of localized texts, plain and with placeholders filled in. Texts sets up
 * just enough of a client to load a made-up table through the usual localization service, and
 * keeps the list of keys to ask for. Both benchmarks go through that list in a circle, and need
 * Texts alive because Loca::Get has no other source here.
 */
#include <benchmark/benchmark.h>

#include "backend/SkeinMessageQueue.h"
#include "backend/UtilService.h"
#include "client/ServiceConfig.h"
#include "core/DBCache.h"
#include "core/ILocalization.h"
#include "engine/app/Application.h"
#include "engine/base/Log.h"

// Looking up one of 10,000 texts and filling in three placeholders takes less than a microsecond.
namespace Verantis::Core {
namespace {

constexpr int Count = 10'000;

// Used both for filling the table and for asking, so each lookup finds its text.
std::string Key(int number) { return "building_description_" + std::to_string(number); }

GetLocalizationTableResponse AllTexts() {
    GetLocalizationTableResponse texts;
    // Three ways of writing a placeholder, with the names that FillPlaceholders gives as tokens.
    for (int i = 0; i < Count; ++i) texts.Loca[Key(i)] = "$name needs [amount] more visitors to reach level %%level%%.";
    return texts;
}

// A client without a back end: it is told the texts, and then that there are no more.
class Texts {
public:
    // The order matters: the container is published before the components are added, the message
    // queue is registered before services are asked for, and the first answer with its handler is
    // ready before LoadLoca begins.
    Texts() {
        Engine::SetLogSilent(true);
        ServiceLocator::Publish(&container);
        Engine::SceneObject& start = application.Scene.Add("Start");
        start.Add<DBCache>();
        container.RegisterInstance<IWebMessageQueue>(&start.Add<SkeinMessageQueue>());
        auto& call = container.GetService<UtilService>()->getLocalizationPart;
        call.SetResult(AllTexts());
        call.OnComplete.Connect([&call, ended = false](const auto&) mutable {
            // exchange returns false only at the first completion, so the empty answer is set once
            // and does not set itself again.
            if (!std::exchange(ended, true)) call.SetResult({});
        });
        container.GetService<ILocalization>()->LoadLoca("English");
        // 7919 shares no factor with 10,000, so each number comes exactly once but far from its
        // neighbours: 0, 7919, 5838, 3757. The largest product, about 79 million, fits an int.
        for (int i = 0; i < Count; ++i) keys.push_back(Key(i * 7919 % Count));
    }
    std::vector<std::string> keys;

private:
    Engine::Application application{{.DataFolder = std::filesystem::temp_directory_path() / "zoo-text-benchmark"}};
    ServiceConfig config;
    // Holds a pointer to config and is therefore declared after it: built later, destroyed
    // earlier.
    ServiceManager container{&config};
};

void FindText(benchmark::State& state) {
    const Texts texts;
    for (size_t i = 0; state.KeepRunning(); ++i) benchmark::DoNotOptimize(Loca::Get(texts.keys[i % Count]).data());
}
BENCHMARK(FindText);

void FillPlaceholders(benchmark::State& state) {
    const Texts texts;
    const TextTokens tokens{{"name", "Panda House"}, {"amount", "1,250"}, {"level", "12"}};
    for (size_t i = 0; state.KeepRunning(); ++i) {
        benchmark::DoNotOptimize(Loca::Get(texts.keys[i % Count], tokens).data());
    }
}
BENCHMARK(FillPlaceholders);

}  // namespace
}  // namespace Verantis::Core
