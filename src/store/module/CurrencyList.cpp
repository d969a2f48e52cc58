/*
 * Looks up currency symbols and language tags in two constant tables that share one search
 * function. Both lookups compare codes exactly, so "eur" is not found although "EUR" is, and both
 * answer "missing" instead of failing. The tables are filled during static initialization, so
 * static initializers in other source files can't count on them being ready. Some symbols end with
 * a space or a direction mark, and these belong to the result: trimming or joining them carelessly
 * changes how a price reads. In UTF-8 many symbols take several bytes, three for the euro sign, so
 * the length of the string is not the number of characters.
 */
#include "store/module/CurrencyList.h"

#include <map>

namespace Tessaly {

namespace {

using Table = std::map<std::string, std::string>;

// Symbols in Arabic letters end with a mark that keeps what follows on its side.
const Table Currencies{{"AED", "د.إ.\u200F"},  {"AFN", "؋ "},          {"ALL", "Lek"},         {"AMD", "դր."},
                       {"ARS", "$"},           {"AUD", "$"},           {"AZN", "man."},        {"BAM", "KM"},
                       {"BDT", "৳"},           {"BGN", "лв."},         {"BHD", "د.ب.\u200F "}, {"BND", "$"},
                       {"BOB", "$b"},          {"BRL", "R$"},          {"BYR", "р."},          {"BZD", "BZ$"},
                       {"CAD", "$"},           {"CHF", "fr."},         {"CLP", "$"},           {"CNY", "¥"},
                       {"COP", "$"},           {"CRC", "₡"},           {"CSD", "Din."},        {"CZK", "Kč"},
                       {"DKK", "kr."},         {"DOP", "RD$"},         {"DZD", "DZD"},         {"EEK", "kr"},
                       {"EGP", "ج.م.\u200F "}, {"ETB", "ETB"},         {"EUR", "€"},           {"GBP", "£"},
                       {"GEL", "Lari"},        {"GTQ", "Q"},           {"HKD", "HK$"},         {"HNL", "L."},
                       {"HRK", "kn"},          {"HUF", "Ft"},          {"IDR", "Rp"},          {"ILS", "₪"},
                       {"INR", "रु"},           {"IQD", "د.ع.\u200F "}, {"IRR", "ريال\u200F "}, {"ISK", "kr."},
                       {"JMD", "J$"},          {"JOD", "د.ا.\u200F "}, {"JPY", "¥"},           {"KES", "S"},
                       {"KGS", "сом"},         {"KHR", "៛"},           {"KRW", "₩"},           {"KWD", "د.ك.\u200F "},
                       {"KZT", "Т"},           {"LAK", "₭"},           {"LBP", "ل.ل.\u200F "}, {"LKR", "රු."},
                       {"LTL", "Lt"},          {"LVL", "Ls"},          {"LYD", "د.ل.\u200F "}, {"MAD", "د.م.\u200F "},
                       {"MKD", "ден."},        {"MNT", "₮"},           {"MOP", "MOP"},         {"MVR", "ރ."},
                       {"MXN", "$"},           {"MYR", "RM"},          {"NIO", "N"},           {"NOK", "kr"},
                       {"NPR", "रु"},           {"NZD", "$"},           {"OMR", "ر.ع.\u200F "}, {"PAB", "B/."},
                       {"PEN", "S/."},         {"PHP", "PhP"},         {"PKR", "Rs"},          {"PLN", "zł"},
                       {"PYG", "Gs"},          {"QAR", "ر.ق.\u200F "}, {"RON", "lei"},         {"RSD", "Din."},
                       {"RUB", "р."},          {"RWF", "RWF"},         {"SAR", "ر.س.\u200F "}, {"SEK", "kr"},
                       {"SGD", "$"},           {"SYP", "ل.س.\u200F "}, {"THB", "฿"},           {"TJS", "т.р."},
                       {"TMT", "m."},          {"TND", "د.ت.\u200F "}, {"TRY", "TL"},          {"TTD", "TT$"},
                       {"TWD", "NT$"},         {"UAH", "₴"},           {"USD", "$"},           {"UYU", "$U"},
                       {"UZS", "so'm"},        {"VEF", "Bs. F."},      {"VND", "₫"},           {"XOF", "XOF"},
                       {"YER", "ر.ي.\u200F "}, {"ZAR", "R"},           {"ZWL", "Z$"}};

// Keyed by the abbreviations that Windows uses for languages, with a language and a country as the
// value. It must stay apart from the currencies because the same code can occur in both: "ARS" is
// "$" there and "ar-SY" here, "MKD" is "ден." there and "mk-MK" here. If a key is entered twice,
// the map keeps one entry and the compiler doesn't complain.
const Table Countries{
    {"AFK", "af-ZA"}, {"SQI", "sq-AL"}, {"ARG", "ar-DZ"}, {"ARH", "ar-BH"}, {"ARE", "ar-EG"}, {"ARI", "ar-IQ"},
    {"ARJ", "ar-JO"}, {"ARK", "ar-KW"}, {"ARB", "ar-LB"}, {"ARL", "ar-LY"}, {"ARM", "ar-MA"}, {"ARO", "ar-OM"},
    {"ARQ", "ar-QA"}, {"ARA", "ar-SA"}, {"ARS", "ar-SY"}, {"ART", "ar-TN"}, {"ARU", "ar-AE"}, {"ARY", "ar-YE"},
    {"EUQ", "eu-ES"}, {"BEL", "be-BY"}, {"BGR", "bg-BG"}, {"ZHH", "zh-HK"}, {"ZHI", "zh-SG"}, {"CHT", "zh-TW"},
    {"HRV", "hr-HR"}, {"CSY", "cs-CZ"}, {"DAN", "da-DK"}, {"NLB", "nl-BE"}, {"ENA", "en-AU"}, {"ENL", "en-BZ"},
    {"ENC", "en-CA"}, {"ENI", "en-IE"}, {"ENJ", "en-JM"}, {"ENZ", "en-NZ"}, {"ENS", "en-ZA"}, {"ENT", "en-TT"},
    {"ENG", "en-GB"}, {"ENU", "en-US"}, {"ETI", "et-EE"}, {"FOS", "fo-FO"}, {"FAR", "fa-IR"}, {"FIN", "fi-FI"},
    {"FRB", "fr-BE"}, {"FRC", "fr-CA"}, {"FRL", "fr-LU"}, {"FRS", "fr-CH"}, {"DEA", "de-AT"}, {"DEC", "de-LI"},
    {"DEL", "de-LU"}, {"DES", "de-CH"}, {"ELL", "el-GR"}, {"HEB", "he-IL"}, {"HIN", "hi-IN"}, {"HUN", "hu-HU"},
    {"ISL", "is-IS"}, {"ITS", "it-CH"}, {"JPN", "ja-JP"}, {"KOR", "ko-KR"}, {"LVI", "lv-LV"}, {"LTH", "lt-LT"},
    {"MKD", "mk-MK"}, {"PLK", "pl-PL"}, {"PTB", "pt-BR"}, {"ROM", "ro-RO"}, {"RUS", "ru-RU"}, {"SKY", "sk-SK"},
    {"SLV", "sl-SI"}, {"ESS", "es-AR"}, {"ESB", "es-BO"}, {"ESL", "es-CL"}, {"ESO", "es-CO"}, {"ESC", "es-CR"},
    {"ESD", "es-DO"}, {"ESF", "es-EC"}, {"ESE", "es-SV"}, {"ESG", "es-GT"}, {"ESH", "es-HN"}, {"ESM", "es-MX"},
    {"ESI", "es-NI"}, {"ESA", "es-PA"}, {"ESZ", "es-PY"}, {"ESR", "es-PE"}, {"ES", "es-PR"},  {"ESY", "es-UY"},
    {"ESV", "es-VE"}, {"SVF", "sv-FI"}, {"THA", "th-TH"}, {"TRK", "tr-TR"}, {"UKR", "uk-UA"}, {"URD", "ur-PK"},
    {"VIT", "vi-VN"}};

// Uses find because the table is constant and operator[] would have to insert what it doesn't
// find. The result is a copy that the caller may change. An empty code is no key in either table
// and so also gives "missing"; a caller that wants to show nothing for an unknown code has to
// compare with that word.
std::string Find(const Table& table, const std::string& code) {
    const auto found = table.find(code);
    return found == table.end() ? "missing" : found->second;
}

}  // namespace

// "CHF" gives "fr.". Several currencies share a sign, "USD" and "CAD" both give "$", so the symbol
// can't be turned back into a code.
std::string CurrencyList::GetSymbol(const std::string& isoCode) { return Find(Currencies, isoCode); }
// "DEA" gives "de-AT". Passing a tag such as "de-AT" itself gives "missing", since the search goes
// by key alone.
std::string CurrencyList::GetCountryCode(const std::string& isoCode) { return Find(Countries, isoCode); }

}  // namespace Tessaly
