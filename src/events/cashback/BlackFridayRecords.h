#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/DeltaTime.h"
#include "core/ILocalization.h"
#include "engine/base/Math.h"
#include "engine/data/JsonRecord.h"

namespace Verantis::Pavilo {

// Shop days: a part of the diamonds that the player spends meanwhile comes back later, and the more of them the larger
// the part.
struct VOBlackFriday {
    struct PaybackEntry {
        int64_t Amount = 0;  // From so many diamonds on
        int Payback = 0;     // so many percent come back.
        void Fields(JsonFields& json) { json("Amount", Amount)("Payback", Payback); }
    };

    std::string Type;    // The theme of its pictures and texts.
    int64_t Amount = 0;  // What the player has spent.
    bool IsActive = false;
    DeltaTime StartDeltaTime, EndDeltaTime, StartPayDeltaTime, EndPayDeltaTime;
    std::vector<PaybackEntry> Payback;  // The smallest amount first.

    void Fields(JsonFields& json);
    void AfterRead();

    bool HasStarted() const { return StartDeltaTime.Passed() && !EndDeltaTime.Passed(); }
    int CurrentPayback() const;  // In percent. Who has not reached the first step gets its part nevertheless.
    int64_t CashBack() const { return Amount * CurrentPayback() / 100; }  // The back end rounds down, too.

    std::string Picture(const std::string& name) const { return "images/sale/" + Type + "/" + name + ".png"; }
    std::string Title() const { return Text(HasStarted() ? "upper_title" : "inactive_title"); }
    bool HasTheme() const { return !Text("upper_title").empty(); }
    std::string Text(const std::string& name, const TextTokens& tokens = {}) const;  // Empty: the theme lacks it.
    Color FindColor(const std::string& name) const;  // Such a text, "#FFCC00". White when it makes no sense.
};

}  // namespace Verantis::Pavilo
