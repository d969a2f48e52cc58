#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "core/Namespace.h"
#include "engine/data/Json.h"

namespace Verantis::Core {

// The envelope of a request; its members in their order are the body.
struct WebMessagePostData {
    std::string source;  // The service: "park".
    std::string method;  // "getCompleteParkOfUser"
    std::vector<Json> params;
    int id = 0;
    bool resend = false;
    std::string callNumber = {};   // Before the parameters of a call that travels alone in a list of calls: "msg_7".
    bool hasParameterList = true;  // Otherwise it says null in its place.

    std::string Text() const;
};

// One request on its way and back.
struct WebMessage {
    // Numbers rise by one per message for the whole life of the process.
    static std::shared_ptr<WebMessage> CreateMessage();

    void BuildPostData();
    void MarkResent();                 // The body tells that it is sent again, so that nothing is done twice.
    std::string LoggableText() const;  // The body with its secrets masked: all that a log or a panel may show.

    WebMessagePostData currentPostData;
    std::vector<size_t> secretParameters;              // By position.
    std::vector<std::shared_ptr<WebMessage>> carried;  // Several requests in one: its body is a list of theirs.
    std::string postData;
    std::string url;
    std::string contentType;
    std::map<std::string, std::string> headers;
    int requestId = 0;
    bool isVital = false;  // What the player has done: without a connection it waits.

    std::string result;  // Set by the transport, like the rest.
    std::string error;
    int status = 0;  // 0: it went well.
    static constexpr int Cancelled = 6;
    int tries = 0;
    bool isForgotten = false;  // Nobody waits for it any more: it isn't sent again, and no answer counts.
};
using WebMessagePointer = std::shared_ptr<WebMessage>;

// Who waits for the outcome of a request.
class IAsyncCall {
public:
    virtual ~IAsyncCall() = default;
    virtual void HandleResult(int requestId, const std::string& resultText) = 0;
    virtual void HandleError(int requestId, const std::string& errorText) = 0;
};

// A transport: every message that was sent comes back, with a result or an error, in the order in which they finish.
class IWebMessageQueue {
public:
    virtual ~IWebMessageQueue() = default;
    virtual bool HasNewMessages() const = 0;
    virtual void Init() = 0;
    virtual WebMessagePointer Receive() = 0;
    virtual void Reset() = 0;
    virtual void Send(WebMessagePointer message) = 0;
};

class IRemoteServices {
public:
    virtual ~IRemoteServices() = default;
    virtual WebMessagePointer CreateMessage() = 0;
    virtual const std::string& Endpoint() const = 0;
    virtual void SetEndpoint(const std::string& url) = 0;
    virtual void QueueMessage(IAsyncCall* call, WebMessagePointer message) = 0;
    // What is asked for in there travels in one request: SendTogether([&] { user->getBalance(); tasks->getTasks(); });
    virtual void SendTogether(const std::function<void()>& calls) = 0;
    // Nobody hears of what is under way, and it isn't repeated: somebody else may log in now.
    virtual void ForgetCalls() = 0;
};

}  // namespace Verantis::Core
