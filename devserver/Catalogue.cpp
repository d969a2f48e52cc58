#include "devserver/Catalogue.h"

#include "devserver/World.h"

namespace DevServer {

namespace {

JsonList MakeCards(World& world) {
    const std::pair<const char*, const char*> kinds[] = {
        {"animals", "animal"},     {"enclosures", "enclosure"},   {"attachments", "building"},
        {"buildings", "building"}, {"decorations", "decoration"}, {"enclosureDecorations", "enclosure_decoration"}};
    JsonList cards;
    for (const auto& [kind, type] : kinds) {
        for (const Json& prototype : world.Data("prototypes").at(kind).as_array()) {
            const JsonObject& row = prototype.as_object();
            const std::string name = Text(row, row.contains("ground_type") ? "ground_type" : "game_object_type");
            cards.push_back(JsonObject{{"id", Whole(row, "card_id")},
                                       {"name", name},
                                       {"type", type},
                                       {"category", 1},
                                       {"rarity", "common"},
                                       {"stack_size", 1},
                                       {"in_shop", true},
                                       {"currency", "default"},
                                       {"price", 100},
                                       {"level", 1},
                                       {"normalized", 100}});
        }
    }
    return cards;
}

}  // namespace

const JsonList& Cards(World& world) {
    static const JsonList cards = MakeCards(world);
    return cards;
}

const JsonObject* FindCard(World& world, int64_t id) {
    for (const Json& card : Cards(world)) {
        if (card.at("id") == id) return &card.as_object();
    }
    return nullptr;
}

}  // namespace DevServer
