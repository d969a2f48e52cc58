#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "devserver/Json.h"

namespace DevServer {

class World;

// What players see of each other. Whoever asks for one names a player who exists.
struct Profile {
    int64_t Id = 0;
    std::string Name;  // Empty until the player has chosen one.
    int64_t Level = 1;
    int64_t Avatar = 0;  // The card of an animal.
    int64_t Experience = 0;
};
Profile ReadProfile(World& world, int64_t player);
int64_t FirstAvatar(World& world, int64_t player);         // Until they choose one, so that new players differ.
const char* LanguageCodeOf(World& world, int64_t player);  // "en" or "de"
const char* LanguageOf(World& world, int64_t player);      // By its English name.

constexpr int DeletedRole = 3;                                // Of an account.
bool IsPlayer(World& world, int64_t id);                      // False for those whose account is deleted.
int64_t PlayerCalled(World& world, const std::string& name);  // 0: nobody is. "lena" finds Lena.
// What readers tell names apart by: neither capitals nor letters that nobody sees, nor which of several alphabets a
// letter is from that looks the same in all. Empty: there is nothing to see.
std::string NameAsSeen(const std::string& name);
std::string WithoutCase(const std::string& name);  // For names that nobody else sees.

// What else ends with an account.
//
//     static const Farewell knownFriends(ForgetFriends);
struct Farewell {
    using Leave = void (*)(World& world, int64_t player);
    explicit Farewell(Leave leave) { All().push_back(leave); }
    static std::vector<Leave>& All() {
        static std::vector<Leave> all;
        return all;
    }
};

// What players write is kept as text and nothing else: without control characters, and no longer than this many
// letters. A text of one line has no line breaks, and one blank where several were.
enum class Lines { One, Many };
std::string PlainText(std::string_view text, size_t mostLetters, Lines lines = Lines::One);

// Neighbours are players whom nobody logs in as, so that a player alone finds company; Life.h lets them act. The
// columns of data/neighbours.json tell who they are: "landscape" names what their park looks like, "answers_after" the
// minutes until they answer.
const JsonList& Neighbours(World& world);
const JsonObject* FindNeighbour(World& world, int64_t id);  // Null: somebody else.

}  // namespace DevServer
