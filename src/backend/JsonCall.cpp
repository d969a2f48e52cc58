/*
 * Carries the requests of a remote method from sending to outcome. Send fills the envelope, notes
 * the request by its number and queues it. The answer comes back through HandleResult, is sorted
 * into a result, an error or a server exception, and reaches the listeners through ReadResult or
 * TellError; FireError decides first whether a failure ends the game. Static tables shared by the
 * calls hold the living calls, primed results and services still starting. BeginNewSession drops
 * what belongs to a session, and GameHasStarted switches from the rules of the start to those of
 * the running game.
 */
#include "backend/JsonCall.h"

#include <algorithm>

#include "backend/RequestHistory.h"
#include "core/ICoroutineStarter.h"
#include "core/ILocalization.h"
#include "core/Initializer.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "core/TerminateGameMessage.h"
#include "engine/base/Contains.h"
#include "engine/base/Log.h"
#include "engine/widgets/Input.h"
#include "ui/popups/Popups.h"

namespace Verantis::Core {

namespace {

constexpr size_t LongestQuote = 300;      // Of an answer that is none.
constexpr double PauseAfterFailure = 10;  // Seconds.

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

// By the names of their calls.
std::map<std::string, Json>& PrimedResults() {
    static std::map<std::string, Json> results;
    return results;
}

// Services that wait for a request to finish their start, by its number.
std::map<int, Ref<InitializableService>>& StartingServices() {
    static std::map<int, Ref<InitializableService>> services;
    return services;
}

}  // namespace

WebError ToWebError(const Json& error) {
    WebError result{error["message"].Text(), static_cast<int>(error["code"].Whole())};
    for (const Json& item : error["data"].Items()) result.data.push_back(item.Text());
    result.fromServer = true;
    return result;
}

JsonCall::JsonCall(BaseService& service, std::string method, std::vector<size_t> secretParameters)
    : service(service), method(std::move(method)), secretParameters(std::move(secretParameters)) {
    // A second call of the same name takes over the entry.
    Calls()[Name()] = this;
}

JsonCall::~JsonCall() {
    // Compares the pointer and not the name: the entry may belong to a newer call of the same name
    // by now, which must stay findable.
    std::erase_if(Calls(), [this](const auto& call) { return call.second == this; });
}

std::string JsonCall::Name() const { return NameOf(service.Name, method); }

// --- Primed results

void JsonCall::Prime(const std::string& source, const std::string& method, const Json& result) {
    const auto call = Calls().find(NameOf(source, method));
    if (call != Calls().end()) return call->second->Prime(result);
    // No such call lives yet. The result waits under its name until the service is made and sends
    // its first request.
    PrimedResults()[NameOf(source, method)] = result;
}

void JsonCall::Prime(const Json& result) {
    // Stored before it is told: TellPrimedResult takes it out again when it can't be read, so that
    // the next request goes to the back end.
    PrimedResults()[Name()] = result;
    TellPrimedResult(result);
}

std::optional<Json> JsonCall::TakePrimedResult() {
    const auto result = PrimedResults().extract(Name());
    return result.empty() ? std::nullopt : std::optional(result.mapped());
}

void JsonCall::LogMisfit(const std::exception& problem) const {
    Logger::Log("[RPC]What the start brought for " + Name() + " can't be used: " + problem.what(), LogLevel::Warning);
}

void JsonCall::BeginNewSession() {
    PrimedResults().clear();
    StartingServices().clear();
    for (const auto& [name, call] : Calls()) {
        call->unanswered.clear();
        call->questions.clear();
        call->failedQuestions.clear();
    }
    // One-shot callbacks and delayed repeats carry the number of their session. Raising it makes
    // TakeOneShot drop the former and the latter return without sending.
    ++session;
    gameRuns = false;
}

void JsonCall::GameHasStarted() {
    PrimedResults().clear();
    gameRuns = true;
}

// --- Requests

// Whoever closes a popup has done nothing that others would praise.
static bool TellsWhatWasSeen(const std::string& method) {
    return method.ends_with("Fetched") || method.ends_with("Seen") || method.ends_with("Read");
}

int JsonCall::Send(std::vector<Json> parameters, bool handlesFailure) {
    const WebMessagePointer message = service.RemoteServices->CreateMessage();
    message->url = service.BuildUrl("");
    message->currentPostData = {service.Name, method, std::move(parameters), message->requestId, false};
    message->currentPostData.hasParameterList = SendsParameterList;
    message->secretParameters = secretParameters;
    message->isVital = gameRuns && (MustArrive || WhenItFails == Failure::EndsGame);
    message->BuildPostData();
    RequestHistory::AddRequest(message->requestId, message->LoggableText());
    // Noted before the message is queued, so that even an answer that comes at once finds its
    // number.
    unanswered.insert(message->requestId);
    if (AsksHowThingsStand()) {
        // Taken from the message, since the parameters themselves were moved into it above.
        questions[message->requestId] = {message->currentPostData.params};
    } else if (!TellsWhatWasSeen(method)) {
        Input::NoteDeed();
    }
    InitializableService* starting = InitializableService::Starting();
    // Lets TellError give up the start of this service. A caller that handles the failure itself
    // is left out.
    if (starting && !handlesFailure) StartingServices()[message->requestId] = starting;
    service.RemoteServices->QueueMessage(this, message);
    return message->requestId;
}

void JsonCall::Outdate() {
    // Marked and not erased, because Counts needs the parameters to ask again.
    for (auto& [requestId, question] : questions) question.IsOutdated = true;
}

// A question is forgotten when the same was asked for later, and told earlier.
bool JsonCall::Counts(int requestId) {
    const auto answered = questions.find(requestId);
    // A question without an entry was overtaken by a later one, so its answer is dropped. Calls
    // that change things have no entries, and their answers count.
    if (answered == questions.end()) return !AsksHowThingsStand();
    const Question& question = answered->second;
    const auto isSame = [&](const auto& other) { return other.second.Parameters == question.Parameters; };
    if (!question.IsOutdated) {
        // Say 5 and 8 ask the same. If 8 is answered first, 5 is erased here and its answer no
        // longer counts. If 5 comes first, 8 stays and counts later.
        std::erase_if(questions, [&](const auto& other) { return other.first < requestId && isSame(other); });
        return true;
    }
    const auto isUnderWay = [&](const auto& other) { return isSame(other) && !other.second.IsOutdated; };
    // One repeat replaces several outdated requests. With 3 and 4 outdated, the answer to 3 sends
    // 9; the answer to 4 finds 9 under way and sends nothing.
    if (std::ranges::none_of(questions, isUnderWay)) Send(question.Parameters);
    return false;
}

bool JsonCall::IsPaymentUnderWay() {
    const auto isPayment = [](const auto& call) { return call.second->IsPayment && call.second->IsUnderWay(); };
    return PaymentAhead::Exists() || std::ranges::any_of(Calls(), isPayment);
}

void JsonCall::HandleError(int requestId, const std::string& errorText) {
    unanswered.erase(requestId);
    FireError(requestId, {errorText});
}

bool JsonCall::EndsGame(const WebError& error) const {
    // An error that ends the session outweighs WhenItFails. Otherwise a call that is asked again
    // never ends the game, not even a needed one. A needed call that is only logged does, while
    // one that is not needed can end it only once the game runs.
    const Failure meaning = error.EndsSession() ? Failure::EndsGame : WhenItFails;
    return meaning != Failure::IsAskedAgain && (NeededToStart || (gameRuns && meaning == Failure::EndsGame));
}

void JsonCall::FireError(int requestId, const WebError& error) {
    // Comes before the listeners are told. It also empties the starting services, so that
    // TellError finds none to give up.
    if (EndsGame(error)) FireServerFault(error);
    TellError(requestId, error);
}

void JsonCall::TellError(int requestId, const WebError& error) {
    Logger::Log(WebError{Name() + " failed: " + error.message, error.code, error.data});
    // Empty when a later answer has already overtaken this question: then there is nothing to ask
    // again.
    const auto question = questions.extract(requestId);
    OnError(error);
    TellOneShotError(requestId, error);
    if (WhenItFails == Failure::IsAskedAgain && question) AskAgainLater(question.mapped().Parameters);
    const auto starting = StartingServices().extract(requestId);
    // A needed call doesn't give up its service: the start has ended as a whole or waits for the
    // next try. The service itself may also be gone by now.
    if (NeededToStart || starting.empty() || !starting.mapped()) return;
    starting.mapped()->GiveUpStart(Name() + " failed");
}

void JsonCall::AskAgainLater(const std::vector<Json>& parameters) {
    // Failures with the same parameters during the pause share the one repeat that is already
    // planned.
    if (Contains(failedQuestions, parameters)) return;
    failedQuestions.push_back(parameters);
    const auto ask = [call = Ref(this), parameters, asked = session] {
        // The pause is long enough for the call to be destroyed or the client to restart.
        if (!call || asked != session) return;
        // Must go before the request is sent, or its next failure would count as already planned
        // and nobody would ask again.
        std::erase(call->failedQuestions, parameters);
        call->Send(parameters);
    };
    Service<ICoroutineStarter>()->StartCoroutine(RunAfter(RealSeconds(PauseAfterFailure), ask));
}

void JsonCall::FireServerFault(const WebError& error) {
    Logger::Log("FireServerFault " + error.message);
    StartingServices().clear();
    if (const Service<IMessageBus> bus; bus) {
        bus->Publish(TerminateGameMessage(this, TerminateError::CriticalCommunicationFault, error));
    }
}

// A listener that fails turns the answer into a failure of the call. Use of a missing object passes to the frame,
// unless the client is still starting: nobody would hear why it never ends.
void JsonCall::HandleResult(int requestId, const std::string& resultText) {
    Logger::Log("[Response]" + resultText);
    Logger::ResetTime();
    RequestHistory::AddResponse(requestId, resultText);
    // Done before the listeners run, so that they no longer see this request as under way.
    unanswered.erase(requestId);
    try {
        HandleAnswer(requestId, resultText);
        // Only now, since Counts needs the entry while the answer is read. After a failure
        // TellError has already taken it.
        questions.erase(requestId);
        StartingServices().erase(requestId);
    } catch (const MissingObject&) {
        if (gameRuns) throw;
        HandleFailure(requestId);
    } catch (const JsonError& error) {
        FireError(requestId, {error.what()});
    } catch (const std::exception&) {
        HandleFailure(requestId);
    }
    Logger::TimeLog("HandleResult for " + ResultName());
}

void JsonCall::HandleFailure(int requestId) {
    // Works only inside a catch block. The text is taken before FireError runs listeners, and
    // serves both the error and the log.
    const std::string problem = DescribeException();
    FireError(requestId, {problem});
    Logger::Log("[Error]Error while trying to handle result (" + ResultName() + "):" + problem, LogLevel::Error);
}

void JsonCall::HandleAnswer(int requestId, const std::string& resultText) {
    const Json answer = ParseAnswer(resultText);
    if (!answer.IsObject()) {
        const std::string problem = "the response is empty, not deserializeable and/or wrong formatted:";
        return FireError(requestId, {problem + resultText.substr(0, LongestQuote)});
    }
    const Json exception = answer["result"]["exception"];
    // An exception lies inside the result, so it must be looked for before anything is read as
    // one.
    if (exception.IsObject()) return HandleServerException(requestId, exception);
    if (!answer["error"]) return ReadResult(requestId, answer["result"]);
    const WebError error = ToWebError(answer["error"]);
    // With 7 among the codes, an error of code 7 arrives as the result 7; its message and data are
    // dropped. T must be readable from a number.
    if (Contains(CodesAsResults, error.code)) return ReadResult(requestId, error.code);
    FireError(requestId, error);
}

// The server objects: there is no result. The player reads why and goes on, where that is possible.
void JsonCall::HandleServerException(int requestId, const Json& exception) {
    const WebError error{.message = exception["message"].Text(), .fromServer = true};
    // A forced restart ends the game at any time. Without it an exception ends only a start that
    // can't do without this call.
    if (exception["forceRestart"].Flag() || (!gameRuns && EndsGame(error))) {
        FireServerFault(error);
    } else if (WhenItFails == Failure::EndsGame) {
        // Where an ordinary error would end the running game, the player gets a popup instead.
        // Calls that are logged or asked again fail without one.
        ShowObjection(error);
    }
    // Not FireError, which would end the running game after all.
    TellError(requestId, error);
}

void JsonCall::ShowObjection(const WebError& error) {
    // Without a localization the key itself stands above the server's message.
    const std::string text = Loca::Get("error_main_global_error_text") + ":\n" + error.message;
    const ShowPopupMessage popup = ShowErrorMessage(this, text);
    popup.Config.Data->Priority = PopupPriority::PriorityError;  // Before those that follow from it.
    if (const Service<IMessageBus> bus; bus) bus->Publish(popup);
}

}  // namespace Verantis::Core
