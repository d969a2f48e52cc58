/*
 * Measures what waiting tasks add to the placing of an object. Player starts a development server
 * and a client in one process and waits until the park stands; PlaceObject then creates the tasks
 * and publishes one message per round that an object was built. Each kind of object runs with 0
 * and with 300 tasks, and the difference between the two is the cost of the tasks.
 */
#include <benchmark/benchmark.h>

#include <algorithm>
#include <filesystem>
#include <set>
#include <stdexcept>

#include "cards/ICardManager.h"
#include "client/Client.h"
#include "core/ServiceLocator.h"
#include "devserver/Server.h"
#include "engine/base/Log.h"
#include "engine/device/Http.h"
#include "engine/draw/Renderer.h"
#include "engine/widgets/Interface.h"
#include "park/definitions/IFactoryManager.h"
#include "park/model/EntityMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkMessages.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/objects/KindFactories.h"
#include "tasks/Task.h"
#include "tests/Folders.h"

// An object is placed in the largest park, where 300 tasks wait that all ask for something else. All of them together
// should take at most 0.2 ms of it.
namespace Verantis::Pavilo {
namespace {

using Texts = std::vector<std::string>;

// One for each bit: categories of cards and types of enclosures.
void AddForBits(Texts& texts, const std::string& task, int bits) {
    // Each bit gives a text of its own: with 10 bits the numbers run from 1 to 512, with 6 from 1
    // to 32.
    for (int bit = 0; bit < bits; ++bit) texts.push_back(task + std::to_string(1 << bit) + ":2000");
}

// Those that look at the whole park come first: they take the longest.
Texts DifferentTasks(size_t count) {
    // The order matters, because the list is cut to the wanted length at the end: whatever is
    // added late may fall away.
    Texts texts;
    for (const char* task : {"build:animal:", "build:enclosure:", "buildnew:animal:", "buildnew:enclosure:"}) {
        AddForBits(texts, task, 10);
    }
    for (const char* task : {"build:decoration:", "buildnew:decoration:"}) AddForBits(texts, task, 6);
    for (const char* rarity : {"common", "uncommon", "rare", "unique", "wonder"}) {
        texts.push_back("buildnew:animal:" + std::string(rarity) + ":30");
    }
    for (const char* type : {"building:food", "building:toilet", "building:souvenir", "building:trash",
                             "decoration:plant", "decoration:object"}) {
        texts.push_back("buildtype:" + std::string(type) + ":900");
        texts.push_back("buildnewtype:" + std::string(type) + ":90");
    }
    for (const auto& animal : Service<IFactoryManager>()->GetFactory<AnimalFactory>()->Templates.GetTemplates()) {
        // Without a parent the value counts as 0, and the animal is kept.
        if (animal->ParentId.value_or(0) > 0) continue;  // Babies count as their parents.
        for (const char* task : {"animalsinenclosure:", "buildanimal:", "buildtype:animal:"}) {
            texts.push_back(task + animal->GameObjectType + ":2000");
        }
    }
    for (const char* task : {"feed:25", "clean:250", "breed:2", "collect:20", "removetrash:40", "visitorsonce:500",
                             "level:30:1", "money:90000000:1"}) {
        texts.emplace_back(task);
    }
    for (const CardPointer& card : Service<ICardManager>()->GetCards()) {
        texts.push_back("buildcard:" + std::to_string(card->Id) + ":90");
    }
    // Checked before the cut, so a text that comes twice is found even when no tasks are asked
    // for.
    if (std::set(texts.begin(), texts.end()).size() != texts.size()) throw std::logic_error("a task comes twice");
    // Shortens but never pads: if 250 texts were there and 300 wanted, the size would stay 250 and
    // the next line would throw, instead of measuring too few tasks.
    texts.resize(std::min(texts.size(), count));
    if (texts.size() != count) throw std::logic_error("there are too few different tasks");
    return texts;
}

// The player of the largest park, at home.
class Player {
public:
    Player() : client(Options(server), ContentFolder("builtin"), Core::Client::Player::Absent) {
        Engine::Application& application = client.Application;
        application.GetRenderer().DrawsFrames = false;
        bool stands = false;
        Service<IMessageBus>()->Subscribe<ParkMessage>(&application.GetInterface(),
                                                       [&](const auto&) { stands = true; });
        // The application has no loop of its own here, so it is stepped by hand until the message
        // about the park has come.
        while (!stands) {
            application.Step(1 / 30.0);
            application.GetHttp().Wait(0.003);
        }
    }
    ~Player() { std::filesystem::remove_all(Folder()); }

    // One after the other, as if each were new.
    void Place(const GameEntityType& type) {
        // The entities stand in the park already. Only the message is published, so the park
        // doesn't grow from round to round and the rounds stay comparable. At least one entity of
        // the type must exist, since the index is a remainder of their number; after the last one
        // it starts again with the first.
        const auto& entities = Service<IInstanceManager>()->Own().EntityManager->GetEntitiesOfType(type);
        const GameEntityPointer entity = entities[next++ % entities.size()];
        auto& object = Engine::Need(entity->GetModule<ParkObjectDataProvider>());
        const CardPointer card = Service<ICardManager>()->GetCard(object.CardId());
        Service<IMessageBus>()->Publish(GameEntityBuiltMessage(&object, entity, card, true));
    }

private:
    static std::filesystem::path Folder() { return std::filesystem::temp_directory_path() / "zoo-task-benchmark"; }
    static Core::ClientOptions Options(const DevServer::Server& server) {
        // Removes what an earlier run may have left, so that each client starts without stored
        // data.
        std::filesystem::remove_all(Folder());
        Core::ClientOptions options;
        options.Headless = true;
        options.Server = server.Address();
        options.Data = Folder();
        options.Device = "benchmark";
        return options;
    }

    // Must stay above the client: members are built in the order of their declaration, and the
    // client needs the address of a running server. They go in reverse, so the client is gone
    // before its server.
    DevServer::Server server{{.Content = ContentFolder("cdn"), .Park = "large", .Tutorial = false}};
    Core::Client client;
    size_t next = 0;
};

void PlaceObject(benchmark::State& state, const GameEntityType& type) {
    Engine::SetLogSilent(true);
    Player player;
    // Holds the tasks for the whole loop. Declared after the player, so the tasks are destroyed
    // while the client still exists.
    std::vector<TaskPointer> tasks;
    // The argument of the benchmark is the number of tasks; 0 gives an empty list and so the time
    // without them.
    for (const std::string& text : DifferentTasks(static_cast<size_t>(state.range(0)))) {
        tasks.push_back(Service<ITaskFactory>()->CreateTask(text, 0, 0));
    }
    for (auto _ : state) player.Place(type);
}
BENCHMARK_CAPTURE(PlaceObject, Animals, GameEntityType::Animals)->Arg(0)->Arg(300)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(PlaceObject, Enclosures, GameEntityType::Enclosures)->Arg(0)->Arg(300)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(PlaceObject, Decorations, GameEntityType::Decorations)
    ->Arg(0)
    ->Arg(300)
    ->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(PlaceObject, Buildings, GameEntityType::Buildings)->Arg(0)->Arg(300)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Verantis::Pavilo
