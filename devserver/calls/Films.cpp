/*
 * Gives a card for each film that a client reports as watched, up to a daily number, and lists the
 * views that count towards it. Both calls read them through Views, which first drops the old ones
 * from the player's state.
 */
#include <algorithm>
#include <cmath>

#include "devserver/Life.h"
#include "devserver/calls/Cards.h"
#include "devserver/calls/Signature.h"
#include "engine/data/Hash.h"

namespace DevServer {

namespace {

constexpr int64_t LongestDelay = 10 * 60;  // Of a report on its way.

// Those that count for the daily limit.
JsonList& Views(Request& request) {
    JsonList& views = List(request.State(), "films");
    const int64_t yesterday = request.World.Now() - SecondsOfDay;
    // The day is the last 24 hours, not a date: each view frees its place a day after it was
    // reported.
    RemoveIf(views, [yesterday](const Json& view) { return Whole(view.at("seen")) <= yesterday; });
    return views;
}

JsonList GetVideoHistory(Request& request) {
    JsonList history;
    for (const Json& view : Views(request)) {
        history.push_back(JsonObject{
            {"id", view.at("id")}, {"user_id", request.Player()}, {"timestamp", TimeText(Whole(view.at("seen")))}});
    }
    return history;
}

// Each film counts once, whoever reports it again.
JsonObject RegisterVideoView(Request& request, int64_t film, int64_t time, const std::string& hash) {
    JsonObject nothing{{"balance_gain", 0}, {"balance_premium_gain", 0}, {"Rewards", JsonList()}};
    // The client must hash the same text in this order: film 12 at time 500 gives 12500 and then
    // the salt.
    const std::string signedText = std::to_string(film) + std::to_string(time) + SignatureSalt;
    const int64_t now = request.World.Now();
    if (Engine::Hex(Engine::Md5(signedText)) != hash || std::abs(now - time) > LongestDelay) return nothing;
    JsonList& views = Views(request);
    const JsonObject& constants = request.World.Data("constants").as_object();
    // The time identifies a view, not the film. Views are kept far longer than LongestDelay, so a
    // repeated report is still found here.
    const bool known = std::ranges::any_of(views, [&](const Json& view) { return view.at("id") == time; });
    if (known || static_cast<int64_t>(views.size()) >= Whole(constants, "videoads_daily")) return nothing;
    views.push_back(JsonObject{{"id", time}, {"seen", now}});
    const std::string reward = Text(constants, "video_ad_reward");
    // Takes the number behind the colon: "card:57" gives 57. Without a colon the search result
    // plus 1 wraps to 0, and the whole text is read.
    const int64_t card = std::stoll(reward.substr(reward.find(':') + 1));
    AddCards(request, card, 1);
    const JsonObject part{{"type", "card"}, {"value", card}, {"amount", 1}};
    return {{"balance_gain", 0}, {"balance_premium_gain", 0}, {"Rewards", JsonList{part}}};
}

}  // namespace

static const Answers knownFilms([](Calls& calls) {
    calls.Add("videoAds", "getVideoHistory", GetVideoHistory);
    calls.Add("videoAds", "registerVideoView", RegisterVideoView);
});

}  // namespace DevServer
