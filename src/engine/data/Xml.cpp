/*
 * Wraps pugixml: an Xml pairs a node with the shared Document that owns it, so a node stays usable
 * while some Xml of its tree lives. Parse and Create make the trees, and the searching methods
 * hand out further elements through Wrap. The typed readers give the default for a missing
 * attribute but call Fail for one that is present and malformed. Fail names the source and line,
 * for which Parse notes where each line starts.
 */
#include "engine/data/Xml.h"

#include <algorithm>
#include <pugixml.hpp>
#include <sstream>

#include "engine/data/Text.h"

namespace Engine {

struct Xml::Document {
    pugi::xml_document xml;
    std::string source;
    std::vector<std::ptrdiff_t> lineStarts;

    int LineAt(std::ptrdiff_t offset) const {
        if (offset < 0) return 0;
        return static_cast<int>(std::ranges::upper_bound(lineStarts, offset) - lineStarts.begin());
    }
    std::string Place(int line) const { return source + ":" + std::to_string(line) + ": "; }
};

namespace {

// The library wants texts that end with a zero.
using Zero = std::string;

// "svg:path" gives "path". Without a colon, find gives npos and npos + 1 wraps to 0, so the whole
// name stays.
std::string_view LocalName(std::string_view name) { return name.substr(name.find(':') + 1); }

pugi::xml_node ElementOrNone(const pugi::xml_node& node) {
    return node.type() == pugi::node_element ? node : pugi::xml_node();
}

// An element's own value is empty, so what adds up here is the text and CDATA at any depth, in
// document order.
void AppendText(const pugi::xml_node& node, std::string& text) {
    for (const pugi::xml_node& child : node.children()) {
        text += child.value();
        AppendText(child, text);
    }
}

std::string MarkupOf(const pugi::xml_node& node) {
    std::ostringstream stream;
    node.print(stream, "", pugi::format_raw);
    return stream.str();
}

}  // namespace

Xml Xml::Parse(std::string_view text, std::string_view source, std::string_view rootName) {
    const auto document = std::make_shared<Document>();
    document->source = source;
    document->lineStarts.push_back(0);
    for (size_t end = text.find('\n'); end != std::string_view::npos; end = text.find('\n', end + 1)) {
        document->lineStarts.push_back(static_cast<std::ptrdiff_t>(end) + 1);
    }
    // pugixml copies the buffer, so the caller's text need not outlive the call.
    const pugi::xml_parse_result result =
        document->xml.load_buffer(text.data(), text.size(), pugi::parse_default, pugi::encoding_utf8);
    if (!result) throw XmlError(document->Place(document->LineAt(result.offset)) + result.description());

    Xml root(document, document->xml.document_element().internal_object());
    // pugixml itself accepts several elements at the top level, so a second one has to be looked
    // for here.
    const pugi::xml_node second = pugi::xml_node(root.node).next_sibling();
    if (second) root.Wrap(second.internal_object()).Fail("only one top-level element is allowed");
    if (!rootName.empty() && root.Name() != rootName) root.Fail("expected <" + std::string(rootName) + ">");
    return root;
}

Xml Xml::Create(std::string_view name) {
    const auto document = std::make_shared<Document>();
    return {document, document->xml.append_child(Zero(name).c_str()).internal_object()};
}

// Drops a namespace prefix, whereas Child, Children and FindInDocument compare the full name.
std::string Xml::Name() const { return std::string(LocalName(pugi::xml_node(node).name())); }

std::string Xml::Text() const {
    std::string text;
    AppendText(pugi::xml_node(node), text);
    return text;
}

bool Xml::Has(std::string_view attribute) const { return pugi::xml_node(node).attribute(Zero(attribute).c_str()); }

std::string Xml::Attribute(std::string_view name, std::string_view otherwise) const {
    const pugi::xml_attribute attribute = pugi::xml_node(node).attribute(Zero(name).c_str());
    // An attribute that is present but empty gives an empty text, not the default.
    return attribute ? attribute.value() : std::string(otherwise);
}

std::vector<std::pair<std::string, std::string>> Xml::Attributes() const {
    std::vector<std::pair<std::string, std::string>> attributes;
    for (const pugi::xml_attribute& attribute : pugi::xml_node(node).attributes()) {
        attributes.emplace_back(attribute.name(), attribute.value());
    }
    return attributes;
}

double Xml::Number(std::string_view attribute, double otherwise) const {
    if (!Has(attribute)) return otherwise;
    const std::string text = Attribute(attribute);
    const auto number = ParseNumber(text);
    if (!number) Fail(std::string(attribute) + "=\"" + text + "\" is no number");
    return *number;
}

int Xml::Whole(std::string_view attribute, int otherwise) const {
    if (!Has(attribute)) return otherwise;
    const std::string text = Attribute(attribute);
    const auto number = ParseWhole(text);
    // The cast shows whether the number fits an int: 4294967301 would turn into 5 and is refused.
    if (!number || static_cast<int>(*number) != *number) {
        Fail(std::string(attribute) + "=\"" + text + "\" is no whole number");
    }
    return static_cast<int>(*number);
}

bool Xml::Flag(std::string_view attribute, bool otherwise) const {
    if (!Has(attribute)) return otherwise;
    const std::string text = Attribute(attribute);
    // Unlike the numbers, flags are not trimmed: "TRUE" passes, "true" with a blank before it
    // fails.
    if (EqualIgnoringCase(text, "true") || text == "1") return true;
    if (!EqualIgnoringCase(text, "false") && text != "0") {
        Fail(std::string(attribute) + "=\"" + text + "\" is neither true nor false");
    }
    return false;
}

Xml Xml::Child(std::string_view name) const {
    return Wrap(pugi::xml_node(node).child(Zero(name).c_str()).internal_object());
}

std::vector<Xml> Xml::Children(std::string_view name) const {
    std::vector<Xml> children;
    for (const pugi::xml_node& child : pugi::xml_node(node).children()) {
        // The children of a node include its texts, which are skipped. An empty name wants all
        // elements.
        const bool wanted = ElementOrNone(child) && (name.empty() || name == child.name());
        if (wanted) children.push_back(Wrap(child.internal_object()));
    }
    return children;
}

Xml Xml::Select(const std::string& path) const {
    const std::vector<Xml> found = SelectAll(path);
    return found.empty() ? Xml() : found.front();
}

std::vector<Xml> Xml::SelectAll(const std::string& path) const {
    std::vector<Xml> elements;
    try {
        pugi::xpath_node_set found = pugi::xml_node(node).select_nodes(path.c_str());
        // XPath results come in no promised order. Sorting puts them in document order, on which
        // Select relies when it takes the first.
        found.sort();
        for (const pugi::xpath_node& match : found) {
            // Attributes and texts that the path matches are left out, so //@id gives an empty
            // list.
            if (ElementOrNone(match.node())) elements.push_back(Wrap(match.node().internal_object()));
        }
    } catch (const pugi::xpath_exception& error) {
        throw XmlError("\"" + path + "\" is no XPath: " + error.what());
    }
    return elements;
}

Xml Xml::FindInDocument(std::string_view name, std::string_view attribute, std::string_view value) const {
    if (!node) return {};
    const Zero attributeName(attribute);
    // Searches the whole tree from its top, depth first, not only below this element; the first
    // match is taken.
    const pugi::xml_node found = document->xml.find_node([&](const pugi::xml_node& candidate) {
        const pugi::xml_attribute present = candidate.attribute(attributeName.c_str());
        return name == candidate.name() && present && value == present.value();
    });
    return Wrap(found.internal_object());
}

void Xml::SetText(std::string_view text) {
    pugi::xml_node self(node);
    // Removes child elements too, not only the old text.
    self.remove_children();
    self.append_child(pugi::node_pcdata).set_value(Zero(text).c_str());
}

void Xml::SetAttribute(std::string_view name, std::string_view value) {
    pugi::xml_node self(node);
    pugi::xml_attribute attribute = self.attribute(Zero(name).c_str());
    // An attribute of that name is reused, so setting it twice leaves one with the later value.
    if (!attribute) attribute = self.append_attribute(Zero(name).c_str());
    attribute.set_value(Zero(value).c_str());
}

Xml Xml::AddChild(std::string_view name) {
    return Wrap(pugi::xml_node(node).append_child(Zero(name).c_str()).internal_object());
}

std::string Xml::Markup() const { return MarkupOf(pugi::xml_node(node)); }

// The markup of the children without the element's own tags around it; texts directly inside are
// included.
std::string Xml::ContentMarkup() const {
    std::string markup;
    for (const pugi::xml_node& child : pugi::xml_node(node).children()) markup += MarkupOf(child);
    return markup;
}

std::string Xml::DocumentText(std::string_view lineEnd) const {
    if (!node) return "";
    std::ostringstream stream;
    // Writes the whole document, whichever of its elements is asked, indented by two blanks.
    document->xml.save(stream, "  ", pugi::format_indent | pugi::format_no_declaration);
    // This also changes line breaks that stand inside texts.
    return lineEnd == "\n" ? stream.str() : Replace(stream.str(), "\n", lineEnd);
}

int Xml::Line() const { return node ? document->LineAt(pugi::xml_node(node).offset_debug()) : 0; }

// Always throws. Number and Whole count on that: they use the parsed value right after the check
// without testing it again.
void Xml::Fail(const std::string& problem) const {
    if (!node) throw XmlError("Missing element: " + problem);
    throw XmlError(document->Place(Line()) + "<" + Name() + ">: " + problem);
}

}  // namespace Engine
