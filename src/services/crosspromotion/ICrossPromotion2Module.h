#pragma once

#include <cstdint>
#include <string>

#include "core/ModuleManager.h"
#include "engine/base/Event.h"
#include "engine/data/EnumNames.h"

namespace Tessaly {

enum class CrossPromotionPage { Crosspromo, Games, Mobilenews, Socialmedia };
ENUM_NAMES(CrossPromotionPage, Crosspromo, Games, Mobilenews, Socialmedia)

// Shows the other games of the house on a page of the web, and tells the house which of them the player has installed.
class ICrossPromotion2Module : public IModule {
public:
    virtual void Open() = 0;
    virtual void Close() = 0;
    // Who plays which game. Nothing happens before that.
    virtual void SetGameData(int64_t userId, int gameId, int currencySystem) = 0;
    virtual void SetGameData(const std::string& userId, int gameId, int currencySystem) = 0;
    virtual std::string Version() const = 0;

    Engine::Event<> EventClose;
    Engine::Event<const std::string&> EventError;
    Engine::Event<> EventOpen;
    Engine::Event<> EventInstallationAvailable;
    Engine::Event<int> EventInstallationRegistered;  // The game that was installed.
    Engine::Event<> EventNewAppAvailable;
    Engine::Event<CrossPromotionPage> EventPageChanged;
};

}  // namespace Tessaly
