#include "devserver/Faults.h"

#include <algorithm>
#include <stdexcept>

namespace DevServer {

namespace {

FaultKind ReadKind(const std::string& name) {
    static const std::map<std::string, FaultKind> kinds = {{"refuse", FaultKind::Refuse},
                                                           {"exception", FaultKind::Exception},
                                                           {"restart", FaultKind::Restart},
                                                           {"status", FaultKind::Status},
                                                           {"maintenance", FaultKind::Maintenance},
                                                           {"delay", FaultKind::Delay},
                                                           {"drop", FaultKind::Drop},
                                                           {"lose", FaultKind::Lose},
                                                           {"cut", FaultKind::Cut},
                                                           {"twice", FaultKind::Twice},
                                                           {"garbage", FaultKind::Garbage}};
    const auto found = kinds.find(name);
    if (found != kinds.end()) return found->second;
    std::string known;
    for (const auto& [kind, value] : kinds) known += " " + kind;
    throw std::invalid_argument("there is no fault \"" + name + "\"; there are" + known);
}

}  // namespace

Fault Fault::Read(const std::map<std::string, std::string>& values) {
    Fault fault;
    for (const auto& [name, value] : values) {
        try {
            if (name == "kind")
                fault.Kind = ReadKind(value);
            else if (name == "call")
                fault.Call = value;
            else if (name == "times")
                fault.Times = std::stoi(value);
            else if (name == "code")
                fault.Code = std::stoi(value);
            else if (name == "message")
                fault.Message = value;
            else if (name == "seconds")
                fault.Seconds = std::stod(value);
            else
                throw std::invalid_argument("a fault has no \"" + name + "\"");
        } catch (const std::logic_error& error) {
            const std::string problem = error.what();
            throw std::invalid_argument(problem.starts_with("sto") ? name + " must be a number, not \"" + value + "\""
                                                                   : problem);
        }
    }
    return fault;
}

void Faults::Add(Fault fault) {
    const std::lock_guard lock(mutex);
    faults.push_back(std::move(fault));
}

void Faults::Clear() {
    const std::lock_guard lock(mutex);
    faults.clear();
}

std::optional<Fault> Faults::Take(const std::string& call) {
    const std::lock_guard lock(mutex);
    const auto found = std::find_if(faults.begin(), faults.end(), [&](const Fault& fault) {
        return fault.Times != 0 && (fault.Call.empty() || fault.Call == call);
    });
    if (found == faults.end()) return std::nullopt;
    const Fault fault = *found;
    if (found->Times > 0 && --found->Times == 0) faults.erase(found);
    return fault;
}

}  // namespace DevServer
