#pragma once

#include <gtest/gtest.h>

#include <string>

#include "tests/BackEnd.h"
#include "tests/Game.h"

// A player who has got some way, on any day of the year.
class EventGame : public testing::Test {
protected:
    void StartOn(const std::string& date) {
        SetDate(date);
        game.Start();
        SetExperience(game.Server, 1000);
        game.Restart();
    }
    void SetDate(const std::string& date) { ::SetDate(game.Server, date); }
    DevServer::JsonObject Player() { return ReadPlayer(game.Server); }

    Game game;
};
