#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/Namespace.h"
#include "engine/device/Http.h"

namespace Verantis::Core {

// A small server in the client, for tools on the same machine: nobody else reaches it.
//
//     WebServer pages({"/status"}, [](const WebServer::Request& request) { return SendResponse(request); });
//     pages.Run();                                    // http://127.0.0.1:PORT/status
class WebServer {
public:
    struct Request {
        std::string RawUrl;  // "/status?park=7"
        TextPairs Query;
        std::string Body;
    };
    using Responder = std::function<std::string(const Request&)>;  // Runs on a thread of the server.

    // Answers what begins with one of the prefixes. Throws std::invalid_argument without any, or without a method.
    // With an origin ("https://example.org"), pages from there may ask, and nobody else.
    WebServer(std::vector<std::string> prefixes, Responder method, const std::string& origin = "");
    WebServer(const WebServer&) = delete;
    ~WebServer();

    const std::string& Address() const;
    void Run();
    void Stop();

    static std::string SendResponse(const Request& request);  // A page that shows what was asked for.

private:
    struct Listener;
    std::unique_ptr<Listener> listener;
};

}  // namespace Verantis::Core
