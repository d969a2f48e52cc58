/*
 * Tests the ways in which calls travel: several in one request through IRemoteServices,
 * MultiAsyncCall on its own, a stub fired by hand, the MessageQueue, and a WebServer that answers
 * JSON-RPC in the same process. Tests with a BackendRun start a DevServer::Server first, connect
 * listeners, make calls and then let run.Until pass the time until the answers are in. The tests
 * of MultiAsyncCall and of the headers look at the built text and need no server.
 */
#include <gmock/gmock.h>

#include <chrono>
#include <thread>

#include "backend/CallKinds.h"
#include "backend/MessageQueue.h"
#include "backend/RemoteServices.h"
#include "backend/UtilService.h"
#include "backend/WebHelpers.h"
#include "backend/WebServer.h"
#include "tests/backend/BackendRun.h"

using namespace Verantis::Core;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Pair;

TEST(Transports, SeveralCallsTravelTogether) {
    DevServer::Server server{{}};
    BackendRun run(server);
    auto& calls = run.Get<UtilService>();
    std::string heard;
    calls.getLastRecacheDate.OnComplete.Connect(&run, [&](const std::string&) { heard += "date "; });
    calls.getDownloadableAssetSize.OnComplete.Connect(&run, [&](const std::string&) { heard += "size "; });
    // Taken just before sending, because starting the run may already have caused requests.
    const size_t before = server.Received().size();
    // Calls made inside the lambda are gathered and leave as one request, yet each answer goes to
    // the listeners of its own call, in the order of the calls.
    run.Get<IRemoteServices>().SendTogether([&] {
        calls.getLastRecacheDate();
        calls.getDownloadableAssetSize("1.0.0");
    });
    run.Until([&] { return heard == "date size "; });
    EXPECT_EQ(server.Received().size(), before + 1);

    // An answer that can't be read has no parts to hand out, so the call in the list must hear of
    // it through its own OnError.
    server.AddFault({.Kind = DevServer::FaultKind::Garbage});
    std::vector<std::string> errors;
    calls.getLastRecacheDate.OnError.Connect(&run, [&](const WebError& error) { errors.push_back(error.message); });
    run.Get<IRemoteServices>().SendTogether([&] { calls.getLastRecacheDate(); });
    run.Until([&] { return !errors.empty(); });
}

TEST(Transports, OneOfSeveralAnswersMayRestartTheGame) {
    DevServer::Server server{{}};
    BackendRun run(server);
    auto& calls = run.Get<UtilService>();
    std::string heard;
    calls.getLastRecacheDate.OnComplete.Connect(&run, [&](const std::string&) {
        heard += "date ";
        // The restart happens while the list of answers is still being worked through. The second
        // answer belongs to the game that has just ended and must not be delivered.
        run.RestartGame();
    });
    calls.getDownloadableAssetSize.OnComplete.Connect(&run, [&](const std::string&) { heard += "size "; });
    run.Get<IRemoteServices>().SendTogether([&] {
        calls.getLastRecacheDate();
        calls.getDownloadableAssetSize("1.0.0");
    });
    run.Until([&] { return !heard.empty(); });
    EXPECT_EQ(heard, "date ");
}

TEST(Transports, AllCallsOfARequestAreMarkedWhenItIsSentAgain) {
    MultiAsyncCall call;
    for (const char* method : {"feed", "clean"}) {
        const WebMessagePointer message = WebMessage::CreateMessage();
        // The fourth value, the request id, is left out here.
        message->currentPostData = {"animals", method, {}};
        message->BuildPostData();
        // Nobody waits for an answer, so there is no call to name.
        call.AddCall(nullptr, message);
    }
    WebMessage together;
    call.PrepareMessage(together);
    // Not has no using declaration in this file; it is found because its argument is of a type
    // from testing. With two calls in the list, neither gets a number.
    EXPECT_THAT(together.postData, Not(HasSubstr("msg_")));
    EXPECT_THAT(together.postData, Not(HasSubstr("true")));
    together.MarkResent();
    // The request is an array of strings, each of which holds the JSON of one call. That is why
    // the mark is looked for in the text of each item.
    const std::vector<Engine::Json> bodies = Engine::Json::Parse(together.postData).Items();
    ASSERT_EQ(bodies.size(), 2U);
    for (const Engine::Json& body : bodies) EXPECT_THAT(body.Text(), HasSubstr("\"resend\":true"));
}

TEST(Transports, ACallAloneInItsListIsNumbered) {
    const WebMessagePointer message = WebMessage::CreateMessage();
    // The parameter looks just like the start of a call number. It must pass through unchanged,
    // both when the number is put in front and when the call is marked as sent again.
    message->currentPostData = {"chat", "say", {"msg_"}, 7};
    MultiAsyncCall call;
    call.AddCall(nullptr, message);
    WebMessage list;
    call.PrepareMessage(list);
    // The call has already taken its number, so it is one below the next.
    const std::string number = std::to_string(MultiAsyncCall::GetNextCallId() - 1);
    // Parses twice, first the list and then the string in it, and does so at each use because
    // MarkResent changes postData.
    const auto parameters = [&] { return Engine::Json::Parse(Engine::Json::Parse(list.postData)[0].Text())["params"]; };
    EXPECT_EQ(parameters().Compact(), "[\"msg_" + number + "\",\"msg_\"]");
    list.MarkResent();
    // Only the number in front gets the r_; the player's own "msg_" stays.
    EXPECT_EQ(parameters().Compact(), "[\"r_msg_" + number + "\",\"msg_\"]");
}

TEST(Transports, AStubIsAnsweredByHand) {
    // Serves merely as the owner of the two connections.
    const Engine::Object listener;
    AsyncCallStub<int> call;
    std::string heard;
    call.OnComplete.Connect(&listener, [&](int answer) { heard += std::to_string(answer); });
    call.OnError.Connect(&listener, [&](const WebError& error) { heard += error.message; });
    call.FireResult(7);
    // The stub keeps no state that would silence an error after a result: both are heard.
    call.FireError({" late"});
    EXPECT_EQ(heard, "7 late");
}

TEST(Transports, AThreadPostsOneAfterTheOther) {
    DevServer::Server server{{}};
    MessageQueue queue;
    queue.Init();
    const auto send = [&](const std::string& address) {
        const WebMessagePointer message = WebMessage::CreateMessage();
        message->url = address;
        // The request id is the fourth value here, the place that holds 7 in the test above.
        message->currentPostData = {"util", "getLastRecacheDate", {}, message->requestId};
        message->BuildPostData();
        queue.Send(message);
        return message;
    };
    const auto receive = [&] {
        // At most 3000 pauses of 10 milliseconds, so about 30 seconds; after that null makes the
        // comparison fail instead of hanging.
        for (int tries = 0; tries < 3000 && !queue.HasNewMessages(); ++tries) {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
        return queue.HasNewMessages() ? queue.Receive() : nullptr;
    };
    // Braces evaluate their items from left to right, which fixes the order of the three sends. An
    // ordinary argument list wouldn't.
    const std::vector<WebMessagePointer> sent{send(server.Address() + "/jsonrpc.php"),
                                              send(server.Address() + "/jsonrpc.php"), send("http://127.0.0.1:1/")};
    // Compares pointers: the queue hands back the very messages it was given, in their order,
    // including the one that found no server.
    for (const WebMessagePointer& message : sent) ASSERT_EQ(receive(), message);
    EXPECT_THAT(sent[1]->result, HasSubstr("\"result\"")) << "its session and token are known by then";
    // No answer came at all, so this isn't an HTTP status like the 404 below. The resend flag
    // shows that the message was marked for another try.
    EXPECT_EQ(sent[2]->status, 6);
    EXPECT_TRUE(sent[2]->currentPostData.resend);

    // What is sent after Reset isn't lost; it waits until Init starts the queue again.
    queue.Reset();
    const WebMessagePointer waiting = send(server.Address() + "/nothing");
    EXPECT_FALSE(queue.HasNewMessages());
    queue.Init();
    ASSERT_EQ(receive(), waiting);
    EXPECT_EQ(waiting->status, 404);
}

TEST(Transports, AServerInTheClientSpeaksJsonRpc) {
    // A server without a path to listen on, or without anybody to answer, is refused when it is
    // built.
    EXPECT_THROW(WebServer({}, WebServer::SendResponse), std::invalid_argument);
    EXPECT_THROW(WebServer({"/rpc"}, nullptr), std::invalid_argument);
    WebServer pages({"/rpc"}, [](const WebServer::Request& request) {
        // A request without a body gets an ordinary page rather than being parsed, since an empty
        // text is no JSON.
        if (request.Body.empty()) return WebServer::SendResponse(request);
        const Engine::Json call = Engine::Json::Parse(request.Body);
        if (call["method"].Text() != "double") return std::string(R"({"error": {"message": "unknown", "code": 7}})");
        return Engine::Json::Object({{"result", call["params"][0].Whole() * 2}}).Compact();
    });
    pages.Run();

    DevServer::Server server{{}};
    BackendRun run(server);
    // From here on calls go to the small server above instead of the DevServer the run was started
    // with.
    run.Get<IRemoteServices>().SetEndpoint(pages.Address());
    BaseService service(&run.Get<IRemoteServices>(), "sums");
    JsonRpcAsyncCall<int(int)> twice(service, "/rpc", "double");
    JsonRpcAsyncCall<int(int)> half(service, "/rpc", "half");
    int result = 0, code = 0;
    twice.OnComplete.Connect(&run, [&](int value) { result = value; });
    half.OnError.Connect(&run, [&](const WebError& error) { code = error.code; });
    twice(21);
    half(42);
    // 21 doubled comes back as a result, while the unknown method "half" comes back as an error
    // with the code 7.
    run.Until([&] { return result == 42 && code == 7; });

    std::map<std::string, bool> reached;
    for (const std::string path : {"/rpc", "/other"}) {
        // The lambda keeps its own copy of path, as the loop's is gone when the answer comes;
        // reached lives until the end of the test.
        run.StartCoroutine(NetworkHelper::IsUrlReachable(pages.Address() + path,
                                                         [&reached, path](bool there) { reached[path] = there; }));
    }
    run.Until([&] { return reached.size() == 2; });
    EXPECT_THAT(reached, ElementsAre(Pair("/other", false), Pair("/rpc", true)));
}

TEST(Transports, PagesShowWhatWasAskedForAsText) {
    // Both the address and the value from the query are escaped, so that <i> is shown and not
    // obeyed.
    EXPECT_EQ(WebServer::SendResponse({"/a?b=<i>", {{"b", "<i>"}}, ""}),
              "<HTML><BODY>My web page.<br>/a?b=&lt;i&gt;b: &lt;i&gt;</BODY></HTML>");
}

TEST(WWWHeaders, AreThereOnce) {
    Engine::TextPairs headers;
    WWWHeaders::AddAuthorizationHeader(headers, "a", "b");
    // The Base64 form of "a:b" is YTpi.
    EXPECT_THAT(headers, ElementsAre(Pair("Authorization", "Basic YTpi")));
    // Names of headers don't depend on case, so this would be a second Authorization and is
    // refused.
    EXPECT_THROW(WWWHeaders::AddHeaderField(headers, "authorization", "x"), std::invalid_argument);
}
