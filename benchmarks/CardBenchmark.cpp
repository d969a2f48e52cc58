/*
 * Times the steps from a catalogue answer as text to a sorted list of cards: parsing the text,
 * mapping the parsed values to records, and filtering and sorting the cards. All three work on the
 * one text from Answer. The later two do the earlier steps before their loops, so only their own
 * work is timed.
 */
#include <benchmark/benchmark.h>

#include <algorithm>

#include "cards/CardFilter.h"
#include "cards/CardRecords.h"

// A catalogue of 3,000 cards. Mapping its answer costs at most 1.5 x the parsing of its text; filtering and sorting it
// for the shop at most 5 ms.
namespace Verantis::Pavilo {
namespace {

// Built on the first call and kept until the program ends, so later calls only return the same
// string.
const std::string& Answer() {
    static const std::string text = [] {
        std::vector<Json> cards;
        cards.reserve(3000);
        for (int i = 0; i < 3000; ++i) {
            // 7919 and 3000 share no factor, so the numbers in the names run through 0 to 2999 out
            // of order and none comes twice: card 1 is card_number_1919. The remainder binds
            // tighter than the shift, so card 13 gets the category 1 << 3 = 8.
            cards.push_back(Json::Object({{"id", i},
                                          {"name", "card_number_" + std::to_string(i * 7919 % 3000)},
                                          {"type", i % 3 == 0 ? "animal" : "enclosure_decoration"},
                                          {"category", 1 << i % 10},
                                          {"rarity", "uncommon"},
                                          {"stack_size", 1},
                                          {"unique", false},
                                          {"in_shop", true},
                                          {"in_trade", i % 2 == 0},
                                          {"in_giftshop", false},
                                          {"in_booster", true},
                                          {"placement_xp", 20},
                                          {"price_id", i},
                                          {"currency", "default"},
                                          {"price", i * 37 % 1000},
                                          {"level", i % 40},
                                          {"normalized", 100},
                                          {"required_space", "4"},
                                          {"favored_by", "girl"},
                                          {"breeding_prob", "0.5"},
                                          {"breeding_price", 100}}));
        }
        return Json::List(cards).Compact();
    }();
    return text;
}

void ParseCatalogue(benchmark::State& state) {
    while (state.KeepRunning()) benchmark::DoNotOptimize(Json::Parse(Answer()));
}
BENCHMARK(ParseCatalogue)->Unit(benchmark::kMillisecond);

void MapCatalogue(benchmark::State& state) {
    // Parsed before the loop, so that the time can be set against that of ParseCatalogue.
    const Json json = Json::Parse(Answer());
    while (state.KeepRunning()) benchmark::DoNotOptimize(json.As<std::vector<CatalogueEntry>>());
}
BENCHMARK(MapCatalogue)->Unit(benchmark::kMillisecond);

void FilterAndSort(benchmark::State& state) {
    const auto cards = Json::Parse(Answer()).As<std::vector<CardPointer>>();
    const CardFilter filter(CardType::Animal | CardType::EnclosureDecoration);  // All of them.
    // Each round filters into a new vector, so the sort never gets the list that the round before
    // has sorted.
    while (state.KeepRunning()) {
        std::vector<CardPointer> shown = filter.Filter(cards);
        // The Id settles ties: cards 5 and 1005 both come with level 5 and price 185.
        std::ranges::sort(shown, {}, [](const CardPointer& card) {
            return std::tuple(card->Price.MinLevel, card->Price.Price, card->Id);
        });
        benchmark::DoNotOptimize(shown);
    }
}
BENCHMARK(FilterAndSort)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Verantis::Pavilo
