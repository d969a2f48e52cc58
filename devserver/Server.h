#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "devserver/Faults.h"

namespace DevServer {

class World;

struct ServerOptions {
    int Port = 0;                   // 0: with a state, that of the last time; or any free one.
    int FirstPort = 0;              // Of the free ones.
    std::filesystem::path Content;  // What is served below /assets/.
    std::filesystem::path State;    // Players and shared tables. Empty: they live as long as the server.
    std::string Park;               // What new players get; empty: the usual park.
    bool Tutorial = true;           // New players are shown how to play.
    int64_t TimeOffset = 0;         // Seconds that the server's clock is ahead.
    bool HasCalendar = false;       // Short events, news and adverts come by themselves. Tests start what they need.
};

// The development back end: answers calls, serves the content and keeps the players, in threads of its own.
// It listens on the loopback address from its construction to its end.
//
//     DevServer::Server server({.Content = ContentFolder("cdn")});
//     server.AddFault({.Kind = FaultKind::Drop, .Call = "user.getBalance", .Times = 2});
class Server {
public:
    explicit Server(const ServerOptions& options);  // Throws std::runtime_error when it cannot listen.
    ~Server();
    Server(const Server&) = delete;
    Server& operator=(const Server&) = delete;

    const std::string& Address() const;  // "http://127.0.0.1:40123"

    void AddFault(Fault fault);
    void ClearFaults();
    void AdvanceTime(int64_t seconds);
    // Looks at the players or changes them. No call is answered meanwhile.
    void Visit(const std::function<void(World&)>& visitor);

    // What came in: "user.getBalance", in the order of arrival, repeated requests included.
    std::vector<std::string> Received() const;
    int DelayedAnswers() const;  // Those that a fault holds back now.
    // Unknown calls, wrong parameters and handlers that failed: what this server lacks.
    std::vector<std::string> Problems() const;

private:
    struct Implementation;
    std::unique_ptr<Implementation> implementation;
};

}  // namespace DevServer
