/*
 * Has the development server answer the offer call with a long generated list, opens the trade
 * window on it and reports processor times as counters. The answer and the frame after it are
 * timed once, before the loop; the loop publishes the change message anew and keeps the slowest
 * frame. The fault is set before the window opens, so that the first list to arrive is already the
 * long one.
 */
#include <benchmark/benchmark.h>

#include <algorithm>

#include "benchmarks/ProcessorTime.h"
#include "cards/parts/ICardPartManager.h"
#include "devserver/World.h"
#include "engine/widgets/View.h"
#include "social/trade/CardPartTradeManager.h"
#include "social/trade/TradeMessages.h"
#include "tests/Game.h"
#include "ui/OpenView.h"

// 500 offers of other players are shown within two frames of 33 ms of processor time: that of their answer and the next
// one. Shown anew, as another filter does it, they take one.
namespace Verantis::Pavilo {
namespace {

constexpr size_t ManyOffers = 500;

// Counts through the parts like two digits, so that no pair of offered and requested part repeats:
// with 30 parts, number 65 offers parts[5] for parts[2]. The second index stays in range from 23
// parts on, as 23 * 23 is the first square above 499.
std::string Offers(const std::vector<CardPointer>& parts) {
    DevServer::JsonList offers;
    for (size_t number = 0; number < ManyOffers; ++number) {
        offers.push_back(DevServer::JsonObject{{"id", number + 1},
                                               {"state", "new"},
                                               {"username", "Grandma Rose"},
                                               {"amount", 1},
                                               {"expires_delta", 86400},
                                               {"offer_id", parts[number % parts.size()]->Id},
                                               {"request_id", parts[number / parts.size()]->Id}});
    }
    return boost::json::serialize(offers);
}

void ShowOffers(benchmark::State& state) {
    Game game({.Width = 64, .Height = 36});
    game.Start();
    auto& trade = game.Service<CardPartTradeManager>();
    const std::string offers = Offers(game.Service<ICardPartManager>().AllCardParts());
    game.Server.AddFault(
        {.Kind = DevServer::FaultKind::Change, .Call = "trade.getOffers", .Times = -1, .Message = offers});
    auto& bus = game.Service<IMessageBus>();
    OpenView(bus, "TradeWindow");
    game.UntilShown("TradeWindow");
    CallOperation(Need(game.Find("OffersTab")), "ShowTradeOffersSelection");
    double answer = 0;
    game.Until("the offers", [&] {
        // Overwritten by each step, so what remains is the time of the step that completed the
        // list.
        answer = ProcessorMilliseconds([&] { game.Step(); });
        return trade.Offers().size() == ManyOffers;
    });
    state.counters["answer_ms"] = answer;
    state.counters["next_ms"] = ProcessorMilliseconds([&] { game.Step(); });
    game.Wait(2);
    std::vector<double> frames;
    for (auto _ : state) {
        frames.push_back(ProcessorMilliseconds([&] {
            // Published inside the measured function, so that what receivers do at once counts
            // too.
            bus.Publish(TradeOffersChangedMessage(&trade));
            game.Step();
        }));
    }
    state.counters["longest_ms"] = std::ranges::max(frames);
}
BENCHMARK(ShowOffers)->Unit(benchmark::kMillisecond)->Iterations(40);

}  // namespace
}  // namespace Verantis::Pavilo
