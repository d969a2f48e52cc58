#pragma once

#include <chrono>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "devserver/Store.h"

namespace DevServer {

// One JSON tree that is kept on disk. A call that fails leaves it as it was before.
class Document {
public:
    explicit Document(JsonObject start) { Begin(std::move(start)); }

    const JsonObject& Read() const { return content; }
    JsonObject& Change();

private:
    friend class World;
    void Begin(JsonObject start);
    JsonObject content;
    std::unique_ptr<JsonObject> before;  // While a call is changing it.
    bool changed = false;                // Perhaps, since it was written.
    size_t written = 0;                  // The digest of that text.
    std::chrono::steady_clock::time_point lastUse;
};

// All that the server remembers: a tree for each player, and tables that all players share.
// Handlers use it while the server holds its lock; nobody else touches it.
class World {
public:
    struct Folders {
        std::filesystem::path State;    // Players and shared tables. Empty: they live as long as the server.
        std::filesystem::path Content;  // What clients download.
        std::filesystem::path Data;     // Read only: what new players start with, prices, prototypes.
        std::filesystem::path Texts;    // By language.
    };
    explicit World(Folders folders);

    // The tree of a player. Each file of "new-player" in the data folder is one of its members at first.
    // Those of "neighbours" are always there to be visited, and nobody logs in as them.
    Document& GetPlayer(int64_t id);
    const JsonObject& Glance(int64_t player);  // "account", "level" and "last_day", also of those who aren't there.
    int64_t AddPlayer();
    std::vector<int64_t> Players();
    // A table that all players see: "guilds", "trade", … It begins empty.
    Document& GetShared(const std::string& name);
    // An id that nothing else in this world has.
    int64_t NewId();

    // A file of the data folder: "constants", "parks/usual".
    const Json& Data(const std::string& name);
    const Json& Data(const std::string& name,
                     const std::function<Json(World&)>& make);  // What follows from such files is made once.
    void ForgetData(const std::string& name) { data.erase(name); }

    const Folders& GetFolders() const { return folders; }
    std::string Address;  // Of the server.

    int64_t Now() const;  // Seconds since 1970, moved by the offset.
    int64_t TimeOffset = 0;
    bool Tutorial = true;      // New players are shown how to play.
    bool HasCalendar = false;  // Short events, news and adverts come by themselves, at their times.
    std::string Park;          // New players get this park of the data folder; empty: the usual one.

    void Keep();    // A call went well: its changes count.
    void Revert();  // A call failed: take its changes back.

    // What changed since the last time, as texts by name, which can be written without the server's lock.
    using Texts = JsonObject;
    Texts TakeChanges();
    void Write(const Texts& texts) const;  // All of them or, when the server is killed meanwhile, none.
    void WriteAgain(const Texts& texts);   // They could not be written: they count as changed.
    // Players who haven't been there for some minutes take no memory, until somebody asks for them.
    void ForgetAbsent(std::chrono::steady_clock::time_point now);

private:
    Document& Open(const std::string& name, const std::function<JsonObject()>& begin);
    JsonObject NewPlayer(int64_t id);
    JsonObject Neighbour(int64_t id);

    Folders folders;
    std::unique_ptr<Store> store;
    std::map<std::string, Document> documents;
    std::map<std::string, JsonObject> absent;  // What others see of players whose documents aren't open.
    std::map<std::string, Json> data;
};

}  // namespace DevServer
