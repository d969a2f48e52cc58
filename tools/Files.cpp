#include "tools/Files.h"

#include <openssl/sha.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <fstream>
#include <sstream>
#include <stdexcept>
#include <thread>

namespace Tools {

namespace fs = std::filesystem;

std::string ReadFile(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    if (!file) throw std::runtime_error(path.string() + ": can't be read");
    std::ostringstream bytes;
    bytes << file.rdbuf();
    return std::move(bytes).str();
}

void WriteFile(const fs::path& path, std::string_view bytes) {
    if (fs::exists(path) && fs::file_size(path) == bytes.size() && ReadFile(path) == bytes) return;
    fs::create_directories(path.parent_path());
    std::ofstream file(path, std::ios::binary);
    file.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    if (!file.flush()) throw std::runtime_error(path.string() + ": can't be written");
}

std::string Hash(std::string_view bytes) {
    std::array<unsigned char, SHA256_DIGEST_LENGTH> digest{};
    SHA256(reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size(), digest.data());
    std::string text;
    for (const unsigned char byte : digest) {
        text += "0123456789abcdef"[byte >> 4];
        text += "0123456789abcdef"[byte & 15];
    }
    return text;
}

std::vector<fs::path> FilesBelow(const fs::path& folder, const std::string& extension) {
    std::vector<fs::path> files;
    if (!fs::exists(folder)) return files;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder)) {
        const bool wanted = extension.empty() || entry.path().extension() == extension;
        if (entry.is_regular_file() && wanted) files.push_back(entry.path());
    }
    std::sort(files.begin(), files.end());
    return files;
}

std::vector<std::string> RunInParallel(size_t count, const std::function<void(size_t)>& work) {
    std::vector<std::string> errors(count);
    std::atomic<size_t> next = 0;
    const auto run = [&] {
        for (size_t index = next++; index < count; index = next++) {
            try {
                work(index);
            } catch (const std::exception& error) {
                errors[index] = error.what();
            }
        }
    };
    {
        std::vector<std::jthread> threads(std::min<size_t>(count, std::thread::hardware_concurrency()));
        for (std::jthread& thread : threads) thread = std::jthread(run);
    }
    std::erase(errors, "");
    return errors;
}

}  // namespace Tools
