#pragma once

#include <chrono>
#include <cstdint>
#include <deque>
#include <map>
#include <string>

namespace DevServer {

// What one running client has with the server. It belongs to nobody until somebody logs in.
struct Session {
    using Clock = std::chrono::steady_clock;

    std::string Id;
    Clock::time_point LastUse;
    int64_t Player = 0;
    bool TakenOver = false;          // The player has logged in elsewhere since.
    std::deque<std::string> Tokens;  // Answers renew the token; requests under way still carry older ones.

    // Answers by request number: a repeated request gets its answer again and is not executed twice.
    struct Answer {
        int64_t RequestId;
        std::string Call;
        std::string Text;
    };
    std::deque<Answer> Answers;

    std::string NewToken();
    bool Accepts(const std::string& token) const;  // One that was given out here.
    const std::string* FindAnswer(int64_t requestId, const std::string& call) const;
    void Remember(Answer answer);
};

class Sessions {
public:
    Session* Find(const std::string& id);                                    // Null when unknown.
    Session& Begin(Session::Clock::time_point now = Session::Clock::now());  // Forgets those that nobody uses any more.
    void LogIn(Session& session, int64_t player);  // A player has one session at a time: the latest.

private:
    std::map<std::string, Session> sessions;
};

}  // namespace DevServer
