#include "services/languages/LanguageHelper.h"

#include <algorithm>
#include <array>
#include <string_view>

namespace Tessaly {

namespace {

struct Language {
    std::string_view name, code;
};

constexpr std::array Languages{
    Language{"Afrikaans", "AF"},
    Language{"Arabic", "AR"},
    Language{"Basque", "EU"},
    Language{"Belarusian", "BY"},
    Language{"Bulgarian", "BG"},
    Language{"Catalan", "CA"},
    Language{"Chinese", "ZH"},
    Language{"Czech", "CS"},
    Language{"Danish", "DA"},
    Language{"Dutch", "NL"},
    Language{"English", "EN"},
    Language{"Estonian", "ET"},
    Language{"Faroese", "FO"},
    Language{"Finnish", "FI"},
    Language{"French", "FR"},
    Language{"German", "DE"},
    Language{"Greek", "EL"},
    Language{"Hebrew", "IW"},
    Language{"Hungarian", "HU"},
    Language{"Icelandic", "IS"},
    Language{"Indonesian", "IN"},
    Language{"Italian", "IT"},
    Language{"Japanese", "JA"},
    Language{"Korean", "KO"},
    Language{"Latvian", "LV"},
    Language{"Lithuanian", "LT"},
    Language{"Norwegian", "NO"},
    Language{"Polish", "PL"},
    Language{"Portuguese", "PT"},
    Language{"Romanian", "RO"},
    Language{"Russian", "RU"},
    Language{"SerboCroatian", "HR"},
    Language{"Slovak", "SK"},
    Language{"Slovenian", "SL"},
    Language{"Spanish", "ES"},
    Language{"Swedish", "SV"},
    Language{"Thai", "TH"},
    Language{"Turkish", "TR"},
    Language{"Ukrainian", "UK"},
    Language{"Vietnamese", "VI"},
    Language{"ChineseSimplified", "ZH"},
    Language{"ChineseTraditional", "ZH"},
    Language{"Unknown", "EN"},
};

constexpr std::array OwnCodes{
    Language{"Czech", "CZ"},      Language{"Danish", "DK"},  Language{"Greek", "GR"},
    Language{"Portuguese", "BR"}, Language{"Swedish", "SE"}, Language{"Vietnamese", "VN"},
};

std::string FindCode(const auto& languages, std::string_view name, const std::string& otherwise) {
    const auto found = std::ranges::find(languages, name, &Language::name);
    return found == languages.end() ? otherwise : std::string(found->code);
}

std::vector<std::string> ListOf(std::string_view Language::*member) {
    std::vector<std::string> list;
    for (const Language& language : Languages) list.emplace_back(language.*member);
    return list;
}

}  // namespace

std::string LanguageHelper::GetLanguageCode(const std::string& language) { return FindCode(Languages, language, "EN"); }
std::vector<std::string> LanguageHelper::GetAvailableLanguages() { return ListOf(&Language::name); }
std::vector<std::string> LanguageHelper::GetAvailableLanguageCodes() { return ListOf(&Language::code); }

std::string TessalyLanguageHelper::GetLanguageCode(const std::string& language) {
    return FindCode(OwnCodes, language, LanguageHelper::GetLanguageCode(language));
}

}  // namespace Tessaly
