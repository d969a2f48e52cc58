#pragma once

#include <functional>
#include <string>

namespace Engine {

enum class FilmResult { Failed, Skipped, Completed };

// Films of advertisers: who watches one to its end is rewarded by the game. Any answer may come late or never.
class RewardedFilms {
public:
    virtual ~RewardedFilms() = default;
    virtual void Start() = 0;  // Only when the player allows it. No film is picked by what it knows about them.
    virtual void Stop() = 0;   // From now on it neither learns nor keeps anything.
    virtual bool Ready() const = 0;
    // Fetches the next one. The text tells what went wrong; empty: nothing.
    virtual void Load(std::function<void(const std::string& problem)> done) = 0;
    virtual void Show(std::function<void(FilmResult result)> done) = 0;
};

}  // namespace Engine
