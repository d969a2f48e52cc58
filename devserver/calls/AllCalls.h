#pragma once

#include <string>

namespace DevServer {

class Calls;
class World;

// Each feature answers its calls in a file of its own beside this one.
void RegisterAccountCalls(Calls& calls);
void RegisterStartCalls(Calls& calls);

inline void RegisterAllCalls(Calls& calls) {
    RegisterAccountCalls(calls);
    RegisterStartCalls(calls);
}

bool AcceptsVersion(World& world, const std::string& clientVersion);

}  // namespace DevServer
