/*
 * Requests and their answers are kept in one deque for the whole program, oldest first: AddRequest
 * appends an entry, and AddResponse fills it in later by its number. Two request numbers, kept
 * apart from the deque, tell whether the last answer was overtaken. Nothing is locked, so calls
 * must not overlap between threads.
 */
#include "backend/RequestHistory.h"

#include <algorithm>

#include "core/Launch.h"
#include "engine/app/Application.h"
#include "engine/data/Text.h"

namespace Verantis::Core {

namespace {

std::deque<RequestHistory::Exchange>& History() {
    static std::deque<RequestHistory::Exchange> exchanges;
    return exchanges;
}

// The latest request that was answered, and the one that was answered last.
int latestAnswered = 0;
int lastAnswered = 0;

double Now() { return Application::Exists() ? RealTime() : 0; }

}  // namespace

void RequestHistory::AddRequest(int id, std::string request) {
    // The check counts bytes but the cut counts code points, so no character is split: 600
    // characters of two bytes each pass the check and still stay whole.
    if (request.size() > LongestRequest) request = Utf8(CodePoints(request).substr(0, LongestRequest));
    History().push_back({id, std::move(request), "", Now(), 0});
    if (History().size() > Limit) History().pop_front();
}

void RequestHistory::AddResponse(int id, std::string response) {
    lastAnswered = id;
    latestAnswered = std::max(latestAnswered, id);
    // Requests still waiting for their answer are spared, as AddResponse has to find them later.
    const auto isOther = [id](const Exchange& item) { return item.answeredAt > 0 && item.id != id; };
    if (!Launch::DebugAccess) std::erase_if(History(), isOther);  // Whole parks are among them.
    const auto exchange =
        std::find_if(History().rbegin(), History().rend(), [id](const Exchange& item) { return item.id == id; });
    if (exchange == History().rend()) return;
    exchange->response = std::move(response);
    exchange->answeredAt = Now();
}

const std::deque<RequestHistory::Exchange>& RequestHistory::Exchanges() { return History(); }

std::string RequestHistory::LastRequest() { return History().empty() ? "" : History().back().request; }

std::string RequestHistory::LastResponse() {
    // Unanswered entries count as 0, so they lose to any with a later time.
    const auto answered =
        std::max_element(History().begin(), History().end(),
                         [](const Exchange& a, const Exchange& b) { return a.answeredAt < b.answeredAt; });
    return answered == History().end() ? "" : answered->response;
}

void RequestHistory::Clear() { History().clear(); }

// If 7 is answered and then 5, latestAnswered stays 7 while lastAnswered is 5, and the answer is
// late.
bool RequestHistory::LastAnswerIsLate() { return lastAnswered < latestAnswered; }

}  // namespace Verantis::Core
