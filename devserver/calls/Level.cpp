/*
 * Turns experience into levels and pays the player for each one gained. The level itself is
 * derived from the experience whenever it is asked for; "reached" is kept beside it so that
 * KeepLevel can lift the experience when the thresholds move. GrantExperience stores the new sum,
 * then CelebrateLevel pays coins, diamonds and cards for each level passed and leaves the news.
 * The previews for clients use the same CoinsOf, DiamondsOf and GiftOfLevel, so that promise and
 * payment agree.
 */
#include "devserver/calls/Level.h"

#include <algorithm>
#include <array>

#include "devserver/Catalogue.h"
#include "devserver/calls/Cards.h"
#include "devserver/calls/Journal.h"
#include "devserver/calls/Notifications.h"
#include "devserver/calls/Payment.h"
#include "devserver/calls/StoryTasks.h"
#include "devserver/events/LevelChallenge.h"
#include "engine/base/Contains.h"

namespace DevServer {

namespace {

constexpr int64_t LastLevelWithCards = 30;  // Of its own.

// Later parks earn more, and so do their levels, as long as there is more to buy. No level may pay for the plants that
// bring its experience.
int64_t CoinsOf(int64_t level) {
    // The square part starts after level 10 and stops growing at 30, while the 50 coins per level
    // go on: 500 at level 10, 50 * 12 + 60 * 4 = 840 at 12, 25500 at 30 and 26000 at 40.
    const int64_t late = std::max(int64_t{0}, std::min(level, LastLevelWithCards) - 10);
    return 50 * level + 60 * late * late;
}

// Both thresholds are totals, not what is left to earn: 250 experience is level 2, which runs from
// 100 to 300.
JsonObject LevelInfo(Request& request) {
    const int64_t level = Level(request);
    return {{"level", level},
            {"xp", Experience(request)},
            {"current_level_xp", ExperienceOf(level)},
            {"next_level_xp", ExperienceOf(level + 1)}};
}

// So that a player without a purse for it has something to spend them on, too.
int64_t DiamondsOf(int64_t level) { return level % 5 == 0 ? 10 : 2; }

// Stable, so cards of equal worth stay in the order of the catalogue.
void SortByWorth(JsonList& cards) {
    std::ranges::stable_sort(cards, std::greater(), [](const Json& card) { return Whole(card.at("normalized")); });
}

// What can be bought from this level on, the most precious first.
JsonList CardsOf(Request& request, int64_t level) {
    JsonList cards;
    for (const Json& card : Cards(request.World)) {
        if (Flag(card.at("in_shop")) && Whole(card.at("level")) == level) cards.push_back(card);
    }
    SortByWorth(cards);
    return cards;
}

// Something to place at once, and now and then fodder for the troughs.
struct Gift {
    int64_t Card;
    int64_t Amount;
};
Gift GiftOfLevel(int64_t level) {
    constexpr int64_t Poplar = 513, Cherry = 511, Flowers = 540, Lamp = 541, RoseArch = 548, Flag = 552, Fodder = 861;
    constexpr std::array<Gift, 8> Gifts{
        {{Cherry, 1}, {Fodder, 2}, {Flowers, 3}, {Lamp, 2}, {Poplar, 2}, {Fodder, 3}, {Flag, 2}, {RoseArch, 1}}};
    // The eight gifts come round again by the remainder: level 8 takes place 0, one cherry, and
    // level 10 takes place 2, three times the flowers.
    return Gifts[static_cast<size_t>(level) % Gifts.size()];
}
JsonObject RewardOfLevel(int64_t level) {
    const Gift gift = GiftOfLevel(level);
    return {{"type", "card"}, {"value", std::to_string(gift.Card)}, {"amount", std::to_string(gift.Amount)}};
}

// Every fifth level brings an animal of the player's choice: one of the most precious that are not rare.
JsonList ChoiceOfLevel(Request& request, int64_t level) {
    constexpr size_t Choices = 3;
    JsonList animals;
    for (const Json& card : Cards(request.World)) {
        const bool isRare = Text(card.at("rarity")) == "rare" || Text(card.at("rarity")) == "unique";
        const bool isAnimal = Text(card.at("type")) == "animal" && Flag(card.at("in_giftshop"));
        // The level is an upper limit here, not an exact match as in CardsOf, so animals of
        // earlier levels stay in the running.
        if (isAnimal && !isRare && Whole(card.at("level")) <= level) animals.push_back(card);
    }
    SortByWorth(animals);
    JsonList choice;
    // With fewer than three fitting animals the list is shorter, and with none it is empty.
    for (size_t place = 0; place < std::min(Choices, animals.size()); ++place) {
        choice.push_back(animals[place].at("id"));
    }
    return choice;
}

// The answer comes either as an object with "card" or as the bare id. It counts only if it is
// among the ids that the notification offered; otherwise nothing is added.
const ChoiceOf knownChoice(NotificationType::LevelCardSelection,
                           [](Request& request, const JsonObject& parameters, const Json& choice) {
                               const JsonList& cards = parameters.at("cards").as_array();
                               const Json& card = choice.is_object() ? Member(choice.get_object(), "card") : choice;
                               if (Engine::Contains(cards, card)) AddCards(request, Whole(card), 1);
                           });

// Looks one level ahead. A player of level 4 reads "card:861:3;premium:10" for level 5: gift 5 of
// the round and the diamonds of a fifth level.
JsonObject UnlockRewards(Request& request) {
    const int64_t level = Level(request);
    const JsonObject reward = RewardOfLevel(level + 1);
    const JsonObject next{{"level", level + 1},
                          {"money", CoinsOf(level + 1)},
                          {"reward", Text(reward, "type") + ":" + Text(reward, "value") + ":" + Text(reward, "amount") +
                                         ";premium:" + std::to_string(DiamondsOf(level + 1))}};
    return {{"old_level", level},
            {"new_level", level + 1},
            {"rewards", JsonList{next}},
            {"cards", CardsOf(request, level + 1)}};
}

// What can be done from a level on.
JsonList Features(World& world) {
    JsonList features;
    // The row names a constant, and the constant holds the level, so changing the constant moves
    // the feature here, too.
    for (const Json& feature : ReadTable(world, "features")) {
        const std::string picture = "images/timeline/" + Text(feature.at("name")) + ".png";
        features.push_back(JsonObject{{"id", feature.at("id")},
                                      {"background_image", picture},
                                      {"preview_image", picture},
                                      {"level", world.Data("constants").at(Text(feature.at("constant")))},
                                      {"highlight", 1}});
    }
    return features;
}

// That, and the most precious things that each level brings, from the player's own on: what came before is old news.
JsonList LevelOverview(Request& request) {
    constexpr size_t EachLevel = 3;
    // Capped, so that a player beyond level 30 still sees the cards of level 30; otherwise the
    // loop below would not run at all.
    const int64_t first = std::min(Level(request), LastLevelWithCards);
    JsonList overview = Features(request.World);
    RemoveIf(overview, [first](const Json& feature) { return Whole(feature.at("level")) < first; });
    for (int64_t level = first; level <= LastLevelWithCards; ++level) {
        const JsonList cards = CardsOf(request, level);
        for (size_t place = 0; place < std::min(EachLevel, cards.size()); ++place) {
            const Json& id = cards[place].at("id");
            overview.push_back(JsonObject{{"id", id}, {"card_id", id}, {"level", level}, {"highlight", 0}});
        }
    }
    return overview;
}

JsonObject Threshold(int64_t level) { return {{"level", level}, {"xp_needed", ExperienceOf(level)}}; }

// Takes the level as a parameter, since the stored experience may already stand several levels
// further.
void CelebrateLevel(Request& request, int64_t level) {
    Money(request, Currency::Coins) += CoinsOf(level);
    Money(request, Currency::Premium) += DiamondsOf(level);
    const JsonObject news{{"new_level", level},
                          {"money_granted", CoinsOf(level)},
                          {"premium_granted", DiamondsOf(level)},
                          {"cards", CardsOf(request, level)},
                          {"rewards", JsonList{RewardOfLevel(level)}}};
    Notify(request.World, request.Player(), NotificationType::LevelUp, JsonObject{{"result", news}});
    AddCards(request, GiftOfLevel(level).Card, GiftOfLevel(level).Amount);
    // The animal comes only when the player answers this second message, through knownChoice. The
    // gift above doesn't wait for that.
    if (level % 5 == 0) {
        Notify(request.World, request.Player(), NotificationType::LevelCardSelection,
               JsonObject{{"cards", ChoiceOfLevel(request, level)}});
    }
    EndLevelChallenge(request, level);
    Remember(request, "level_up", {{"level", std::to_string(level)}});
}

}  // namespace

int64_t LevelAt(int64_t experience, int64_t lateGrowth) {
    // Level 1 begins at 0, so anything below 100 gives 1. A sum of 250 passes level 2 (100) and
    // stops before level 3 (300); meeting a threshold exactly is enough.
    int64_t level = 1;
    while (ExperienceOf(level + 1, lateGrowth) <= experience) ++level;
    return level;
}

void KeepLevel(JsonObject& player) {
    constexpr int64_t BeforeItWasNoted = 0;
    JsonObject& level = Object(player, "level");
    const int64_t experience = Whole(level, "xp");
    const bool isNoted = level.contains("reached");
    // Without "reached" the old level is measured by thresholds that have no late growth. Example:
    // 6720 is level 11 there, which begins at 6700. Now it begins at 6754, so the experience is
    // lifted to 6754 and the level stays 11.
    const int64_t reached = isNoted ? Whole(level, "reached") : LevelAt(experience, BeforeItWasNoted);
    level["xp"] = std::max(experience, ExperienceOf(reached));
    // Has to follow the line above, as it reads the lifted experience.
    level["reached"] = LevelAt(Whole(level, "xp"));
}

int64_t Experience(Request& request) { return Whole(Object(request.State(), "level"), "xp"); }
int64_t Level(Request& request) { return LevelAt(Experience(request)); }

JsonObject GrantExperience(Request& request, int64_t amount) {
    const int64_t before = Experience(request);
    const int64_t after = before + amount;
    const int64_t oldLevel = LevelAt(before);
    const int64_t newLevel = LevelAt(after);
    // Stored before the loop, so that whatever CelebrateLevel calls finds the new experience. The
    // assignment replaces the whole object: another member kept in "level" would be lost here.
    Object(request.State(), "level") = {{"xp", after}, {"reached", newLevel}};
    JsonList rewards;
    JsonList storyTasks;
    // One gain may pass several levels, and each is paid: 50 + 300 = 350 leads from level 1 to 3,
    // so levels 2 and 3 bring 100 + 150 coins and 2 + 2 diamonds.
    for (int64_t level = oldLevel + 1; level <= newLevel; ++level) {
        CelebrateLevel(request, level);
        rewards.push_back(RewardOfLevel(level));
        for (const Json& task : HandOutStoryTasks(request, level)) storyTasks.push_back(task);
    }
    return {{"xp", before},
            {"level", oldLevel},
            {"new_xp", after},
            {"new_level", newLevel},
            {"xp_granted", amount},
            {"level_up", newLevel > oldLevel},
            {"current_level_xp", Threshold(newLevel)},
            {"next_level_xp", Threshold(newLevel + 1)},
            {"rewards", rewards},
            {"story_tasks", storyTasks}};
}

static const Answers knownLevel([](Calls& calls) {
    calls.Add("user", "getLevelInfo", LevelInfo);
    calls.Add("user", "getLevelUnlockRewards", UnlockRewards);
    calls.Add("user", "getLevelOverview", LevelOverview);
});

}  // namespace DevServer
