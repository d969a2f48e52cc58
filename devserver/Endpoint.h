#pragma once

#include <string>
#include <vector>

#include "devserver/Calls.h"
#include "devserver/Faults.h"
#include "devserver/Sessions.h"

namespace DevServer {

// What a call brings along, whatever carries it.
struct Envelope {
    std::string SessionId;
    std::string Token;
    std::string Body;  // {"source": "user", "method": "getBalance", "params": [], "id": 7, "resend": false}
};

struct EndpointAnswer {
    std::string Body;
    std::string Token;       // For the next call.
    std::string NewSession;  // Empty when the session is known already.
};

// The protocol of calls: sessions, tokens, repeated requests, results, errors and exceptions.
class Endpoint {
public:
    explicit Endpoint(World::Folders folders) : World(std::move(folders)) {}

    // The caller holds the server's lock. Faults that refuse calls are answered here.
    EndpointAnswer Answer(const Envelope& envelope, const Fault& fault = {.Kind = FaultKind::None});
    // What to answer instead when the changes can't be kept on the disk: who has heard of nothing misses nothing.
    std::string RefuseUnkept(Envelope envelope, const EndpointAnswer& unkept);
    static std::string CallName(const std::string& body);  // "user.getBalance", the first of several; else empty.

    DevServer::World World;
    DevServer::Calls Calls;
    std::vector<std::string> Problems;  // Unknown calls and failed handlers.

private:
    // Several calls may share a request: a list of their texts, answered by a list.
    std::string AnswerAll(Session& session, const Envelope& envelope, const Fault& fault);
    std::string Answer(Session& session, const Envelope& envelope, const Fault& fault);
    Json Execute(Session& session, const JsonObject& call, const Fault& fault);
    void Note(const std::string& problem);

    Sessions sessions;
};

}  // namespace DevServer
