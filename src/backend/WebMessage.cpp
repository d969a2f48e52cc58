/*
 * Turns envelopes into the text that is sent, for single requests and for bundles, and rebuilds it
 * when a request is repeated.
 */
#include "backend/WebMessage.h"

namespace Verantis::Core {

std::string WebMessagePostData::Text() const {
    std::vector<Json> sent = params;
    // A repeated "msg_7" goes out as "r_msg_7", ahead of the parameters.
    if (!callNumber.empty()) sent.insert(sent.begin(), (resend ? "r_" : "") + callNumber);
    // Null needs both: nothing to send and no parameter list. Otherwise an empty list is sent as a
    // list.
    const Json list = sent.empty() && !hasParameterList ? Json() : Json::List(sent);
    return Json::Object({{"source", source}, {"method", method}, {"params", list}, {"id", id}, {"resend", resend}})
        .Compact();
}

std::shared_ptr<WebMessage> WebMessage::CreateMessage() {
    static int lastRequestId = 0;
    auto message = std::make_shared<WebMessage>();
    message->requestId = ++lastRequestId;
    return message;
}

void WebMessage::BuildPostData() {
    if (carried.empty()) {
        postData = currentPostData.Text();
        return;
    }
    Json bodies = Json::List();
    // Takes the finished texts, so the carried messages must have been built before their bundle.
    for (const auto& message : carried) bodies.Append(message->postData);
    postData = bodies.Compact();
}

void WebMessage::MarkResent() {
    for (const auto& message : carried) message->MarkResent();
    // Without a method the body didn't come from the envelope, and building would overwrite it.
    if (carried.empty() && currentPostData.method.empty()) return;
    currentPostData.resend = true;
    BuildPostData();
}

std::string WebMessage::LoggableText() const {
    // Masks a copy: the real parameters are still needed for sending.
    WebMessagePostData shown = currentPostData;
    for (const size_t position : secretParameters) {
        if (position < shown.params.size()) shown.params[position] = "***";
    }
    return shown.Text();
}

}  // namespace Verantis::Core
