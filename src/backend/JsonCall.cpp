#include "backend/JsonCall.h"

#include "backend/ILocalization.h"
#include "backend/RequestHistory.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "core/TerminateGameMessage.h"
#include "engine/base/Log.h"
#include "ui/Popups.h"

namespace Verantis::Core {

using Engine::Json;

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
    } catch (const Engine::JsonError& error) {
        Logger::Log("[JSON Parsing Error] " + text + " | " + error.what());
        return {};
    }
}

}  // namespace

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
    if (OnlyLogFailures) return Engine::LogWarning(service.Name + "." + method + " failed: " + error.message);
    Engine::Log("FireServerFault " + error.message);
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
    } catch (const Engine::MissingObject&) {
        throw;
    } catch (const std::exception& error) {
        FireError(requestId, {Engine::DescribeException()});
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
    if (exception["forceRestart"].Flag() || !gameRuns) return FireError(requestId, error);
    const std::string text = Loca::Get("error_main_global_error_text") + ":\n" + error.message;
    if (auto* bus = ServiceLocator::Get<IMessageBus>()) bus->Publish<ShowPopupMessage>(ShowErrorMessage(this, text));
    TellError(requestId, error);
}

}  // namespace Verantis::Core
