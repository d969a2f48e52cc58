#include "social/highscores/HighscoreManager.h"

#include "core/ServiceManager.h"
#include "engine/app/Application.h"
#include "engine/data/Settings.h"
#include "social/highscores/HighscoreService.h"

namespace Verantis::Pavilo {

static const Offer<HighscoreManager> offer;

void HighscoreManager::InitializeSelf() { Listen(service->getTableForUser.OnComplete, &HighscoreManager::Receive); }

void HighscoreManager::GetHighscoreTable() { service->getTableForUser(); }

void HighscoreManager::Receive(const VOHighscore& newTable) {
    constexpr const char* LastRank = "tambm_highscore_rank_indicator";
    table = newTable;
    Settings& settings = Application::Current().GetSettings();
    const int64_t lastRank = settings.Whole(LastRank, newTable.CurrentPosition);  // Any number, if it was broken.
    rankDifference = static_cast<int>(lastRank - newTable.CurrentPosition);
    settings.SetWhole(LastRank, newTable.CurrentPosition);
    settings.TrySave();
    bus->Publish(HighscoreUpdateMessage(this));
}

}  // namespace Verantis::Pavilo
