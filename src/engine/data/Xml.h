#pragma once

#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/data/EnumNames.h"
#include "engine/data/Text.h"

namespace pugi {
struct xml_node_struct;
}

namespace Engine {

// The message begins with source and line: "bank.xml:12: …".
class XmlError : public std::runtime_error {
    using std::runtime_error::runtime_error;
};

// An element of an XML document, cheap to copy; the document lives as long as any of its elements. A look-up that finds
// nothing gives an element that is false: test it before you use it. Only elements count as children.
//
//     const Xml layout = Xml::Parse(text, "bank.xml");
//     for (const Xml& button : layout.Children("Button")) Add(button.Attribute("text"), button.Number("width", 100));
class Xml {
public:
    Xml() = default;
    // The top-level element, which must have that name if one is given. The source is only named in messages.
    static Xml Parse(std::string_view text, std::string_view source = "XML text", std::string_view rootName = "");
    static Xml Create(std::string_view name);  // A new document with one element.

    explicit operator bool() const { return node != nullptr; }
    bool operator==(const Xml& other) const { return node == other.node; }

    std::string Name() const;  // Without namespace prefix.
    std::string Text() const;  // All text in it and in the elements below.

    bool Has(std::string_view attribute) const;
    std::string Attribute(std::string_view name, std::string_view otherwise = "") const;
    std::vector<std::pair<std::string, std::string>> Attributes() const;
    // These throw an XmlError when the attribute is there and is no number, flag ("true", "false", "1", "0") or member
    // of the enumeration, by name or number.
    double Number(std::string_view attribute, double otherwise = 0) const;
    int Whole(std::string_view attribute, int otherwise = 0) const;
    bool Flag(std::string_view attribute, bool otherwise = false) const;
    template <NamedEnum T>
    T Member(std::string_view attribute, T otherwise = {}) const {
        if (!Has(attribute)) return otherwise;
        const auto member = ParseEnum<T>(Attribute(attribute));
        if (!member) Fail(std::string(attribute) + "=\"" + Attribute(attribute) + "\" is not known");
        return *member;
    }

    Xml Child(std::string_view name) const;
    std::vector<Xml> Children(std::string_view name = "") const;  // Those of that name, or all; in order.
    Xml Select(const std::string& path) const;                    // The first that the XPath selects from here.
    std::vector<Xml> SelectAll(const std::string& path) const;
    // The first in the whole document; safe for values from outside, which have no place in an XPath.
    Xml FindInDocument(std::string_view name, std::string_view attribute, std::string_view value) const;

    void SetText(std::string_view text);  // In place of all content.
    void SetAttribute(std::string_view name, std::string_view value);
    template <class T>
        requires std::is_arithmetic_v<T> || std::is_enum_v<T>
    void SetAttribute(std::string_view name, T value) {  // Members of enumerations by their number.
        if constexpr (std::is_floating_point_v<T>) {
            SetAttribute(name, NumberText(value));
        } else {
            SetAttribute(name, std::to_string(static_cast<int64_t>(value)));
        }
    }
    Xml AddChild(std::string_view name);

    std::string Markup() const;         // This element in one line, as it was written but for white space.
    std::string ContentMarkup() const;  // The same without the element itself.
    std::string DocumentText(std::string_view lineEnd = "\n") const;  // The whole document, indented.

    int Line() const;  // Where it begins in the text that was parsed; 0 when it was added later.
    // Throws an XmlError that names source, line and element.
    [[noreturn]] void Fail(const std::string& problem) const;

private:
    struct Document;
    Xml(std::shared_ptr<Document> document, pugi::xml_node_struct* node) : document(std::move(document)), node(node) {}
    Xml Wrap(pugi::xml_node_struct* other) const { return other ? Xml(document, other) : Xml(); }

    std::shared_ptr<Document> document;
    pugi::xml_node_struct* node = nullptr;
};

}  // namespace Engine
