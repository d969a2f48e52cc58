#include "backend/MessageQueue.h"

#include "backend/SkeinMessageQueue.h"
#include "backend/WebHelpers.h"

namespace Verantis::Core {

namespace {

constexpr int RequestCancelled = 6;
constexpr int MostTries = 2;

std::string ServerOf(const std::string& url) { return url.substr(0, url.find('/', url.find("://") + 3)); }

std::string CookieText(const std::map<std::string, std::string>& cookies) {
    std::string text;
    for (const auto& [name, value] : cookies) text += (text.empty() ? "" : "; ") + name + "=" + value;
    return text;
}

void Keep(std::map<std::string, std::string>& cookies, const std::string& header) {
    const std::string pair = header.substr(0, header.find(';'));
    const size_t equals = pair.find('=');
    if (equals != std::string::npos) cookies[pair.substr(0, equals)] = pair.substr(equals + 1);
}

}  // namespace

void MessageQueue::Init() {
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
    WebMessagePointer oldest = std::move(incoming.front());
    incoming.pop_front();
    return oldest;
}

void MessageQueue::Work(const std::stop_token& ending) {
    HttpClient http;
    for (std::unique_lock lock(mutex); sent.wait(lock, ending, [this] { return !outgoing.empty(); });) {
        const WebMessagePointer message = std::move(outgoing.front());
        outgoing.pop_front();
        lock.unlock();
        Post(ending, http, *message);
        lock.lock();
        if (!ending.stop_requested()) incoming.push_back(message);
    }
}

void MessageQueue::Post(const std::stop_token& ending, HttpClient& http, WebMessage& message) {
    auto& known = cookies[ServerOf(message.url)];
    for (int tries = 1; tries <= MostTries && !ending.stop_requested(); ++tries) {
        TextPairs headers{{"Content-Type", message.contentType}, {SkeinMessageQueue::TokenKey, token}};
        if (!known.empty()) WWWHeaders::AddCookieHeader(headers, CookieText(known));
        for (const auto& [name, value] : message.headers) {
            if (name != "Accept-Encoding") WWWHeaders::AddHeaderField(headers, name, value);
        }
        const auto request = http.Send(
            {.Url = message.url, .Method = "POST", .Headers = headers, .Body = message.postData, .StallSeconds = 30});
        while (!request->Done() && !ending.stop_requested()) {
            http.Poll();
            http.Wait(0.02);
        }
        if (!request->Done()) return;
        message.status = request->Failed() ? RequestCancelled : 0;
        message.error = request->Error();
        if (request->Failed()) {
            message.MarkResent();
            continue;
        }
        message.result = request->Text();
        for (const std::string& cookie : request->AllHeaders("Set-Cookie")) Keep(known, cookie);
        if (const std::string next = request->Header(SkeinMessageQueue::TokenKey); !next.empty()) token = next;
        return;
    }
}

}  // namespace Verantis::Core
