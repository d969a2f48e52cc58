#pragma once

#include <condition_variable>
#include <deque>
#include <mutex>
#include <string>
#include <thread>

#include "backend/WebMessage.h"
#include "engine/base/Object.h"

namespace Engine {
class HttpClient;
}

namespace Verantis::Core {

// A transport that needs no frames: a thread posts one request after the other, each up to twice, also while the game
// stands still. The client itself uses the SkeinMessageQueue; this one is for tools.
class MessageQueue : public Object, public IWebMessageQueue {
public:
    MessageQueue() = default;
    MessageQueue(const MessageQueue&) = delete;
    ~MessageQueue() override { Reset(); }

    void Init() override;
    void Send(WebMessagePointer message) override;
    bool HasNewMessages() const override;
    WebMessagePointer Receive() override;
    void Reset() override;  // Ends the thread and abandons the request under way. The others wait for the next Init.

private:
    void Work(const std::stop_token& ending);
    void Post(const std::stop_token& ending, HttpClient& http, WebMessage& message);

    mutable std::mutex mutex;  // Guards the next two. A message belongs to whoever holds it.
    std::deque<WebMessagePointer> outgoing;
    std::deque<WebMessagePointer> incoming;
    std::condition_variable_any sent;

    std::jthread worker;
};

}  // namespace Verantis::Core
