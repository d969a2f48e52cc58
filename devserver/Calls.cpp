/*
 * Finds the handler for a call or a form and supplies what handlers lean on: who is playing, form
 * fields, pages of long lists and the errors that become answers. Calls are looked up by source
 * and method joined with a dot, and an unknown one is refused by an exception, whereas an unknown
 * form gives a null pointer.
 */
#include "devserver/Calls.h"

#include <algorithm>

#include "devserver/Sessions.h"

namespace DevServer {

ServerException::ServerException(const std::string& message, bool forceRestart)
    : Decline(JsonObject{{"exception", {{"message", message}, {"forceRestart", forceRestart}}}}) {}

int64_t Request::Player() const {
    // Asked first, so that a displaced session learns of the other login and not just that nobody
    // is logged in.
    if (session.TakenOver) throw Refusal(ErrorCode::LoggedInElsewhere, "The player has logged in elsewhere.");
    if (!session.Player) throw Refusal(ErrorCode::NotLoggedIn, "Nobody is logged in.");
    return session.Player;
}

void Request::LogIn(int64_t player) { sessions.LogIn(session, player); }

std::string Calls::Name(std::string_view source, std::string_view method) {
    return std::string(source) + "." + std::string(method);
}

Json Calls::Run(Request& request, std::string_view source, std::string_view method) const {
    const std::string name = Name(source, method);
    const auto found = handlers.find(name);
    if (found == handlers.end()) throw Refusal(ErrorCode::UnknownCall, "There is no call " + name + ".");
    // A handler that runs another one passes on its own request, so both read the same Parameters.
    return found->second(request);
}

const Calls::FormHandler* Calls::FindForm(const std::string& path) const {
    const auto found = forms.find(path);
    return found == forms.end() ? nullptr : &found->second;
}

std::string Field(const Calls::Form& form, const std::string& name) {
    const auto found = form.find(name);
    return found == form.end() ? "" : found->second;
}

// Out-of-range wishes are clamped, not refused: of 25 items, count 10 at offset 20 gives the last
// five, and offset 40 gives none and reports offset 25. The count is clamped before it is added,
// so the sum can't overflow.
JsonObject Page(const JsonList& items, int64_t count, int64_t offset) {
    constexpr int64_t Longest = 9999;
    const auto total = static_cast<int64_t>(items.size());
    const int64_t begin = std::clamp(offset, int64_t{0}, total);
    const int64_t end = std::min(total, begin + std::clamp(count, int64_t{0}, Longest));
    return {{"data", JsonList(items.begin() + begin, items.begin() + end)}, {"offset", begin}, {"total", total}};
}

// Names the kind only: the value may be a password.
Refusal Calls::WrongParameter(size_t position, const char* expected, const Json& value) {
    // Null reads as missing because Parameter puts null in place of a parameter beyond the end of
    // the list.
    static const std::map<boost::json::kind, const char*> kinds = {
        {boost::json::kind::null, "missing"},         {boost::json::kind::bool_, "true or false"},
        {boost::json::kind::int64, "a whole number"}, {boost::json::kind::uint64, "a whole number"},
        {boost::json::kind::double_, "a number"},     {boost::json::kind::string, "a text"},
        {boost::json::kind::array, "a list"},         {boost::json::kind::object, "an object"}};
    return {ErrorCode::WrongParameters, "Parameter " + std::to_string(position + 1) + " must be " + expected +
                                            ", but is " + kinds.at(value.kind()) + "."};
}

}  // namespace DevServer
