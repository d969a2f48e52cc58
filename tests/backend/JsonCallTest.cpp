/*
 * Follows calls to the back end from the request to the listeners: primed answers, repeats, late
 * answers, failures and restarts. The fixture logs in at a development server and announces the
 * end of the start, because a failed call is treated differently while the game is starting. Most
 * tests use getBalance, whose answers and errors are collected in two lists; the player begins
 * with 50. Some tests hand answers in directly, without a step, to fix the order in which they
 * arrive.
 */
#include "backend/JsonCall.h"

#include "backend/RequestHistory.h"
#include "core/Initializer.h"
#include "tests/backend/BackendRun.h"

using namespace Verantis::Core;
using DevServer::FaultKind;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

// The -1 stays where an answer has no result, so it can't be taken for the 0 of a purchase that
// worked.
struct Purchase {
    int Result = -1;
    void Fields(Engine::JsonFields& json) { json("result", Result); }
};

class PaymentCalls : public BaseService {
public:
    // The name can be chosen, so that a test can make a second service that is addressed
    // separately.
    explicit PaymentCalls(IRemoteServices* remoting, const std::string& name = "Payment")
        : BaseService(remoting, name) {}
    TsJsonCall<Purchase(int amount)> exchangeMoney{*this, "exchangeMoney"};
};

class JsonCallTest : public testing::Test {
protected:
    JsonCallTest() {
        users.getBalance.OnComplete.Connect(&run, [this](const Engine::Json& balance) {
            balances.push_back(static_cast<int>(balance["balance_premium"].Whole()));
        });
        users.getBalance.OnError.Connect(&run, [this](const WebError& error) { errors.push_back(error.message); });
        // Shared with the callback, which may live longer than this constructor.
        const auto loggedIn = std::make_shared<bool>(false);
        users.loginAction.Call(&run, [loggedIn](const auto&) { *loggedIn = true; }, {}, "secret-identity", "English",
                               {{"gameVersion", "1.0.0"}});
        run.Until([&] { return *loggedIn; });
        // Ends the start. From here on a refused getBalance ends the game.
        run.Get<IMessageBus>().Publish(AllInitializedMessage(&run));
    }
    // Counts what reached the server, repeats and requests with lost answers included. Primed
    // answers don't count, as they cause no request.
    int Received(const std::string& call) const {
        const auto calls = server.Received();
        return static_cast<int>(std::ranges::count(calls, call));
    }

    DevServer::Server server{{}};
    BackendRun run{server};
    UserService& users = run.Get<UserService>();
    PaymentCalls payment{&run.Get<IRemoteServices>()};
    std::vector<int> balances;
    std::vector<std::string> errors;
};

TEST_F(JsonCallTest, AnswersTheNextRequestWithWhatWasPrimed) {
    // Prime tells the listeners 7 at once, and the first call uses the stored answer up, which
    // gives the second 7. The next call finds nothing stored and brings 50 from the server, so two
    // calls make one request.
    users.getBalance.Prime(Engine::Json::Parse(R"({"balance_premium": 7})"));
    users.getBalance();
    EXPECT_THAT(balances, ElementsAre(7, 7)) << "at once, and as the answer";
    users.getBalance();
    run.Until([&] { return balances.size() == 3; });
    EXPECT_EQ(balances.back(), 50);
    EXPECT_EQ(Received("user.getBalance"), 1);
}

TEST_F(JsonCallTest, SaysThatThereAreNoParameters) {
    users.getBalance();
    EXPECT_THAT(RequestHistory::LastRequest(), HasSubstr(R"("params":[])"));
    // Without parameters a call sends an empty list, unless this is switched off; then it sends
    // null.
    users.getBalance.SendsParameterList = false;
    users.getBalance();
    EXPECT_THAT(RequestHistory::LastRequest(), HasSubstr(R"("params":null)"));
    run.Until([&] { return !balances.empty(); });
}

TEST_F(JsonCallTest, PrimesCallsOfServicesThatAreMadeLater) {
    JsonCall::Prime("Payment", "exchangeMoney", Engine::Json::Parse(R"({"result": 3})"));  // Reaches the one there is.
    JsonCall::Prime("Late", "exchangeMoney", Engine::Json::Parse(R"({"result": 7})"));
    // The answer was stored under the name before the service existed, and the new service picks
    // it up.
    PaymentCalls late(&run.Get<IRemoteServices>(), "Late");
    std::vector<int> results;
    for (PaymentCalls* calls : {&payment, &late}) {
        // Connected after the priming, so the 3 is heard once, as the answer to the call, and not
        // also at the moment of priming.
        calls->exchangeMoney.OnComplete.Connect(&run,
                                                [&](const Purchase& answer) { results.push_back(answer.Result); });
        calls->exchangeMoney(10);
    }
    EXPECT_THAT(results, ElementsAre(3, 7));
}

TEST_F(JsonCallTest, ForgetsWhatWasPrimedWhenItIsOutdated) {
    users.getBalance();
    // The request is already under way. The listeners hear 7 now and the real answer later, and
    // that answer also discards the stored 7. Otherwise the next call would bring the old balance
    // back.
    users.getBalance.Prime(Engine::Json::Parse(R"({"balance_premium": 7})"));
    run.Until([&] { return balances.size() == 2; });
    users.getBalance();
    EXPECT_EQ(balances.size(), 2) << "the real answer is newer";

    users.getBalance.Prime(Engine::Json::Parse(R"({"balance_premium": 8})"));
    // The 8 has been told once, as the third balance, but a restart drops the stored copy. If it
    // didn't, the call below would raise the count to four at once.
    run.RestartGame();
    users.getBalance();
    EXPECT_EQ(balances.size(), 3) << "it may belong to another player";
    run.Until([&] { return balances.size() == 4; });

    users.getBalance.Prime(Engine::Json::Parse(R"({"balance_premium": 9})"));
    // The end of the start drops stored answers too: the count stays at five until the server
    // answers.
    run.Get<IMessageBus>().Publish(AllInitializedMessage(&run));
    users.getBalance();
    EXPECT_EQ(balances.size(), 5) << "nobody needed it during the start";
}

TEST_F(JsonCallTest, GivesEachCallerTheAnswerToItsOwnRequest) {
    // With a delay the two answers can come in either order. The server sends the name back as
    // "field", so a mix-up would show as "trades:animals_fed".
    server.AddFault({.Kind = FaultKind::Delay, .Call = "user.getStatistic", .Seconds = 0.2});
    std::vector<std::string> answers;
    for (const char* name : {"trades", "animals_fed"}) {
        users.getStatistic.Call(
            &run,
            [&answers, name](const Engine::Json& answer) { answers.push_back(name + (":" + answer["field"].Text())); },
            {}, "", name);
    }
    run.Until([&] { return answers.size() == 2; });
    EXPECT_THAT(answers, testing::UnorderedElementsAre("trades:trades", "animals_fed:animals_fed"));
}

TEST_F(JsonCallTest, TellsNothingOutdated) {
    // Request ids are consecutive. This message uses one up, so the first call below has the next.
    // No frame is stepped, so no real answer interferes.
    const int first = WebMessage::CreateMessage()->requestId + 1;
    users.getBalance();
    users.getBalance();
    // The answer to the second request comes first. The 7 that follows belongs to an older request
    // and must not replace the 8.
    users.getBalance.HandleResult(first + 1, R"({"result": {"balance_premium": 8}})");
    users.getBalance.HandleResult(first, R"({"result": {"balance_premium": 7}})");
    EXPECT_THAT(balances, ElementsAre(8));
}

TEST_F(JsonCallTest, TellsNothingThatAChangeHasOvertaken) {
    const int first = WebMessage::CreateMessage()->requestId + 1;
    const auto answer = [&](int question, int diamonds) {
        const std::string balance = R"({"balance_premium": )" + std::to_string(diamonds) + "}";
        users.getBalance.HandleResult(first + question, R"({"result": )" + balance + "}");
    };
    // Questions 0 to 3 are asked, with a change after 0 and after 2. Thus only question 3 is newer
    // than the last change.
    for (int question = 0; question < 4; ++question) {
        users.getBalance();
        if (question % 2 == 0) users.getBalance.Outdate();
    }
    answer(0, 7);
    answer(1, 8);
    EXPECT_THAT(balances, IsEmpty()) << "both were asked before the last change";
    // The one question that was new enough fails, and the answer to 2 is too old. By then the call
    // has sent another request, number 4, and its 10 is the one balance the listeners hear.
    users.getBalance.HandleError(first + 3, "no network");
    answer(2, 9);
    answer(4, 10);
    EXPECT_THAT(balances, ElementsAre(10)) << "it was asked again, since nobody else would tell";
}

TEST_F(JsonCallTest, AsksUntilAnswered) {
    int answers = 0;
    users.getStatistics.OnComplete.Connect(&run, [&](const auto&) {
        // An answer that a listener can't read counts as none, so the call is sent again.
        if (++answers == 1) throw Engine::JsonError("the listener can't read it");
    });
    // Both calls are refused, one more request serves them together, and the listener rejects its
    // answer, which takes a fourth. Unlike getBalance, this call doesn't end the game when
    // refused.
    server.AddFault({.Kind = FaultKind::Refuse, .Call = "user.getStatistics", .Times = 2});
    users.getStatistics();
    users.getStatistics();
    run.Until([&] { return answers == 2; });
    EXPECT_EQ(Received("user.getStatistics"), 4) << "what has failed twice is asked again once";
    EXPECT_THAT(run.Terminations, IsEmpty());
}

TEST_F(JsonCallTest, TriesThreeTimesButBuysOnce) {
    // The server books the purchase but two answers are lost, so the third try brings the result.
    // The balance falls from 50 to 40 and not to 20, because the server has to recognize the
    // repeats.
    server.AddFault({.Kind = FaultKind::Lose, .Call = "Payment.exchangeMoney", .Times = 2});
    int result = -1;
    payment.exchangeMoney.Call(
        &run, [&](const Purchase& answer) { result = answer.Result; }, {}, 10);
    run.Until([&] { return result == 0; });
    EXPECT_EQ(Received("Payment.exchangeMoney"), 3);
    users.getBalance();
    run.Until([&] { return !balances.empty(); });
    EXPECT_THAT(balances, ElementsAre(40));
    EXPECT_THAT(run.Terminations, IsEmpty());
}

TEST_F(JsonCallTest, EndsTheGameWhenACallFails) {
    // Drop has to strike three times, since a call that gets no answer is tried three times before
    // it fails.
    const DevServer::Fault faults[] = {{.Kind = FaultKind::Drop, .Times = 3},
                                       {.Kind = FaultKind::Garbage},
                                       {.Kind = FaultKind::Refuse, .Message = "Too late"},
                                       {.Kind = FaultKind::Restart, .Message = "Start again"}};
    for (DevServer::Fault fault : faults) {
        // Each fault is a copy, completed with the name of the call.
        fault.Call = "user.getBalance";
        server.AddFault(fault);
        errors.clear();
        run.Terminations.clear();
        users.getBalance();
        run.Until([&] { return !errors.empty(); });
        EXPECT_EQ(run.Terminations.size(), 1);
        EXPECT_EQ(errors, run.Terminations);
    }
    // The list is cleared in each round, so this is what the last fault said.
    EXPECT_THAT(run.Terminations, ElementsAre("Start again"));
    EXPECT_THAT(balances, IsEmpty());
}

// The game does without an answer to this call, but not without a player who is logged in.
TEST_F(JsonCallTest, EndsTheGameWhoeverNoticesThatTheSessionIsOver) {
    bool failed = false;
    users.getNotifications.OnError.Connect(&run, [&](const WebError&) { failed = true; });
    // Causes one failure of getNotifications and tells whether it ended the game. The listener
    // stays connected over all rounds, so the flag and the list are reset before each call.
    const auto endsGame = [&](FaultKind kind, int code = 0) {
        server.AddFault({.Kind = kind, .Call = "user.getNotifications", .Code = code});
        failed = false;
        run.Terminations.clear();
        users.getNotifications();
        run.Until([&] { return failed; });
        return !run.Terminations.empty();
    };
    // These codes end the game even though the call itself could be done without. Another code or
    // an exception doesn't.
    for (const int code : {-1, -2, -7, 28001}) EXPECT_TRUE(endsGame(FaultKind::Refuse, code)) << code;
    EXPECT_FALSE(endsGame(FaultKind::Refuse, -32603));
    EXPECT_FALSE(endsGame(FaultKind::Exception));
    EXPECT_TRUE(endsGame(FaultKind::Restart)) << "the back end wants it, whatever was asked";
}

// Where null can be an answer, it is one.
TEST_F(JsonCallTest, FailsWithoutAResult) {
    // The server's result is replaced by null. The account settings can't do with that and fail;
    // the notifications take it as an empty list.
    for (const char* call : {"user.getAccountSettings", "user.getNotifications"}) {
        server.AddFault({.Kind = FaultKind::Change, .Call = call, .Message = "null"});
    }
    bool noNews = false;
    users.getAccountSettings();
    users.getNotifications.Call(&run, [&](const auto& news) { noNews = news.empty(); }, {});
    run.Until([&] { return noNews && !run.Terminations.empty(); });  // In either order.
    EXPECT_THAT(run.Terminations, ElementsAre("there is no result"));
}

TEST_F(JsonCallTest, AServiceDoesNotWaitForACallThatFailed) {
    // A service whose start depends on two calls, the first of which is going to fail.
    class Bank : public InitializableService {
    public:
        Bank(IMessageBus* bus, UserService& users) : InitializableService(bus), users(users) {}
        void InitializeSelf() override {
            StartedWith(users.getStatistics);  // Which would be asked after the balance.
            users.getBalance();
        }
        UserService& users;
    };
    // Takes the game back to its start, where a refused call is no reason to end it. Without this
    // the fixture's announcement would still hold, and the refusal would terminate the game.
    run.RestartGame();
    server.AddFault({.Kind = FaultKind::Refuse, .Call = "user.getBalance"});
    Bank bank(&run.Get<IMessageBus>(), users);
    bank.Initialize();
    run.Until([&] { return bank.IsInitialized(); });
    EXPECT_THAT(balances, IsEmpty());
    EXPECT_THAT(run.Terminations, IsEmpty()) << "the game is still starting";
}

TEST_F(JsonCallTest, ShowsWhatTheServerObjectsAndGoesOn) {
    // Unlike a refusal, an exception is shown to the player in a popup. The error listeners hear
    // of it, but the game goes on.
    server.AddFault({.Kind = FaultKind::Exception, .Call = "user.getBalance", .Message = "The bank is closed."});
    users.getBalance();
    run.Until([&] { return !errors.empty(); });
    EXPECT_THAT(run.TakeTexts(), ElementsAre(HasSubstr("The bank is closed.")));
    EXPECT_THAT(run.Terminations, IsEmpty());
    EXPECT_THAT(balances, IsEmpty()) << "an objection is no balance";
}

TEST_F(JsonCallTest, FailsWhenAListenerFails) {
    // The answer itself is fine. An exception from a listener still makes the call fail and
    // reaches the termination message with its text.
    users.getBalance.OnComplete.Connect([](const auto&) { throw std::runtime_error("no room"); });
    users.getBalance();
    run.Until([&] { return !errors.empty(); });
    EXPECT_THAT(run.Terminations, ElementsAre(HasSubstr("no room")));
}

TEST_F(JsonCallTest, DropsAnswersOfTheSessionBeforeARestart) {
    bool heard = false;
    // Both callbacks set the flag, so neither an answer nor an error of the old session may come
    // through.
    users.getBalance.Call(
        &run, [&](const auto&) { heard = true; }, [&](const auto&) { heard = true; });
    run.RestartGame();
    users.getStatistics();
    users.getBalance();
    run.Until([&] { return !balances.empty(); });
    // Gives a late answer ten more frames to arrive. Without them a second balance could be
    // missed.
    run.Step(10);
    EXPECT_EQ(balances.size(), 1);
    EXPECT_FALSE(heard);
    EXPECT_THAT(run.Terminations, IsEmpty()) << "the session goes on with its token";
}

TEST_F(JsonCallTest, KeepsSecretsOutOfLogsAndPanels) {
    bool answered = false;
    // The password goes out here; the identity did so with the login in the fixture.
    users.validateLogin.Call(
        &run, [&](const auto&) { answered = true; }, {}, "ada", "sesame");
    run.Until([&] { return answered; });
    std::string shown = run.Log;
    for (const auto& exchange : RequestHistory::Exchanges()) shown += exchange.request;
    // Proves that the parameters are recorded at all, since empty logs would satisfy the next two
    // checks as well.
    EXPECT_THAT(shown, HasSubstr("ada"));
    EXPECT_THAT(shown, Not(HasSubstr("sesame")));
    EXPECT_THAT(shown, Not(HasSubstr("secret-identity")));
}

}  // namespace
