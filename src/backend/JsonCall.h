#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "backend/WebMessage.h"
#include "core/Namespace.h"
#include "core/WebError.h"
#include "engine/base/Event.h"
#include "engine/base/TypeId.h"
#include "engine/data/JsonRecord.h"

namespace Verantis::Core {

// A group of remote methods: little more than the list of its calls.
//
//     class ParkService : public BaseService {
//     public:
//         explicit ParkService(IRemoteServices* remoting);  // These two stand in the source file: the code of all
//         ~ParkService() override;                          // calls comes with them.
//         TsJsonCall<GetCompleteParkOfUserResponse(int userId)> getCompleteParkOfUser{*this, "getCompleteParkOfUser"};
//     };
//
//     parkService->getCompleteParkOfUser.OnComplete.Connect(this, [this](const auto& response) { Build(response); });
//     parkService->getCompleteParkOfUser(42);
class BaseService : public Object {
public:
    BaseService(IRemoteServices* remoting, std::string name) : RemoteServices(remoting), Name(std::move(name)) {}
    std::string BuildUrl(const std::string& methodUrl) const { return RemoteServices->Endpoint() + methodUrl; }

    IRemoteServices* const RemoteServices;
    const std::string Name;  // The "source" of its requests, as the back end spells it.
};

// What calls have in common whatever they return: the envelope, errors, exceptions of the server.
class JsonCall : public Object, public IAsyncCall {
public:
    Event<const WebError&> OnError;
    bool OnlyLogFailures = false;  // Otherwise every failure ends the running game.

    void HandleResult(int requestId, const std::string& resultText) override;
    void HandleError(int requestId, const std::string& errorText) override;

    // Everybody who listens hears the result now, and the next request is answered with it without the back end.
    virtual void Prime(const Json& result) = 0;
    // The same by name. A call whose service is made later during this start is primed then.
    static void Prime(const std::string& source, const std::string& method, const Json& result);

    // A restart of the client: what was primed or is being waited for belongs to the old session.
    static void BeginNewSession();
    // Every manager has made its first requests: what is still primed grows old from now on. When the server objects to
    // a call, the player can go on.
    static void GameHasStarted();

protected:
    JsonCall(BaseService& service, std::string method, std::vector<size_t> secretParameters);
    ~JsonCall() override;
    void PrimeFromStart();  // With what came before this call was made.

    int Send(std::vector<Json> parameters);                          // Gives the number of the request.
    virtual void ReadResult(int requestId, const Json& result) = 0;  // Throws JsonError when it does not fit.
    virtual void TellOneShotError(int requestId, const WebError& error) = 0;
    virtual std::string ResultName() const = 0;

    inline static int session = 0;
    inline static int lastPriming = 0;

private:
    static void ForgetPrimedResults();
    void FireError(int requestId, const WebError& error);  // Ends the running game.
    void TellError(int requestId, const WebError& error);
    void FireServerFault(const WebError& error);
    void HandleAnswer(int requestId, const std::string& resultText);
    void HandleServerException(int requestId, const Json& exception);

    inline static bool gameRuns = false;

    BaseService& service;
    const std::string method;
    const std::vector<size_t> secretParameters;
};

template <class Signature>
class TsJsonCall;

// One remote method. Everybody who listens to OnComplete hears every answer, also a primed one.
template <class T, class... Parameters>
class TsJsonCall<T(Parameters...)> : public JsonCall {
public:
    // Secrets are named by their position: their values never reach a log.
    TsJsonCall(BaseService& service, std::string method, std::vector<size_t> secretParameters = {})
        : JsonCall(service, std::move(method), std::move(secretParameters)) {
        PrimeFromStart();
    }

    Event<const T&> OnComplete;

    void operator()(const Parameters&... parameters) {
        if (const std::optional<T> known = TakePrimedResult()) return OnComplete(*known);
        Send({ToJson(parameters)...});
    }

    // Tells the outcome of this one request to its caller as well, while the owner lives. Either callback may be empty.
    void Call(const Object* owner, std::function<void(const T&)> callback,
              std::function<void(const WebError&)> errorCallback, const Parameters&... parameters) {
        if (const std::optional<T> known = TakePrimedResult()) {
            OnComplete(*known);
            if (callback) callback(*known);
            return;
        }
        const int requestId = Send({ToJson(parameters)...});
        waiting[requestId] = {session, Reference(owner), std::move(callback), std::move(errorCallback)};
    }

    using JsonCall::Prime;
    void Prime(const Json& result) final { SetResult(result.As<T>()); }
    void SetResult(T result) {
        primedResult = std::move(result);
        priming = lastPriming;
        OnComplete(T(*primedResult));  // A copy: a listener may already ask for it.
    }

protected:
    void ReadResult(int requestId, const Json& result) override {
        const T value = result.As<T>();
        primedResult.reset();  // Older than this answer.
        OnComplete(value);
        const OneShot caller = TakeOneShot(requestId);
        if (caller.callback && caller.owner.Alive()) caller.callback(value);
    }
    void TellOneShotError(int requestId, const WebError& error) override {
        const OneShot caller = TakeOneShot(requestId);
        if (caller.errorCallback && caller.owner.Alive()) caller.errorCallback(error);
    }
    std::string ResultName() const override { return TypeId::Of<T>().Name(); }

private:
    struct OneShot {
        int session = 0;
        Reference owner;
        std::function<void(const T&)> callback;
        std::function<void(const WebError&)> errorCallback;
    };

    std::optional<T> TakePrimedResult() {
        if (priming != lastPriming) primedResult.reset();
        return std::exchange(primedResult, std::nullopt);
    }
    OneShot TakeOneShot(int requestId) {
        std::erase_if(waiting, [](const auto& entry) { return entry.second.session != session; });
        const auto found = waiting.find(requestId);
        if (found == waiting.end()) return {};
        OneShot caller = std::move(found->second);
        waiting.erase(found);
        return caller;
    }

    std::optional<T> primedResult;
    int priming = 0;
    std::map<int, OneShot> waiting;  // By the number of the request.
};

}  // namespace Verantis::Core
