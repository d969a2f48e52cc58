#pragma once

#include <optional>

#include "core/Initializer.h"
#include "social/highscores/HighscoreRecords.h"

namespace Verantis::Pavilo {

class HighscoreService;

// A new table has come.
struct HighscoreUpdateMessage : MessageBase {};

// Where the player stands among all others, and how that has changed since they last looked.
class HighscoreManager : public InitializableService {
public:
    HighscoreManager(IMessageBus* bus, HighscoreService* service) : InitializableService(bus), service(service) {}

    void GetHighscoreTable();                                                  // HighscoreUpdateMessage follows.
    const std::optional<VOHighscore>& HighscoreData() const { return table; }  // The last one.
    int RankDifference() const { return rankDifference; }                      // Places that the player has climbed.

    InitPriority Priority() const override { return InitPriority::Done; }

private:
    void InitializeSelf() override;
    void DeInitializeSelf() override { table.reset(); }  // The next player may be another one.
    void Receive(const VOHighscore& newTable);

    HighscoreService* service;
    std::optional<VOHighscore> table;
    int rankDifference = 0;
};

}  // namespace Verantis::Pavilo
