#pragma once

#include <filesystem>
#include <memory>
#include <stdexcept>
#include <string>

namespace pugi {
class xml_document;
class xml_node;
}  // namespace pugi

namespace Tools {

// A source file in XML whose errors name the file and the line.
class XmlFile {
public:
    explicit XmlFile(const std::filesystem::path& path);
    ~XmlFile();
    XmlFile(XmlFile&&) noexcept;

    pugi::xml_node Root() const;
    std::string Place(const pugi::xml_node& node) const;  // "content/sounds/coins.xml:12"
    std::runtime_error Error(const pugi::xml_node& node, const std::string& message) const;

private:
    std::string PlaceAt(ptrdiff_t offset) const;

    std::filesystem::path path;
    std::string text;
    std::unique_ptr<pugi::xml_document> document;
};

}  // namespace Tools
