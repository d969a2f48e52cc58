// What members write on the wall of their guild, and its log.
#include <algorithm>

#include "devserver/Life.h"
#include "devserver/Players.h"
#include "devserver/Texts.h"
#include "devserver/guilds/GuildAnswers.h"
#include "devserver/guilds/GuildLife.h"
#include "engine/base/Contains.h"

namespace DevServer {

namespace {

constexpr size_t LongestShout = 500;

// Some parameters are texts, in the language of the reader.
JsonObject Translate(const Texts& texts, const JsonObject& parameters) {
    // Works on a copy: the stored log keeps its text keys, and each reader gets their own
    // language. A key without a text becomes an empty string.
    JsonObject translated = parameters;
    for (auto& [name, value] : translated) {
        if (!value.is_object()) continue;
        const auto text = texts.find(Text(value.at("text")));
        value = text == texts.end() ? "" : text->second;
    }
    return translated;
}

// --- Pages

const char* GroupOf(std::string_view type) {
    // The longer prefixes must be tested before the fallback: "guild_member…" belongs to "member",
    // while "guild_card_buy" and "release_animal" fall through to "guild".
    if (type.starts_with("guild_invite") || type.starts_with("guild_member")) return "member";
    if (type.starts_with("donation")) return "donations";
    return type.starts_with("contest") ? "contest" : "guild";
}

// What is pinned comes first.
JsonObject PageOf(JsonList entries, int64_t count, int64_t offset) {
    // Done before the page is cut, so pinned entries lead the first page and not each page. Being
    // stable, it keeps the order within both halves: 1, 2 pinned, 3, 4 pinned becomes 2, 4, 1, 3.
    // The list is a copy, so the stored order stays.
    std::ranges::stable_partition(entries, [](const Json& entry) { return Whole(entry.at("pinned")) > 0; });
    JsonObject page = Page(entries, count, offset);
    // Times are stored as numbers and turned into text only for the entries that are sent.
    for (Json& entry : page.at("data").as_array()) entry.at("created") = DateAndTime(Whole(entry.at("created")));
    return page;
}

JsonObject Shouts(Request& request, int64_t count, int64_t offset) {
    const auto guild = Guild::Of(request.World, request.Player());
    if (!guild) return Named(request, "shout");
    JsonObject page = PageOf(guild->Read().at("shouts").as_array(), count, offset);
    for (Json& entry : page.at("data").as_array()) {
        const int64_t author = Whole(entry.at("user_id"));
        entry.as_object()["type"] = "guild_shout";
        // Name and rank are looked up at reading, so old shouts show what their author is now, not
        // what they were when writing.
        entry.as_object()["params"] = {{"member", author},
                                       {"memberName", ReadProfile(request.World, author).Name},
                                       {"memberRank", guild->RankOf(author)},
                                       {"shout", entry.at("shout")}};
    }
    return Named(request, "shout", page);
}

JsonObject ReadLog(Request& request, int64_t count, int64_t offset, const std::vector<std::string>& hidden) {
    const auto guild = Guild::Of(request.World, request.Player());
    if (!guild) return Named(request, "notifications");
    JsonList entries;
    for (const Json& entry : guild->Read().at("log").as_array()) {
        // Hidden groups are dropped before paging, so count and offset refer to what the reader
        // sees: with "donations" hidden, a page of 10 still holds 10 others if there are that
        // many.
        if (!Engine::Contains(hidden, GroupOf(Text(entry.at("type"))))) entries.push_back(entry);
    }
    JsonObject page = PageOf(std::move(entries), count, offset);
    const Texts texts = TextsFor(request.World, request.Player());
    for (Json& entry : page.at("data").as_array()) {
        entry.at("params") = Translate(texts, entry.at("params").as_object());
    }
    return Named(request, "notifications", page);
}

// --- Changing them

JsonObject AddShout(Request& request, const std::string& text, int64_t count, const Json&) {
    Guild guild = OwnGuild(request, "addShout");
    const std::string shout = PlainText(text, LongestShout, Lines::Many);
    // When nothing is left of the text, the wall stays as it is and no reply is planned, but the
    // client still gets its page.
    if (!shout.empty()) {
        guild.Shout(request.Player(), shout);
        ReplyLater(guild, shout);
    }
    return Shouts(request, count, 0);
}

// Switches between pinned and not: 0 becomes 1, anything above 0 becomes 0. An unknown id changes
// nothing.
void Pin(Guild& guild, const char* list, int64_t id) {
    JsonObject* entry = Find(List(guild.Table(), list), "id", id);
    if (entry) (*entry)["pinned"] = Whole(*entry, "pinned") > 0 ? 0 : 1;
}

JsonObject RemoveShout(Request& request, int64_t id, int64_t count, int64_t offset, const Json&) {
    // The guild is a temporary that lasts until the end of this statement; Shouts looks it up
    // again for the answer.
    Remove(List(OwnGuild(request, "removeShout").Table(), "shouts"), "id", id);
    return Shouts(request, count, offset);
}
JsonObject PinShout(Request& request, int64_t id, int64_t count, int64_t offset, const Json&) {
    Guild guild = OwnGuild(request, "pinShout");
    Pin(guild, "shouts", id);
    return Shouts(request, count, offset);
}
JsonObject PinNotification(Request& request, int64_t id, int64_t count, int64_t offset,
                           const std::vector<std::string>& hidden) {
    Guild guild = OwnGuild(request, "pinNotification");
    // Works on the whole log, even on an entry whose group is hidden; the hidden groups only shape
    // the answer.
    Pin(guild, "log", id);
    return ReadLog(request, count, offset, hidden);
}

}  // namespace

// The two calls that only read find the guild through Guild::Of and answer players without one;
// the four that change something go through OwnGuild with their own name.
static const Answers knownWall([](Calls& calls) {
    calls.Add("guild", "getShouts", Shouts);
    calls.Add("guild", "addShout", AddShout);
    calls.Add("guild", "removeShout", RemoveShout);
    calls.Add("guild", "pinShout", PinShout);
    calls.Add("guild", "getSystemNotifications", ReadLog);
    calls.Add("guild", "pinNotification", PinNotification);
});

}  // namespace DevServer
