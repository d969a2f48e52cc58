/*
 * Sends JSON calls over HTTP and keeps what ties them together: session, token and a rising
 * request number. Call() numbers a request and unpacks its result, Post() builds and sends it and
 * notes the session and token of the answer, and Finish() drives the transfer until it is done.
 * All of this runs in the calling thread, which blocks meanwhile.
 */
#pragma once

#include <chrono>
#include <stdexcept>
#include <string>
#include <thread>

#include "devserver/Json.h"
#include "engine/device/Http.h"

// Calls the development back end as a client does: with session, token and request numbers.
//
//     Caller player(server.Address());
//     player.LogIn();
//     EXPECT_EQ(player.Call("user", "getBalance").at("balance"), 5000);
class Caller {
public:
    explicit Caller(std::string address) : address(std::move(address)) {}

    void LogIn(const std::string& identity = "tester") {
        const DevServer::JsonObject device{{"gameVersion", "1.0.0"}};
        if (Call("user", "loginAction", {identity, "English", device}) != 1) throw std::runtime_error("no login");
    }

    // The result. Throws std::runtime_error with the message of an error.
    DevServer::Json Call(const std::string& source, const std::string& method,
                         const DevServer::JsonList& parameters = {}) {
        // Numbers start at 1. A failed transfer gives null here, and as_object() then throws.
        const DevServer::Json answer = Post(++lastId, source, method, parameters);
        if (const DevServer::Json* error = answer.as_object().if_contains("error")) {
            throw std::runtime_error(DevServer::Text(error->at("message")));
        }
        return answer.at("result");
    }

    // The whole answer. Null when the transfer fails or the answer is no JSON.
    DevServer::Json Post(int id, const std::string& source, const std::string& method,
                         const DevServer::JsonList& parameters, bool resend = false) {
        // The number and the resend mark come from outside, so a test can repeat a request under
        // its old number without touching lastId.
        const DevServer::JsonObject call{
            {"source", source}, {"method", method}, {"params", parameters}, {"id", id}, {"resend", resend}};
        const auto request = Finish({.Url = address + "/jsonrpc.php" + session,
                                     .Method = "POST",
                                     .Headers = {{"Content-Type", "application/json"}, {"X-TOKEN", Token}},
                                     .Body = boost::json::serialize(call)});
        if (const std::string cookie = request->Header("Set-Cookie"); !cookie.empty()) {
            // Keeps the cookie's name and value and drops its attributes: "a=b; path=/" becomes
            // "?a=b", which is appended to later URLs.
            session = "?" + cookie.substr(0, cookie.find(';'));
        }
        // An answer without a token leaves the former one in use.
        if (const std::string token = request->Header("X-TOKEN"); !token.empty()) Token = token;
        boost::json::error_code error;
        const DevServer::Json answer = boost::json::parse(request->Text(), error);
        return request->Failed() || error ? DevServer::Json() : answer;
    }

    std::shared_ptr<Engine::HttpRequest> Finish(Engine::HttpCall call) {
        auto request = http.Send(std::move(call));
        // Poll() moves the transfer on. After 10,000 rounds of at least a millisecond, some ten
        // seconds, the request is returned even if it isn't done.
        for (int i = 0; i < 10000 && !request->Done(); ++i) {
            http.Poll();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return request;
    }
    std::shared_ptr<Engine::HttpRequest> Get(const std::string& path) { return Finish({.Url = address + path}); }

    // Sent with each request and replaced by answers; public, so tests can read or change it.
    std::string Token;

private:
    std::string address;
    std::string session;
    int lastId = 0;
    Engine::HttpClient http;
};
