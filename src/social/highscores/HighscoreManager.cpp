/*
 * Fetches the highscore table, keeps the last one and works out from a rank saved in the settings
 * how far the player has moved since the previous answer.
 */
#include "social/highscores/HighscoreManager.h"

#include "backend/IUserManager.h"
#include "core/ServiceManager.h"
#include "engine/app/Application.h"
#include "engine/data/Settings.h"
#include "social/highscores/HighscoreService.h"

namespace Verantis::Pavilo {

static const Offer<HighscoreManager> offerHighscoreManager;

void HighscoreManager::InitializeSelf() { Listen(service->getTableForUser.OnComplete, &HighscoreManager::Receive); }

void HighscoreManager::GetHighscoreTable() { service->getTableForUser(); }

void HighscoreManager::Receive(const VOHighscore& newTable) {
    table = newTable;
    const std::string lastRankKey = Service<IUserManager>()->KeyOfPlayer("tambm_highscore_rank_indicator");
    Settings& settings = Application::Current().GetSettings();
    const int64_t lastRank = settings.Whole(lastRankKey, newTable.CurrentPosition);  // Any number, if it was broken.
    // From 12 to 9 gives 3, a climb; without a saved rank the default makes it 0. The old rank has
    // to be read before the new one is written over it.
    rankDifference = static_cast<int>(lastRank - newTable.CurrentPosition);
    settings.SetWhole(lastRankKey, newTable.CurrentPosition);
    settings.TrySave();
    bus->Publish(HighscoreUpdateMessage(this));
}

}  // namespace Verantis::Pavilo
