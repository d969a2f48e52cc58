/*
 * Starts the development server from the command line, prints its address and keeps it alive until
 * the process is asked to end. Options are read in pairs of name and value into one structure,
 * which configures the server; faults are added once it exists. The signals that end the program
 * are blocked before that and then waited for, so that the server is destroyed in the normal way.
 * The exit code is 0 after a normal end or the help, 2 for invalid arguments and 1 for other
 * errors.
 */
#include <csignal>
#include <iostream>
#include <stdexcept>

#include "devserver/Server.h"
#include "engine/data/DateTime.h"
#include "engine/data/Text.h"

namespace {

// Printed as it stands. Nothing ties it to Options::Read, so a new option has to be added in both
// places.
constexpr const char* Help =
    R"(The development back end of the zoo: answers calls, serves the content, keeps the players.

    devserver [options]

    --port N           listen on this port (0: that of the last time, or 8080, or a free one)
    --content DIR      serve the files of this folder
    --data DIR         keep players in this folder (without it they are gone at the end)
    --park NAME        new players get this park of devserver/data/parks instead of the small one:
                       usual, large, vivariums or empty
    --tutorial yes|no  show new players how to play, or don't
    --time-offset S    let the server's clock be S seconds ahead
    --date YYYY-MM-DD  let it begin on that day: each season has an event, December a calendar, and
                       some days pay back diamonds (devserver/data/shop-days.json)
    --fault LIST       misbehave, e.g. kind=drop,call=user.getBalance,times=2 (kinds: see devserver/Faults.h)

It prints its address when it is ready. While it runs, it takes orders:
    curl -d kind=delay -d seconds=5 ADDRESS/control/fault     the same as --fault
    curl -d "" ADDRESS/control/clear                          behave again
    curl -d seconds=3600 ADDRESS/control/time                 move the clock on, also for later starts
                                                              (604800: to the end of a round of the
                                                              picture contest). News come
                                                              every three days, from level 7 on a challenge
                                                              every other week
    curl ADDRESS/attribution/events                           what players let the maker know about their start
    curl -d name=booster_multiply_amount ADDRESS/control/event
                                                              a mini event begins: see devserver/data/mini-events.json.
                                                              By itself one comes every five hours
    curl -d "" ADDRESS/control/developer                      from its next start on, the client has a panel with a
                                                              console: "visit 1" to a neighbour, "home" and back
)";

// Both limits are included. Text that is no number and a number out of range give the same
// message, to which ReadOptions adds the option: 70000 as port ends as "devserver: bad --port
// 70000: not a whole number from 0 to 65535".
int64_t ReadNumber(const std::string& text, int64_t smallest, int64_t largest) {
    const std::optional<int64_t> number = Engine::ParseWhole(text);
    if (!number || *number < smallest || *number > largest) {
        throw std::invalid_argument("not a whole number from " + std::to_string(smallest) + " to " +
                                    std::to_string(largest));
    }
    return *number;
}

// Measured from the present: a moment two hours ahead gives 7200, one in the past a negative
// number.
int64_t OffsetTo(const std::string& day) {
    const std::optional<Engine::DateTime> date = Engine::DateTime::Parse(day);
    if (!date) throw std::invalid_argument("not a date");
    return date->UnixSeconds() - Engine::DateTime::Universal().UnixSeconds();
}

std::filesystem::path ReadFolder(const std::string& text) {
    if (!std::filesystem::is_directory(text)) throw std::invalid_argument("there is no such folder");
    return text;
}

// Other spellings, such as "Yes", are errors and don't count as no.
bool ReadAnswer(const std::string& text) {
    if (text != "yes" && text != "no") throw std::invalid_argument("not yes or no");
    return text == "yes";
}

// The initial values hold for options that aren't given. Faults are kept apart from the server's
// options because they are handed over one by one after it is built.
struct Options {
    DevServer::ServerOptions Server{.FirstPort = 8080, .Park = "small", .HasCalendar = true};
    std::vector<DevServer::Fault> Faults;
    bool Help = false;

    // Throws when name or value is wrong. Given twice, an option keeps its last value, except for
    // --fault, which collects. --time-offset and --date set the same field, so the later of the
    // two wins.
    void Read(const std::string& name, const std::string& value) {
        // Years of 365 days, without leap days: about 3.15 billion seconds either way.
        constexpr int64_t Century = 100 * 365 * Engine::SecondsOfDay;
        if (name == "--port")
            Server.Port = static_cast<int>(ReadNumber(value, 0, 65535));
        else if (name == "--content")
            Server.Content = ReadFolder(value);
        else if (name == "--data")
            Server.State = value;
        else if (name == "--park")
            Server.Park = value;
        else if (name == "--tutorial")
            Server.Tutorial = ReadAnswer(value);
        else if (name == "--time-offset")
            Server.TimeOffset = ReadNumber(value, -Century, Century);
        else if (name == "--date")
            Server.TimeOffset = OffsetTo(value);
        else if (name == "--fault")
            Faults.push_back(DevServer::Fault::Read(value, ','));
        else
            throw std::invalid_argument("there is no such option");
    }
};

Options ReadOptions(int count, char** arguments) {
    Options options;
    // Steps over name and value together; the first argument is the program itself.
    for (int i = 1; i < count; i += 2) {
        const std::string name = arguments[i];
        if (name == "--help" || name == "-h") options.Help = true;
        // Leaves before the check for a value, as --help has none. What follows it isn't read, but
        // a mistake before it is still reported.
        if (options.Help) return options;
        if (!name.starts_with("--")) throw std::invalid_argument("devserver: " + name + " is no option; see --help");
        if (i + 1 == count) throw std::invalid_argument("devserver: " + name + " needs a value; see --help");
        try {
            options.Read(name, arguments[i + 1]);
        } catch (const std::logic_error& error) {
            // Logic errors include invalid arguments and values out of range, so they all leave as
            // one type, which main answers with exit code 2. Runtime errors pass through and give
            // 1.
            throw std::invalid_argument("devserver: bad " + name + " " + arguments[i + 1] + ": " + error.what());
        }
    }
    return options;
}

// Until somebody asks the program to end.
void WaitForEnd(const sigset_t& signals) {
    // Sleeps until one of the signals is pending and takes it. They must be blocked already, or
    // their default action would end the process instead.
    int signal = 0;
    sigwait(&signals, &signal);
}

}  // namespace

int main(int count, char** arguments) {
    try {
        const Options options = ReadOptions(count, arguments);
        if (options.Help) return std::cout << Help, 0;
        sigset_t signals;
        sigemptyset(&signals);
        sigaddset(&signals, SIGINT);
        sigaddset(&signals, SIGTERM);
        // Threads inherit the mask of the thread that starts them. One without it could receive
        // the signal, and the process would end at once without destroying the server.
        pthread_sigmask(SIG_BLOCK, &signals, nullptr);  // Before the server starts its threads.
        DevServer::Server server(options.Server);
        for (const DevServer::Fault& fault : options.Faults) server.AddFault(fault);
        // The flush matters: a script that reads the address through a pipe would otherwise wait
        // for it, as the program now goes to sleep.
        std::cout << server.Address() << std::endl;
        WaitForEnd(signals);
        return 0;
    } catch (const std::invalid_argument& error) {
        // Messages from ReadOptions begin with the program's name already, so none is added here.
        // This handler must stay before the general one, which would catch these errors too.
        std::cerr << error.what() << "\n";
        return 2;
    } catch (const std::exception& error) {
        std::cerr << "devserver: " << error.what() << "\n";
        return 1;
    }
}
