#pragma once

#include <string>
#include <vector>

namespace Tessaly {

// The codes that web addresses use for languages. These go by their English names, as the device tells its own.
class LanguageHelper {
public:
    static std::string GetLanguageCode(const std::string& language);  // "DE"; "EN" for a language that is not known.
    // "de-DE": with the country whose habits count when nobody knows the player's own.
    static std::string GetDefaultCultureInfo(const std::string& language);
    static std::vector<std::string> GetAvailableLanguages();
    static std::vector<std::string> GetAvailableLanguageCodes();  // Several languages may share one.
};

// The pages of the house call some languages by the country.
class TessalyLanguageHelper {
public:
    static std::string GetLanguageCode(const std::string& language);
};

}  // namespace Tessaly
