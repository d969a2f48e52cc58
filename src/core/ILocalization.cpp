#include "core/ILocalization.h"

#include <unordered_set>

#include "core/ServiceLocator.h"
#include "engine/app/Application.h"
#include "engine/data/Text.h"

namespace Verantis::Core {

namespace {

void ReplaceAll(std::string& text, const std::string& placeholder, const std::string& value) {
    for (size_t found = text.find(placeholder); found != std::string::npos;
         found = text.find(placeholder, found + value.size())) {
        text.replace(found, placeholder.size(), value);
    }
}

}  // namespace

const std::string& Loca::Get(const std::string& key) {
    const ILocalization* texts = ServiceLocator::Get<ILocalization>();
    return texts ? texts->GetString(key) : KeyAsText(key);
}

std::string Loca::Get(const std::string& key, const TextTokens& tokens) { return ReplaceTokens(Get(key), tokens); }

bool Loca::Has(const std::string& key) {
    const ILocalization* texts = ServiceLocator::Get<ILocalization>();
    return texts && texts->HasKey(key);
}

std::string Loca::LanguageFor(const std::string& wanted) {
    const Platform& device = Application::Current().Device;
    const std::string_view chosen = device.Kind == DeviceKind::Phone ? "" : Trim(wanted);
    return chosen.empty() ? device.SystemLanguage : std::string(chosen);
}

std::string ReplaceTokens(std::string text, const TextTokens& tokens) {
    if (text.find_first_of("$[%") == std::string::npos) return text;
    for (const auto& [name, value] : tokens) {
        ReplaceAll(text, "$" + name, value);
        ReplaceAll(text, "[" + name + "]", value);
        ReplaceAll(text, "%%" + name + "%%", value);
    }
    return text;
}

const std::string& KeyAsText(std::string_view key) {
    static std::unordered_set<std::string> keys;
    return *keys.emplace(Trim(key)).first;
}

}  // namespace Verantis::Core
