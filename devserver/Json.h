#pragma once

#include <algorithm>
#include <boost/json.hpp>
#include <cstdint>
#include <string>
#include <string_view>

namespace DevServer {

using Json = boost::json::value;
using JsonObject = boost::json::object;
using JsonList = boost::json::array;

// Reading forgives: what is missing or of another kind is 0, "", false or empty; a numeric text counts as its number.
int64_t Whole(const Json& value);
double Number(const Json& value);
std::string Text(const Json& value);
bool Flag(const Json& value);
const Json& Member(const JsonObject& object, std::string_view key);  // Null when missing.
const JsonList& ReadList(const JsonObject& object, std::string_view key);
inline int64_t Whole(const JsonObject& object, std::string_view key) { return Whole(Member(object, key)); }
inline double Number(const JsonObject& object, std::string_view key) { return Number(Member(object, key)); }
inline std::string Text(const JsonObject& object, std::string_view key) { return Text(Member(object, key)); }
inline bool Flag(const JsonObject& object, std::string_view key) { return Flag(Member(object, key)); }

// Parts of a state that can be changed; they are made when missing. A reference lasts until its parent gets another
// member; those of a whole tree stay where they are.
JsonObject& Object(JsonObject& parent, std::string_view key);
JsonList& List(JsonObject& parent, std::string_view key);

// The object of a list whose member `key` has this value; null when there is none.
JsonObject* Find(JsonList& list, std::string_view key, const Json& value);
bool Remove(JsonList& list, std::string_view key, const Json& value);  // False when there was none.
template <class Predicate>
void RemoveIf(JsonList& list, Predicate predicate) {
    list.erase(std::remove_if(list.begin(), list.end(), predicate), list.end());
}

}  // namespace DevServer
