/*
 * Keeps the text of an XML file beside its parsed document, so that a byte offset from the parser
 * or from a node becomes a path and line in an error.
 */
#include "tools/Xml.h"

#include <algorithm>
#include <pugixml.hpp>

#include "tools/Files.h"

namespace Tools {

XmlFile::XmlFile(const std::filesystem::path& path)
    : path(path), text(ReadFile(path)), document(std::make_unique<pugi::xml_document>()) {
    const pugi::xml_parse_result result = document->load_buffer(text.data(), text.size());
    if (!result) throw std::runtime_error(PlaceAt(result.offset) + ": " + result.description());
}

XmlFile::~XmlFile() = default;
XmlFile::XmlFile(XmlFile&&) noexcept = default;

pugi::xml_node XmlFile::Root() const { return document->document_element(); }

std::string XmlFile::Place(const pugi::xml_node& node) const { return PlaceAt(node.offset_debug()); }

std::runtime_error XmlFile::Error(const pugi::xml_node& node, const std::string& message) const {
    return std::runtime_error(Place(node) + ": " + message);
}

std::string XmlFile::PlaceAt(ptrdiff_t offset) const {
    const auto end = text.begin() + std::clamp<ptrdiff_t>(offset, 0, static_cast<ptrdiff_t>(text.size()));
    return path.string() + ":" + std::to_string(std::count(text.begin(), end, '\n') + 1);
}

}  // namespace Tools
