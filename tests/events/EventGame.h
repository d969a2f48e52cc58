#pragma once

#include <gtest/gtest.h>

#include <string>

#include "core/IGameRestarter.h"
#include "devserver/World.h"
#include "engine/data/DateTime.h"
#include "tests/Game.h"

// A player who has got some way, on any day of the year.
class EventGame : public testing::Test {
protected:
    void StartOn(const std::string& date) {
        SetDate(date);
        game.Start();
        game.Server.Visit([](DevServer::World& world) {
            DevServer::JsonObject& player = world.GetPlayer(world.Players().back()).Change();
            DevServer::Object(player, "level")["xp"] = 1000;
        });
        Restart();
    }
    void Restart() {
        game.Service<Verantis::Core::IGameRestarter>().RestartGame();
        game.Start();
    }
    void SetDate(const std::string& date) {
        game.Server.Visit([&](DevServer::World& world) {
            world.TimeOffset += Engine::DateTime::Parse(date)->UnixSeconds() - world.Now();
        });
    }
    DevServer::JsonObject Player() {
        DevServer::JsonObject player;
        game.Server.Visit([&](DevServer::World& world) { player = world.GetPlayer(world.Players().back()).Read(); });
        return player;
    }

    Game game;
};
