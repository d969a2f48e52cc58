#pragma once

#include <deque>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "backend/WebMessage.h"
#include "core/Namespace.h"
#include "engine/scene/Component.h"

namespace Engine {
class HttpRequest;
struct HttpCall;
}  // namespace Engine

namespace Verantis::Core {

// Posts the requests over HTTP, several at a time, each up to three times. While there is no network, what the player
// does waits for it in its order, about a minute. It keeps the token that every answer renews and the cookies of the
// back end.
class SkeinMessageQueue : public Component, public IWebMessageQueue {
public:
    static constexpr const char* TokenKey = "X-TOKEN";
    static constexpr int MaxResends = 3;

    void Init() override;
    bool HasNewMessages() const override { return !messageQueue.empty(); }
    WebMessagePointer Receive() override;
    void Reset() override {}
    void Send(WebMessagePointer message) override;

private:
    using TextPairs = std::vector<std::pair<std::string, std::string>>;

    Task SendRoutine(WebMessagePointer message);
    bool IsHeldUp(int id) const;
    HttpCall CallFor(const WebMessage& message) const;
    std::string Address(const WebMessage& message) const;
    TextPairs RequestHeaders(const WebMessage& message) const;
    std::string Cookies() const;
    void KeepCookies(const std::string& header);
    void KeepCookie(std::string name, std::string value);
    void DropSurplusCookies();
    void ReadAnswer(WebMessage& message, const HttpRequest& request);
    void ForgetSession();
    void TellOfLoss();

    std::deque<WebMessagePointer> messageQueue;  // Finished, waiting to be received.
    std::map<int, double> unsent;  // What the player has done and isn't on its way: since when, in real time.
    std::string currentToken;
    bool isOffline = false;  // The player knows.
    std::string sessionId;
    TextPairs cookieData;  // As received, flags and attributes included; those have no value.
};

}  // namespace Verantis::Core
