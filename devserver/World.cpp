/*
 * Holds the documents of players and shared tables in memory and tracks their changes. Open takes
 * a document from memory, else from the store, else makes a new one; edits go through Change. That
 * leaves two marks: the copy in before lets Revert undo what was changed since the last Keep, and
 * the changed flag tells TakeChanges what to serialize for Write. Players out of memory leave a
 * short summary in absent, which Glance can read without loading them.
 */
#include "devserver/World.h"

#include <optional>
#include <stdexcept>
#include <utility>

#include "devserver/Players.h"
#include "engine/data/DateTime.h"
#include "engine/data/Files.h"

namespace fs = std::filesystem;

namespace DevServer {

namespace {

constexpr std::chrono::minutes LongPause(10);

Json ReadJson(const fs::path& file) {
    const std::optional<std::string> text = Engine::ReadFile(file);
    if (!text) throw std::runtime_error("cannot read " + file.string());
    boost::json::error_code error;
    Json value = boost::json::parse(*text, error);
    if (error) throw std::runtime_error(file.string() + " is no JSON: " + error.message());
    return value;
}

std::string PlayerName(int64_t id) { return "players/" + std::to_string(id); }

JsonObject SeenByOthers(const JsonObject& player) {
    JsonObject seen;
    for (const char* key : {"account", "level", "last_day"}) seen[key] = Member(player, key);
    return seen;
}

}  // namespace

// With room for more members than anything here has: whoever holds on to one, while another is added, keeps it.
void Document::Begin(JsonObject start) {
    constexpr size_t MostMembers = 200;
    content = std::move(start);
    content.reserve(MostMembers);
}

JsonObject& Document::Change() {
    // Only the first change since Keep or Revert takes a copy, so Revert goes back to that point
    // however many changes follow.
    if (!before) before = std::make_unique<JsonObject>(content);
    changed = true;
    return content;
}

World::World(Folders folders) : folders(std::move(folders)) {
    if (this->folders.State.empty()) return;
    store = std::make_unique<Store>(this->folders.State, [this](const std::string& name, const JsonObject& document) {
        if (name.starts_with("players/")) absent[name] = SeenByOthers(document);
    });
}

Document& World::Open(const std::string& name, const std::function<JsonObject()>& begin) {
    auto found = documents.find(name);
    if (found == documents.end()) {
        std::optional<JsonObject> kept = store ? store->Read(name) : std::nullopt;
        // When begin throws, as for an unknown neighbour, nothing is added. A document made here
        // isn't marked as changed, so it is not stored until somebody calls Change.
        found = documents.try_emplace(name, kept ? std::move(*kept) : begin()).first;
        absent.erase(name);
    }
    found->second.lastUse = std::chrono::steady_clock::now();
    return found->second;
}

Document& World::GetPlayer(int64_t id) {
    return Open(PlayerName(id), [this, id] { return Neighbour(id); });
}

const JsonObject& World::Glance(int64_t player) {
    // Callers can count on just the members that SeenByOthers copies, since the result may be the
    // summary or the full document.
    const auto found = absent.find(PlayerName(player));
    return found != absent.end() ? found->second : GetPlayer(player).Read();
}

Document& World::GetShared(const std::string& name) {
    return Open("shared/" + name, [] { return JsonObject(); });
}

int64_t World::AddPlayer() {
    const int64_t id = NewId();
    // Change marks the new player for storing, which Open alone does not.
    Open(PlayerName(id), [this, id] { return NewPlayer(id); }).Change();
    List(GetShared("world").Change(), "players").emplace_back(id);
    return id;
}

JsonObject World::NewPlayer(int64_t id) {
    JsonObject player{{"id", id}};
    for (const fs::path& file : Engine::ListFiles(folders.Data / "new-player"))
        player[file.stem().string()] = ReadJson(file);
    Object(player, "account")["avatar_id"] = FirstAvatar(*this, id);
    const Json& owner = Member(Data("parks/" + (Park.empty() ? "usual" : Park)).as_object(), "owner");
    // Members of the park's owner replace whole members of the same name set above, the account
    // with its avatar included.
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
    for (const Json& id : ReadList(GetShared("world").Read(), "players")) players.push_back(Whole(id));
    return players;
}

int64_t World::NewId() {
    constexpr int64_t FirstId = 1000;  // Smaller ones are free for what the data folder names.
    JsonObject& world = GetShared("world").Change();
    // With a last_id of 41 this gives 1000, with 1041 it gives 1042.
    const int64_t id = std::max(FirstId, Whole(world, "last_id") + 1);
    world["last_id"] = id;
    return id;
}

const Json& World::Data(const std::string& name) {
    const auto found = data.find(name);
    if (found != data.end()) return found->second;
    return data.emplace(name, ReadJson(folders.Data / (name + ".json"))).first->second;
}

// Shares the cache with the files: for a name that is already in it, the data there is returned
// and make isn't called.
const Json& World::Data(const std::string& name, const std::function<Json(World&)>& make) {
    const auto found = data.find(name);
    return found != data.end() ? found->second : data.emplace(name, make(*this)).first->second;
}

int64_t World::Now() const { return Engine::DateTime::Universal().UnixSeconds() + TimeOffset; }

void World::Keep() {
    for (auto& [name, document] : documents) document.before = nullptr;
}

void World::Revert() {
    for (auto& [name, document] : documents) {
        // Goes through Begin to reserve the room for members again.
        if (document.before) document.Begin(std::move(*document.before));
        document.before = nullptr;
    }
}

void World::ForgetAbsent(std::chrono::steady_clock::time_point now) {
    if (!store) return;
    std::erase_if(documents, [&](const auto& each) {
        const auto& [name, document] = each;
        // A changed document stays, as TakeChanges has yet to take its content. Without a store
        // nothing is dropped, for it could not be read back.
        const bool isAbsent = name.starts_with("players/") && !document.changed && document.lastUse + LongPause < now;
        if (isAbsent) absent[name] = SeenByOthers(document.content);
        return isAbsent;
    });
}

World::Texts World::TakeChanges() {
    Texts texts;
    if (!store) return texts;
    for (auto& [name, document] : documents) {
        if (!document.changed) continue;
        document.changed = false;
        const std::string text = boost::json::serialize(document.content);
        const size_t digest = std::hash<std::string>()(text);
        // The flag survives Revert, so the text may be the same as the one last taken; an equal
        // digest then leaves it out.
        if (std::exchange(document.written, digest) != digest) texts[name] = text;
    }
    return texts;
}

void World::Write(const Texts& texts) const {
    if (store) store->Write(texts);
}

void World::WriteAgain(const Texts& texts) {
    for (auto& [name, document] : documents) {
        // Clearing the digest matters as well: otherwise TakeChanges would take the same text for
        // one already written.
        if (texts.contains(name)) document.changed = true, document.written = 0;
    }
}

}  // namespace DevServer
