#pragma once

#include <concepts>
#include <cstdint>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

namespace boost::json {
class value;
}

namespace Engine {

// A text that is no JSON, or a value that does not fit where it is read. The message names the place.
class JsonError : public std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Any JSON value, cheap to copy. Objects keep the order of their members.
//
//     const Json answer = Json::Parse(text);
//     if (answer["result"]["exception"]["forceRestart"].Flag()) …       // What is missing reads as null.
//     Json request = Json::Object({{"method", "getBalance"}, {"id", 7}, {"params", Json::List({1, "a", nullptr})}});
//     request.Set("resend", true);  request.Text();                     // {"method":"getBalance","id":7,…
class Json {
public:
    enum class Type { Null, Flag, Whole, Number, Text, List, Object };
    using Member = std::pair<std::string, Json>;

    Json() = default;
    Json(std::nullptr_t) {}
    template <std::integral T>
    Json(T value) : Json(Scalar{}, std::conditional_t<std::is_same_v<T, bool>, bool, int64_t>(value)) {}
    Json(std::floating_point auto number) : Json(Scalar{}, static_cast<double>(number)) {}
    Json(std::string_view text);
    Json(const std::string& text) : Json(std::string_view(text)) {}
    Json(const char* text) : Json(std::string_view(text)) {}

    static Json Parse(std::string_view text);  // Throws JsonError.
    static Json Object(const std::vector<Member>& members = {});
    static Json List(const std::vector<Json>& items = {});

    Type GetType() const;
    bool IsNull() const { return GetType() == Type::Null; }
    bool IsList() const { return GetType() == Type::List; }
    bool IsObject() const { return GetType() == Type::Object; }
    explicit operator bool() const { return !IsNull(); }

    // Tolerant reading: a numeric text counts as its number; what does not fit gives the default.
    bool Flag() const;  // true, 1 or "1"
    int64_t Whole(int64_t otherwise = 0) const;
    double Number(double otherwise = 0) const;
    // A text as it is, a number's digits, nothing for null; all else as compact JSON.
    std::string Text() const;
    // Any type that a record's member can have; needs JsonRecord.h. Throws JsonError for what doesn't fit.
    template <class T>
    T As() const;
    std::string Compact() const;
    std::string Indented() const;  // Two blanks a level.

    bool Has(std::string_view key) const;
    Json operator[](std::string_view key) const;
    Json operator[](const char* key) const { return (*this)[std::string_view(key)]; }
    Json operator[](std::integral auto index) const { return At(static_cast<size_t>(index)); }
    size_t Size() const;                  // Of a list or object; 0 for all else.
    std::vector<Json> Items() const;      // Of a list, or the values of an object.
    std::vector<Member> Members() const;  // Of an object.

    // These change this value only, no copy made before. Null becomes an object or a list first.
    Json& Set(std::string_view key, const Json& value);
    Json& Append(const Json& value);
    Json& Remove(std::string_view key);

    bool operator==(const Json& other) const;

private:
    friend class JsonSource;
    struct Scalar {};
    Json(Scalar, bool flag);
    Json(Scalar, int64_t number);
    Json(Scalar, double number);
    explicit Json(std::shared_ptr<boost::json::value> node) : node(std::move(node)) {}
    static Json Copy(const boost::json::value& value);
    Json At(size_t index) const;
    const boost::json::value& Value() const;
    boost::json::value& Changeable();

    // A part of a larger value shares the whole: it lives as long as any of its parts.
    std::shared_ptr<boost::json::value> node;
};

}  // namespace Engine
