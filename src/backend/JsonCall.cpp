#include "backend/JsonCall.h"

#include "backend/RequestHistory.h"
#include "core/ILocalization.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "core/TerminateGameMessage.h"
#include "engine/base/Log.h"
#include "ui/popups/Popups.h"

namespace Verantis::Core {

namespace {

WebError ToWebError(const Json& error) {
    WebError result{error["message"].Text(), static_cast<int>(error["code"].Whole())};
    for (const Json& item : error["data"].Items()) result.data.push_back(item.Text());
    return result;
}

// Nothing when the text is no JSON.
Json ParseAnswer(const std::string& text) {
    try {
        return Json::Parse(text);
    } catch (const JsonError& error) {
        Logger::Log("[JSON Parsing Error] " + text + " | " + error.what());
        return {};
    }
}

std::string NameOf(const std::string& source, const std::string& method) { return source + "." + method; }

// All that exist, by name.
std::map<std::string, JsonCall*>& Calls() {
    static std::map<std::string, JsonCall*> calls;
    return calls;
}

// Results for calls that don't exist yet.
std::map<std::string, Json>& EarlyResults() {
    static std::map<std::string, Json> results;
    return results;
}

}  // namespace

JsonCall::JsonCall(BaseService& service, std::string method, std::vector<size_t> secretParameters)
    : service(service), method(std::move(method)), secretParameters(std::move(secretParameters)) {
    Calls()[NameOf(service.Name, this->method)] = this;
}

JsonCall::~JsonCall() {
    std::erase_if(Calls(), [this](const auto& call) { return call.second == this; });
}

// --- Primed results

void JsonCall::Prime(const std::string& source, const std::string& method, const Json& result) {
    const std::string name = NameOf(source, method);
    const auto call = Calls().find(name);
    if (call != Calls().end()) return call->second->Prime(result);
    EarlyResults()[name] = result;
}

void JsonCall::PrimeFromStart() {
    const auto result = EarlyResults().extract(NameOf(service.Name, method));
    if (!result.empty()) Prime(result.mapped());
}

void JsonCall::ForgetPrimedResults() {
    ++lastPriming;
    EarlyResults().clear();
}

void JsonCall::BeginNewSession() {
    ForgetPrimedResults();
    ++session;
    gameRuns = false;
}

void JsonCall::GameHasStarted() {
    ForgetPrimedResults();
    gameRuns = true;
}

// --- Requests

int JsonCall::Send(std::vector<Json> parameters) {
    const WebMessagePointer message = service.RemoteServices->CreateMessage();
    message->contentType = "application/json; charset=utf-8";
    message->url = service.BuildUrl("");
    message->currentPostData = {service.Name, method, std::move(parameters), message->requestId, false};
    message->secretParameters = secretParameters;
    message->BuildPostData();
    RequestHistory::AddRequest(message->requestId, message->LoggableText());
    service.RemoteServices->QueueMessage(this, message);
    return message->requestId;
}

void JsonCall::HandleError(int requestId, const std::string& errorText) { FireError(requestId, {errorText}); }

void JsonCall::FireError(int requestId, const WebError& error) {
    FireServerFault(error);
    TellError(requestId, error);
}

void JsonCall::TellError(int requestId, const WebError& error) {
    OnError(error);
    TellOneShotError(requestId, error);
}

void JsonCall::FireServerFault(const WebError& error) {
    if (OnlyLogFailures) return LogWarning(service.Name + "." + method + " failed: " + error.message);
    Log("FireServerFault " + error.message);
    if (auto* bus = ServiceLocator::Get<IMessageBus>()) {
        bus->Publish(TerminateGameMessage(this, TerminateError::CriticalCommunicationFault, error));
    }
}

// A listener that fails turns the answer into a failure of the call; use of a missing object passes to the frame.
void JsonCall::HandleResult(int requestId, const std::string& resultText) {
    Logger::Log("[Response]" + resultText);
    Logger::ResetTime();
    RequestHistory::AddResponse(requestId, resultText);
    try {
        HandleAnswer(requestId, resultText);
    } catch (const MissingObject&) {
        throw;
    } catch (const std::exception& error) {
        FireError(requestId, {DescribeException()});
        Logger::Log("[Error]Error while trying to handle result (" + ResultName() + "):" + error.what(),
                    LogLevel::Error);
    }
    Logger::TimeLog("HandleResult for " + ResultName());
}

void JsonCall::HandleAnswer(int requestId, const std::string& resultText) {
    const Json answer = ParseAnswer(resultText);
    if (!answer.IsObject()) {
        const std::string problem = "the response is empty, not deserializeable and/or wrong formatted:";
        return FireError(requestId, {problem + resultText});
    }
    const Json exception = answer["result"]["exception"];
    if (exception.IsObject()) return HandleServerException(requestId, exception);
    if (answer["error"]) return FireError(requestId, ToWebError(answer["error"]));
    ReadResult(requestId, answer["result"]);
}

// The server objects: there is no result. The player reads why and goes on, unless the client is still starting.
void JsonCall::HandleServerException(int requestId, const Json& exception) {
    const WebError error{exception["message"].Text()};
    if (OnlyLogFailures || exception["forceRestart"].Flag() || !gameRuns) return FireError(requestId, error);
    const std::string text = Loca::Get("error_main_global_error_text") + ":\n" + error.message;
    if (auto* bus = ServiceLocator::Get<IMessageBus>()) bus->Publish(ShowErrorMessage(this, text));
    TellError(requestId, error);
}

}  // namespace Verantis::Core
