/*
 * Collects the XML files of a folder and turns them into templates when they are asked for. Reload
 * gathers the paths and reads the skin, Find has a LayoutReader build a layout, and File parses
 * single files. Their results stay in maps keyed by the file stem, which Reload empties together,
 * so the next request reads the files again.
 */
#include "engine/layout/Layouts.h"

#include <stdexcept>

#include "engine/data/Files.h"
#include "engine/layout/LayoutReader.h"

namespace Engine {

namespace {

std::string ReadText(const std::filesystem::path& path) {
    const auto text = ReadFile(path);
    if (!text) throw std::runtime_error(path.filename().string() + " can't be read");
    return *text;
}

}  // namespace

Layouts::Layouts(std::filesystem::path folder, bool samples) : folder(std::move(folder)), samples(samples) { Reload(); }

Layouts::~Layouts() = default;

void Layouts::Reload() {
    paths.clear();
    files.clear();
    layouts.clear();
    for (const std::filesystem::path& file : ListFiles(folder)) {
        if (file.extension() == ".xml") paths[file.stem().string()] = file;
    }
    // Made before the early return below: Find and Read dereference the skin, so a folder without
    // skin.xml needs an empty one.
    skin = std::make_unique<Skin>();
    // Taken out of the paths, so the skin is not listed among the layouts. The extracted node
    // still owns its path for the read below.
    const auto looks = paths.extract("skin");
    if (!looks) return;
    try {
        skin->Read(ReadLayoutElement(ReadText(looks.mapped()), "skin.xml"));
    } catch (const std::exception& error) {
        ReportLayoutProblem("", error.what());
    }
}

std::vector<std::string> Layouts::Names() const {
    std::vector<std::string> names;
    names.reserve(paths.size());
    for (const auto& [name, path] : paths) names.push_back(name);
    return names;
}

std::shared_ptr<const LayoutFile> Layouts::File(const std::string& name) {
    if (const auto known = files.find(name); known != files.end()) return known->second;
    std::shared_ptr<const LayoutFile> file;
    try {
        const std::filesystem::path& path = paths.at(name);
        file = std::make_shared<LayoutFile>(
            ReadLayoutFile(ReadText(path), path.lexically_relative(folder).generic_string()));
    } catch (const std::exception& error) {
        ReportLayoutProblem("", error.what());
    }
    // A null is kept too: a broken or unknown name is reported by the first call, and later ones
    // get the null from the map.
    return files[name] = file;
}

Template Layouts::Find(const std::string& name) {
    const auto known = layouts.find(name);
    if (known != layouts.end()) return known->second;
    // The right side is evaluated first, so a layout enters the map only after it has been read.
    return layouts[name] = Template(LayoutReader(*this, *skin, samples).Read({name, name, {}, {}}));
}

Template Layouts::Read(const std::string& element) {
    return Template(LayoutReader(*this, *skin, samples).Read(ReadLayoutElement(element, "text")));
}

std::vector<std::string> Layouts::Check() {
    LayoutCheck check;
    Reload();
    for (const std::string& name : Names()) Find(name);  // Now it is known which of them are pieces of others.
    if (Has("Screen")) check.Surround(Find("Screen"));
    for (const std::string& name : Names()) check.Build(Find(name), !pieces.contains(name));
    return check.Problems;
}

}  // namespace Engine
