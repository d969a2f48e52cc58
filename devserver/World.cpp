#include "devserver/World.h"

#include <sys/file.h>

#include <cstdio>
#include <iostream>
#include <set>
#include <stdexcept>
#include <utility>

#include "devserver/Players.h"
#include "engine/data/DateTime.h"
#include "engine/data/Files.h"

namespace fs = std::filesystem;

namespace DevServer {

namespace {

// Calls may bring lists within lists, as deep as the parser takes them. What is kept of them lies deeper here.
Json Parse(const std::string& text, boost::json::error_code& error) {
    return boost::json::parse(text, error, {}, {.max_depth = 100});
}

Json ReadJson(const fs::path& file) {
    const std::optional<std::string> text = Engine::ReadFile(file);
    if (!text) throw std::runtime_error("cannot read " + file.string());
    boost::json::error_code error;
    Json value = Parse(*text, error);
    if (error) throw std::runtime_error(file.string() + " is no JSON: " + error.message());
    return value;
}

// Two servers would overwrite each other's players. The lock ends with the server, however it ends.
std::shared_ptr<void> Lock(const fs::path& state) {
    fs::create_directories(state);
    const std::shared_ptr<FILE> file(std::fopen((state / "lock").c_str(), "ae"), [](FILE* open) {
        if (open) std::fclose(open);
    });
    if (!file) throw std::runtime_error("cannot write to " + state.string());
    if (flock(fileno(file.get()), LOCK_EX | LOCK_NB) != 0) {
        throw std::runtime_error("another server uses " + state.string());
    }
    return file;
}

// What is being written to several files stands here first, so that the next start can finish it.
fs::path Unfinished(const fs::path& state) { return state / "unfinished"; }

// Each file has a copy, so that damage to one of the two costs nobody anything.
fs::path Copies(const fs::path& state) { return state / "copies"; }

void WriteAll(const fs::path& state, const World::Texts& texts) {
    for (const auto& [name, text] : texts) {
        const std::string file = std::string(name) + ".json";
        Engine::WriteFile(state / file, Text(text), Engine::FileKind::Precious);
        Engine::WriteFile(Copies(state) / file, Text(text));
    }
    fs::remove(Unfinished(state));
}

bool IsWhole(const fs::path& file) {
    boost::json::error_code error;
    return Parse(Engine::ReadFile(file).value_or(""), error).is_object() && !error;
}

void Repair(const fs::path& broken, const fs::path& other) {
    std::cerr << "devserver: " + broken.string() + " was broken\n";
    Engine::WriteFile(broken, Engine::ReadFile(other).value_or(""), Engine::FileKind::Precious);
}

void Finish(const fs::path& state) {
    if (IsWhole(Unfinished(state))) WriteAll(state, ReadJson(Unfinished(state)).as_object());
    fs::remove(Unfinished(state));
}

// What can't be repaired is named at the start: in the middle of a game it would look like a lost connection.
void CheckFiles(const fs::path& state) {
    std::set<fs::path> whole;
    for (const fs::path& copy : Engine::ListFiles(Copies(state))) {
        const fs::path file = state / copy.lexically_relative(Copies(state));
        const bool isCopyWhole = IsWhole(copy);
        if (isCopyWhole && Engine::ReadFile(copy) == Engine::ReadFile(file)) {
            whole.insert({copy, file});
        } else if (!isCopyWhole) {
            Repair(copy, file);
        } else if (!IsWhole(file)) {
            Repair(file, copy);
        }
    }
    for (const fs::path& file : Engine::ListFiles(state)) {
        if (file.extension() == ".json" && !whole.contains(file)) ReadJson(file);
    }
}

}  // namespace

// With room for more members than anything here has: whoever holds on to one, while another is added, keeps it.
void Document::Begin(JsonObject start) {
    constexpr size_t MostMembers = 200;
    content = std::move(start);
    content.reserve(MostMembers);
}

JsonObject& Document::Change() {
    if (!before) before = std::make_unique<JsonObject>(content);
    changed = true;
    return content;
}

World::World(Folders folders) : folders(std::move(folders)) {
    const fs::path& state = this->folders.State;
    if (state.empty()) return;
    lock = Lock(state);
    Finish(state);
    CheckFiles(state);
}

Document& World::Open(const std::string& name, const std::function<JsonObject()>& begin) {
    if (const auto found = documents.find(name); found != documents.end()) return found->second;
    const fs::path file = folders.State.empty() ? fs::path() : folders.State / (name + ".json");
    JsonObject content = !file.empty() && fs::exists(file) ? ReadJson(file).as_object() : begin();
    return documents.try_emplace(name, std::move(content)).first->second;
}

Document& World::GetPlayer(int64_t id) {
    return Open("players/" + std::to_string(id), [this, id] { return Neighbour(id); });
}

Document& World::GetShared(const std::string& name) {
    return Open("shared/" + name, [] { return JsonObject(); });
}

int64_t World::AddPlayer() {
    const int64_t id = NewId();
    Open("players/" + std::to_string(id), [this, id] { return NewPlayer(id); }).Change();
    List(GetShared("world").Change(), "players").emplace_back(id);
    return id;
}

JsonObject World::NewPlayer(int64_t id) {
    JsonObject player{{"id", id}};
    for (const fs::path& file : Engine::ListFiles(folders.Data / "new-player"))
        player[file.stem().string()] = ReadJson(file);
    const Json& owner = Member(Data("parks/" + (Park.empty() ? "usual" : Park)).as_object(), "owner");
    for (const auto& [name, what] : owner.is_object() ? owner.get_object() : JsonObject()) player[name] = what;
    return player;
}

// The first look at a neighbour makes one like any other player.
JsonObject World::Neighbour(int64_t id) {
    const JsonObject* neighbour = FindNeighbour(*this, id);
    if (!neighbour) throw std::runtime_error("there is no player " + std::to_string(id));
    JsonObject player = NewPlayer(id);
    Object(player, "account")["username"] = neighbour->at("username");
    return player;
}

std::vector<int64_t> World::Players() {
    std::vector<int64_t> players;
    const Json& list = Member(GetShared("world").Read(), "players");
    if (!list.is_array()) return players;
    for (const Json& id : list.get_array()) players.push_back(Whole(id));
    return players;
}

int64_t World::NewId() {
    constexpr int64_t FirstId = 1000;  // Smaller ones are free for what the data folder names.
    JsonObject& world = GetShared("world").Change();
    const int64_t id = std::max(FirstId, Whole(world, "last_id") + 1);
    world["last_id"] = id;
    return id;
}

const Json& World::Data(const std::string& name) {
    const auto found = data.find(name);
    if (found != data.end()) return found->second;
    return data.emplace(name, ReadJson(folders.Data / (name + ".json"))).first->second;
}

const Json& World::Data(const std::string& name, Json (*make)(World&)) {
    const auto found = data.find(name);
    return found != data.end() ? found->second : data.emplace(name, make(*this)).first->second;
}

int64_t World::Now() const { return Engine::DateTime::Universal().UnixSeconds() + TimeOffset; }

void World::Keep() {
    for (auto& [name, document] : documents) document.before = nullptr;
}

void World::Revert() {
    for (auto& [name, document] : documents) {
        if (document.before) document.Begin(std::move(*document.before));
        document.before = nullptr;
    }
}

World::Texts World::TakeChanges() {
    Texts texts;
    if (folders.State.empty()) return texts;
    for (auto& [name, document] : documents) {
        if (!document.changed) continue;
        document.changed = false;
        const std::string text = boost::json::serialize(document.content);
        const size_t digest = std::hash<std::string>()(text);
        if (std::exchange(document.written, digest) != digest) texts[name] = text;
    }
    return texts;
}

void World::Write(const Texts& texts) const {
    if (texts.empty()) return;
    Engine::WriteFile(Unfinished(folders.State), boost::json::serialize(texts), Engine::FileKind::Precious);
    WriteAll(folders.State, texts);
}

void World::WriteAgain(const Texts& texts) {
    for (auto& [name, document] : documents) {
        if (texts.contains(name)) document.changed = true, document.written = 0;
    }
}

}  // namespace DevServer
