/*
 * Sends payment forms to a game server and reads the effect back as the player would, through
 * balance, notifications and library. Form, hash and receipt carry the id that LogIn stored, so a
 * test has to be logged in before it pays. Forms go to whichever server is current, while the
 * caller stays bound to the one it logged in to. The state lies in a temporary folder, which lets
 * a second server start from a copy.
 */
#include <gmock/gmock.h>

#include "devserver/Life.h"
#include "devserver/Server.h"
#include "devserver/World.h"
#include "engine/data/Hash.h"
#include "tests/TemporaryFolder.h"
#include "tests/devserver/Caller.h"

namespace DevServer {

namespace {

constexpr const char* PaymentPath = "/pay/central_payment/mobile/";
constexpr const char* EventPath = "/pay/central_payment/API/packageAvailable";

class PaymentServerTest : public testing::Test {
protected:
    PaymentServerTest() { LogIn(*server); }
    // Replaces the caller and reads the id afresh. It has to run again after server is exchanged,
    // or Diamonds would still ask the old address.
    void LogIn(const Server& now) {
        player = std::make_unique<Caller>(now.Address());
        player->LogIn();
        id = player->Call("user", "getAccountSettings").at("id").as_int64();
    }
    std::string Post(const std::string& path, const Engine::TextPairs& fields) {
        const auto request = player->Finish({.Url = server->Address() + path,
                                             .Method = "POST",
                                             .Headers = {{"Content-Type", "application/x-www-form-urlencoded"}},
                                             .Body = Engine::BuildQuery(fields)});
        return request->Text();
    }
    // Payload is JSON inside a JSON string, so the inner object is serialized by itself first.
    std::string Receipt(const std::string& package, const std::string& transaction) const {
        return boost::json::serialize(
            JsonObject{{"TransactionID", transaction},
                       {"ProductID", package},
                       {"Payload", boost::json::serialize(JsonObject{{"UserId", std::to_string(id)}})}});
    }
    JsonObject Pay(const std::string& package, const std::string& receipt, const std::string& option = "") {
        const std::string user = std::to_string(id);
        // The hashed text repeats values of the form (user, 82, de, 1, 71, package and 0123), so a
        // field changed there has to be changed here too.
        const std::string hash = Engine::Hex(Engine::Md5("trialnomoney" + user + "82de171" + package + "0123"));
        const Engine::TextPairs form{
            {"user", user},       {"game", "82"},     {"server", "1"},   {"hash", hash},         {"receipt_id", "0123"},
            {"request", receipt}, {"option", option}, {"country", "de"}, {"packageId", package}, {"payMethod", "71"}};
        return boost::json::parse(Post(PaymentPath, form)).as_object();
    }
    int64_t Diamonds() { return player->Call("user", "getBalance").at("balance_premium").as_int64(); }

    // Declared before server, so that it exists when the server gets its path and is removed after
    // the server is gone.
    TemporaryFolder folder;
    std::unique_ptr<Server> server = std::make_unique<Server>(ServerOptions{.State = folder.Path});
    std::unique_ptr<Caller> player;
    int64_t id = 0;
};

TEST_F(PaymentServerTest, CreditsEachReceiptOnceAlsoAfterACrash) {
    EXPECT_EQ(Pay("coins_330", Receipt("coins_330", "one")).at("Result"), "OK");
    EXPECT_EQ(Diamonds(), 50 + 330);
    // Whatever was answered is on the disk: the next server begins with what lies there now.
    TemporaryFolder copy;
    std::filesystem::copy(folder.Path, copy.Path, std::filesystem::copy_options::recursive);
    server = std::make_unique<Server>(ServerOptions{.State = copy.Path});
    LogIn(*server);
    EXPECT_EQ(Diamonds(), 50 + 330);
    EXPECT_EQ(Pay("coins_330", Receipt("coins_330", "one")).at("Result"), "PAID");
    EXPECT_EQ(Pay("coins_330", Receipt("coins_330", "two")).at("Result"), "OK");
    EXPECT_EQ(Diamonds(), 50 + 660);
    // The local copy goes at the end of this body, before the fixture's members, so its server has
    // to stop first.
    server = nullptr;
}

TEST_F(PaymentServerTest, RefusesWhatWasNotPaid) {
    EXPECT_EQ(Pay("coins_6500", Receipt("coins_100", "one")).at("ErrorCode"), "P-R-1") << "another package";
    EXPECT_EQ(Pay("coins_100", "no receipt").at("ErrorCode"), "P-R-1");
    // Receipt, form and hash all use the changed id and agree with each other. The caller stays
    // logged in as before, so Diamonds below still reads the real account.
    id += 1;
    EXPECT_EQ(Pay("coins_100", Receipt("coins_100", "two")).at("ErrorCode"), "P-R-1") << "nobody";
    EXPECT_THAT(Post(PaymentPath, {{"packageId", "coins_100"}}), testing::HasSubstr("P-H-1"));
    EXPECT_EQ(Diamonds(), 50);
}

TEST_F(PaymentServerTest, LetsThePlayerChooseOneOfSeveralPackages) {
    Pay("coins_2500", Receipt("coins_2500", "one"));
    const Json news = player->Call("user", "getNotifications").at(0);
    EXPECT_EQ(news.at("type"), 174);
    const Json& card = news.at("params").at("groups").at(1).at("cards").at(0);
    EXPECT_EQ(card.at("count"), 2);
    for (int time = 0; time < 2; ++time) {  // An answer that was lost is asked for again.
        // Groups count from 1 here: 2 means the one at index 1 above. The second round must not
        // add the cards again, so the library ends with 2, not 4.
        player->Call("user", "setNotificationFetched", {news.at("id"), JsonObject{{"group", 2}}});
    }
    const Json library = player->Call("Shop", "getLibraryCards").at("library");
    const auto isIt = [&](const Json& holding) { return holding.at("id") == card.at("id"); };
    const auto found = std::ranges::find_if(library.as_array(), isIt);
    ASSERT_NE(found, library.as_array().end());
    EXPECT_EQ(found->at("count"), 2);
}

TEST_F(PaymentServerTest, HasOffersThatEndWithThePurchase) {
    const Engine::TextPairs form{{"userId", std::to_string(id)}, {"gameId", "82"}};
    EXPECT_EQ(boost::json::parse(Post(EventPath, form)).at("event"), "firstPay");
    Pay("first_purchase", Receipt("first_purchase", "one"), "firstPay");
    EXPECT_THAT(Post(EventPath, form), testing::Not(testing::HasSubstr("firstPay")));
    EXPECT_EQ(Post(EventPath, {{"userId", "7"}}), "0");

    Pay("diamonds_daily", Receipt("diamonds_daily", "two"), "flatrate");
    // Read before getStartData: 50 of a new player, 400 and the first daily 50. A start on the
    // same day adds nothing, or the sum two days later would exceed first + 100.
    const int64_t first = Diamonds();
    player->Call("user", "getStartData");
    EXPECT_EQ(first, 50 + 400 + 50);
    server->AdvanceTime(2 * SecondsOfDay);
    player->Call("user", "getStartData");
    EXPECT_EQ(Diamonds(), first + 2 * 50);
    server->AdvanceTime(SecondsOfDay);
    player->Call("user", "getStartData");
    JsonList daily = player->Call("user", "getNotifications").as_array();
    RemoveIf(daily, [](const Json& news) { return !Flag(news.at("params").as_object(), "daily"); });
    ASSERT_EQ(daily.size(), 1) << "one tells of all that came meanwhile";
    EXPECT_EQ(daily.front().at("params").at("amount"), 3 * 50);
}

TEST_F(PaymentServerTest, GivesWhatWasOfferedWhenThePaymentBegan) {
    Pay("coins_100", Receipt("coins_100", "first"));
    server->Visit([](World& world) {  // More diamonds come in three of twelve days: a minute after them.
        // Goes to the start of the next twelve days, then 3 days and a minute on. Five days into a
        // period, that adds 12 - 5 + 3 = 10 days and 60 seconds.
        world.TimeOffset += 12 * SecondsOfDay - world.Now() % (12 * SecondsOfDay) + 3 * SecondsOfDay + 60;
    });
    const int64_t before = Diamonds();
    Pay("coins_575", Receipt("coins_575", "late"), "coinsOnTop");
    EXPECT_EQ(Diamonds(), before + 575 + 50);
    server->AdvanceTime(SecondsOfDay);
    Pay("coins_575", Receipt("coins_575", "too late"), "coinsOnTop");
    EXPECT_EQ(Diamonds(), before + 2 * 575 + 50);
}

}  // namespace

}  // namespace DevServer
