/*
 * Answers the calls about a player's friends: the list with what is going on in each friend's
 * park, notes, invitations and suggestions. TiesOf delivers the ties between players, and the code
 * here turns them into what the asking player may see, so one tie can look different from its two
 * sides. An invitation has to pass CheckInvitation before Invite is called, and clients get the
 * outcome of checking or accepting as a number. The table at the end makes the handlers reachable
 * by name.
 */
#include <algorithm>

#include "devserver/Catalogue.h"
#include "devserver/Life.h"
#include "devserver/ParkObjects.h"
#include "devserver/Players.h"
#include "devserver/calls/ParkSimulation.h"
#include "devserver/calls/Statistics.h"
#include "devserver/friends/FriendHelp.h"
#include "devserver/friends/FriendLife.h"
#include "devserver/friends/Friends.h"

namespace DevServer {

namespace {

constexpr size_t LongestNote = 200;
constexpr size_t MostSuggestions = 8;
constexpr int64_t FarewellTime = 3 * SecondsOfDay;  // So long a friendship that somebody has ended is still listed.

// --- The list

// What counts an animal: {"3": "animal_common", "1003": "baby_common"}
Json MakeAnimalCounters(World& world) {
    // An animal with a parent is a baby. One whose card isn't in the catalogue gets no entry and
    // so isn't counted.
    JsonObject counters;
    for (const Json& animal : Prototypes(world).at("animals").as_array()) {
        const JsonObject* card = FindCard(world, Whole(animal.at("card_id")));
        const bool isBaby = animal.as_object().contains("parent_id");
        if (card)
            counters[std::to_string(Whole(animal.at("id")))] = (isBaby ? "baby_" : "animal_") + Text(*card, "rarity");
    }
    return counters;
}

void CountAnimals(World& world, const JsonObject& park, JsonObject& answer) {
    const JsonObject& counters = world.Data("counters of animals", MakeAnimalCounters).as_object();
    // All eight counters start at zero, so clients find each of them even for an empty park. The
    // loop after this raises just those that the answer has: an animal of another rarity is passed
    // over.
    for (const char* age : {"animal_", "baby_"}) {
        for (const char* rarity : {"common", "uncommon", "rare", "unique"}) answer[std::string(age) + rarity] = 0;
    }
    for (const Json& animal : park.at(Animals.Records).as_array()) {
        const Json& counter = Member(counters, std::to_string(Whole(animal.at(Animals.PrototypeId))));
        if (const Json* count = answer.if_contains(Text(counter))) answer[Text(counter)] = Whole(*count) + 1;
    }
}

// The parts travel by train. How they reach neighbours is the neighbours' affair.
bool CanTrade(World& world, int64_t player) {
    return FindNeighbour(world, player) || HasBuilding(world, player, "transport");
}

// Shows the tie from the asking player's side. Jobs run both ways: done is what this player did
// today in the other's park, while friend_collected_star tells whether the other did all ten in
// this player's. With 3 done, 7 are open; for those who aren't friends both numbers are 0.
JsonObject FriendAnswer(Request& request, const JsonObject& tie) {
    World& world = request.World;
    const Profile profile = ReadProfile(world, OtherOf(tie, request.Player()));
    const JsonObject& park = ParkOf(world, profile.Id);
    const int64_t done = JobsDone(world, request.Player(), profile.Id);
    const bool areFriends = StateOf(tie) == TieState::Friends;
    const Json& notes = Member(tie, "notes");
    JsonObject answer{{"id", tie.at("id")},
                      {"state", tie.at("state")},
                      {"note", notes.is_object() ? Text(notes.get_object(), std::to_string(request.Player())) : ""},
                      {"occupied", false},
                      {"jobs_done", areFriends ? done : 0},
                      {"jobs_open", areFriends ? JobsPerDay - done : 0},
                      {"userId", profile.Id},
                      {"level", profile.Level},
                      {"zooSize", Whole(park.at("park").as_object(), "expansions") + 1},
                      {"trading_possible", areFriends && CanTrade(world, profile.Id)},
                      {"username", profile.Name},
                      {"avatar_id", profile.Avatar},
                      {"created", TimeText(Whole(tie, "created"))},
                      {"friend_collected_star", JobsDone(world, profile.Id, request.Player()) == JobsPerDay}};
    CountAnimals(world, park, answer);
    return answer;
}

// Whoever is invited is asked by a notification, and whoever has ended a friendship doesn't see it any more.
bool IsListed(Request& request, const JsonObject& tie) {
    // The one who sent an invitation sees it in the list, unless it is secret.
    if (StateOf(tie) == TieState::Invited) return Whole(tie, "from") == request.Player() && !IsSecret(tie);
    if (StateOf(tie) == TieState::Friends) return true;
    // What is left are ended ties: the other side sees them until three days after the end.
    return Whole(tie, "ended_by") != request.Player() && Whole(tie, "ended") + FarewellTime > request.World.Now();
}

// Clients ask for as many as there may be friends: whoever has left stands behind them.
JsonObject GetFriends(Request& request, size_t count, size_t offset) {
    // The filter comes before the paging, so offset and total refer to listed ties. With 12
    // listed, offset 10 and count 5, the page holds places 10 and 11; an offset past the end gives
    // an empty page.
    std::vector<JsonObject> ties = TiesOf(request.World, request.Player());
    std::erase_if(ties, [&](const JsonObject& tie) { return !IsListed(request, tie); });
    // Stable, so that the order of TiesOf holds within both groups and the pages fit together.
    std::ranges::stable_partition(ties, [](const JsonObject& tie) { return StateOf(tie) != TieState::Ended; });
    JsonList page;
    for (size_t place = offset; place < std::min(ties.size(), offset + count); ++place) {
        page.push_back(FriendAnswer(request, ties[place]));
    }
    return {{"offset", offset}, {"total", ties.size()}, {"friend_jobs", FriendsInNeed(request)}, {"data", page}};
}

// Unlike the list, this has no pages and leaves out invitations and ended friendships.
JsonObject GetBuddies(Request& request) {
    JsonList buddies;
    for (const JsonObject& tie : TiesOf(request.World, request.Player())) {
        if (StateOf(tie) != TieState::Friends) continue;
        const Profile profile = ReadProfile(request.World, OtherOf(tie, request.Player()));
        buddies.push_back(JsonObject{{"id", tie.at("id")},
                                     {"userId", profile.Id},
                                     {"level", profile.Level},
                                     {"trading_possible", CanTrade(request.World, profile.Id)},
                                     {"username", profile.Name},
                                     {"avatar_id", profile.Avatar}});
    }
    return {{"friends", buddies}};
}

JsonObject UpdateNote(Request& request, int64_t id, const std::string& text) {
    // The answer carries the note as PlainText left it, which may differ from what was typed.
    const std::string note = PlainText(text, LongestNote, Lines::Many);
    if (!SetNote(request.World, request.Player(), id, note)) throw ServerException("This friend is gone.");
    return {{"id", id}, {"note", note}};
}

// --- Invitations

JsonObject ValidateInvite(Request& request, const std::string& name) {
    // This looks without inviting anybody. The name is tried as a player's first, and 0 means that
    // nobody is called that; just then an @ makes it an address. An address skips CheckInvitation,
    // as there is no player to check.
    const int64_t player = PlayerCalled(request.World, PlainText(name, name.size()));
    const bool isEmail = player == 0 && name.find('@') != std::string::npos;
    const Invitation state = isEmail ? Invitation::Email : CheckInvitation(request.World, request.Player(), player);
    return {{"isEmail", isEmail},
            {"username", player == 0 ? name : ReadProfile(request.World, player).Name},
            {"state", static_cast<int>(state)},
            {"email", isEmail ? name : ""}};
}

bool CreateInvite(Request& request, const std::string& name) {
    const int64_t player = PlayerCalled(request.World, name);
    // Checked again here, since things may have changed after validateInvite, or the client may
    // not have asked. The statistic rises after the invitation, so refused ones don't count.
    if (!IsPossible(CheckInvitation(request.World, request.Player(), player))) return false;
    Invite(request.World, request.Player(), player);
    Count(request, "friend_invites");
    return true;
}

// No letter leaves this machine: whoever plays with that address is asked in the game. The answer doesn't tell whether
// anybody does.
bool SendInviteMail(Request& request, const std::string& address) {
    const bool isAddress = address.find('@') != std::string::npos;
    if (isAddress) InviteByMail(request.World, request.Player(), address);
    return isAddress;
}

JsonObject AcceptInvite(Request& request, int64_t id) {
    const Invitation state = Accept(request.World, request.Player(), id);
    return {{"success", state == Invitation::Possible}, {"reason", static_cast<int>(state)}};
}

// Players who log in come first: they are few, and whoever plays beside another looks for them. Then comes Rose, who
// has written already.
JsonObject SuggestFriends(Request& request) {
    World& world = request.World;
    const int64_t level = ReadProfile(world, request.Player()).Level;
    std::vector<int64_t> candidates = world.Players();
    // Taken before the neighbours are added, so it marks where they begin: the sort leaves the
    // players in front of them as they are.
    const auto real = static_cast<int64_t>(candidates.size());
    for (const Json& neighbour : Neighbours(world)) candidates.push_back(Whole(neighbour.at("id")));
    const int64_t day = Today(world);
    std::ranges::sort(candidates.begin() + real, candidates.end(), {}, [&, rose = Rose(world)](int64_t each) {
        // A distance of levels is at least 0, so -1 puts her in front. For the others the nearest
        // level counts, shifted by Dice. Its value may depend on nothing but its arguments, as the
        // sort can ask several times for the same candidate.
        if (each == rose) return int64_t{-1};
        return std::abs(ReadProfile(world, each).Level - level) + Dice(5, {each, day, request.Player()});
    });
    JsonList suggestions;
    for (const int64_t each : candidates) {
        if (suggestions.size() == MostSuggestions) break;
        // Checked after the sorting and before anything is added, so whoever can't be invited
        // takes none of the eight places.
        if (!IsPlayer(world, each) || CheckInvitation(world, request.Player(), each) != Invitation::Possible) continue;
        const Profile profile = ReadProfile(world, each);
        suggestions.push_back(JsonObject{
            {"id", profile.Id}, {"username", profile.Name}, {"level", profile.Level}, {"avatar_id", profile.Avatar}});
    }
    return {{"data", suggestions}};
}

}  // namespace

// removeFriend and declineInvite are wrapped because Part and DeclineInvitation take a world and a
// player instead of a request. Both names for changing a note lead to the same handler.
static const Answers knownFriendCalls([](Calls& calls) {
    calls.Add("friends", "getFriends", GetFriends);
    calls.Add("friends", "getBuddies", GetBuddies);
    calls.Add("friends", "removeFriend",
              [](Request& request, int64_t id) { return Part(request.World, request.Player(), id); });
    calls.Add("friends", "updateNote", UpdateNote);
    calls.Add("friends", "updateFriendNote", UpdateNote);
    calls.Add("friends", "validateInvite", ValidateInvite);
    calls.Add("friends", "createInviteByUsername", CreateInvite);
    calls.Add("friends", "sendInviteMail", SendInviteMail);
    calls.Add("friends", "acceptInvite", AcceptInvite);
    calls.Add("friends", "declineInvite",
              [](Request& request, int64_t id) { return DeclineInvitation(request.World, request.Player(), id); });
    calls.Add("friends", "getFriendSuggestions", SuggestFriends);
});

}  // namespace DevServer
