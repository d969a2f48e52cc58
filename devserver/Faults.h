#pragma once

#include <map>
#include <mutex>
#include <string>
#include <vector>

#include "engine/data/EnumNames.h"

namespace DevServer {

// How the server misbehaves on command.
enum class FaultKind {
    None,
    Refuse,       // Error `Code` with `Message`; the call is not executed.
    Exception,    // A server exception with `Message`; the call is not executed.
    Restart,      // The same, and the client must start again.
    Maintenance,  // Error 28001 with `Message`.
    Status,       // HTTP status `Code`.
    Delay,        // The call is executed, its answer comes `Seconds` later.
    Drop,         // The connection ends before the call is executed.
    Lose,         // The call is executed, but the connection ends without its answer.
    Cut,          // Half an answer, then the connection ends.
    Garbage,      // The call is executed, the answer is no JSON.
    Twice,        // The answer comes twice in one body.
    Partly,       // Of a batch of actions in the park, those that are called `Message` are refused.
    Change,       // The call is executed, but `Message`, as JSON, is its result, or the members of it that it names.
    Distort,      // The call is executed, but parts of its result are broken by chance: `Code` is the seed.
};
ENUM_NAMES(FaultKind, Refuse, Exception, Restart, Maintenance, Status, Delay, Drop, Lose, Cut, Garbage, Twice, Partly,
           Change, Distort)

struct Fault {
    FaultKind Kind = FaultKind::Drop;
    std::string Call = {};  // "user.getBalance", "assets/manifest.xml"; empty: whatever comes.
    int Times = 1;          // Negative: until faults are cleared.
    int Code = 500;
    std::string Message = "The server misbehaves on command.";
    double Seconds = 1;

    // For people: "kind=drop,call=user.getBalance,times=2". Throws std::invalid_argument.
    static Fault Read(const std::string& text, char separator);
    static Fault Read(const std::map<std::string, std::string>& values);
};

// The faults that wait for their calls. Safe to use from any thread.
class Faults {
public:
    void Add(Fault fault);
    void Clear();
    Fault Take(const std::string& call);  // The oldest that fits, counted down; or one of kind None.

private:
    std::mutex mutex;
    std::vector<Fault> faults;
};

}  // namespace DevServer
