#pragma once

#include <functional>
#include <initializer_list>
#include <string>

#include "devserver/Json.h"
#include "engine/data/DateTime.h"

// What happens by itself. Nothing runs in the background: before the server answers a call, all that was due since the
// last one happens, one after the other.
namespace DevServer {

class World;

// Something that happens once, after a while. Who plans the same again before it has happened changes nothing. Plans
// outlive the server, so their names stay.
//
//     static const Later Answer("answer a mail", [](World& world, int64_t time, const JsonObject& plan) { … });
//     Answer.Plan(world, world.Now() + 600, {{"from", neighbour}, {"to", player}});
class Later {
public:
    using Happen = void (*)(World& world, int64_t time, const JsonObject& plan);
    Later(const char* name, Happen happen);
    void Plan(World& world, int64_t time, JsonObject plan) const;

private:
    const char* name;
};

// Something that happens every day, at its beginning.
//
//     static const Daily knownContests([](World& world, int64_t day) { … });
struct Daily {
    using Happen = void (*)(World& world, int64_t day);
    explicit Daily(Happen happen);
};
using Engine::SecondsOfDay;  // Days are counted since 1970.
using Engine::SecondsOfHour;
using Engine::SecondsOfMinute;
int64_t Today(const World& world);
int64_t LeftOfToday(const World& world);  // In seconds.

// As clients read it: "2027-12-05T12:00:00Z", and in some records "2027-12-05 12:00:00".
std::string TimeText(int64_t time);
std::string DateAndTime(int64_t time);

using Report = std::function<void(const std::string& problem)>;
void LetTimePass(World& world, const Report& report);

// A number from 0 to `sides` - 1 that looks like chance and is the same whenever somebody asks about the same.
int64_t Dice(int64_t sides, std::initializer_list<int64_t> about);
template <class List>
const auto& OneOf(const List& choice, std::initializer_list<int64_t> about) {
    return choice[static_cast<size_t>(Dice(static_cast<int64_t>(std::size(choice)), about))];
}

}  // namespace DevServer
