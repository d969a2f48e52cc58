/*
 * Keeps the letters of each player and carries new ones. Under "mail" lie the inbox, the outbox
 * and what was sent within the last hour. The clients' calls and the neighbours' letters all pass
 * through Send, which sorts out recipients, slows down players in a hurry and files the copies.
 * Neighbours get no copy: a player's letter to them makes WriteBack plan an answer instead.
 */
#include "devserver/friends/Mail.h"

#include <algorithm>

#include "devserver/Calls.h"
#include "devserver/Catalogue.h"
#include "devserver/Life.h"
#include "devserver/Players.h"
#include "devserver/friends/FriendLife.h"
#include "devserver/friends/Friends.h"
#include "devserver/guilds/Guild.h"
#include "engine/base/Contains.h"
#include "engine/data/Text.h"

namespace DevServer {

namespace {

constexpr size_t LongestTitle = 60;
constexpr size_t LongestText = 2000;
constexpr size_t MostInAnHour = 20;
constexpr size_t MostKept = 200;  // In each box.
constexpr int64_t FirstPage = 4;  // Clients that ask for nothing want to see the beginning.

enum LetterState { Unread = 0, Read = 1 };

JsonObject& Mailbox(World& world, int64_t player) { return Object(world.GetPlayer(player).Change(), "mail"); }

// The newest letter is first, and both the pages and LettersSince rely on that. One comes in and
// at most one goes out, so a full box loses its oldest. Each copy gets its own id, so sender and
// receiver can delete theirs separately.
void Put(World& world, int64_t player, const char* box, JsonObject letter) {
    letter["id"] = world.NewId();
    JsonList& letters = List(Mailbox(world, player), box);
    letters.insert(letters.begin(), letter);
    if (letters.size() > MostKept) letters.pop_back();
}

// Names are stored as text, not as ids. A letter keeps the names from the time of writing, and
// CanAnswer has to search by them.
JsonObject Record(const std::string& sender, const std::string& receiver, const Letter& letter, LetterState state) {
    return {{"sender", sender},       {"receiver", receiver},  {"type", state},
            {"created", letter.Time}, {"title", letter.Title}, {"data", letter.Text}};
}

Delivery CheckRecipient(World& world, int64_t from, int64_t to) {
    // Nobody writes to themselves. When both ignore each other, the sender is told Blocked rather
    // than Ignored.
    if (to == from || !IsPlayer(world, to)) return Delivery::UnknownRecipient;
    if (Ignores(world, to, from)) return Delivery::Blocked;
    return Ignores(world, from, to) ? Delivery::Ignored : Delivery::Sent;
}

// Remembers what was sent within the last hour.
Delivery CheckHaste(World& world, int64_t from, const std::string& content, int64_t now) {
    JsonList& sent = List(Mailbox(world, from), "sent");
    // The hour moves along: a letter sent at 10:00 stops counting at 11:00.
    RemoveIf(sent, [now](const Json& each) { return Whole(each.at("time")) <= now - SecondsOfHour; });
    if (sent.size() >= MostInAnHour) return Delivery::TooMany;
    if (Find(sent, "content", boost::json::string(content))) return Delivery::Again;
    // Only letters that pass are remembered, so refused attempts don't make the wait longer. One
    // letter to several friends counts once.
    sent.push_back(JsonObject{{"content", content}, {"time", now}});
    return Delivery::Sent;
}

// --- What clients ask for

JsonObject Answer(const Json& stored) {
    // Works on a copy, as the stored time has to stay a number.
    JsonObject letter = stored.as_object();
    letter["created"] = TimeText(Whole(letter, "created"));
    return letter;
}

JsonObject ReadBox(Request& request, const char* box, int64_t count, int64_t offset) {
    const JsonList& letters = List(Mailbox(request.World, request.Player()), box);
    // A count of 0 gives the first 4 letters.
    JsonObject page = Page(letters, count == 0 ? FirstPage : count, offset);
    for (Json& letter : List(page, "data")) letter = Answer(letter);
    page["inboxEnabled"] = true;
    return page;
}

int64_t CountUnread(Request& request) {
    const JsonList& letters = List(Mailbox(request.World, request.Player()), "inbox");
    return std::ranges::count(letters, Unread, [](const Json& letter) { return Whole(letter.at("type")); });
}

// Guilds sign letters, too: whoever leads them gets the answer.
std::vector<int64_t> ReadersFor(World& world, const std::string& name) {
    // A player goes before a guild of the same name.
    if (const int64_t player = PlayerCalled(world, name)) return {player};
    const auto guild = Guild::Called(world, name);
    // Without readers Send answers UnknownRecipient, so a guild that blocks messages looks like
    // one that doesn't exist.
    return guild && Whole(guild->Read(), "block_messages") == 0 ? guild->Leaders() : std::vector<int64_t>();
}

bool CanAnswer(Request& request, const JsonObject& letter) {
    // A leader who reads a letter from their own guild can answer only if it has another leader.
    return std::ranges::any_of(ReadersFor(request.World, Text(letter, "sender")),
                               [&](int64_t reader) { return reader != request.Player(); });
}

JsonObject ReadLetter(Request& request, int64_t id) {
    for (const char* box : {"inbox", "outbox"}) {
        JsonObject* letter = Find(List(Mailbox(request.World, request.Player()), box), "id", id);
        if (!letter) continue;
        (*letter)["type"] = Read;
        // The answer is made after the mark, so the client already sees the letter as read.
        JsonObject answer = Answer(*letter);
        answer["can_answer"] = CanAnswer(request, *letter);
        return answer;
    }
    throw ServerException("This message is gone.");
}

int64_t DeleteLetter(Request& request, int64_t id) {
    // An id lies in one box at most, so trying both is enough. Deleting a letter that is gone
    // gives the id back all the same.
    for (const char* box : {"inbox", "outbox"}) Remove(List(Mailbox(request.World, request.Player()), box), "id", id);
    return id;
}

std::vector<int64_t> DeleteLetters(Request& request, const std::vector<int64_t>& ids) {
    for (const int64_t id : ids) DeleteLetter(request, id);
    return ids;
}

Letter Compose(const Request& request, const std::string& title, const std::string& text) {
    // Only the text may have several lines. If nothing is left of the title or the text, Send
    // refuses the letter.
    return {PlainText(title, LongestTitle), PlainText(text, LongestText, Lines::Many), request.World.Now()};
}

// Some friends may get the same letter, and from a rank on the whole guild. It doesn't reach anybody else.
int SendToSeveral(Request& request, const std::vector<int64_t>& players, const std::string& title,
                  const std::string& text) {
    World& world = request.World;
    const std::optional<Guild> guild = Guild::Of(world, request.Player());
    const bool speaksToGuild = guild && MayCall(guild->RankOf(request.Player()), "createMultiMessage");
    std::vector<int64_t> recipients;
    int64_t friends = 0;
    for (const int64_t player : players) {
        // The test of speaksToGuild comes first because there may be no guild to ask for a rank.
        const bool isMember = speaksToGuild && RankNumber(guild->RankOf(player)) > 0;
        if (!isMember && !AreFriends(world, request.Player(), player)) continue;
        recipients.push_back(player);
        if (!isMember) ++friends;
    }
    // Members don't count towards the limit. If it were 5, a letter to 20 members and 5 other
    // friends would go out, while a sixth friend stops it for everybody.
    const bool tooMany = friends > WholeConstant(world, "max_buddy_multi_message_amount");
    if (tooMany) return static_cast<int>(Delivery::NotSent);
    return static_cast<int>(Send(world, request.Player(), recipients, Compose(request, title, text)));
}

int SendToOne(Request& request, const std::string& name, const std::string& title, const std::string& text) {
    const std::vector<int64_t> readers = ReadersFor(request.World, PlainText(name, name.size()));
    return static_cast<int>(Send(request.World, request.Player(), readers, Compose(request, title, text)));
}

}  // namespace

int64_t LettersSince(World& world, int64_t player, const std::string& title) {
    const JsonList& letters = List(Mailbox(world, player), "inbox");
    const auto latest = std::ranges::find(letters, Json(title), [](const Json& letter) { return letter.at("title"); });
    // The position is the number of newer letters: 0 for the latest. A title that isn't there
    // gives 200, more than the last position of a full box, 199, so LetterFor prefers it.
    return latest == letters.end() ? static_cast<int64_t>(MostKept) : latest - letters.begin();
}

Delivery Send(World& world, int64_t from, const std::vector<int64_t>& to, const Letter& letter) {
    if (letter.Title.empty() || letter.Text.empty()) return Delivery::NotSent;
    std::vector<int64_t> recipients;
    std::vector<std::string> names;
    Delivery delivery = Delivery::UnknownRecipient;
    for (const int64_t player : to) {
        const Delivery possible = CheckRecipient(world, from, player);
        // Until somebody can be reached, the latest refusal is kept as the answer. After that,
        // those who can't be reached are left out without a word.
        if (recipients.empty()) delivery = possible;
        if (possible != Delivery::Sent || Engine::Contains(recipients, player)) continue;
        recipients.push_back(player);
        names.push_back(ReadProfile(world, player).Name);
    }
    if (recipients.empty()) return delivery;
    const std::string sender = ReadProfile(world, from).Name;
    const bool byNeighbour = FindNeighbour(world, from) != nullptr;
    // Neighbours have no outbox and may write as often as they like.
    if (!byNeighbour) {
        const std::string receivers = Engine::Join(names, ", ");
        // The receivers are part of the content, so the same words may go to somebody else within
        // the hour. This comes after the check of the recipients: a letter that reaches nobody
        // doesn't count.
        const Delivery haste = CheckHaste(world, from, receivers + letter.Title + letter.Text, letter.Time);
        if (haste != Delivery::Sent) return haste;
        Put(world, from, "outbox", Record(sender, receivers, letter, Read));
    }
    for (const int64_t recipient : recipients) {
        if (!FindNeighbour(world, recipient)) {
            Deliver(world, sender, recipient, letter);
        } else if (!byNeighbour) {
            WriteBack(world, recipient, from, "answer");
        }
    }
    return Delivery::Sent;
}

// Checks neither ignored players nor haste, which is up to the caller. The sender is plain text
// and needn't be a player.
void Deliver(World& world, const std::string& sender, int64_t to, const Letter& letter) {
    Put(world, to, "inbox", Record(sender, ReadProfile(world, to).Name, letter, Unread));
}

static const Answers knownMail([](Calls& calls) {
    calls.Add("friends", "getUnreadMessageCount", CountUnread);
    calls.Add("friends", "getMessages",
              [](Request& request, int64_t count, int64_t offset) { return ReadBox(request, "inbox", count, offset); });
    calls.Add("friends", "getOutboxMessages", [](Request& request, int64_t count, int64_t offset) {
        return ReadBox(request, "outbox", count, offset);
    });
    calls.Add("friends", "getMessage", ReadLetter);
    calls.Add("friends", "deleteMessage", DeleteLetter);
    calls.Add("friends", "deleteMessages", DeleteLetters);
    // One letter goes to a name, which may be a guild's; several go to ids.
    calls.Add("friends", "createMessage", SendToOne);
    calls.Add("friends", "createMultiMessage", SendToSeveral);
});

}  // namespace DevServer
