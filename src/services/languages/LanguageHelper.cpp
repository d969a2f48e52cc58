/*
 * Translates English language names into short codes and culture names by looking them up in
 * constant tables. Find does the search for both helpers and ListOf copies out one column; a
 * pointer to member tells them which. The helper for the house's pages looks into its own small
 * table first and otherwise takes the answer of the general one.
 */
#include "services/languages/LanguageHelper.h"

#include <algorithm>
#include <array>
#include <string_view>

namespace Tessaly {

namespace {

struct Language {
    // The culture may be left out, as OwnCodes does, where only the code is read.
    std::string_view name, code, culture = {};
};

// Names must stay unique, since a search stops at the first match. Codes may repeat: the three
// Chinese entries all have "ZH" and differ only in name and culture.
constexpr std::array Languages{
    Language{"Afrikaans", "AF", "af-ZA"},
    Language{"Arabic", "AR", "ar-SA"},
    Language{"Basque", "EU", "eu-ES"},
    Language{"Belarusian", "BY", "be-BY"},
    Language{"Bulgarian", "BG", "bg-BG"},
    Language{"Catalan", "CA", "ca-ES"},
    Language{"Chinese", "ZH", "zh-CN"},
    Language{"Czech", "CS", "cs-CZ"},
    Language{"Danish", "DA", "da-DK"},
    Language{"Dutch", "NL", "nl-NL"},
    Language{"English", "EN", "en-US"},
    Language{"Estonian", "ET", "et-EE"},
    Language{"Faroese", "FO", "fo-FO"},
    Language{"Finnish", "FI", "fi-FI"},
    Language{"French", "FR", "fr-FR"},
    Language{"German", "DE", "de-DE"},
    Language{"Greek", "EL", "el-GR"},
    Language{"Hebrew", "IW", "he-IL"},
    Language{"Hungarian", "HU", "hu-HU"},
    Language{"Icelandic", "IS", "is-IS"},
    Language{"Indonesian", "IN", "id-ID"},
    Language{"Italian", "IT", "it-IT"},
    Language{"Japanese", "JA", "ja-JP"},
    Language{"Korean", "KO", "ko-KR"},
    Language{"Latvian", "LV", "lv-LV"},
    Language{"Lithuanian", "LT", "lt-LT"},
    Language{"Norwegian", "NO", "nb-NO"},
    Language{"Polish", "PL", "pl-PL"},
    Language{"Portuguese", "PT", "pt-PT"},
    Language{"Romanian", "RO", "ro-RO"},
    Language{"Russian", "RU", "ru-RU"},
    Language{"SerboCroatian", "HR", "hr-HR"},
    Language{"Slovak", "SK", "sk-SK"},
    Language{"Slovenian", "SL", "sl-SI"},
    Language{"Spanish", "ES", "es-ES"},
    Language{"Swedish", "SV", "sv-SE"},
    Language{"Thai", "TH", "th-TH"},
    Language{"Turkish", "TR", "tr-TR"},
    Language{"Ukrainian", "UK", "uk-UA"},
    Language{"Vietnamese", "VI", "vi-VN"},
    Language{"ChineseSimplified", "ZH", "zh-CN"},
    Language{"ChineseTraditional", "ZH", "zh-TW"},
    Language{"Unknown", "EN", "en-US"},
};

constexpr std::array OwnCodes{
    Language{"Czech", "CZ"},      Language{"Danish", "DK"},  Language{"Greek", "GR"},
    Language{"Portuguese", "BR"}, Language{"Swedish", "SE"}, Language{"Vietnamese", "VN"},
};

// The name must match exactly, upper and lower case included: "German" is found, "german" yields
// the value given as otherwise.
std::string Find(const auto& languages, std::string_view name, std::string_view Language::*member,
                 const std::string& otherwise) {
    const auto found = std::ranges::find(languages, name, &Language::name);
    return found == languages.end() ? otherwise : std::string((*found).*member);
}

// Keeps the order of the table, so the same index in the list of names and the list of codes means
// the same language.
std::vector<std::string> ListOf(std::string_view Language::*member) {
    std::vector<std::string> list;
    for (const Language& language : Languages) list.emplace_back(language.*member);
    return list;
}

}  // namespace

std::string LanguageHelper::GetLanguageCode(const std::string& language) {
    return Find(Languages, language, &Language::code, "EN");
}
std::string LanguageHelper::GetDefaultCultureInfo(const std::string& language) {
    return Find(Languages, language, &Language::culture, "en-US");
}
std::vector<std::string> LanguageHelper::GetAvailableLanguages() { return ListOf(&Language::name); }
std::vector<std::string> LanguageHelper::GetAvailableLanguageCodes() { return ListOf(&Language::code); }

std::string TessalyLanguageHelper::GetLanguageCode(const std::string& language) {
    // The general code is worked out first and serves as the fallback. "Danish" gives "DK" in
    // place of "DA", "German" is not in OwnCodes and stays "DE", and an unlisted name ends as
    // "EN".
    return Find(OwnCodes, language, &Language::code, LanguageHelper::GetLanguageCode(language));
}

}  // namespace Tessaly
