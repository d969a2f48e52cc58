#include "devserver/Calls.h"

#include "devserver/Sessions.h"

namespace DevServer {

ServerException::ServerException(const std::string& message, bool forceRestart)
    : Decline(JsonObject{{"exception", {{"message", message}, {"forceRestart", forceRestart}}}}) {}

int64_t Request::Player() const {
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
    return found->second(request);
}

Refusal Calls::WrongParameter(size_t position, const char* expected, const Json& value) {
    return {ErrorCode::WrongParameters, "Parameter " + std::to_string(position + 1) + " must be " + expected +
                                            ", not " + boost::json::serialize(value) + "."};
}

}  // namespace DevServer
