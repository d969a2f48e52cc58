#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "backend/JsonCall.h"
#include "core/Logger.h"

namespace Verantis::Core {

// Several calls in one request: see RemoteServices::SendTogether. Each call hears its own answer.
class MultiAsyncCall : public Object, public IAsyncCall {
public:
    void AddCall(IAsyncCall* call, const WebMessagePointer& message);
    bool Empty() const { return entries.empty(); }
    bool Answered() const { return answered; }
    void PrepareMessage(WebMessage& message) const;  // Its body is a list of theirs.
    static uint32_t GetNextCallId();                 // Begins anywhere, so that no two clients count alike.

    void HandleResult(int requestId, const std::string& resultText) override;
    void HandleError(int requestId, const std::string& errorText) override;

private:
    struct Entry {
        Ref<IAsyncCall> Call;
        WebMessagePointer Message;
    };
    std::vector<Entry> entries;
    bool answered = false;
};

std::string JsonRpcBody(const std::string& method, int id, const std::vector<Json>& parameters);
// The result, or an error with the server's code.
std::pair<Json, std::optional<WebError>> ReadJsonRpcAnswer(const std::string& text);

template <class Signature>
class JsonRpcAsyncCall;

// A method of a server that speaks JSON-RPC 2.0. A failure reaches those who listen and ends nothing.
template <class T, class... Parameters>
class JsonRpcAsyncCall<T(Parameters...)> : public Object, public IAsyncCall {
public:
    JsonRpcAsyncCall(BaseService& service, std::string url, std::string method)
        : service(service), url(std::move(url)), method(std::move(method)) {}

    Event<const T&> OnComplete;
    Event<const WebError&> OnError;

    void operator()(const Parameters&... parameters) {
        const WebMessagePointer message = service.RemoteServices->CreateMessage();
        message->url = service.BuildUrl(url);
        message->postData = JsonRpcBody(method, message->requestId, {ToJson(parameters)...});
        message->headers["X-JSON-RPC"] = method;
        service.RemoteServices->QueueMessage(this, message);
    }

    void HandleResult(int /*requestId*/, const std::string& resultText) override {
        Logger::Log("[Response]HandleResult: " + resultText);
        const auto [result, error] = ReadJsonRpcAnswer(resultText);
        if (error) return OnError(*error);
        std::optional<T> value;
        try {
            value = result.template As<T>();
        } catch (const JsonError& misfit) {
            return OnError({misfit.what()});
        }
        OnComplete(*value);
    }
    void HandleError(int /*requestId*/, const std::string& errorText) override { OnError({errorText}); }

private:
    BaseService& service;
    const std::string url, method;
};

// Looks like a call to those who listen, and is answered by hand.
template <class T>
class AsyncCallStub {
public:
    Event<const T&> OnComplete;
    Event<const WebError&> OnError;
    void FireResult(const T& result) const { OnComplete(result); }
    void FireError(const WebError& error) const { OnError(error); }
};

}  // namespace Verantis::Core
