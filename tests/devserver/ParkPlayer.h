/*
 * Gives tests a player with a server of its own, logged in from the start and with a park chosen
 * by name. Calls travel through `Caller` to the server's address, and answers come back as JSON
 * or, through `Read`, as the types of the game, while `Change` alters the stored state directly.
 */
#pragma once

#include <gtest/gtest.h>

#include "engine/app/Application.h"
#include "park/model/ParkAnswers.h"
#include "tests/BackEnd.h"
#include "tests/Folders.h"
#include "tests/devserver/Caller.h"

namespace DevServer {

// An answer as clients read it.
template <class T>
T Read(const Json& answer) {
    // Goes through text on purpose, so that the game's own reader has to cope with what the server
    // writes.
    return Engine::ReadJson<T>(boost::json::serialize(answer));
}

// A player of the development back end with the park of that name.
class ParkPlayer {
public:
    explicit ParkPlayer(const std::string& park = "") : Server({.Park = park}) { player.LogIn(); }

    Json Call(const char* method, const JsonList& parameters = {}) { return CallOf("park", method, parameters); }
    Json CallOf(const char* source, const char* method, const JsonList& parameters = {}) {
        return player.Call(source, method, parameters);
    }
    void Change(const std::function<void(JsonObject& player)>& change) { ChangePlayer(Server, change); }
    Verantis::Pavilo::GetCompleteParkOfUserResponse Park() {
        return Read<Verantis::Pavilo::GetCompleteParkOfUserResponse>(Call("getCompleteParkOfUser"));
    }
    // The result of one action.
    Json Do(const char* action, JsonObject values) {
        values["action"] = action;
        const Json answer = Call("executeBatch", {JsonList{values}, 0, "main"});
        EXPECT_EQ(answer.at("batch_id"), "main");
        EXPECT_EQ(answer.at("batch").at(0).at("action"), action);
        return answer.at("batch").at(0);
    }
    JsonList Cards() { return player.Call("Shop", "getAllCards", {nullptr, true}).as_array(); }
    double Statistic(const char* name) { return Number(CallOf("user", "getStatistics").as_object(), name); }
    int64_t Coins() { return player.Call("user", "getBalance").at("balance").as_int64(); }

    // Must stand before `player`, which takes its address: members are made in the order of their
    // declaration and destroyed in reverse.
    DevServer::Server Server;

private:
    Engine::Application application{{.ContentFolder = ContentFolder("builtin")}};
    Caller player{Server.Address()};
};

}  // namespace DevServer
