/*
 * Reads sources, writes outputs and lists files through Engine, and spreads work over threads that
 * take their indices from one shared counter, turning what the work throws into lines of text.
 */
#include "tools/Files.h"

#include <algorithm>
#include <atomic>
#include <stdexcept>
#include <thread>

#include "engine/data/Files.h"
#include "engine/data/Hash.h"

namespace Tools {

namespace fs = std::filesystem;

std::string ReadSource(const fs::path& path) {
    std::optional<std::string> bytes = Engine::ReadFile(path);
    if (!bytes) throw std::runtime_error(path.string() + ": can't be read");
    return std::move(*bytes);
}

Engine::Xml ReadXml(const fs::path& path) { return Engine::Xml::Parse(ReadSource(path), path.string()); }

void WriteOutput(const fs::path& path, std::string_view bytes) {
    // A file that can't be read compares unequal to any bytes, even to none, so it is written.
    if (Engine::ReadFile(path) != bytes) Engine::WriteFile(path, bytes);
}

std::vector<fs::path> FilesBelow(const fs::path& folder, const std::string& extension) {
    std::vector<fs::path> files = Engine::ListFiles(folder);
    std::erase_if(files, [&](const fs::path& file) { return file.extension() != extension; });
    return files;
}

std::string Fingerprint(std::string_view bytes) { return Engine::Hex(Engine::Sha256(bytes)); }

std::vector<std::string> RunInParallel(size_t count, const std::function<void(size_t)>& work) {
    std::vector<std::string> errors(count);
    std::atomic<size_t> next = 0;
    const auto run = [&] {
        for (size_t index = next++; index < count; index = next++) {
            try {
                work(index);
            } catch (const std::exception& error) {
                // Each index has a slot of its own, so no lock is needed and the errors keep the
                // order of the work.
                errors[index] = error.what();
            }
        }
    };
    {
        // The threads are joined where this block ends; the errors may be read only after that.
        std::vector<std::jthread> threads(std::min<size_t>(count, std::thread::hardware_concurrency()));
        for (std::jthread& thread : threads) thread = std::jthread(run);
    }
    std::erase(errors, "");
    return errors;
}

}  // namespace Tools
