#pragma once

#include <functional>
#include <string>

#include "engine/device/Http.h"

namespace Engine {

enum class FilmResult { Failed, Skipped, Completed };

struct FilmSession {
    std::string GameId;     // By which the advertisers know the game.
    bool Sandbox = false;   // For trials: nobody pays for the films.
    std::string Placement;  // The place in the game where they are shown.
    TextPairs Wishes;       // How they may treat the player: "privacy.mode" and its like.
};

// Films of advertisers: who watches one to its end is rewarded by the game. Any answer may come late or never.
class RewardedFilms {
public:
    virtual ~RewardedFilms() = default;
    virtual void Start(const FilmSession& session) = 0;  // Only when the player allows it.
    virtual void Stop() = 0;                             // From now on it neither learns nor keeps anything.
    virtual bool Ready() const = 0;
    // Fetches the next one. The text tells what went wrong; empty: nothing.
    virtual void Load(std::function<void(const std::string& problem)> done) = 0;
    virtual void Show(std::function<void(FilmResult result)> done) = 0;
};

}  // namespace Engine
