/*
 * Looks texts up in the registered ILocalization. While none is registered, Get gives back the key
 * itself and Has denies having it.
 */
#include "backend/ILocalization.h"

#include "core/ServiceLocator.h"

namespace Verantis::Core {

std::string Loca::Get(const std::string& key, const TextTokens& tokens) {
    const ILocalization* texts = ServiceLocator::Get<ILocalization>();
    return texts ? texts->GetString(key, tokens) : key;
}

bool Loca::Has(const std::string& key) {
    const ILocalization* texts = ServiceLocator::Get<ILocalization>();
    return texts && texts->HasKey(key);
}

}  // namespace Verantis::Core
