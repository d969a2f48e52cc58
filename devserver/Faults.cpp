/*
 * Reads faults from text or from pairs of names and values, and hands the waiting ones to the
 * calls they fit. Reading is strict: an unknown name or kind, or a bad number, throws instead of
 * being skipped. Waiting faults keep the order in which they were added, and one mutex guards the
 * list, as Take both searches and changes it.
 */
#include "devserver/Faults.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "engine/data/Text.h"

namespace DevServer {

namespace {

FaultKind ReadKind(const std::string& name) {
    if (const auto kind = Engine::ParseEnum<FaultKind>(name, Engine::IgnoreCase); kind && Engine::IsEnumMember(*kind)) {
        return *kind;
    }
    std::string known;
    for (const FaultKind kind : Engine::EnumValues<FaultKind>()) known += " " + Engine::EnumName(kind);
    throw std::invalid_argument("there is no fault \"" + name + "\"; there are" + known);
}

double ReadNumber(const std::string& name, const std::string& value) {
    const std::optional<double> number = Engine::ParseNumber(value);
    // The limit keeps large values out of the casts to int in Read, as int ends at 2147483647.
    if (!number || std::abs(*number) > 1e9) throw std::invalid_argument(name + " must be a number");
    return *number;
}

}  // namespace

Fault Fault::Read(const std::string& text, char separator) {
    std::map<std::string, std::string> values;
    for (const std::string& part : Engine::Split(text, separator)) {
        const size_t sign = part.find('=');
        // Only the first sign separates: "message=a=b" gives the value "a=b". A name without a
        // sign gets an empty value, and the last of several equal names counts.
        if (!part.empty()) values[part.substr(0, sign)] = sign == part.npos ? "" : part.substr(sign + 1);
    }
    return Read(values);
}

Fault Fault::Read(const std::map<std::string, std::string>& values) {
    // What isn't named keeps its default: "call=user.getBalance" alone drops that call once.
    Fault fault;
    for (const auto& [name, value] : values) {
        if (name == "kind")
            fault.Kind = ReadKind(value);
        else if (name == "call")
            fault.Call = value;
        else if (name == "times")
            fault.Times = static_cast<int>(ReadNumber(name, value));
        else if (name == "code")
            fault.Code = static_cast<int>(ReadNumber(name, value));
        else if (name == "message")
            fault.Message = value;
        else if (name == "seconds")
            fault.Seconds = ReadNumber(name, value);
        else
            throw std::invalid_argument("a fault has no \"" + name + "\"");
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

Fault Faults::Take(const std::string& call) {
    const std::lock_guard lock(mutex);
    const auto found = std::ranges::find_if(
        faults, [&](const Fault& fault) { return fault.Times != 0 && (fault.Call.empty() || fault.Call == call); });
    if (found == faults.end()) return {.Kind = FaultKind::None};
    Fault fault = *found;
    // The copy above is made first because erase destroys the original. Negative counts are left
    // alone, so such a fault stays until Clear.
    if (found->Times > 0 && --found->Times == 0) faults.erase(found);
    return fault;
}

}  // namespace DevServer
