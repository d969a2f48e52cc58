/*
 * Runs the HTTP client against a real httplib server on a free loopback port, so that requests
 * cross an actual socket. The fixture starts the server on a thread of its own and stops it after
 * each test. Tests send through one client, and Finish keeps polling that client until the request
 * at hand is done. The escaping of addresses is checked on its own at the end, without a server.
 */
#include "engine/device/Http.h"

#include <gmock/gmock.h>
#include <httplib.h>

#include <chrono>
#include <thread>

using namespace Engine;
using testing::ElementsAre;

namespace {

class HttpTest : public testing::Test {
protected:
    HttpTest() {
        server.Post("/echo", [](const httplib::Request& request, httplib::Response& response) {
            response.set_header("Set-Cookie", "a=1; path=/");
            response.set_header("Set-Cookie", "b=2");
            response.set_header("Expected", request.get_header_value("Expect"));
            response.set_content(request.body, request.get_header_value("Content-Type"));
        });
        server.Get("/missing", [](const httplib::Request&, httplib::Response& response) {
            response.status = 404;
            response.set_content("nothing here", "text/plain");
        });
        server.Get("/moved", [](const httplib::Request& request, httplib::Response& response) {
            response.set_redirect(request.get_param_value("to"));
        });
        server.Get("/hello", [](const httplib::Request& request, httplib::Response& response) {
            response.set_content("hello " + request.get_param_value("name"), "text/plain");
        });
        // Keeps its request open until the fixture is torn down, for tests that need an answer
        // which does not come.
        server.Get("/slow", [this](const httplib::Request&, httplib::Response&) {
            while (!closing) std::this_thread::sleep_for(std::chrono::milliseconds(5));
        });
        server.set_keep_alive_max_count(1);  // An idle connection would hold up the end.
        // The port is bound here, before the thread starts, so the address is complete by the time
        // a test reads it.
        address = "http://127.0.0.1:" + std::to_string(server.bind_to_any_port("127.0.0.1"));
        // The wait below holds a short test back from reaching stop() in the destructor before the
        // server has begun to listen.
        thread = std::thread([this] { server.listen_after_bind(); });
        while (!server.is_running()) std::this_thread::yield();
    }
    ~HttpTest() override {
        // This has to come before stop() and join(): a /slow handler returns only once it sees the
        // flag, and the server thread would wait for it.
        closing = true;
        server.stop();
        thread.join();
    }

    // Gives up after 5000 rounds of at least 1 ms, so a lost answer fails the test after some five
    // seconds instead of hanging it. The request is returned even then.
    std::shared_ptr<HttpRequest> Finish(std::shared_ptr<HttpRequest> request) {
        for (int i = 0; i < 5000 && !request->Done(); ++i) {
            http.Poll();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        EXPECT_TRUE(request->Done());
        return request;
    }
    std::shared_ptr<HttpRequest> Get(const std::string& path) { return Finish(http.Send({.Url = address + path})); }

    HttpClient http;
    httplib::Server server;
    std::string address;
    std::atomic<bool> closing = false;
    std::thread thread;
};

TEST_F(HttpTest, PostsABodyWithItsHeadersAndReadsTheAnswer) {
    // 2 << 20 is 2,097,152 bytes, far more than one read or write of a socket carries.
    const std::string body(2 << 20, 'x');
    const auto request = Finish(http.Send(
        {.Url = address + "/echo", .Method = "POST", .Headers = {{"Content-Type", "application/json"}}, .Body = body}));
    EXPECT_EQ(request->Error(), "");
    EXPECT_EQ(request->Bytes(), body);
    EXPECT_EQ(request->Header("content-TYPE"), "application/json");
    // The handler sends back the request's Expect header under this name. An empty value shows
    // that the client did not ask for permission with "Expect: 100-continue" before the large
    // body.
    EXPECT_EQ(request->Header("Expected"), "");
    EXPECT_THAT(request->AllHeaders("set-cookie"), ElementsAre("a=1; path=/", "b=2"));
}

TEST_F(HttpTest, SendsFormsInFieldOrder) {
    const auto request = Finish(http.SendForm(address + "/echo", {{"user", "7"}, {"a b", "ü&="}, {"option", ""}}));
    // A space becomes %20 and not a plus, ü becomes its two UTF-8 bytes, and & and = inside a
    // value are escaped so that they cannot split the field. An empty value keeps its name and
    // equals sign.
    EXPECT_EQ(request->Text(), "user=7&a%20b=%C3%BC%26%3D&option=");
    EXPECT_EQ(request->Header("Content-Type"), "application/x-www-form-urlencoded");
}

TEST_F(HttpTest, TellsErrorStatusFromNetworkErrors) {
    const auto missing = Get("/missing");
    EXPECT_TRUE(missing->Failed() && missing->IsHttpError() && !missing->IsNetworkError());
    EXPECT_EQ(missing->Text(), "nothing here");

    // Nothing is expected to listen on port 1, so the connection itself fails and there is no
    // status to report.
    const auto unreachable = Finish(http.Send({.Url = "http://127.0.0.1:1/"}));
    EXPECT_TRUE(unreachable->Failed() && !unreachable->IsHttpError() && unreachable->IsNetworkError());
    EXPECT_NE(unreachable->Error(), "");
}

TEST_F(HttpTest, FollowsRedirectsToHttpOnly) {
    // The server decodes the parameter to /hello?name=zoo, so this also covers a redirect without
    // scheme and host.
    EXPECT_EQ(Get("/moved?to=%2Fhello%3Fname%3Dzoo")->Text(), "hello zoo");
    EXPECT_TRUE(Get("/moved?to=file:///etc/hostname")->IsNetworkError());
    EXPECT_TRUE(Finish(http.Send({.Url = "file:///etc/hostname"}))->IsNetworkError());
}

// The space and the bar are escaped on the way, while %41 is left as it is and decoded to A by the
// server. Escaping its percent sign again would give "a | %41".
TEST_F(HttpTest, EscapesWhatNoAddressMayCarry) { EXPECT_EQ(Get("/hello?name=a | %41")->Text(), "hello a | A"); }

TEST_F(HttpTest, RefusesAnswersAboveTheLimitAndHeadersWithLineFeeds) {
    // The answer "hello zoo" has 9 bytes, 4 more than allowed.
    const auto large = Finish(http.Send({.Url = address + "/hello?name=zoo", .MaxAnswerSize = 5}));
    EXPECT_TRUE(large->IsNetworkError());
    EXPECT_TRUE(Finish(http.Send({.Url = address + "/hello", .Headers = {{"A", "b\r\nC: d"}}}))->IsNetworkError());
}

TEST_F(HttpTest, CancelledAndForgottenRequestsEnd) {
    const auto request = http.Send({.Url = address + "/slow"});
    // The returned pointer is dropped at once, so nobody waits for this request any more.
    http.Send({.Url = address + "/slow"});
    http.Poll();
    EXPECT_FALSE(request->Done());
    // Cancelling takes effect without another Poll.
    request->Cancel();
    EXPECT_TRUE(request->Done() && request->Failed());
    http.Poll();
    EXPECT_EQ(Get("/hello?name=again")->Text(), "hello again");
}

TEST_F(HttpTest, AnAnswererTakesThePlaceOfTheNetwork) {
    // A null answer passes the call on to the network, which is why /hello still reaches the
    // server below although the answerer stays set.
    http.Answerer = [](const HttpCall& call) {
        const bool scripted = call.Url.starts_with("https://example.org/");
        return scripted ? std::make_unique<HttpAnswer>(HttpAnswer{.Status = 200, .Body = "scripted"}) : nullptr;
    };
    const auto request = http.Send({.Url = "https://example.org/"});
    EXPECT_FALSE(request->Done()) << "answers come with the next frame";
    http.Poll();
    EXPECT_EQ(request->Text(), "scripted");
    EXPECT_EQ(Get("/hello?name=zoo")->Text(), "hello zoo");
}

TEST(HttpUrl, EscapesAndUnescapes) {
    EXPECT_EQ(EscapeUrl("a b/ü~"), "a%20b%2F%C3%BC~");
    // A plus is read as a space. The malformed %zz and the cut off %4 stay as they are.
    EXPECT_EQ(UnescapeUrl("a+b%2F%C3%BC~%zz%4"), "a b/ü~%zz%4");
    // Unlike EscapeUrl, this keeps the characters that give an address its structure, such as the
    // colon, slashes, ? and &.
    EXPECT_EQ(EscapeAddress("https://a.b/c?d={\"e\"}&f=%"), "https://a.b/c?d=%7B%22e%22%7D&f=%25");
}

}  // namespace
