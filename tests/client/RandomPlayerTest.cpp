/*
 * Lets the random player loose in three tests. The first lives through faults and then compares
 * belongings. The other two use BrokenAnswers, which reads requests and answers from the log,
 * pairs them by number and keeps the results of calls that the game can do without. Hear gives
 * such an answer, distorted or made up, to the client, steps a frame and reports errors. The log
 * must be connected before the restart in the constructor, since that restart supplies the first
 * answers.
 */
#include "backend/JsonCall.h"
#include "core/Logger.h"
#include "devserver/Distortion.h"
#include "tests/client/RandomPlayer.h"

namespace Verantis::Pavilo {
namespace {

// Live leaves the client at rest and without faults, which the comparison relies on. The last
// restart lets the client load once more what this life has left behind.
TEST_F(RandomPlayer, LosesNothingWhateverTheBackEndDoes) {
    Live(Deeds(80));
    ExpectToHaveAll();
    BeginAgain();
}

// Every answer about other players, events and offers that the client has got reaches it again, broken by chance,
// whatever window is open.
class BrokenAnswers : public RandomPlayer {
protected:
    BrokenAnswers() {
        // Connected before the restart: the base class has already started the client, but nobody
        // was listening to its requests then.
        diary = Logger::LoggingMessage().Connect([this](const LogEventArgs& entry) { Read(entry.message); });
        BeginAgain();
    }
    // This runs before the maps and the game are destroyed, so entries logged during the game's
    // end no longer reach Read.
    ~BrokenAnswers() override { diary.Disconnect(); }

    // Requests and answers stand in the log.
    void Read(const std::string& entry) {
        const bool isAnswer = entry.starts_with("[Response]{");
        if (!isAnswer && !entry.starts_with("[RPC]{")) return;
        boost::json::error_code broken;
        // Parsing starts at the first brace, behind the prefix. Text that begins with a brace and
        // parses is an object, so get_object below holds. Entries that don't parse are passed
        // over.
        const DevServer::Json json = boost::json::parse(entry.substr(entry.find('{')), broken);
        if (broken) return;
        const DevServer::JsonObject& call = json.get_object();
        const int64_t id = DevServer::Whole(call, "id");
        if (!isAnswer) {
            // The answer is matched by its number alone, so source and method have to be
            // remembered from the request.
            calls[id] = {DevServer::Text(call, "source"), DevServer::Text(call, "method")};
        } else if (calls.contains(id) && IsOptional(calls[id]) && !DevServer::Member(call, "result").is_null()) {
            // A later answer to the same call replaces the earlier one. Answers with an unknown
            // number or a null result are not kept.
            answers[calls[id]] = call.at("result");
        }
    }
    using Call = std::pair<std::string, std::string>;
    static bool IsOptional(const Call& call) {
        static const std::set<std::string> sources{"friends",        "ignore",     "guild",           "trade",
                                                   "seasonalEvents", "primeOffer", "bargain",         "events",
                                                   "voting",         "CoinChest",  "shardHighscores", "videoAds"};
        static const std::set<std::string> others{"getNotifications", "getLevelChallenge", "getPaymentOnceConfig",
                                                  "getBuffs",         "getPaymentEvent",   "getPaymentConfig"};
        // Either set is enough: getNotifications of the source "user" counts because of its
        // method, though "user" is not among the sources.
        return sources.contains(call.first) || others.contains(call.second);
    }
    void Hear(const Call& call, const std::string& answer) {
        // Names the call in every failure below and cuts the answer after 600 characters to keep
        // it readable.
        SCOPED_TRACE(call.second + ": " + answer.substr(0, 600));
        try {
            // A JsonError is an accepted outcome, as the call just fails. Other exceptions mean
            // that the client stumbled over the content.
            Core::JsonCall::Prime(call.first, call.second, Engine::Json::Parse(answer));
        } catch (const Engine::JsonError&) {  // The call has failed.
        } catch (const std::exception&) {
            ADD_FAILURE() << Engine::DescribeException();
        }
        game.Step();
        // Errors with this beginning are tolerated here. They must go before TellOfErrors, which
        // fails on whatever is left.
        std::erase_if(game.Errors, [](const auto& error) { return error.starts_with("[Loca]Nobody"); });
        TellOfErrors();
    }

    Engine::Connection diary;
    std::map<int64_t, Call> calls;  // By the number of the request.
    std::map<Call, DevServer::Json> answers;
};

TEST_F(BrokenAnswers, CostNothingButThemselves) {
    for (const char* window : {"FriendsWindow", "TradeWindow", "GuildWindowBase"}) {
        Open(window);
        game.Wait(1);
        // Loops over a copy, because Hear steps the game, which may log new answers, and Read
        // would then change the map during the loop. The next window's round includes them.
        for (const auto& [call, answer] : std::map(answers)) {
            for (int time = Deeds(1); time > 0; --time) {
                Hear(call, boost::json::serialize(DevServer::Distort(answer, static_cast<unsigned>(chance()))));
            }
        }
    }
    // The nonsense went to the client, not to the back end, so after a restart both have to agree
    // again.
    BeginAgain();
    ComeToRest();
    ExpectToHaveAll();
}

TEST_F(BrokenAnswers, NewsOfAnyKindMayMakeNoSense) {
    const DevServer::Json nonsense[] = {nullptr,
                                        -7,
                                        9e18,
                                        Eve,
                                        DevServer::JsonList{nullptr, -7, Eve},
                                        DevServer::JsonObject{{"id", -7}, {"rewards", DevServer::JsonList{7}}}};
    constexpr int LastType = 600;
    // Goes on counting across the values, so no two news share a number: 500 types for each of six
    // values end at 1,003,000.
    int id = 1'000'000;
    for (const DevServer::Json& value : nonsense) {
        DevServer::JsonObject parameters;
        for (const char* name : {"amount",     "body",         "breeding_card",  "card",          "card_id",
                                 "cardId",     "cards",        "challengeId",    "friend",        "gained_card",
                                 "giftAmount", "giftCard",     "granted_xp",     "groups",        "id",
                                 "lost_card",  "member",       "memberName",     "name",          "offer_card",
                                 "position",   "request_card", "reward",         "rewards",       "seasonal_event",
                                 "success",    "title",        "type",           "user",          "username",
                                 "users",      "offered_card", "requested_card", "story_task_id", "user_level"}) {
            // Every name gets the same value, so whichever of them a type of news reads, it finds
            // this one.
            parameters[name] = value;
        }
        DevServer::JsonList news;
        for (int type = 100; type < LastType; ++type) {
            news.push_back(DevServer::JsonObject{{"id", ++id}, {"type", type}, {"params", parameters}});
        }
        Hear({"user", "getNotifications"}, boost::json::serialize(news));
        // News may open popups. They are answered here, and the check after it catches errors that
        // come up only then.
        ComeToRest();
        TellOfErrors();
    }
}

}  // namespace
}  // namespace Verantis::Pavilo
