#pragma once

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "backend/WebMessage.h"
#include "core/Namespace.h"
#include "core/WebError.h"
#include "engine/base/Event.h"
#include "engine/base/TypeId.h"
#include "engine/data/JsonRecord.h"

namespace Verantis::Core {

WebError ToWebError(const Json& error);  // What the server tells of an error, in any kind of answer.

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
    // The game goes on without an answer to these calls.
    template <class... Calls>
    static void OnlyLogFailuresOf(Calls&... calls) {
        ((calls.WhenItFails = Calls::Failure::IsLogged), ...);
    }
    // Nor without a connection: what the player has chosen waits for it.
    template <class... Calls>
    static void LetArrive(Calls&... calls) {
        ((calls.MustArrive = true), ...);
    }
    // The game goes on without an answer, but not for ever: what failed is asked again a while later.
    template <class... Questions>
    static void AskUntilAnswered(Questions&... questions) {
        ((questions.WhenItFails = Questions::Failure::IsAskedAgain), ...);
    }

    IRemoteServices* const RemoteServices;
    const std::string Name;  // The "source" of its requests, as the back end spells it.
};

// What calls have in common whatever they return: the envelope, errors, exceptions of the server.
class JsonCall : public Object, public IAsyncCall {
public:
    Event<const WebError&> OnError;
    // What a failure means for the running game. Only what is called get… can be asked again.
    enum class Failure { EndsGame, IsLogged, IsAskedAgain };
    Failure WhenItFails = Failure::EndsGame;
    bool MustArrive = false;  // Though its failure ends nothing.
    // A game that is still starting goes on without the answer, unless nobody could play without it: then a failure
    // ends the start, or keeps it waiting for the next try.
    bool NeededToStart = false;
    bool SendsParameterList = true;  // One call without parameters says null in place of an empty list.
    // What is called get… tells how things stand, so that a newer answer makes older ones outdated. Here each counts.
    bool TellsChanges = false;
    // The player pays with it, and sees that it is being worked on: see PurchaseSign.
    bool IsPayment = false;
    static bool IsPaymentUnderWay();
    // One that the player has agreed to, until its call can go out.
    class PaymentAhead {
    public:
        PaymentAhead() { ++count; }
        PaymentAhead(const PaymentAhead&) = delete;
        PaymentAhead& operator=(const PaymentAhead&) = delete;
        ~PaymentAhead() { --count; }
        static bool Exists() { return count > 0; }

    private:
        static inline int count = 0;
    };
    bool IsUnderWay() const { return !unanswered.empty(); }
    // The client knows of a change that answers on their way may lack: nobody hears them, and later ones take their
    // place.
    void Outdate();
    // Errors with these codes are answers like any other: the code is the result.
    std::vector<int> CodesAsResults;

    void HandleResult(int requestId, const std::string& resultText) override;
    void HandleError(int requestId, const std::string& errorText) override;

    // Everybody who listens hears the result now, and the next request is answered with it without the back end, also
    // that of a call whose service is made later during this start. The back end is asked when it can't be read.
    static void Prime(const std::string& source, const std::string& method, const Json& result);
    void Prime(const Json& result);

    // A restart of the client: what was primed or is being waited for belongs to the old session.
    static void BeginNewSession();
    // Every manager has made its first requests: what is still primed grows old from now on. When the server objects to
    // a call, the player can go on.
    static void GameHasStarted();

protected:
    JsonCall(BaseService& service, std::string method, std::vector<size_t> secretParameters);
    ~JsonCall() override;

    // Gives the number of the request. A service that makes it as it starts need not wait for it when it fails, unless
    // the caller takes care of that.
    int Send(std::vector<Json> parameters, bool handlesFailure = false);
    virtual void ReadResult(int requestId, const Json& result) = 0;  // Throws JsonError when it does not fit.
    virtual void TellPrimedResult(const Json& result) = 0;
    virtual void TellOneShotError(int requestId, const WebError& error) = 0;
    virtual std::string ResultName() const = 0;
    std::optional<Json> TakePrimedResult();  // What was primed serves once.
    bool Counts(int requestId);              // Otherwise a later answer does, which is asked for if need be.
    void LogMisfit(const std::exception& problem) const;

    inline static int session = 0;

private:
    std::string Name() const;
    bool AsksHowThingsStand() const { return method.starts_with("get") && !TellsChanges; }
    bool EndsGame(const WebError& error) const;  // Or its start.
    void FireError(int requestId, const WebError& error);
    void TellError(int requestId, const WebError& error);
    void AskAgainLater(const std::vector<Json>& parameters);
    void FireServerFault(const WebError& error);  // Ends the game.
    void HandleAnswer(int requestId, const std::string& resultText);
    void HandleServerException(int requestId, const Json& exception);
    void ShowObjection(const WebError& error);
    void HandleFailure(int requestId);  // The exception that is being handled.

    inline static bool gameRuns = false;

    BaseService& service;
    const std::string method;
    const std::vector<size_t> secretParameters;
    std::set<int> unanswered;  // The numbers of its requests.
    struct Question {
        std::vector<Json> Parameters;
        bool IsOutdated = false;
    };
    std::map<int, Question> questions;               // Under way, by the number of the request.
    std::vector<std::vector<Json>> failedQuestions;  // To be asked again. Their parameters.
};

template <class Signature>
class TsJsonCall;

// One remote method. Everybody who listens to OnComplete hears every answer, also a primed one, but no outdated one. An
// answer of null is a failure, unless T can be none: a list, a map, Json, an optional or a pointer.
template <class T, class... Parameters>
class TsJsonCall<T(Parameters...)> : public JsonCall {
public:
    // Secrets are named by their position: their values never reach a log.
    TsJsonCall(BaseService& service, std::string method, std::vector<size_t> secretParameters = {})
        : JsonCall(service, std::move(method), std::move(secretParameters)) {}

    Event<const T&> OnComplete;

    void operator()(const Parameters&... parameters) {
        if (const std::optional<T> known = ReadPrimedResult()) return OnComplete(*known);
        Send({ToJson(parameters)...});
    }

    // Tells the outcome of this one request to its caller as well, while the owner lives. Either callback may be empty.
    void Call(const Object* owner, std::function<void(const T&)> callback,
              std::function<void(const WebError&)> errorCallback, const Parameters&... parameters) {
        if (const std::optional<T> known = ReadPrimedResult()) {
            OnComplete(*known);
            if (callback) callback(*known);
            return;
        }
        const int requestId = Send({ToJson(parameters)...}, errorCallback != nullptr);
        waiting[requestId] = {session, Reference(owner), std::move(callback), std::move(errorCallback)};
    }

    void SetResult(const T& result) { Prime(ToJson(result)); }

protected:
    void ReadResult(int requestId, const Json& result) override {
        const T value = Read(result);
        TakePrimedResult();  // Older than this answer.
        if (Counts(requestId)) OnComplete(value);
        const OneShot caller = TakeOneShot(requestId);
        if (caller.callback && caller.owner.Alive()) caller.callback(value);
    }
    void TellPrimedResult(const Json& result) override {
        if (OnComplete.Empty()) return;
        try {
            return OnComplete(Read(result));
        } catch (const JsonError& problem) {
            LogMisfit(problem);
        }
        TakePrimedResult();
        if constexpr (sizeof...(Parameters) == 0) Send({});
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

    static T Read(const Json& result) {
        if (!CanBeNone<T> && result.IsNull()) throw JsonError("there is no result");
        return result.As<T>();
    }
    std::optional<T> TryToRead(const Json& result) const {
        try {
            return Read(result);
        } catch (const JsonError& problem) {
            LogMisfit(problem);
            return std::nullopt;
        }
    }
    std::optional<T> ReadPrimedResult() {
        const std::optional<Json> result = TakePrimedResult();
        return result ? TryToRead(*result) : std::nullopt;
    }
    OneShot TakeOneShot(int requestId) {
        std::erase_if(waiting, [](const auto& entry) { return entry.second.session != session; });
        const auto found = waiting.find(requestId);
        if (found == waiting.end()) return {};
        OneShot caller = std::move(found->second);
        waiting.erase(found);
        return caller;
    }

    std::map<int, OneShot> waiting;  // By the number of the request.
};

}  // namespace Verantis::Core
