/*
 * Sends several calls as one request and deals the answers out again, and writes and reads the
 * JSON-RPC format. Calls are added first, then PrepareMessage builds the common body, and later
 * HandleResult or HandleError reaches each call. Answers are matched to calls by position alone,
 * so the entries must keep their order in between.
 */
#include "backend/CallKinds.h"

#include <limits>

#include "core/Logger.h"
#include "engine/data/Hash.h"

namespace Verantis::Core {

void MultiAsyncCall::AddCall(IAsyncCall* call, const WebMessagePointer& message) { entries.push_back({call, message}); }

void MultiAsyncCall::PrepareMessage(WebMessage& message) const {
    for (const Entry& entry : entries) {
        Logger::Log("[Request]" + entry.Message->LoggableText());
        message.carried.push_back(entry.Message);
        message.isVital = message.isVital || entry.Message->isVital;
    }
    // At least one call must have been added, or there is no front entry. A single call with a
    // method gets its own number, and its body is rebuilt to contain it before the common body is
    // built.
    WebMessage& only = *entries.front().Message;
    if (entries.size() == 1 && !only.currentPostData.method.empty()) {
        only.currentPostData.callNumber = "msg_" + std::to_string(GetNextCallId());
        only.BuildPostData();
    }
    message.BuildPostData();
}

uint32_t MultiAsyncCall::GetNextCallId() {
    static uint32_t last = 0;
    // Zero means not begun yet. At the highest value a new start is drawn, too, so the increment
    // never wraps round to 0. A drawn 1000 gives 1001 as the next number.
    if (last == 0 || last == std::numeric_limits<uint32_t>::max()) {
        last = static_cast<uint32_t>(SecureNumber(1, std::numeric_limits<int>::max() - 1));
    }
    return ++last;
}

void MultiAsyncCall::HandleResult(int requestId, const std::string& resultText) {
    answered = true;
    Json answers;
    try {
        answers = Json::Parse(resultText);
    } catch (const JsonError&) {
        return HandleError(requestId, "the answer to several calls is no list");
    }
    const Ref<MultiAsyncCall> self = this;
    for (size_t index = 0; self && index < entries.size(); ++index) {  // An answer may restart the game.
        const auto& [call, message] = entries[index];
        if (!call) continue;
        const Json answer = answers[index];
        // A missing answer fails only its own call: if the second of three is empty, the first and
        // third still get their results.
        if (answer) {
            call->HandleResult(message->requestId, answer.Text());
        } else {
            call->HandleError(message->requestId, "there is no answer to this call");
        }
    }
}

void MultiAsyncCall::HandleError(int /*requestId*/, const std::string& errorText) {
    answered = true;
    const Ref<MultiAsyncCall> self = this;
    for (size_t index = 0; self && index < entries.size(); ++index) {
        const auto& [call, message] = entries[index];
        if (call) call->HandleError(message->requestId, errorText);
    }
}

std::string JsonRpcBody(const std::string& method, int id, const std::vector<Json>& parameters) {
    return Json::Object({{"jsonrpc", "2.0"}, {"method", method}, {"params", Json::List(parameters)}, {"id", id}})
        .Compact();
}

std::pair<Json, std::optional<WebError>> ReadJsonRpcAnswer(const std::string& text) {
    try {
        const Json answer = Json::Parse(text);
        // An error takes precedence over a result. Text that can't be parsed becomes an error as
        // well, so callers needn't catch anything for it.
        if (answer["error"]) return {{}, ToWebError(answer["error"])};
        return {answer["result"], std::nullopt};
    } catch (const JsonError& problem) {
        return {{}, WebError{problem.what()}};
    }
}

}  // namespace Verantis::Core
