/*
 * Measures the shop window with a catalogue far larger than the usual one. SellManyCards makes the
 * server answer with copies of its own cards and waits until the client holds them all. TurnPages
 * then opens the window, turns a page in each iteration and gathers the processor time of each
 * frame that follows.
 */
#include <benchmark/benchmark.h>

#include <algorithm>

#include "benchmarks/ProcessorTime.h"
#include "cards/ICardManager.h"
#include "cards/ShopWindowAction.h"
#include "devserver/Catalogue.h"
#include "devserver/World.h"
#include "engine/widgets/View.h"
#include "tests/Game.h"

// The shop with a catalogue of 3,000 cards: while its pages turn no frame takes longer than 33 ms of processor time,
// rasterising aside.
namespace Verantis::Pavilo {

// Declared outside the unnamed namespace, where it would be a different type. The declaration is
// enough to name the window to OpenWindow.
class ShopWindow;

namespace {

constexpr int ManyCards = 3000;

// The development back end's own, again and again.
std::string Catalogue(DevServer::World& world) {
    const DevServer::JsonList& known = DevServer::Cards(world);
    DevServer::JsonList cards;
    for (int number = 0; number < ManyCards; ++number) {
        DevServer::JsonObject card = known[number % known.size()].as_object();
        // The whole division comes first and numbers the round of copies. With 100 known cards,
        // number 250 copies the card at index 50 and adds 2 * 10000 to its id. Ids stay distinct
        // as long as those of the known cards differ by less than 10000.
        card["id"] = DevServer::Whole(card, "id") + number / static_cast<int>(known.size()) * 10000;
        card["in_shop"] = true;
        cards.push_back(std::move(card));
    }
    return boost::json::serialize(cards);
}

void SellManyCards(Game& game) {
    std::string catalogue;
    game.Server.Visit([&](DevServer::World& world) { catalogue = Catalogue(world); });
    // Must be in place before RefreshCards asks, or the usual catalogue would arrive and the wait
    // below would not see ManyCards.
    game.Server.AddFault({.Kind = DevServer::FaultKind::Change, .Call = "Shop.getAllCards", .Message = catalogue});
    auto& cards = game.Service<ICardManager>();
    cards.RefreshCards();
    game.Until("the catalogue", [&] { return cards.GetCards().size() == ManyCards; });
    game.Wait(2);
}

void TurnPages(benchmark::State& state) {
    Game game({.Width = 64, .Height = 36});
    game.Start();
    SellManyCards(game);
    const auto action = std::make_shared<ShopWindowAction>();
    action->Filter = CardFilter(CardType::Animal | CardType::Decoration | CardType::EnclosureObject);
    // The opening is measured apart, so that it does not count among the frames of turning pages.
    state.counters["opening_ms"] = ProcessorMilliseconds([&] {
        game.Service<IMessageBus>().Publish(OpenWindow<ShopWindow>(game.Find("MainMenu"), action));
        game.Step();
    });
    game.Wait(1);
    SceneObject& next = Need(game.Find("ShopWindow/NextButton"));
    std::vector<double> frames;
    for (auto _ : state) {
        CallOperation(next, "OnNextPage");
        // Twenty frames after each turn, so work spread over later frames is seen too: 40 turns
        // give 800 values.
        for (int frame = 0; frame < 20; ++frame) frames.push_back(ProcessorMilliseconds([&] { game.Step(); }));
    }
    // Once sorted, the last is the longest and the middle one the median, here index 400.
    std::ranges::sort(frames);
    state.counters["longest_ms"] = frames.back();
    state.counters["usual_ms"] = frames[frames.size() / 2];
}
BENCHMARK(TurnPages)->Unit(benchmark::kMillisecond)->Iterations(40);

}  // namespace
}  // namespace Verantis::Pavilo
