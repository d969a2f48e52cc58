#pragma once

#include <cstddef>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/base/Task.h"

namespace Engine {

// Name and value, in the order in which they are sent or were received.
using TextPairs = std::vector<std::pair<std::string, std::string>>;

// What to send.
struct HttpCall {
    std::string Url;
    std::string Method = "GET";
    TextPairs Headers = {};
    std::string Body = {};
    size_t MaxAnswerSize = size_t{256} << 20;  // Larger answers are refused.
    double ConnectSeconds = 20;
    double StallSeconds = 60;  // The transfer fails when hardly a byte comes for so long.
};

// What came back.
struct HttpAnswer {
    int Status = 0;
    std::string Body = {};
    TextPairs Headers = {};
    std::string NetworkError = {};  // Why there is no answer, or none that is complete.
    bool WasSent = true;            // Otherwise there was no way to the server.
};

// One call under way. Letting go of it cancels it.
class HttpRequest {
public:
    bool Done() const { return done; }
    bool WasSent() const { return answer.WasSent; }  // It has found its way to the server.
    float Progress() const { return done ? 1 : progress; }
    void Cancel();  // Done at once, with an error.

    // Valid when done. A status of 400 or more is an error, although its answer can be read.
    bool Failed() const { return IsNetworkError() || IsHttpError(); }
    bool IsNetworkError() const { return !answer.NetworkError.empty(); }
    bool IsHttpError() const { return answer.Status >= 400; }
    std::string Error() const;  // Empty when all went well.
    int Status() const { return answer.Status; }
    const std::string& Bytes() const { return answer.Body; }
    std::string Text() const;  // Without a byte-order mark.

    // Names compare without regard to case. A header may come several times ("Set-Cookie").
    const TextPairs& Headers() const { return answer.Headers; }
    std::string Header(std::string_view name) const;  // The first one; empty when there is none.
    std::vector<std::string> AllHeaders(std::string_view name) const;

private:
    friend class HttpClient;
    struct Transfer;
    HttpAnswer answer{.WasSent = false};
    float progress = 0;
    bool done = false;
};

// For tasks: co_await Answered(request);
inline Until Answered(const std::shared_ptr<const HttpRequest>& request) {
    return Until([request] { return request->Done(); });
}
// Between two tries: longer after each failure, two seconds to five, so that a phone may change its network or pass a
// tunnel. For every client it is a little different: a server that comes back isn't met by all at once.
SimpleWait PauseAfter(int failures);

// Sends calls over HTTP without blocking and without threads: Poll() moves them on, once per frame.
//
//     request = http.Send({.Url = "https://example.org/list", .Headers = {{"User-Agent", "zoo"}}});
//     … some frames later …  if (request->Done() && !request->Failed()) Show(request->Text());
//
// Keeps no cookies. Speaks http and https only, also after a redirect, and verifies certificates.
class HttpClient {
public:
    HttpClient();
    ~HttpClient();
    HttpClient(const HttpClient&) = delete;
    HttpClient& operator=(const HttpClient&) = delete;

    std::shared_ptr<HttpRequest> Send(HttpCall call);
    // A form, URL-encoded, its fields in the given order.
    std::shared_ptr<HttpRequest> SendForm(const std::string& url, const TextPairs& fields);
    void Poll();
    // Passes the time between two frames, and moves the calls on whenever something arrives.
    void Wait(double seconds);
    // Moves the calls on as soon as something arrives, or after the time. Returns how many are still under way.
    int MoveOn(double seconds);
    // Before the program ends: what is being sent still arrives, unless it takes longer. Downloads are given up.
    void FinishSending(double seconds);
    int Arrivals() const { return arrivals; }  // Answers without an error, since the start: does the network work?

    // Tests answer calls here: with an answer, given at the next Poll(), or with null to let the call go out.
    std::function<std::unique_ptr<HttpAnswer>(const HttpCall&)> Answerer;

private:
    struct Connections;
    std::unique_ptr<Connections> connections;
    int arrivals = 0;
};

std::string EscapeUrl(std::string_view text);      // For one value: all but letters, digits and "-_.~".
std::string UnescapeUrl(std::string_view text);    // Also reads "+" as a blank.
std::string EscapeAddress(std::string_view text);  // For a whole address: "/", "?", "&" and their like stay.
std::string BuildQuery(const TextPairs& fields);   // "name=value&name=value", escaped.

}  // namespace Engine
