#include "engine/data/Json.h"

#include <boost/json.hpp>
#include <cmath>

#include "engine/data/JsonRecord.h"
#include "engine/data/Text.h"

namespace Engine {

namespace {

constexpr size_t DeepestNesting = 100;

// All values of a text lie in one pool, which makes them quick to build and to free.
struct Document {
    explicit Document(size_t size) : pool(size), root(&pool) {}
    boost::json::monotonic_resource pool;
    boost::json::value root;
};

const boost::json::value& NullValue() {
    static const boost::json::value value;
    return value;
}

// As records are read: the key that matches exactly, else one that differs in case.
boost::json::object::iterator FindMember(boost::json::object& object, std::string_view key) {
    const auto exact = object.find(key);
    if (exact != object.end()) return exact;
    return std::ranges::find_if(object, [key](const auto& member) { return EqualIgnoringCase(member.key(), key); });
}

void BreakLine(std::string& text, int level) {
    if (level >= 0) text.append(1, '\n').append(static_cast<size_t>(level) * 2, ' ');
}

// A level below 0 writes everything into one line.
void Write(std::string& text, const boost::json::value& value, int level);

void WriteItems(std::string& text, const boost::json::array& list, int level) {
    const int inner = level < 0 ? level : level + 1;
    for (const boost::json::value& item : list) {
        text += &item == &list.front() ? '[' : ',';
        BreakLine(text, inner);
        Write(text, item, inner);
    }
    if (list.empty()) text += '[';
    if (!list.empty()) BreakLine(text, level);
    text += ']';
}

void WriteMembers(std::string& text, const boost::json::object& object, int level) {
    const int inner = level < 0 ? level : level + 1;
    for (const auto& member : object) {
        text += &member == object.begin() ? '{' : ',';
        BreakLine(text, inner);
        JsonText::Append(text, std::string_view(member.key()));
        text += level < 0 ? ":" : ": ";
        Write(text, member.value(), inner);
    }
    if (object.empty()) text += '{';
    if (!object.empty()) BreakLine(text, level);
    text += '}';
}

void Write(std::string& text, const boost::json::value& value, int level) {
    switch (value.kind()) {
        case boost::json::kind::null:
            text += "null";
            break;
        case boost::json::kind::bool_:
            JsonText::Append(text, value.get_bool());
            break;
        case boost::json::kind::int64:
            JsonText::Append(text, int64_t(value.get_int64()));
            break;
        case boost::json::kind::uint64:
            JsonText::Append(text, uint64_t(value.get_uint64()));
            break;
        case boost::json::kind::double_:
            JsonText::Append(text, value.get_double());
            break;
        case boost::json::kind::string:
            JsonText::Append(text, std::string_view(value.get_string()));
            break;
        case boost::json::kind::array:
            WriteItems(text, value.get_array(), level);
            break;
        case boost::json::kind::object:
            WriteMembers(text, value.get_object(), level);
            break;
    }
}

template <class T>
void AppendDecimal(std::string& text, T number) {
    if (!std::isfinite(number)) {
        text += "null";
        return;
    }
    const std::string digits = NumberText(number);
    text += digits;
    if (digits.find_first_of(".e") == std::string::npos) text += ".0";  // It stays a decimal number for the reader.
}

}  // namespace

namespace JsonText {

void Append(std::string& text, bool flag) { text += flag ? "true" : "false"; }
void Append(std::string& text, int64_t number) { text += std::to_string(number); }
void Append(std::string& text, uint64_t number) { text += std::to_string(number); }
void Append(std::string& text, double number) { AppendDecimal(text, number); }
void Append(std::string& text, float number) { AppendDecimal(text, number); }
void Append(std::string& text, std::string_view value) {
    text += boost::json::serialize(boost::json::string_view(value));
}
void Append(std::string& text, const Json& value) { text += value.Compact(); }

}  // namespace JsonText

Json::Json(Scalar, bool flag) : node(std::make_shared<boost::json::value>(flag)) {}
Json::Json(Scalar, int64_t number) : node(std::make_shared<boost::json::value>(number)) {}
Json::Json(Scalar, double number) : node(std::make_shared<boost::json::value>(number)) {}
Json::Json(std::string_view text) : node(std::make_shared<boost::json::value>(boost::json::string_view(text))) {}

Json Json::Parse(std::string_view text) {
    const auto document = std::make_shared<Document>(std::max<size_t>(text.size(), 256));
    boost::json::parse_options options;
    options.max_depth = DeepestNesting;
    boost::json::parser parser({}, options);
    parser.reset(&document->pool);
    boost::system::error_code error;
    const size_t read = parser.write_some(text.data(), text.size(), error);
    if (!error && read < text.size()) error = boost::json::error::extra_data;
    if (error) throw JsonError("No JSON at character " + std::to_string(read) + ": " + error.message());
    document->root = parser.release();
    return Json(std::shared_ptr<boost::json::value>(document, &document->root));
}

Json Json::Object(const std::vector<Member>& members) {
    Json object(std::make_shared<boost::json::value>(boost::json::object()));
    for (const auto& [key, value] : members) object.Set(key, value);
    return object;
}

Json Json::List(const std::vector<Json>& items) {
    Json list(std::make_shared<boost::json::value>(boost::json::array()));
    for (const Json& item : items) list.Append(item);
    return list;
}

const boost::json::value& Json::Value() const { return node ? *node : NullValue(); }

Json::Type Json::GetType() const {
    switch (Value().kind()) {
        case boost::json::kind::null:
            return Type::Null;
        case boost::json::kind::bool_:
            return Type::Flag;
        case boost::json::kind::int64:
        case boost::json::kind::uint64:
            return Type::Whole;
        case boost::json::kind::double_:
            return Type::Number;
        case boost::json::kind::string:
            return Type::Text;
        case boost::json::kind::array:
            return Type::List;
        case boost::json::kind::object:
            return Type::Object;
    }
    return Type::Null;
}

bool Json::Flag() const {
    const boost::json::value& value = Value();
    return value.is_bool() ? value.get_bool() : !value.is_double() && Text() == "1";
}

int64_t Json::Whole(int64_t otherwise) const {
    const boost::json::value& value = Value();
    if (value.is_int64()) return value.get_int64();
    if (value.is_string()) return ParseWhole(value.get_string()).value_or(otherwise);
    const bool fits = value.is_double() && std::abs(value.get_double()) < 9e18;
    return fits ? static_cast<int64_t>(std::nearbyint(value.get_double())) : otherwise;
}

double Json::Number(double otherwise) const {
    const boost::json::value& value = Value();
    if (value.is_string()) return ParseNumber(value.get_string()).value_or(otherwise);
    return value.is_number() ? value.to_number<double>() : otherwise;
}

std::string Json::Text() const {
    const boost::json::value& value = Value();
    if (value.is_null()) return "";
    if (value.is_string()) return std::string(value.get_string());
    return value.is_double() ? NumberText(value.get_double()) : Compact();
}

std::string Json::Compact() const {
    std::string text;
    Write(text, Value(), -1);
    return text;
}

std::string Json::Indented() const {
    std::string text;
    Write(text, Value(), 0);
    return text;
}

bool Json::Has(std::string_view key) const {
    return IsObject() && FindMember(node->get_object(), key) != node->get_object().end();
}

Json Json::operator[](std::string_view key) const {
    if (!IsObject()) return {};
    const auto found = FindMember(node->get_object(), key);
    const bool exists = found != node->get_object().end();
    return exists ? Json(std::shared_ptr<boost::json::value>(node, &found->value())) : Json();
}

Json Json::At(size_t index) const {
    const bool exists = IsList() && index < Size();
    return exists ? Json(std::shared_ptr<boost::json::value>(node, &node->get_array()[index])) : Json();
}

size_t Json::Size() const {
    const boost::json::value& value = Value();
    if (value.is_array()) return value.get_array().size();
    return value.is_object() ? value.get_object().size() : 0;
}

std::vector<Json> Json::Items() const {
    std::vector<Json> items;
    items.reserve(Size());
    if (IsList()) {
        for (size_t i = 0; i < Size(); ++i) items.push_back(At(i));
    } else {
        for (Member& member : Members()) items.push_back(std::move(member.second));
    }
    return items;
}

std::vector<Json::Member> Json::Members() const {
    std::vector<Member> members;
    if (!IsObject()) return members;
    for (auto& member : node->get_object()) {
        members.emplace_back(member.key(), Json(std::shared_ptr<boost::json::value>(node, &member.value())));
    }
    return members;
}

Json Json::Copy(const boost::json::value& value) {
    // Without its own storage the copy would lie in the pool of the original.
    return Json(std::make_shared<boost::json::value>(value, boost::json::storage_ptr()));
}

boost::json::value& Json::Changeable() {
    if (node.use_count() != 1) *this = Copy(Value());
    return *node;
}

Json& Json::Set(std::string_view key, const Json& value) {
    boost::json::value& self = Changeable();
    if (self.is_null()) self.emplace_object();
    if (!self.is_object()) throw JsonError("Only an object has members, not " + Compact());
    self.get_object()[key] = value.Value();
    return *this;
}

Json& Json::Append(const Json& value) {
    boost::json::value& self = Changeable();
    if (self.is_null()) self.emplace_array();
    if (!self.is_array()) throw JsonError("Only a list has items, not " + Compact());
    self.get_array().push_back(value.Value());
    return *this;
}

Json& Json::Remove(std::string_view key) {
    if (!Has(key)) return *this;
    // Object::erase would move the last member into the gap.
    boost::json::object& object = Changeable().get_object();
    object.stable_erase(FindMember(object, key));
    return *this;
}

bool Json::operator==(const Json& other) const { return Value() == other.Value(); }

}  // namespace Engine
