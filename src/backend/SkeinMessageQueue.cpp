/*
 * Each message gets a coroutine of its own, which waits for its turn, posts, pauses and repeats
 * after failures, and at last puts the message into messageQueue for Receive. Vital messages stand
 * in unsent until they have left, and the first of them can hold up the later ones. The cookies,
 * session id and token of a good answer go into the requests that follow. ForgetSession stops the
 * routines and empties both containers when the application is deinitialized.
 */
#include "backend/SkeinMessageQueue.h"

#include <algorithm>
#include <utility>

#include "core/ILocalization.h"
#include "core/Initializer.h"
#include "core/ServiceLocator.h"
#include "engine/app/Application.h"
#include "engine/data/Compress.h"
#include "engine/data/Text.h"
#include "engine/device/Http.h"
#include "ui/popups/BannerNotification.h"
#include "ui/popups/NotificationIcons.h"

namespace Verantis::Core {

namespace {

constexpr const char* StoreName = "Google Playstore";
constexpr const char* SessionCookie = "PHPSESSID";
constexpr const char* FixedCookie = "tz=meadow";  // The back end expects one more pair with every request.
// That is 67108864 bytes, applied to the answer as received and again to what it unpacks to.
constexpr size_t LargestAnswer = size_t{64} << 20;
constexpr size_t LongestCookies = 4096;  // Servers refuse requests with longer headers: that would lock the player out.

std::string UserAgent(const Platform& device) {
    std::string text = StoreName;
    for (const std::string& part : {device.DeviceModel, device.SystemName, device.DeviceId,
                                    std::to_string(device.GraphicsVendor), std::to_string(device.ProcessorMegahertz)}) {
        text += " | " + part;
    }
    return text;
}

bool OnPhone() { return Application::Current().Device.Kind == DeviceKind::Phone; }

}  // namespace

void SkeinMessageQueue::Init() {
    if (const Service<IMessageBus> bus; bus) {
        bus->Subscribe<DeInitializeApplicationMessage>(this, &SkeinMessageQueue::ForgetSession);
    }
}

WebMessagePointer SkeinMessageQueue::Receive() {
    // The queue must not be empty here, so HasNewMessages has to be asked first.
    WebMessagePointer oldest = std::move(messageQueue.front());
    messageQueue.pop_front();
    return oldest;
}

void SkeinMessageQueue::Send(WebMessagePointer message) {
    if (message) Start(SendRoutine(std::move(message)), "SendRoutine");
}

// What the player does leaves in its order: as soon as one hangs, the later ones wait until it is on its way.
Task SkeinMessageQueue::SendRoutine(WebMessagePointer message) {
    constexpr int MostWaits = 12;
    const int id = message->requestId;
    if (message->isVital) unsent[id] = RealTime();
    for (int waits = 0;;) {
        // Messages that are not vital are not in unsent and pass at once. The test for the id also
        // makes sure that IsHeldUp finds at least one entry.
        co_await Until([this, id] { return !unsent.contains(id) || !IsHeldUp(id); });
        // Built anew in each round, so a repeated request carries the newest token and cookies.
        const auto request = Application::Current().GetHttp().Send(CallFor(*message));
        // A request can also fail before it was sent, and waiting for WasSent alone would then
        // never end.
        co_await Until([request] { return request->WasSent() || request->Done(); });
        if (request->WasSent()) unsent.erase(id);
        co_await Answered(request);
        // Leaving before ReadAnswer keeps the cookies and token of the earlier login out of the
        // new one.
        if (message->isForgotten) {  // Somebody else may have logged in.
            unsent.erase(id);
            co_return;
        }
        // What never left cannot have been carried out, so these rounds neither raise tries nor
        // mark the message as resent. The entry in unsent stays and holds up later vital messages.
        // After 12 such waits the message falls through to the ordinary retries below.
        if (!request->WasSent() && message->isVital && waits < MostWaits) {
            if (++waits > 1) TellOfLoss();
            co_await PauseAfter(waits);
            continue;
        }
        // From here on the message no longer holds up others, even if it is tried again.
        unsent.erase(id);
        if (!request->Failed()) {
            ReadAnswer(*message, *request);
            break;
        }
        // RemoteServices starts tries at 1, so the first round counts towards MaxResends too.
        if (message->tries >= MaxResends) {
            message->error = request->Error();
            message->status = WebMessage::Cancelled;
            break;
        }
        co_await PauseAfter(message->tries);
        ++message->tries;
        message->MarkResent();
    }
    messageQueue.push_back(std::move(message));
}

// Usually all are on their way in a moment. Before the program ends there is no time for more.
bool SkeinMessageQueue::IsHeldUp(int id) const {
    constexpr double Moment = 1;
    const auto& [first, since] = *unsent.begin();
    // If the first entry dates from second 10, another may still leave at 10.5 but has to wait at
    // 11.2.
    return id != first && RealTime() > since + Moment;
}

HttpCall SkeinMessageQueue::CallFor(const WebMessage& message) const {
    return {.Url = Address(message),
            .Method = "POST",
            .Headers = RequestHeaders(message),
            .Body = message.postData,
            .MaxAnswerSize = LargestAnswer,
            .ConnectSeconds = 10,
            .StallSeconds = 18};
}

std::string SkeinMessageQueue::Address(const WebMessage& message) const {
    return sessionId.empty() ? message.url : message.url + "?" + BuildQuery({{SessionCookie, sessionId}});
}

SkeinMessageQueue::TextPairs SkeinMessageQueue::RequestHeaders(const WebMessage& message) const {
    TextPairs headers{{"Content-Type", "application/json"}, {TokenKey, currentToken}, {"Cookie", Cookies()}};
    if (OnPhone()) {
        headers.emplace_back("Accept-Encoding", "gzip");
    } else {
        headers.emplace_back("Accept-Encoding", "identity");
        headers.emplace_back("X-Tessaly-WindowsClient", "1");
    }
    headers.emplace_back("User-Agent", UserAgent(Application::Current().Device));
    for (const auto& header : message.headers) {
        // The headers set above win over those of the message with the same name, so the gzip that
        // RemoteServices asks for does not replace "identity" here.
        const bool known =
            std::ranges::any_of(headers, [&](const auto& present) { return present.first == header.first; });
        if (!known) headers.push_back(header);
    }
    return headers;
}

std::string SkeinMessageQueue::Cookies() const {
    std::string text;
    // Lets a debugger of the server join in.
    if (!OnPhone() && !cookieData.empty()) text = "XDEBUG_SESSION=PHPSTORM; ";
    // On a phone, a cookie a with value 1 and a cookie b without one give "a=1; b; tz=meadow".
    for (const auto& [name, value] : cookieData) {
        text += name;
        if (!value.empty()) text += "=" + value;
        text += "; ";
    }
    return text + FixedCookie;
}

void SkeinMessageQueue::KeepCookies(const std::string& header) {
    for (const std::string& piece : Split(header, ';')) {
        const size_t equals = piece.find('=');
        const bool hasValue = equals != std::string::npos;
        // Without an equals sign, substr(0, npos) gives the whole piece, which is kept as a name
        // with an empty value.
        KeepCookie(piece.substr(0, equals), hasValue ? piece.substr(equals + 1) : "");
    }
}

void SkeinMessageQueue::KeepCookie(std::string name, std::string value) {
    if (name == SessionCookie) sessionId = value;
    const auto known = std::ranges::find_if(cookieData, [&](const auto& pair) { return pair.first == name; });
    if (known == cookieData.end()) {
        cookieData.emplace_back(std::move(name), std::move(value));
    } else {
        // A new value keeps the old place, so a cookie's age counts from its first arrival.
        known->second = std::move(value);
    }
    DropSurplusCookies();
}

// The oldest go first, the session's last.
void SkeinMessageQueue::DropSurplusCookies() {
    // The whole header text is measured, fixed pair included. The loop ends at the latest when
    // cookieData is empty, as the fixed text alone is far below the limit.
    while (Cookies().size() > LongestCookies) {
        const bool keepFirst = cookieData.size() > 1 && cookieData.front().first == SessionCookie;
        cookieData.erase(cookieData.begin() + (keepFirst ? 1 : 0));
    }
}

void SkeinMessageQueue::ReadAnswer(WebMessage& message, const HttpRequest& request) {
    // The next loss of connection may show its banner again.
    isOffline = false;
    for (const std::string& cookies : request.AllHeaders("Set-Cookie")) KeepCookies(cookies);
    if (const std::string token = request.Header(TokenKey); !token.empty()) currentToken = token;
    try {
        message.result = WithoutMark(UnzipIfPacked(request.Bytes(), LargestAnswer));
        message.status = 0;
    } catch (const CompressionError& problem) {
        // An answer that cannot be unpacked ends the message as cancelled; it is not sent again,
        // since the server has already answered it.
        message.error = problem.what();
        message.status = WebMessage::Cancelled;
    }
}

// They play on, and should know what that hangs on.
void SkeinMessageQueue::TellOfLoss() {
    const Service<IMessageBus> bus;
    // The exchange lets one banner through until ReadAnswer clears the flag. Without a bus the
    // flag stays as it was.
    if (!bus || std::exchange(isOffline, true)) return;
    bus->Publish(
        NoteBanner(this, {.Content = Loca::Get("error_communication_timeout"), .Icon = NotificationIcons::Error}));
}

// Requests on their way are abandoned; the token and the cookies stay.
void SkeinMessageQueue::ForgetSession() {
    // The routines stop first, so none can add to what is cleared next. An entry left in unsent by
    // a stopped routine would hold up later vital messages for good.
    StopTasks();
    messageQueue.clear();
    unsent.clear();
    sessionId.clear();
}

}  // namespace Verantis::Core
