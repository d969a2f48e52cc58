#pragma once

#include <filesystem>
#include <functional>
#include <mutex>
#include <set>
#include <string>
#include <vector>

namespace Tools {

// One run of the tool: where it reads and writes, and what went wrong so far.
class Build {
public:
    // The version stands for the tool's own code: pictures that another version rendered are rendered again.
    Build(const std::filesystem::path& source, const std::filesystem::path& target, const std::string& version = "");

    const std::filesystem::path Source, Target;
    const std::string Version;
    std::vector<std::string> Errors;
    size_t RenderedDrawings = 0;

    // Where the built file of that name belongs ("builtin/fonts/Quicksand.ttf"). May be called by several threads.
    std::filesystem::path Output(const std::string& name);
    // A result that takes long to make, into a file. What any build on this machine has made from the same key is taken
    // from there.
    void MakeOnce(const std::string& key, const std::filesystem::path& file, const std::function<void()>& make) const;
    // Makes files again only when one is missing or the key of the last run was another.
    void MakeIfChanged(const std::vector<std::filesystem::path>& files, const std::string& name, const std::string& key,
                       const std::function<void()>& make);
    // Files that this run had no use for come from sources that are gone.
    void RemoveStaleOutputs();

    void Fail(const std::vector<std::string>& errors) { Errors.insert(Errors.end(), errors.begin(), errors.end()); }

private:
    std::mutex guard;
    std::set<std::filesystem::path> outputs;
};

}  // namespace Tools
