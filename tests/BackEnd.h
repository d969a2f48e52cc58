#pragma once

#include <functional>
#include <string>

#include "devserver/Server.h"
#include "devserver/World.h"
#include "devserver/calls/Notifications.h"
#include "engine/data/DateTime.h"

// What tests change in the development back end. Clients hear of it when they ask the next time, or start again.
//
//     SetDate(game.Server, "2027-12-05T12:00:00");
//     ChangePlayer(game.Server, [](auto& player) { player["calendar_doors"] = DevServer::JsonList(); });

inline void SetDate(DevServer::Server& server, const std::string& date) {
    server.Visit([&](DevServer::World& world) {
        world.TimeOffset += Engine::DateTime::Parse(date).value().UnixSeconds() - world.Now();
    });
}

// The player who came last.
inline DevServer::JsonObject& LastPlayer(DevServer::World& world) {
    return world.GetPlayer(world.Players().back()).Change();
}
inline void ChangePlayer(DevServer::Server& server, const std::function<void(DevServer::JsonObject& player)>& change) {
    server.Visit([&](DevServer::World& world) { change(LastPlayer(world)); });
}
inline DevServer::JsonObject ReadPlayer(DevServer::Server& server) {
    DevServer::JsonObject player;
    server.Visit([&](DevServer::World& world) { player = world.GetPlayer(world.Players().back()).Read(); });
    return player;
}
inline void TellPlayer(DevServer::Server& server, DevServer::NotificationType type,
                       const DevServer::JsonObject& parameters = {}) {
    server.Visit([&](DevServer::World& world) { DevServer::Notify(world, world.Players().back(), type, parameters); });
}

inline void SetExperience(DevServer::Server& server, int64_t experience) {
    ChangePlayer(server, [=](auto& player) { DevServer::Object(player, "level")["xp"] = experience; });
}
