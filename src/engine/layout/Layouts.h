#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "engine/layout/Template.h"

namespace Engine {

struct LayoutFile;
class Skin;

// The layout files of a folder, each under its name without folder and ending. docs/layouts.md teaches the format.
class Layouts {
public:
    // With samples every layout shows itself without a game: attributes like sample-text="12,500" count instead of the
    // plain ones, templates are there as often as samples="6" says, and views stay away.
    explicit Layouts(std::filesystem::path folder, bool samples = false);
    Layouts(const Layouts&) = delete;
    ~Layouts();

    // Read when first asked for. What is broken shows as a placeholder and is logged once with file and line.
    Template Find(const std::string& name);
    // The same from a text, for code that makes its widgets itself: Read("<Label style='number'/>").
    Template Read(const std::string& element);
    bool Has(const std::string& name) const { return paths.contains(name); }
    std::vector<std::string> Names() const;
    void Reload();  // Reads the folder anew: what is built already stays.

    // Builds every layout with all its templates for a try, and returns everything that is wrong: with file and line.
    std::vector<std::string> Check();

private:
    friend class LayoutReader;
    std::shared_ptr<const LayoutFile> File(const std::string& name);  // Null when it is broken.

    std::filesystem::path folder;
    std::map<std::string, std::filesystem::path> paths;
    std::map<std::string, std::shared_ptr<const LayoutFile>> files;
    std::map<std::string, Template> layouts;
    std::set<std::string> pieces;  // Used inside other layouts.
    std::unique_ptr<Skin> skin;
    bool samples;
};

}  // namespace Engine
