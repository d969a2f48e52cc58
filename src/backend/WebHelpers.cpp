/*
 * Builds request headers, refusing duplicates, and tests whether an address answers.
 */
#include "backend/WebHelpers.h"

#include <algorithm>
#include <stdexcept>

#include "engine/app/Application.h"
#include "engine/data/Hash.h"
#include "engine/data/Text.h"

namespace Verantis::Core {

std::string WWWHeaders::CreateAuthorization(const std::string& userName, const std::string& password) {
    // "user" and "pw" give "Basic dXNlcjpwdw==". The name must not contain a colon, because the
    // first one ends it.
    return "Basic " + Base64(AsciiText(userName + ":" + password));
}

void WWWHeaders::AddAuthorizationHeader(TextPairs& headers, const std::string& userName, const std::string& password) {
    AddHeaderField(headers, "Authorization", CreateAuthorization(userName, password));
}

void WWWHeaders::AddCookieHeader(TextPairs& headers, const std::string& cookie) {
    AddHeaderField(headers, "Cookie", cookie);
}

void WWWHeaders::AddHeaderField(TextPairs& headers, const std::string& name, const std::string& value) {
    // Names of headers ignore case in HTTP: "cookie" counts as a duplicate of "Cookie".
    if (std::ranges::any_of(headers, [&](const auto& header) { return EqualIgnoringCase(header.first, name); })) {
        throw std::invalid_argument("the header " + name + " is there already");
    }
    headers.emplace_back(name, value);
}

// The address is taken by value, because the coroutine goes on after the caller's argument may be
// gone.
Task NetworkHelper::IsUrlReachable(std::string url, std::function<void(bool)> answer) {
    const auto request = Application::Current().GetHttp().Send(
        {.Url = std::move(url), .Method = "HEAD", .ConnectSeconds = 15, .StallSeconds = 15});
    co_await Answered(request);
    // Only 200 counts: a 204 gives false, just as a failed connection does.
    answer(!request->Failed() && request->Status() == 200);
}

}  // namespace Verantis::Core
