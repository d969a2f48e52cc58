#include <benchmark/benchmark.h>

#include <filesystem>

#include "cards/ICardManager.h"
#include "client/Client.h"
#include "core/ServiceLocator.h"
#include "devserver/Server.h"
#include "engine/base/Log.h"
#include "engine/device/Http.h"
#include "engine/draw/Renderer.h"
#include "engine/widgets/Interface.h"
#include "park/model/EntityMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkMessages.h"
#include "park/model/ParkObjectDataProvider.h"
#include "tasks/Task.h"

// An object is placed in the largest park, where 300 tasks wait, of all kinds that the back end hands out. All of them
// together take at most 0.2 ms of it.
namespace Verantis::Pavilo {
namespace {

constexpr const char* Texts[] = {"feed:25",
                                 "clean:250",
                                 "breed:2",
                                 "breed:lion:2",
                                 "release:zebra:1",
                                 "collect:20",
                                 "removetrash:40",
                                 "visitorsonce:500",
                                 "level:30:1",
                                 "money:90000000:1",
                                 "build:animal:1023:2000",
                                 "build:enclosure:1023:2000",
                                 "build:decoration:8:2000",
                                 "buildnew:animal:1023:30",
                                 "buildnew:animal:rare:30",
                                 "buildnew:decoration:8:30",
                                 "buildtype:building:food:900",
                                 "buildnewtype:decoration:plant:90",
                                 "buildcard:101:90",
                                 "buildanimal:lion:2000",
                                 "buildanimal:zebra:2000",
                                 "buildanimal:panda:2000",
                                 "animalsinenclosure:lion:40",
                                 "animalsinenclosure:zebra:40",
                                 "animalsinenclosure:penguin:40"};

// The player of the largest park, at home.
class Player {
public:
    Player() : client(Options(server), CONTENT_FOLDER "/builtin", Core::Client::Player::Absent) {
        Engine::Application& application = client.Application;
        application.GetRenderer().DrawsFrames = false;
        bool stands = false;
        Service<IMessageBus>()->Subscribe<ParkMessage>(&application.GetInterface(),
                                                       [&](const auto&) { stands = true; });
        while (!stands) {
            application.Step(1 / 30.0);
            application.GetHttp().Wait(0.003);
        }
    }
    ~Player() { std::filesystem::remove_all(Folder()); }

    void Place(const GameEntityType& type) {
        const GameEntityPointer entity =
            Service<IInstanceManager>()->Own().EntityManager->GetEntitiesOfType(type).front();
        auto& object = Engine::Need(entity->GetModule<ParkObjectDataProvider>());
        const CardPointer card = Service<ICardManager>()->GetCard(object.CardId());
        Service<IMessageBus>()->Publish(GameEntityBuiltMessage(&object, entity, card, true));
    }

private:
    static std::filesystem::path Folder() { return std::filesystem::temp_directory_path() / "zoo-task-benchmark"; }
    static Core::ClientOptions Options(const DevServer::Server& server) {
        std::filesystem::remove_all(Folder());
        Core::ClientOptions options;
        options.Headless = true;
        options.Server = server.Address();
        options.Data = Folder();
        options.Device = "benchmark";
        return options;
    }

    DevServer::Server server{{.Content = CONTENT_FOLDER "/cdn", .Park = "large", .Tutorial = false}};
    Core::Client client;
};

void PlaceObject(benchmark::State& state) {
    Engine::SetLogSilent(true);
    Player player;
    std::vector<TaskPointer> tasks;
    for (int64_t count = 0; count < state.range(0); ++count) {
        const auto text = static_cast<size_t>(count) % std::size(Texts);
        tasks.push_back(Service<ITaskFactory>()->CreateTask(Texts[text], 0, 0));
    }
    const GameEntityType types[] = {GameEntityType::Animals, GameEntityType::Decorations, GameEntityType::Buildings};
    size_t next = 0;
    for (auto _ : state) player.Place(types[next++ % std::size(types)]);
}
BENCHMARK(PlaceObject)->Arg(0)->Arg(300)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Verantis::Pavilo
