/*
 * Keeps the sessions of all clients in memory, in a map by random id. Begin adds one without a
 * player, Find looks it up for later requests, and LogIn ties it to a player and cuts that
 * player's other sessions loose. Each session holds bounded queues of tokens and answers, oldest
 * first.
 */
#include "devserver/Sessions.h"

#include <algorithm>

#include "engine/base/Contains.h"
#include "engine/data/Hash.h"

namespace DevServer {

namespace {

constexpr size_t MaxTokens = 500;
constexpr size_t MaxAnswers = 100;

}  // namespace

std::string Session::NewToken() {
    Tokens.push_back(Engine::Hex(Engine::SecureBytes(16)));
    if (Tokens.size() > MaxTokens) Tokens.pop_front();
    return Tokens.back();
}

bool Session::Accepts(const std::string& token) const { return Engine::Contains(Tokens, token); }

// The pointer holds until Remember pushes this answer out or LogIn clears the queue.
const std::string* Session::FindAnswer(int64_t requestId, const std::string& call) const {
    const auto found = std::ranges::find_if(
        Answers, [&](const Answer& answer) { return answer.RequestId == requestId && answer.Call == call; });
    return found == Answers.end() ? nullptr : &found->Text;
}

void Session::Remember(Answer answer) {
    Answers.push_back(std::move(answer));
    if (Answers.size() > MaxAnswers) Answers.pop_front();
}

Session* Sessions::Find(const std::string& id) {
    const auto found = sessions.find(id);
    if (found == sessions.end()) return nullptr;
    // Each lookup counts as use and puts off the clean-up in Begin.
    found->second.LastUse = Session::Clock::now();
    return &found->second;
}

Session& Sessions::Begin(Session::Clock::time_point now) {
    constexpr std::chrono::days Longest(7);  // A game in the background asks nothing, and goes on when it is back.
    constexpr std::chrono::hours LongestStart(1);
    std::erase_if(sessions, [&](const auto& each) {
        const Session& session = each.second;
        // A session that was taken over has player 0 too, but stays for seven days. One that
        // nobody logged in to goes after an hour unused.
        const bool isAtStart = session.Player == 0 && !session.TakenOver;
        return now - session.LastUse > (isAtStart ? std::chrono::seconds(LongestStart) : Longest);
    });
    const std::string id = Engine::Hex(Engine::SecureBytes(16));
    Session& session = sessions[id];
    session.Id = id;
    session.LastUse = now;
    return session;
}

void Sessions::LogIn(Session& session, int64_t player) {
    for (auto& [id, other] : sessions) {
        if (other.Player != player || &other == &session) continue;
        other.Player = 0;
        other.TakenOver = true;
        other.Answers.clear();
    }
    session.Player = player;
    session.TakenOver = false;
}

}  // namespace DevServer
