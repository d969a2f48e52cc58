#pragma once

#include <atomic>
#include <chrono>

#include "devserver/Server.h"
#include "engine/data/DateTime.h"
#include "engine/device/Http.h"

// Both sides' clocks go by the frames that a test steps, and the back end answers before the next one, however busy the
// machine is. What it is told to delay takes as many frames.
class FrameClock {
public:
    FrameClock() {
        now = static_cast<double>(Engine::DateTime::Universal().UnixSeconds());
        Engine::SetWallClock([] { return now.load(); });
    }
    void GoOn(double seconds) { now = now + seconds; }

    void LetAnswer(const DevServer::Server& server, Engine::HttpClient& http) const {
        constexpr std::chrono::seconds Longest{5};
        const auto begin = std::chrono::steady_clock::now();
        while (http.MoveOn(0) > server.DelayedAnswers() && std::chrono::steady_clock::now() - begin < Longest) {
            http.MoveOn(0.001);
        }
    }

private:
    static inline std::atomic<double> now;
};
