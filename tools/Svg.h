#pragma once

#include <filesystem>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

namespace pugi {
class xml_document;
class xml_node;
}  // namespace pugi

// Drawings as text: what all that renders them has in common.
namespace Tools {

struct Picture;

std::vector<std::string> Words(const std::string& text);
std::vector<float> Numbers(const char* text);

// Throws std::runtime_error with the file's name.
void Load(pugi::xml_document& xml, const std::filesystem::path& file);
// With a viewBox, and with the definitions of ../shared at its end: where the drawing has an id of its own, that
// counts.
void LoadDrawing(pugi::xml_document& svg, const std::filesystem::path& file);
// Elements may belong to some variants and views only: data-only="female forward", data-except="baby".
void KeepOnly(pugi::xml_node parent, std::initializer_list<std::string_view> chosen);
// Fills a picture of that width and height. Throws std::runtime_error when the drawing is broken.
void Paint(const pugi::xml_document& drawing, Picture& picture);

}  // namespace Tools
