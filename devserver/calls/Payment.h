#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "devserver/Calls.h"

namespace DevServer {

enum class Currency { Coins, Premium };
inline Currency CurrencyNamed(std::string_view name) { return name == "premium" ? Currency::Premium : Currency::Coins; }

int64_t& Money(Request& request, Currency currency);
JsonObject Balance(Request& request);  // As clients read it.

// Takes the price of a purchase. Who lacks the money or the level gets the answer that clients expect, and the
// handler ends: call it before anything else.
void Pay(Request& request, Currency currency, int64_t price, int64_t level = 0);
void Pay(Request& request, const std::string& buyOption, int64_t amount = 1);  // Of data/buy-options.json.

// Hears of all that players pay. What it notes is forgotten again when the purchase fails.
//
//     static const PaymentWatch knownCashback([](Request& request, Currency currency, int64_t price) { … });
struct PaymentWatch {
    using Note = void (*)(Request& request, Currency currency, int64_t price);
    explicit PaymentWatch(Note note) { All().push_back(note); }
    static std::vector<Note>& All() {
        static std::vector<Note> all;
        return all;
    }
};

// The answer of a purchase that went well: result, new balance, and what was bought.
JsonObject Bought(Request& request, const Json& data = nullptr);
// Ends a purchase that the rules don't allow; the client shows the text.
[[noreturn]] void RefusePurchase(const std::string& text);

}  // namespace DevServer
