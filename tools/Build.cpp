/*
 * Notes which files a run produces and spares it work that was done before. Output records each
 * path it hands out, and RemoveStaleOutputs deletes whatever else lies in the target folder, so it
 * has to come after the last call of Output. MakeIfChanged skips work when the key kept from an
 * earlier run is the same; MakeOnce looks in a cache shared by all checkouts of the user.
 */
#include "tools/Build.h"

#include <unistd.h>

#include <algorithm>
#include <cstdlib>

#include "engine/data/Files.h"
#include "tools/Files.h"

namespace Tools {

namespace fs = std::filesystem;

Build::Build(const std::filesystem::path& source, const std::filesystem::path& target, const std::string& version)
    : Source(source), Target(target), Version(version) {}

std::filesystem::path Build::Output(const std::string& name) {
    const std::lock_guard lock(guard);
    return *outputs.insert(Target / name).first;
}

namespace {

// Of the user, for all checkouts of the project. Empty: there is none.
fs::path SharedResults() {
    const char* caches = std::getenv("XDG_CACHE_HOME");
    const char* home = std::getenv("HOME");
    if (caches && *caches) return fs::path(caches) / "zoo-content";
    return home && *home ? fs::path(home) / ".cache/zoo-content" : fs::path();
}

// Copies under a name with the process id and then renames, so that a reader finds a whole file or
// none. A failed copy returns false, and MakeOnce then makes the file itself.
bool Copy(const fs::path& from, const fs::path& to) {
    std::error_code error;
    fs::create_directories(to.parent_path(), error);
    const fs::path half = to.string() + "." + std::to_string(getpid()) + ".half";  // Others may read meanwhile.
    fs::copy_file(from, half, fs::copy_options::overwrite_existing, error);
    if (!error) fs::rename(half, to, error);
    if (error) fs::remove(half, error);
    return !error && fs::exists(to);
}

}  // namespace

void Build::MakeOnce(const std::string& key, const fs::path& file, const std::function<void()>& make) const {
    const fs::path shared = SharedResults().empty() ? fs::path() : SharedResults() / Fingerprint(key);
    if (!shared.empty() && fs::exists(shared) && Copy(shared, file)) return;
    make();
    if (!shared.empty()) Copy(file, shared);
}

void Build::MakeIfChanged(const std::vector<fs::path>& files, const std::string& name, const std::string& key,
                          const std::function<void()>& make) {
    const fs::path keyFile = Output("cache/" + name + ".key");
    const bool complete = std::ranges::all_of(files, [](const fs::path& path) { return fs::exists(path); });
    if (complete && Engine::ReadFile(keyFile) == key) return;
    make();
    // Written last: when make throws, the old key stays and the next run tries again.
    WriteOutput(keyFile, key);
}

void Build::RemoveStaleOutputs() {
    for (const std::filesystem::path& file : Engine::ListFiles(Target)) {
        if (!outputs.contains(file)) std::filesystem::remove(file);
    }
}

}  // namespace Tools
