/*
 * A call's message gets its address, headers and login in RemoteServices, is filed by its number
 * in WebMessageManager and goes to the queue. Each TimedUpdate takes at most one answer from
 * there, finds the call by that number and gives it the result or the error. While SendTogether
 * runs its function, messages are gathered in one MultiAsyncCall instead, which then travels as a
 * single message.
 */
#include "backend/RemoteServices.h"

#include "backend/CallKinds.h"
#include "core/Initializer.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "engine/data/Hash.h"

namespace Verantis::Core {

static const Offer<IRemoteServices, RemoteServices> offerRemoteServices;

WebMessageManager::WebMessageManager(IWebMessageQueue* queue) : messageQueue(queue) { messageQueue->Init(); }

void WebMessageManager::QueueMessage(IAsyncCall* call, const WebMessagePointer& message) {
    message->status = 0;
    message->tries = 1;
    requests[message->requestId] = {call, message};
    messageQueue->Send(message);
}

void WebMessageManager::Update() {
    if (!messageQueue->HasNewMessages()) return;
    const WebMessagePointer message = messageQueue->Receive();
    // The entry leaves the map before the handler runs, so the handler can queue new requests or
    // forget all of them. An answer whose number is no longer filed is dropped.
    const auto request = requests.extract(message->requestId);
    IAsyncCall* call = request.empty() ? nullptr : request.mapped().Call.Get();
    if (!call) return;
    if (message->status == 0) return call->HandleResult(message->requestId, message->result);
    call->HandleError(message->requestId, message->error);
}

void WebMessageManager::ForgetCalls() {
    // The mark reaches the queue through the shared message: SkeinMessageQueue then ends its
    // routine without delivering anything.
    for (const auto& [id, request] : std::exchange(requests, {})) request.Message->isForgotten = true;
}

RemoteServices::RemoteServices(IWebMessageQueue* queue, IMessageBus* bus) : manager(queue) {
    JsonCall::BeginNewSession();
    bus->Subscribe<DeInitializeApplicationMessage>(this, [](const auto&) { JsonCall::BeginNewSession(); });
    bus->Subscribe<AllInitializedMessage>(this, [](const auto&) { JsonCall::GameHasStarted(); });
}

RemoteServices::~RemoteServices() = default;

void RemoteServices::Configure(const IConfig& config) {
    endpoint = config.GetValue("remote/endpoint");
    credentials = config.GetValue("remote/credentials");
    Logger::Log("[RPC]Endpoint set to " + endpoint);
}

void RemoteServices::QueueMessage(IAsyncCall* call, WebMessagePointer message) {
    // Address and headers are left out here, since only the bundle itself travels.
    if (collecting) return collecting->AddCall(call, message);
    message->contentType = "application/x-www-form-urlencoded; charset=utf-8";
    if (message->url.empty()) message->url = endpoint;
    message->headers["Accept-Encoding"] = "gzip";
    const bool isSafe = endpoint.starts_with("https://") && message->url.starts_with(endpoint);  // For nobody else.
    if (isSafe && !credentials.empty()) message->headers["Authorization"] = "Basic " + Base64(credentials);
    Logger::Log("[RPC]Message Url: " + message->url + " queued.");
    Logger::Log("[RPC]" + message->LoggableText());
    manager.QueueMessage(call, message);
}

void RemoteServices::ForgetCalls() {
    manager.ForgetCalls();
    together.clear();
}

void RemoteServices::SendTogether(const std::function<void()>& calls) {
    auto call = std::make_unique<MultiAsyncCall>();
    collecting = call.get();
    try {
        calls();
    } catch (...) {
        // The bundle dies as the exception leaves, and later calls would be added through a
        // dangling pointer.
        collecting = nullptr;
        throw;
    }
    // This has to come before QueueMessage below, which would otherwise add the bundle to itself
    // instead of sending it.
    collecting = nullptr;
    if (call->Empty()) return;
    const WebMessagePointer message = CreateMessage();
    call->PrepareMessage(*message);
    QueueMessage(call.get(), message);
    together.push_back(std::move(call));
}

bool RemoteServices::TimedUpdate(float) {
    manager.Update();
    // Bundles are kept in together until they are answered, and are removed only after Update has
    // returned from their handler.
    std::erase_if(together, [](const auto& call) { return call->Answered(); });
    return true;
}

}  // namespace Verantis::Core
