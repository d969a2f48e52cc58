#pragma once

#include <algorithm>
#include <functional>
#include <initializer_list>

namespace Engine {

// Whether a list has such an element, or one with such a member: Contains(letters, id, &Letter::Id).
template <class List, class Value, class Projection = std::identity>
bool Contains(const List& list, const Value& value, Projection projection = {}) {
    return std::ranges::find(list, value, projection) != std::ranges::end(list);
}
template <class Element, class Value>
bool Contains(std::initializer_list<Element> list, const Value& value) {
    return std::ranges::find(list, value) != list.end();
}

}  // namespace Engine
