#include <benchmark/benchmark.h>

#include <filesystem>
#include <numeric>

#include "backend/IUserManager.h"
#include "benchmarks/ProcessorTime.h"
#include "client/Client.h"
#include "core/ServiceLocator.h"
#include "devserver/Server.h"
#include "engine/base/Log.h"
#include "engine/device/Http.h"
#include "engine/draw/Renderer.h"
#include "engine/widgets/Interface.h"
#include "park/model/IInstanceManager.h"
#include "social/friends/IFriendsManager.h"
#include "ui/hud/LoadingScreenMessages.h"

// From the tap on "visit" until a friend's park is seen, with its pictures in memory: at most 1.2 times the processor
// time of loading the own park. Both are the same one here.
namespace Verantis::Pavilo {
namespace {

class Traveller : public Object {
public:
    Traveller() {
        std::filesystem::remove_all(data);
        ClientOptions options;
        options.Headless = true;
        options.Server = server.Address();
        options.Data = data;
        options.Device = "benchmark";
        client.emplace(options, CONTENT_FOLDER "/builtin", Client::Player::Absent);
        client->Application.GetRenderer().DrawsFrames = false;  // The graphics card's work.
        UntilSeen();
        Rest();
    }
    ~Traveller() override {
        client.reset();
        std::filesystem::remove_all(data);
    }

    double LoadOwnPark() {
        Instance& own = Service<IInstanceManager>()->Own();
        own.EntityManager->RemoveEntities(own.EntityManager->GetEntities());
        Rest();
        const double start = ProcessorMilliseconds();
        Service<IMessageBus>()->Publish(ShowLoadingScreenMessage(this));
        own.Park->Load([] {}, [](const WebError&) { std::abort(); });
        UntilSeen();
        return ProcessorMilliseconds() - start;
    }
    double Visit() {
        const int id = Service<IUserManager>()->User()->Id;
        const double start = ProcessorMilliseconds();
        Service<IFriendsManager>()->VisitFriend(
            std::make_shared<IFriend>(IFriend{.JobsOpen = JobsForStar, .UserId = id, .Name = "Lena"}), false);
        UntilSeen();
        return ProcessorMilliseconds() - start;
    }
    void ComeHome() {
        Service<IFriendsManager>()->GetVisitingFriend()->GoBack();
        Rest();
    }

private:
    void Step() {
        client->Application.Step(1 / 30.0);
        client->Application.GetHttp().Wait(0.003);
    }
    void UntilSeen() {
        const SceneObject& loading = Need(client->Application.GetInterface().Host().FindBelow("LoadingScreen"));
        while (loading.ActiveInHierarchy()) Step();
    }
    void Rest() {
        for (int frame = 0; frame < 300; ++frame) Step();
    }

    const std::filesystem::path data = std::filesystem::temp_directory_path() / "zoo-visit-benchmark";
    DevServer::Server server{{.Content = CONTENT_FOLDER "/cdn", .Park = "large"}};
    std::optional<Client> client;
};

void VisitFriend(benchmark::State& state) {
    SetLogSilent(true);
    Traveller traveller;
    traveller.Visit();
    traveller.ComeHome();
    double own = 0;
    double visits = 0;
    for (auto _ : state) {
        own += traveller.LoadOwnPark();
        visits += traveller.Visit();
        traveller.ComeHome();
    }
    state.counters["of_own_park"] = visits / own;
    state.counters["own_ms"] = own / static_cast<double>(state.iterations());
}
BENCHMARK(VisitFriend)->Unit(benchmark::kMillisecond)->Iterations(5);

}  // namespace
}  // namespace Verantis::Pavilo
