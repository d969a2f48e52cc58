#pragma once

#include <string>

namespace Tessaly {

// Codes of currencies and languages, for people. What is not known reads "missing".
struct CurrencyList {
    static std::string GetSymbol(const std::string& isoCode);       // "EUR": "€"
    static std::string GetCountryCode(const std::string& isoCode);  // "ENU", as Windows names languages: "en-US"
};

}  // namespace Tessaly
