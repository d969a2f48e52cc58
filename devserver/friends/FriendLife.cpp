/*
 * Makes the neighbours act like friends. Whatever takes them time is planned through the Later
 * objects, whose plans hold only ids and an occasion, so the handlers look up ties, levels and
 * texts when they run. Invitations and letters to neighbours arrive here from the code for ties
 * and for mail, and the answers go back through Accept, DeclineInvitation and Send. Once a day,
 * active players may also get help, a present, a letter or a new invitation from neighbours.
 */
#include "devserver/friends/FriendLife.h"

#include <algorithm>

#include "devserver/Catalogue.h"
#include "devserver/Life.h"
#include "devserver/Players.h"
#include "devserver/calls/Cards.h"
#include "devserver/calls/Journal.h"
#include "devserver/calls/Level.h"
#include "devserver/calls/Notifications.h"
#include "devserver/friends/FriendHelp.h"
#include "devserver/friends/Friends.h"
#include "engine/data/Text.h"

namespace DevServer {

int64_t Rose(World& world) { return PlayerCalled(world, "Grandma Rose"); }

namespace {

constexpr int64_t WidestGap = 15;      // Between the levels of friends. Beyond it, neighbours decline.
constexpr int64_t DaysOfPatience = 3;  // So long they come while the player is away.
constexpr size_t EnoughFriends = 6;    // Then no neighbour asks by themselves any more.

// Only for neighbours: the result of FindNeighbour is used without a check, so callers must have
// made sure. The wait is counted in minutes, so an "answers_after" of 5 gives 300 seconds.
int64_t AnswerTime(World& world, int64_t neighbour) {
    return world.Now() + Whole(*FindNeighbour(world, neighbour), "answers_after") * SecondsOfMinute;
}

// --- Letters

void Write(World& world, int64_t from, int64_t player, const std::string& occasion, int64_t time) {
    Send(world, from, {player}, LetterFor(world, from, player, occasion, time));
}

// The words are chosen when the plan runs, not when it is made, so they suit the mailbox and the
// name of that moment.
const Later WriteLetter("write a letter", [](World& world, int64_t time, const JsonObject& plan) {
    Write(world, Whole(plan, "neighbour"), Whole(plan, "player"), Text(plan, "occasion"), time);
});

// --- Invitations

const Later AnswerInvitation("answer an invitation", [](World& world, int64_t, const JsonObject& plan) {
    const int64_t neighbour = Whole(plan, "neighbour");
    const int64_t player = Whole(plan, "player");
    const JsonObject* tie = FindTie(world, neighbour, player);
    // The player may have taken the invitation back while the neighbour was thinking. If the tie
    // has changed its state instead, Accept and DeclineInvitation look at it again and leave it
    // alone.
    if (!tie) return;
    const int64_t id = Whole(*tie, "id");
    // The sign matters: only a neighbour far above the player declines. With the neighbour at
    // level 40, a player at 24 is 16 below and declined, one at 25 is accepted. A neighbour below
    // the player accepts whatever the gap.
    const bool isFar = ReadProfile(world, neighbour).Level - ReadProfile(world, player).Level > WidestGap;
    if (isFar && neighbour != Rose(world)) {
        DeclineInvitation(world, neighbour, id);
    } else {
        Accept(world, neighbour, id);
    }
});

bool IsAsked(World& world, int64_t player) {
    return std::ranges::any_of(TiesOf(world, player), [player](const JsonObject& tie) {
        return StateOf(tie) == TieState::Invited && Whole(tie, "to") == player;
    });
}

// The one who is closest in level asks, unless the player has said no to them.
void AskForFriendship(World& world, int64_t player) {
    if (IsAsked(world, player) || FriendsOf(world, player).size() >= EnoughFriends) return;
    const int64_t level = ReadProfile(world, player).Level;
    const JsonObject& declined = Object(world.GetPlayer(player).Change(), "declined_friends");
    int64_t closest = 0;
    // The search starts at the limit and a gap has to be smaller, so neighbours who ask are at
    // most 14 levels away. Of two who are equally close, the first in the list wins.
    int64_t distance = WidestGap;
    for (const Json& each : Neighbours(world)) {
        const int64_t neighbour = Whole(each.at("id"));
        const int64_t gap = std::abs(ReadProfile(world, neighbour).Level - level);
        if (gap >= distance || declined.contains(std::to_string(neighbour))) continue;
        // Ended is not enough here, though IsPossible would let it pass: a neighbour whose
        // friendship has ended doesn't ask again by themselves.
        if (CheckInvitation(world, neighbour, player) != Invitation::Possible) continue;
        closest = neighbour;
        distance = gap;
    }
    if (closest != 0) Invite(world, closest, player);
}

const Later AskPlayer("ask for friendship", [](World& world, int64_t, const JsonObject& plan) {
    AskForFriendship(world, Whole(plan, "player"));
});

// A new player hears from somebody as soon as the menu has a button for it, and is asked when others can find them.
const DueNews knownFriendLife([](Request& request) {
    constexpr int64_t LevelOfButton = 3;
    JsonObject& greeted = Object(request.State(), "greeted");
    const int64_t now = request.World.Now();
    // The level is tested first, as emplace sets the mark. The other way round, a player below the
    // level would be marked as welcomed and get no letter later.
    if (Level(request) >= LevelOfButton && greeted.emplace("welcome", true).second) {
        WriteLetter.Plan(request.World, now + SecondsOfMinute,
                         {{"neighbour", Rose(request.World)}, {"player", request.Player()}, {"occasion", "welcome"}});
    }
    // The mark is set when the question is planned, even if no neighbour turns out to fit. Later
    // chances come from SpendNight.
    if (!greeted.contains("asked") && Flag(Object(request.State(), "account"), "friend_feature_enabled")) {
        Object(request.State(), "greeted")["asked"] = true;
        AskPlayer.Plan(request.World, now + 2 * SecondsOfMinute, {{"player", request.Player()}});
    }
});

// --- What friends do over night

void GivePresent(World& world, int64_t neighbour, int64_t player, int64_t day) {
    const int64_t level = ReadProfile(world, player).Level;
    std::vector<int64_t> choice;
    // The choice is among common cards of the gift shop, up to the player's level, that don't
    // belong to an enclosure.
    for (const Json& card : Cards(world)) {
        const bool isCheap = Text(card.at("rarity")) == "common" && Whole(card.at("level")) <= level;
        const bool standsAnywhere = !Text(card.at("type")).starts_with("enclosure_");
        if (isCheap && standsAnywhere && Flag(card.at("in_giftshop"))) choice.push_back(Whole(card.at("id")));
    }
    const int64_t card = OneOf(choice, {neighbour, player, day});
    AddCards(world, player, card, 1);
    Notify(world, player, NotificationType::FriendGifts,
           JsonObject{{"card", JsonList{card}}, {"user", JsonList{ReadProfile(world, neighbour).Name}}});
    RememberFriend(world, player, "present", neighbour, card);
}

// Some help. One may bring a present, another one may write.
void SpendNight(World& world, int64_t player, int64_t day) {
    constexpr int64_t MostHelpers = 3;
    int64_t helpers = 0;
    bool hasPresent = false;
    bool hasLetter = false;
    for (const int64_t friendId : FriendsOf(world, player)) {
        if (!FindNeighbour(world, friendId)) continue;
        // Each decision has a number of its own among the seeds, 1 to 4 here and 5 for the hour of
        // the letter, so that one throw doesn't settle another. A new decision needs a new number.
        const auto mood = [&](int64_t sides, int64_t about) {
            return Dice(sides, {day, player, friendId, about}) == 0;
        };
        // A friend counts as a helper only if ReportJobs gives more than zero, so one who found
        // nothing to do leaves the place to the next. The work belongs to the day before.
        if (helpers < MostHelpers && mood(2, 1))
            helpers += ReportJobs(world, friendId, player, JobsPerDay, day - 1) > 0;
        // Whoever brings the present doesn't write in the same night. Once there is a present, the
        // friends after that can still write.
        if (!hasPresent && mood(8, 2)) {
            hasPresent = true;
            GivePresent(world, friendId, player, day);
        } else if (!hasLetter && mood(6, 3)) {
            hasLetter = true;
            // Thanks need a reason: the player must have done jobs for this friend the day before.
            // Even then it is mostly "news".
            const bool isThanks = JobsDone(world, player, friendId, day - 1) > 0 && mood(4, 4);
            // The letter is dated back into the last five hours before this day began. With a
            // throw of 3600 it was written one hour before midnight.
            const int64_t evening = day * SecondsOfDay - Dice(5 * SecondsOfHour, {day, player, friendId, 5});
            Write(world, friendId, player, isThanks ? "thanks" : "news", evening);
        }
    }
    if (Dice(3, {day, player}) == 0) AskForFriendship(world, player);
}

const Daily knownNight([](World& world, int64_t day) {
    for (const int64_t player : world.Players()) {
        // Whoever was last seen on day 10 still has nights for days 11, 12 and 13. From day 14 on
        // nothing happens until they come back.
        const int64_t lastSeen = Whole(world.Glance(player), "last_day");
        if (IsPlayer(world, player) && lastSeen + DaysOfPatience >= day) SpendNight(world, player, day);
    }
});

}  // namespace

void ConsiderInvitation(World& world, int64_t neighbour, int64_t player) {
    AnswerInvitation.Plan(world, AnswerTime(world, neighbour), {{"neighbour", neighbour}, {"player", player}});
}

// The occasion must have at least one letter, and each needs the player's language: a title first,
// then the text.
Letter LetterFor(World& world, int64_t from, int64_t player, const std::string& occasion, int64_t time) {
    const JsonObject& account = world.GetPlayer(player).Read().at("account").as_object();
    const JsonList& letters = world.Data("letters").at(occasion).as_array();
    const std::string language = LanguageCodeOf(world, player);
    const auto since = [&](const Json& letter) { return LettersSince(world, player, Text(letter.at(language).at(0))); };
    // What lies in the mailbox already comes again after all others.
    const int64_t longestAgo = since(*std::ranges::max_element(letters, {}, since));
    JsonList choice = letters;
    // Titles that aren't in the inbox count as longest ago. With distances 0, 4 and 200 only the
    // third letter stays; when all are there, at 0, 4 and 7, it is again the third. Letters that
    // share the longest distance stay together for the draw.
    RemoveIf(choice, [&](const Json& letter) { return since(letter) < longestAgo; });
    const Json& letter = OneOf(choice, {from, player, time}).at(language);
    const std::string name = Text(account, "username");
    // The space comes with the name, so the texts have none before the placeholder:
    // "Hello$player!" becomes "Hello Anna!", or "Hello!" without a name.
    return {Text(letter.at(0)), Engine::Replace(Text(letter.at(1)), "$player", name.empty() ? "" : " " + name), time};
}

void WriteBack(World& world, int64_t neighbour, int64_t player, const char* occasion) {
    WriteLetter.Plan(world, AnswerTime(world, neighbour),
                     {{"neighbour", neighbour}, {"player", player}, {"occasion", occasion}});
}

}  // namespace DevServer
