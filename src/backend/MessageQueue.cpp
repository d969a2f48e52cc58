/*
 * A worker thread takes messages from one deque, posts them one after the other and, unless it is
 * told to stop, puts each into a second deque with its result or error, where the owner polls for
 * it. HeadersOf adds the server's cookies and token to a request, and KeepSession stores what a
 * good answer brings, so that later requests to that server carry it on. One mutex guards both
 * deques, another the sessions. Nothing leaves before Init has started the thread.
 */
#include "backend/MessageQueue.h"

#include <map>

#include "backend/SkeinMessageQueue.h"
#include "backend/WebHelpers.h"
#include "core/Logger.h"

namespace Verantis::Core {

namespace {

constexpr int MostTries = 2;

// What a server knows the client by. All queues share it.
struct Session {
    std::map<std::string, std::string> cookies;
    std::string token;
};
std::mutex sessionsMutex;

// The caller must hold sessionsMutex for as long as it uses the reference. An unknown server gets
// an empty session.
Session& SessionWith(const std::string& server) {
    static std::map<std::string, Session> sessions;
    return sessions[server];
}

// The search begins behind "://", so the slash it finds is the one that ends the host. Without a
// path, find gives npos and the whole url counts as the server.
std::string ServerOf(const std::string& url) { return url.substr(0, url.find('/', url.find("://") + 3)); }

std::string CookieText(const std::map<std::string, std::string>& cookies) {
    std::string text;
    for (const auto& [name, value] : cookies) text += (text.empty() ? "" : "; ") + name + "=" + value;
    return text;
}

TextPairs HeadersOf(const WebMessage& message) {
    const std::lock_guard lock(sessionsMutex);
    const Session& session = SessionWith(ServerOf(message.url));
    TextPairs headers{{"Content-Type", message.contentType}, {SkeinMessageQueue::TokenKey, session.token}};
    if (!session.cookies.empty()) WWWHeaders::AddCookieHeader(headers, CookieText(session.cookies));
    for (const auto& [name, value] : message.headers) {
        if (name != "Accept-Encoding") WWWHeaders::AddHeaderField(headers, name, value);
    }
    return headers;
}

void KeepSession(const std::string& server, const HttpRequest& answer) {
    const std::lock_guard lock(sessionsMutex);
    Session& session = SessionWith(server);
    for (const std::string& header : answer.AllHeaders("Set-Cookie")) {
        // Only the part before the first semicolon counts: "a=1; path=/" stores 1 under a. A pair
        // without an equals sign is skipped.
        const std::string pair = header.substr(0, header.find(';'));
        const size_t equals = pair.find('=');
        if (equals != std::string::npos) session.cookies[pair.substr(0, equals)] = pair.substr(equals + 1);
    }
    if (const std::string next = answer.Header(SkeinMessageQueue::TokenKey); !next.empty()) session.token = next;
}

}  // namespace

void MessageQueue::Init() {
    // While the thread runs, another Init does nothing. After Reset it starts a new thread.
    if (worker.joinable()) return;
    worker = std::jthread([this](const std::stop_token& ending) { Work(ending); });
}

void MessageQueue::Reset() {
    worker.request_stop();
    if (worker.joinable()) worker.join();
}

void MessageQueue::Send(WebMessagePointer message) {
    const std::lock_guard lock(mutex);
    outgoing.push_back(std::move(message));
    sent.notify_one();
}

bool MessageQueue::HasNewMessages() const {
    const std::lock_guard lock(mutex);
    return !incoming.empty();
}

WebMessagePointer MessageQueue::Receive() {
    const std::lock_guard lock(mutex);
    // The caller must have seen HasNewMessages give true, as front() of an empty deque is
    // undefined.
    WebMessagePointer oldest = std::move(incoming.front());
    incoming.pop_front();
    if (oldest->status != 0) Logger::Log("[MessageQueue]" + oldest->url + ": " + oldest->error);
    return oldest;
}

void MessageQueue::Work(const std::stop_token& ending) {
    HttpClient http;
    std::unique_lock lock(mutex);
    // The wait also returns true when a stop comes while messages are left, so the stop is asked
    // for again. Those messages stay in outgoing.
    while (sent.wait(lock, ending, [this] { return !outgoing.empty(); }) && !ending.stop_requested()) {
        const WebMessagePointer message = std::move(outgoing.front());
        outgoing.pop_front();
        // Send and Receive would block for the whole request if the lock were kept.
        lock.unlock();
        Post(ending, http, *message);
        lock.lock();
        if (!ending.stop_requested()) incoming.push_back(message);
    }
}

void MessageQueue::Post(const std::stop_token& ending, HttpClient& http, WebMessage& message) {
    for (int tries = 1; tries <= MostTries && !ending.stop_requested(); ++tries) {
        const auto request = http.Send({.Url = message.url,
                                        .Method = "POST",
                                        .Headers = HeadersOf(message),
                                        .Body = message.postData,
                                        .StallSeconds = 30});
        while (!request->Done() && !ending.stop_requested()) {
            http.Poll();
            http.Wait(0.02);
        }
        if (!request->Done()) return;
        // Set on each try, so after two failures the message carries the status and error of the
        // second.
        message.status = request->IsHttpError() ? request->Status() : request->Failed() ? WebMessage::Cancelled : 0;
        message.error = request->Error();
        if (request->Failed()) {
            message.MarkResent();
            continue;
        }
        message.result = request->Text();
        KeepSession(ServerOf(message.url), *request);
        return;
    }
}

}  // namespace Verantis::Core
