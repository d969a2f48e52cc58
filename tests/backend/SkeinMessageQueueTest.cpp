/*
 * Drives a SkeinMessageQueue inside a small application whose HTTP layer is replaced by a lambda,
 * so that no server is needed. The fixture's lambda copies each request into sent and answers with
 * next; Exchange sets next, sends a body and steps the application until the queue has something
 * to hand back. The queue works while frames pass, so a test that steps no frames sees nothing
 * arrive. Tests about failures install an Answerer of their own, and then sent and next play no
 * part.
 */
#include "backend/SkeinMessageQueue.h"

#include <gmock/gmock.h>

#include "engine/app/Application.h"
#include "engine/data/Compress.h"
#include "engine/device/Http.h"
#include "tests/TemporaryFolder.h"

using namespace Verantis::Core;
using Engine::DeviceKind;
using Engine::HttpAnswer;
using testing::AllOf;
using testing::Contains;
using testing::Pair;
using testing::StartsWith;

namespace {

// What travels, without a server.
class SkeinMessageQueueTest : public testing::Test {
protected:
    SkeinMessageQueueTest() {
        application.GetHttp().Answerer = [this](const Engine::HttpCall& call) {
            sent = call;
            // A copy, so that next is still there when the same message is tried again.
            return std::make_unique<HttpAnswer>(next);
        };
    }
    void Send(const std::string& body) {
        auto message = WebMessage::CreateMessage();
        message->url = "https://zoo.example/jsonrpc.php";
        message->postData = body;
        // This doesn't limit the queue to one attempt: TriesThreeTimesWithPauses expects three
        // calls for a message made here.
        message->tries = 1;
        message->isVital = true;
        queue.Send(message);
    }
    // Waits at most 3000 frames of 0.03 seconds, 90 seconds of game time, and stops at the first
    // message. That leaves room for several tries and the pauses between them.
    std::string Exchange(HttpAnswer answer) {
        next = std::move(answer);
        Send("{}");
        for (int frame = 0; frame < 3000 && !queue.HasNewMessages(); ++frame) application.Step(0.03);
        return queue.Receive()->result;
    }

    // The application takes the folder's path, so the folder has to be declared first; it also
    // outlives the application, as members go in reverse order.
    TemporaryFolder folder;
    Engine::Application application{{.DataFolder = folder.Path, .Device = {.Kind = DeviceKind::Phone}}};
    SkeinMessageQueue& queue = application.Scene.Add("Start").Add<SkeinMessageQueue>();
    Engine::HttpCall sent;
    HttpAnswer next;
};

TEST_F(SkeinMessageQueueTest, KeepsCookiesAndTheToken) {
    // The names of these headers are in lower case on purpose: the queue must find them whatever
    // their case.
    Exchange({200, "1", {{"set-cookie", "PHPSESSID=abc; path=/; HttpOnly"}, {"x-token", "first"}}});
    EXPECT_EQ(sent.Url, "https://zoo.example/jsonrpc.php");
    // sent holds the request that went out before the answer was read, so the token is still empty
    // and the session unknown.
    EXPECT_THAT(sent.Headers, Contains(Pair("X-TOKEN", "")));
    EXPECT_THAT(sent.Headers, Contains(Pair("Cookie", "tz=meadow")));
    Exchange({200, "1"});
    EXPECT_EQ(sent.Url, "https://zoo.example/jsonrpc.php?PHPSESSID=abc");
    EXPECT_THAT(sent.Headers, Contains(Pair("X-TOKEN", "first")));
    // Attributes such as path are sent back along with the cookie. Two spaces follow their
    // semicolons, as if the pieces, which keep their leading space, were joined with "; ".
    EXPECT_THAT(sent.Headers, Contains(Pair("Cookie", "PHPSESSID=abc;  path=/;  HttpOnly; tz=meadow")));
}

// Servers refuse requests with endless headers.
TEST_F(SkeinMessageQueueTest, ForgetsCookiesBeforeTheyLockThePlayerOut) {
    HttpAnswer answer{200, "1", {{"Set-Cookie", "PHPSESSID=abc"}}};
    // With their separators these cookies come to about 26,000 characters, far more than the 4096
    // allowed below.
    for (int number = 0; number < 3000; ++number) {
        answer.Headers.emplace_back("Set-Cookie", "c" + std::to_string(number) + "=1");
    }
    Exchange(answer);
    Exchange({200, "1"});
    const auto cookies = std::ranges::find(sent.Headers, "Cookie", &std::pair<std::string, std::string>::first);
    // The session came first and c2999 last. Both must stay, so what is dropped has to lie between
    // them.
    EXPECT_THAT(cookies->second, AllOf(StartsWith("PHPSESSID=abc; "), testing::HasSubstr("; c2999=1; ")));
    EXPECT_LE(cookies->second.size(), 4096);
}

TEST_F(SkeinMessageQueueTest, TriesThreeTimesWithPauses) {
    const double begin = Engine::RealTime();
    int calls = 0;
    application.GetHttp().Answerer = [&](const Engine::HttpCall& call) {
        EXPECT_LE(call.ConnectSeconds + call.StallSeconds, 30) << "the player waits for three of them";
        // Two calls fail and the third succeeds, so a fourth would show in the count.
        return std::make_unique<HttpAnswer>(HttpAnswer{.Body = "1", .NetworkError = ++calls < 3 ? "no network" : ""});
    };
    // The empty answer only fills next, which this Answerer doesn't read; the "1" comes from the
    // lambda above.
    EXPECT_EQ(Exchange({}), "1");
    EXPECT_EQ(calls, 3);
    EXPECT_GT(Engine::RealTime() - begin, 4) << "so long a phone may be without a network";
}

// A router that starts anew, or a notebook that wakes before its network.
TEST_F(SkeinMessageQueueTest, KeepsWhatThePlayerDoesUntilThereIsANetwork) {
    int calls = 0;
    application.GetHttp().Answerer = [&](const Engine::HttpCall&) {
        const bool works = ++calls > 10;
        // WasSent is the difference from the test before: a request that never left the device may
        // be repeated beyond three tries. Ten fail, the eleventh arrives.
        return std::make_unique<HttpAnswer>(
            HttpAnswer{.Body = "1", .NetworkError = works ? "" : "no network", .WasSent = works});
    };
    EXPECT_EQ(Exchange({}), "1");
    EXPECT_EQ(calls, 11);
}

// Otherwise an animal might be fed after it was sold.
TEST_F(SkeinMessageQueueTest, SendsWhatHasWaitedInItsOrder) {
    bool works = false;
    std::string arrived;
    application.GetHttp().Answerer = [&](const Engine::HttpCall& call) {
        // Bodies are noted only while the network works, so a deed that arrives twice or too early
        // spoils the string.
        if (works) arrived += call.Body;
        return std::make_unique<HttpAnswer>(HttpAnswer{.NetworkError = works ? "" : "no network", .WasSent = works});
    };
    for (const char* deed : {"1", "2", "3", "4", "5", "6"}) {
        Send(deed);
        // Three seconds for each deed, so the later ones are sent while the earlier ones are still
        // failing.
        for (int frame = 0; frame < 100; ++frame) application.Step(0.03);
    }
    works = true;
    for (int frame = 0; frame < 300; ++frame) application.Step(0.03);
    EXPECT_EQ(arrived, "123456");
}

TEST_F(SkeinMessageQueueTest, GivesUpAnAnswerThatUnpacksToMoreThanFitsIntoThePhone) {
    // 65 MiB of one repeated digit pack into very little, so only the unpacked size can be the
    // reason to give up. The next exchange shows that the queue goes on working.
    EXPECT_EQ(Exchange({200, Engine::Gzip(std::string(size_t{65} << 20, '0'))}), "");
    EXPECT_EQ(Exchange({200, "1"}), "1");
}

TEST_F(SkeinMessageQueueTest, PacksAnswersForPhonesOnly) {
    // The three bytes in front are the UTF-8 byte order mark, which must not reach the reader. The
    // p ends the last escape; a letter from a to f would be taken as a part of it.
    EXPECT_EQ(Exchange({200, Engine::Gzip("\xEF\xBB\xBFpacked")}), "packed");
    EXPECT_EQ(Exchange({200, "plain"}), "plain");
    EXPECT_THAT(sent.Headers, Contains(Pair("Accept-Encoding", "gzip")));
    // Changed while the queue is running, so the kind has to be looked at for each request.
    application.Device.Kind = DeviceKind::Desktop;
    Exchange({200, "1", {{"Set-Cookie", "a=b"}}});
    EXPECT_THAT(sent.Headers,
                AllOf(Contains(Pair("Accept-Encoding", "identity")), Contains(Pair("X-Tessaly-WindowsClient", "1"))));
    // The cookie a=b came with the answer before, so this is the first request that can carry it.
    Exchange({200, "1"});
    EXPECT_THAT(sent.Headers, Contains(Pair("Cookie", StartsWith("XDEBUG_SESSION=PHPSTORM; "))));
}

}  // namespace
