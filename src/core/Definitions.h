#pragma once

#include <stdexcept>
#include <string>
#include <vector>

#include "core/Namespace.h"
#include "engine/data/OrderedMap.h"

namespace Verantis::Core {

// The base of every repository: values by key, in the order in which the keys came.
template <class TKey, class TValue>
class Definitions {
public:
    // Replaces an earlier one.
    void AddDefinition(const TKey& key, TValue value) { definitions[key] = std::move(value); }
    bool Contains(const TKey& key) const { return definitions.Contains(key); }

    // Throws std::out_of_range for a missing key.
    const TValue& GetEntry(const TKey& key) const {
        if (const TValue* value = definitions.Find(key)) return *value;
        throw std::out_of_range("Key " + TextOf(key) + " not found");
    }
    std::vector<TKey> GetKeys() const {
        std::vector<TKey> keys;
        for (const auto& [key, value] : definitions) keys.push_back(key);
        return keys;
    }
    std::vector<TValue> GetEntries() const {
        std::vector<TValue> values;
        for (const auto& [key, value] : definitions) values.push_back(value);
        return values;
    }

private:
    static std::string TextOf(const std::string& key) { return key; }
    static std::string TextOf(int key) { return std::to_string(key); }

    OrderedMap<TKey, TValue> definitions;
};

}  // namespace Verantis::Core
