/*
 * Runs a weekly contest of pictures, whose state lies in one shared document. NextRestart closes
 * the rounds that have ended since the last look, so Ranking, Winners and Enter call it before
 * they use the state. The score of a running round isn't stored: Ranking adds up the players'
 * votes and the points of neighbours each time. EndRound turns the last ranking of a round into
 * rewards and winners, then empties entries and votes for the next.
 */
#include "devserver/voting/Contest.h"

#include <algorithm>

#include "devserver/Life.h"
#include "devserver/Players.h"
#include "devserver/World.h"
#include "devserver/calls/Notifications.h"
#include "devserver/calls/PaymentServer.h"
#include "devserver/friends/Friends.h"
#include "devserver/voting/Album.h"
#include "engine/base/Contains.h"

namespace DevServer {

namespace {

constexpr int64_t Round = 7 * SecondsOfDay;
// 1 January 1970 was a Thursday, so the first Monday came four days later.
constexpr int64_t FirstMonday = 4 * SecondsOfDay;  // Since 1970.
constexpr int64_t MostPoints = 3;

// {"ends": …, "entries": {"1003": {"name", "message", "entered"}}, "votes": {"1003": {"1007": 3}}, "winners": [ … ]}
JsonObject& State(World& world) { return world.GetShared("picture-contest").Change(); }
// Only reads, and gives an empty object for a part that isn't there yet, so callers can search it
// without a check.
const JsonObject& Part(World& world, std::string_view name) {
    static const JsonObject none;
    const Json& part = Member(world.GetShared("picture-contest").Read(), name);
    return part.is_object() ? part.get_object() : none;
}

// What neighbours think of a picture turns up within half a day. The oldest friends never forget to look.
int64_t PointsOfNeighbours(World& world, const ContestPicture& picture, int64_t round, int64_t time) {
    constexpr int64_t Patience = 60;
    constexpr size_t FaithfulFriends = 5;
    std::vector<int64_t> friends = FriendsOf(world, picture.Owner);
    friends.resize(std::min(friends.size(), FaithfulFriends));
    int64_t points = 0;
    for (const Json& each : Neighbours(world)) {
        const int64_t neighbour = Whole(each.at("id"));
        const bool isFaithful = Engine::Contains(friends, neighbour);
        // The key has the neighbour, the owner, the round and the question in it, but not the
        // time. Scores are computed afresh at each look, and equal draws are what keeps them from
        // jumping.
        const auto dice = [&](int64_t sides, int64_t about) {
            return Dice(sides, {neighbour, picture.Owner, round, about});
        };
        if (neighbour == picture.Owner || (!isFaithful && dice(3, 1) == 0)) continue;
        // A neighbour who answers after 10 minutes gives the points between 10 and 600 minutes
        // after the entry, as the factor runs from 1 to 60.
        const int64_t after = Whole(each.at("answers_after")) * SecondsOfMinute * (1 + dice(Patience, 2));
        if (picture.Entered + after <= time) points += 1 + dice(MostPoints, 3);
    }
    return points;
}

int64_t PointsOfPlayers(World& world, int64_t owner) {
    int64_t points = 0;
    const Json& votes = Member(Part(world, "votes"), std::to_string(owner));
    if (!votes.is_object()) return 0;
    for (const auto& vote : votes.get_object()) points += Whole(vote.value());
    return points;
}

// Two of three neighbours take part, most of them on the first morning.
void AddNeighbours(World& world, int64_t round, int64_t time, std::vector<ContestPicture>& pictures) {
    const JsonList& messages = world.Data("contest").at("messages").as_array();
    for (const Json& each : Neighbours(world)) {
        const int64_t neighbour = Whole(each.at("id"));
        if (Dice(3, {neighbour, round}) == 0 || !HasPicture(world, neighbour)) continue;
        const int64_t late = Dice(10, {neighbour, round, 1});
        // Counted from the start of the round, which is its end less a week. The square crowds the
        // entries at the beginning: a draw of 3 gives 90 minutes, one of 9 gives 810, or 13 and a
        // half hours.
        const int64_t entered = round - Round + 10 * SecondsOfMinute * late * late;
        const auto words = static_cast<size_t>(neighbour + round / Round) % messages.size();  // Nobody's twice.
        if (entered <= time) pictures.push_back({neighbour, PictureOf(neighbour), messages[words], entered});
    }
}

std::vector<ContestPicture> Ranking(World& world, int64_t round, int64_t time) {
    std::vector<ContestPicture> pictures;
    AddNeighbours(world, round, time, pictures);
    for (const auto& [owner, entry] : Part(world, "entries")) {
        pictures.push_back(
            {std::stoll(owner), Text(entry.at("name")), entry.at("message"), Whole(entry.at("entered"))});
    }
    for (ContestPicture& picture : pictures) {
        picture.Score = PointsOfNeighbours(world, picture, round, time) + PointsOfPlayers(world, picture.Owner);
        picture.Date = round;
    }
    // Equal scores keep their order, which puts neighbours before players, as they were added
    // first.
    std::ranges::stable_sort(pictures, std::greater(), &ContestPicture::Score);
    return pictures;
}

void Reward(World& world, int64_t player, int64_t position, int64_t amount) {
    if (FindNeighbour(world, player)) return;
    AddDiamonds(world.GetPlayer(player).Change(), amount);
    Notify(world, player, NotificationType::VotingReward, JsonObject{{"position", position}, {"amount", amount}});
}

void EndRound(World& world, int64_t round) {
    constexpr size_t Remembered = 3;
    constexpr size_t MostWinners = 45;
    // The time is the end of the round, however late this runs, so points that would have turned
    // up afterwards don't count.
    const std::vector<ContestPicture> ranking = Ranking(world, round, round);
    const JsonList& rewards = world.Data("contest").at("rewards").as_array();
    JsonObject& state = State(world);
    JsonList& winners = List(state, "winners");
    for (size_t place = 0; place < ranking.size(); ++place) {
        const ContestPicture& picture = ranking[place];
        const int64_t reward = place < rewards.size() ? Whole(rewards[place]) : 0;  // The others hear of it, too.
        Reward(world, picture.Owner, static_cast<int64_t>(place) + 1, reward);
        if (place >= Remembered) {
            // Pictures without a place among the winners aren't shown again. For a neighbour only
            // the small version is dropped.
            ForgetPicture(world, picture.Name);
            continue;
        }
        // Each place is inserted at its own index, so the newest round stands in front in the
        // order of its places and older ones move back.
        winners.insert(winners.begin() + static_cast<ptrdiff_t>(place), JsonObject{{"owner", picture.Owner},
                                                                                   {"name", picture.Name},
                                                                                   {"message", picture.Message},
                                                                                   {"score", picture.Score},
                                                                                   {"date", round}});
    }
    // With three winners a round, 45 cover fifteen rounds. The oldest are at the back and go
    // first.
    for (; winners.size() > MostWinners; winners.pop_back()) ForgetPicture(world, Text(winners.back().at("name")));
    state["entries"] = JsonObject();
    state["votes"] = JsonObject();
}

// Closes a round even if nobody looks at the contest; the result isn't needed here.
const Daily EndOfRound([](World& world, int64_t) { NextRestart(world); });

const Farewell Withdrawal([](World& world, int64_t player) {
    JsonObject& state = State(world);
    JsonObject& entries = Object(state, "entries");
    const std::string owner = std::to_string(player);
    // The picture goes before the entry, which holds its name.
    if (const Json* entry = entries.if_contains(owner)) ForgetPicture(world, Text(entry->at("name")));
    entries.erase(owner);
    RemoveIf(List(state, "winners"), [&](const Json& each) {
        if (Whole(each.at("owner")) != player) return false;
        // The condition does work of its own: it clears the picture of each winner that is about
        // to be removed.
        ForgetPicture(world, Text(each.at("name")));
        return true;
    });
});

}  // namespace

// A new world has a past.
int64_t NextRestart(World& world) {
    constexpr int64_t Past = 6 * Round;
    const int64_t now = world.Now();
    // The next Monday after now: ten days after the first Monday, 10 / 7 + 1 gives 2, so the round
    // ends on day 14. A moment exactly on a Monday belongs to the round that begins then.
    const int64_t next = ((now - FirstMonday) / Round + 1) * Round + FirstMonday;
    const int64_t known = Whole(world.GetShared("picture-contest").Read(), "ends");
    if (known == next) return next;
    // Missed rounds are closed one by one, oldest first. Players' entries count only in the first
    // of them, as EndRound empties the list; neighbours take part in each. A world without a known
    // end gets six rounds this way. EndRound must use the Ranking that is given a round, since the
    // other one would call this function again.
    for (int64_t round = known > 0 ? known : next - Past; round < next; round += Round) EndRound(world, round);
    State(world)["ends"] = next;
    return next;
}

std::vector<ContestPicture> Ranking(World& world) { return Ranking(world, NextRestart(world), world.Now()); }

std::vector<ContestPicture> Winners(World& world) {
    NextRestart(world);
    std::vector<ContestPicture> winners;
    for (const Json& each : List(State(world), "winners")) {
        // The 0 is the time of entry, which isn't kept for winners.
        winners.push_back({Whole(each.at("owner")), Text(each.at("name")), each.at("message"), 0,
                           Whole(each.at("score")), Whole(each.at("date"))});
    }
    return winners;
}

void Enter(World& world, int64_t player, const std::string& picture, const std::string& message) {
    NextRestart(world);
    JsonObject& state = State(world);
    Json& entry = Object(state, "entries")[std::to_string(player)];
    // A first entry is still null here; only an earlier one has a picture to forget.
    if (entry.is_object()) ForgetPicture(world, Text(entry.at("name")));
    // The new time of entry makes the neighbours' points turn up anew as well.
    entry = JsonObject{{"name", picture}, {"message", message}, {"entered", world.Now()}};
    Object(state, "votes").erase(std::to_string(player));  // They were for the other one.
}

bool HasVoted(World& world, int64_t player, int64_t owner) {
    const Json& votes = Member(Part(world, "votes"), std::to_string(owner));
    return votes.is_object() && votes.get_object().contains(std::to_string(player));
}

bool Vote(World& world, int64_t player, int64_t owner, int64_t points) {
    // Asks the ranking and not the entries, because neighbours' pictures are only in the former.
    // This also closes a round that is over, so the vote counts for the current one.
    const std::vector<ContestPicture> ranking = Ranking(world);
    const bool isThere = Engine::Contains(ranking, owner, &ContestPicture::Owner);
    // A vote is final: a second one for the same owner is refused, not exchanged.
    if (!isThere || player == owner || HasVoted(world, player, owner) || points < 1 || points > MostPoints)
        return false;
    Object(Object(State(world), "votes"), std::to_string(owner))[std::to_string(player)] = points;
    return true;
}

}  // namespace DevServer
