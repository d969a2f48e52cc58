#pragma once

#include <cstddef>
#include <initializer_list>
#include <unordered_map>
#include <utility>
#include <vector>

namespace Engine {

// A map that keeps the order in which its keys were first inserted.
//
//     for (const auto& [key, value] : map) …        if (const int* count = map.Find("lion")) …
template <class Key, class Value>
class OrderedMap {
public:
    using key_type = Key;
    using mapped_type = Value;
    using value_type = std::pair<Key, Value>;

    OrderedMap() = default;
    OrderedMap(std::initializer_list<value_type> entries) {
        for (const value_type& entry : entries) (*this)[entry.first] = entry.second;
    }

    Value& operator[](const Key& key) {
        const auto [place, isNew] = places.try_emplace(key, entries.size());
        if (isNew) entries.emplace_back(key, Value{});
        return entries[place->second].second;
    }
    const Value* Find(const Key& key) const {
        const auto place = places.find(key);
        return place == places.end() ? nullptr : &entries[place->second].second;
    }
    Value* Find(const Key& key) { return const_cast<Value*>(std::as_const(*this).Find(key)); }
    bool Contains(const Key& key) const { return places.contains(key); }

    // Keeps the order of the others, so it walks them all.
    bool Erase(const Key& key) {
        const auto place = places.find(key);
        if (place == places.end()) return false;
        const size_t index = place->second;
        places.erase(place);
        entries.erase(entries.begin() + static_cast<std::ptrdiff_t>(index));
        for (size_t i = index; i < entries.size(); ++i) places[entries[i].first] = i;
        return true;
    }
    void Clear() {
        entries.clear();
        places.clear();
    }

    size_t Size() const { return entries.size(); }
    bool Empty() const { return entries.empty(); }
    // Values may be changed through these, keys must not.
    auto begin() { return entries.begin(); }
    auto end() { return entries.end(); }
    auto begin() const { return entries.begin(); }
    auto end() const { return entries.end(); }
    bool operator==(const OrderedMap& other) const { return entries == other.entries; }

private:
    std::vector<value_type> entries;
    std::unordered_map<Key, size_t> places;
};

}  // namespace Engine
