/*
 * Declares one function for each feature that adds its calls to a Calls object, and one that runs
 * them all in turn.
 */
#pragma once

#include <string>

namespace DevServer {

// Names are enough here, as both classes are only passed by reference.
class Calls;
class World;

// Each feature answers its calls in a file of its own beside this one.
void RegisterAccountCalls(Calls& calls);
void RegisterBuffCalls(Calls& calls);
void RegisterCardCalls(Calls& calls);
void RegisterEmployeeCalls(Calls& calls);
void RegisterEventCalls(Calls& calls);
void RegisterFriendCalls(Calls& calls);
void RegisterLevelCalls(Calls& calls);
void RegisterNotificationCalls(Calls& calls);
void RegisterParkCalls(Calls& calls);
void RegisterPaymentCalls(Calls& calls);
void RegisterStartCalls(Calls& calls);
void RegisterStatisticCalls(Calls& calls);
void RegisterTaskCalls(Calls& calls);

// A new feature needs its declaration above and a line here; with the declaration alone its calls
// are left out.
inline void RegisterAllCalls(Calls& calls) {
    RegisterAccountCalls(calls);
    RegisterBuffCalls(calls);
    RegisterCardCalls(calls);
    RegisterEmployeeCalls(calls);
    RegisterEventCalls(calls);
    RegisterFriendCalls(calls);
    RegisterLevelCalls(calls);
    RegisterNotificationCalls(calls);
    RegisterParkCalls(calls);
    RegisterPaymentCalls(calls);
    RegisterStartCalls(calls);
    RegisterStatisticCalls(calls);
    RegisterTaskCalls(calls);
}

// LogIn asks this about the device's "gameVersion" and answers VersionInvalid when it is false.
bool AcceptsVersion(World& world, const std::string& clientVersion);

}  // namespace DevServer
