#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "backend/WebMessage.h"
#include "core/IConfig.h"
#include "core/Namespace.h"
#include "core/Updater.h"
#include "engine/base/Object.h"

namespace Verantis::Core {

class IMessageBus;
class MultiAsyncCall;

// Remembers which call waits for which request, and hands on one answer per frame: applying some of them is much work.
class WebMessageManager {
public:
    explicit WebMessageManager(IWebMessageQueue* queue);
    void QueueMessage(IAsyncCall* call, const WebMessagePointer& message);
    void Update();
    void ForgetCalls();

private:
    struct Request {
        Ref<IAsyncCall> Call;
        WebMessagePointer Message;
    };
    IWebMessageQueue* messageQueue;
    std::map<int, Request> requests;  // By their numbers.
};

// The one way out to the back end and back. Nothing else knows how a request travels.
class RemoteServices : public Object, public IRemoteServices, public IUpdatable, public IConfigurable {
public:
    RemoteServices(IWebMessageQueue* queue, IMessageBus* bus);
    ~RemoteServices() override;

    WebMessagePointer CreateMessage() override { return WebMessage::CreateMessage(); }
    const std::string& Endpoint() const override { return endpoint; }
    void SetEndpoint(const std::string& url) override { endpoint = url; }
    void QueueMessage(IAsyncCall* call, WebMessagePointer message) override;
    void ForgetCalls() override;
    void SendTogether(const std::function<void()>& calls) override;

    void SetUpdater(IUpdater* updater) override { updater->AddUpdatable(this); }
    bool TimedUpdate(float seconds) override;
    void Configure(const IConfig& config) override;

private:
    WebMessageManager manager;
    MultiAsyncCall* collecting = nullptr;
    std::vector<std::unique_ptr<MultiAsyncCall>> together;  // On their way.
    std::string endpoint;
    std::string credentials;  // "name:password", or empty.
};

}  // namespace Verantis::Core
