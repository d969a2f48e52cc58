/*
 * Answers the client's calls about the picture contest. A call gets its pictures from Contest.h as
 * a ranking or as earlier winners, and Answer turns each into the fields that the client reads,
 * seen from the asking player's side. Uploads and votes pass the checks here before they reach
 * Enter or Vote. No contest state is held here: each call reads it anew from the request's world.
 */
#include <algorithm>

#include "devserver/Calls.h"
#include "devserver/Catalogue.h"
#include "devserver/Chance.h"
#include "devserver/Life.h"
#include "devserver/Players.h"
#include "devserver/calls/Level.h"
#include "devserver/calls/Signature.h"
#include "devserver/voting/Album.h"
#include "devserver/voting/Contest.h"
#include "engine/data/Hash.h"

namespace DevServer {

namespace {

// A message that is no object goes out as it is, whatever the player's language; from an object
// the entry for that language is taken.
std::string MessageFor(Request& request, const Json& message) {
    if (!message.is_object()) return Text(message);
    return Text(message.at(LanguageCodeOf(request.World, request.Player())));
}

JsonObject Answer(Request& request, const ContestPicture& picture) {
    World& world = request.World;
    return {{"user_id", picture.Owner},
            {"username", ReadProfile(world, picture.Owner).Name},
            {"message", MessageFor(request, picture.Message)},
            {"votes", picture.Score},
            {"voted", HasVoted(world, request.Player(), picture.Owner)},
            {"date", picture.Date},
            {"imageData", PictureAddress(world, picture.Name)},
            {"thumbnailData", ThumbnailAddress(world, picture.Name)},
            {"shareUrl", PictureAddress(world, picture.Name)}};
}
// Stands for a missing picture: owner 0 and no other field.
const JsonObject NoPicture{{"user_id", 0}};

// Start and limit come from the client, so both are clamped before they index anything. With 250
// pictures, start 240 and limit 50 give places 240 to 249; a start of 300 becomes 250 and gives an
// empty page.
JsonList Page(Request& request, const std::vector<ContestPicture>& pictures, int64_t start, int64_t limit) {
    JsonList page;
    constexpr int64_t Longest = 100;
    const auto count = static_cast<int64_t>(pictures.size());
    const int64_t begin = std::clamp(start, int64_t{0}, count);
    const int64_t end = std::min(count, begin + std::clamp(limit, int64_t{0}, Longest));
    for (int64_t index = begin; index < end; ++index) {
        page.push_back(Answer(request, pictures[static_cast<size_t>(index)]));
    }
    return page;
}

// In any order; what the player hasn't seen yet comes first.
std::vector<ContestPicture> Shuffled(Request& request) {
    std::vector<ContestPicture> pictures = Ranking(request.World);
    // Nobody can vote for their own picture, so it isn't offered.
    std::erase_if(pictures, [&](const ContestPicture& each) { return each.Owner == request.Player(); });
    Shuffle(pictures);
    // The partition is stable, so both groups keep their shuffled order. Pictures already voted
    // for stay at the end, and a player who has voted for all of them still gets some.
    std::ranges::stable_partition(
        pictures, [&](const ContestPicture& each) { return !HasVoted(request.World, request.Player(), each.Owner); });
    return pictures;
}

JsonObject GetRandomScreenshot(Request& request) {
    const std::vector<ContestPicture> pictures = Shuffled(request);
    return pictures.empty() ? NoPicture : Answer(request, pictures.front());
}

JsonObject GetScreenshot(Request& request, int64_t player) {
    for (const ContestPicture& picture : Ranking(request.World)) {
        if (picture.Owner == player) return Answer(request, picture);
    }
    return NoPicture;
}

bool MayVote(Request& request) { return Level(request) >= WholeConstant(request.World, "voting_min_level"); }
// Entering asks for more than voting: the profile needs a name, which Answer shows beside the
// picture.
bool MayTakePart(Request& request) {
    return MayVote(request) && !ReadProfile(request.World, request.Player()).Name.empty();
}

JsonObject UploadScreenshot(Request& request, const std::string& picture, const std::string& message,
                            const std::string& hash) {
    constexpr size_t LongestMessage = 120;
    const std::string signedText = std::to_string(request.Player()) + picture + SignatureSalt;
    const bool isGenuine = Engine::Hex(Engine::Sha1(signedText)) == hash;
    // The picture is kept only after the signature and the player's right have been checked. A
    // refusal by either, or an empty name from KeepPicture, ends in the same answer without an
    // entry.
    const std::string name = isGenuine && MayTakePart(request) ? KeepPicture(request.World, picture) : "";
    if (name.empty()) return {{"result", false}, {"data", nullptr}};
    Enter(request.World, request.Player(), name, PlainText(message, LongestMessage));
    return {{"result", true}, {"data", GetScreenshot(request, request.Player())}};
}

JsonObject GetTopic(Request& request) {
    constexpr int64_t Week = 7 * SecondsOfDay;
    const JsonList& topics = request.World.Data("contest").at("topics").as_array();
    // The end of the round stays the same throughout it, and so does the topic. An end 10 weeks
    // and 4 days after time zero divides to 10, which picks index 2 of 4 topics. The list must not
    // be empty, as its size is the divisor.
    return {{"topic", topics[static_cast<size_t>(NextRestart(request.World) / Week) % topics.size()]}};
}

}  // namespace

static const Answers knownVotingCalls([](Calls& calls) {
    calls.Add("voting", "getTopList", [](Request& request, int64_t start, int64_t limit) {
        return Page(request, Ranking(request.World), start, limit);
    });
    calls.Add("voting", "getWinnersList", [](Request& request, int64_t start, int64_t limit) {
        return Page(request, Winners(request.World), start, limit);
    });
    calls.Add("voting", "getRandomScreenshots",
              [](Request& request) { return Page(request, Shuffled(request), 0, 10); });
    calls.Add("voting", "getRandomScreenshot", GetRandomScreenshot);
    calls.Add("voting", "getScreenshot", GetScreenshot);
    calls.Add("voting", "uploadScreenshot", UploadScreenshot);
    calls.Add("voting", "voteScreenshot", [](Request& request, int64_t player, int64_t points) {
        // Asked before Vote, whose plain false couldn't tell a repeated vote from a missing
        // picture.
        if (HasVoted(request.World, request.Player(), player)) {
            throw ServerException("You have voted for this picture already.");
        }
        if (!MayVote(request) || !Vote(request.World, request.Player(), player, points)) {
            throw ServerException("This picture is no longer in the contest.");
        }
        return true;
    });
    calls.Add("voting", "getRewards", [](Request& request) { return request.World.Data("contest").at("rewards"); });
    calls.Add("voting", "getNextRestart", [](Request& request) { return NextRestart(request.World); });
    calls.Add("voting", "getTopic", GetTopic);
});

}  // namespace DevServer
