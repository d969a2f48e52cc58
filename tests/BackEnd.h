#pragma once

#include <functional>
#include <string>

#include "devserver/Server.h"
#include "devserver/World.h"
#include "engine/data/DateTime.h"

// What tests change in the development back end. Clients hear of it when they ask the next time, or start again.
//
//     SetDate(game.Server, "2027-12-05T12:00:00");
//     ChangePlayer(game.Server, [](DevServer::JsonObject& player) { player["calendar_doors"] = DevServer::JsonList();
//     });

inline void SetDate(DevServer::Server& server, const std::string& date) {
    server.Visit([&](DevServer::World& world) {
        world.TimeOffset += Engine::DateTime::Parse(date).value().UnixSeconds() - world.Now();
    });
}

// The one who came last.
inline void ChangePlayer(DevServer::Server& server, const std::function<void(DevServer::JsonObject& player)>& change) {
    server.Visit([&](DevServer::World& world) { change(world.GetPlayer(world.Players().back()).Change()); });
}

inline void SetExperience(DevServer::Server& server, int64_t experience) {
    ChangePlayer(server, [=](auto& player) { DevServer::Object(player, "level")["xp"] = experience; });
}
