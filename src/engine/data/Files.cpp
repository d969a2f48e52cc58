#include "engine/data/Files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <fstream>
#include <system_error>
#include <utility>

#include "engine/base/Contains.h"

namespace Engine {

namespace fs = std::filesystem;

namespace {

[[noreturn]] void Fail(const fs::path& file) {
    throw std::system_error(errno, std::generic_category(), "Writing " + file.string());
}

void WriteAll(int descriptor, std::string_view content, const fs::path& file) {
    while (!content.empty()) {
        const ssize_t written = write(descriptor, content.data(), content.size());
        if (written < 0 && errno != EINTR) Fail(file);
        if (written > 0) content.remove_prefix(static_cast<size_t>(written));
    }
}

// A file's name stands in its folder, which reaches the disk on its own. Not everywhere can that be asked for.
void KeepName(const fs::path& file) {
    const int folder = open(file.has_parent_path() ? file.parent_path().c_str() : ".", O_RDONLY | O_DIRECTORY);
    if (folder < 0) return;
    fsync(folder);
    close(folder);
}

// A new file beside its target that is deleted again unless it took the target's place. What a killed program leaves of
// it is gone with the next one.
class TemporaryFile {
public:
    explicit TemporaryFile(const fs::path& target) : target(target), name(target.string() + ".new") {
        unlink(name.c_str());
        descriptor = open(name.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, S_IRUSR | S_IWUSR);
        if (descriptor < 0) Fail(target);
    }
    TemporaryFile(const TemporaryFile&) = delete;
    TemporaryFile& operator=(const TemporaryFile&) = delete;
    ~TemporaryFile() {
        if (descriptor >= 0) close(descriptor);
        if (!name.empty()) unlink(name.c_str());
    }

    void Write(std::string_view content, FileKind kind) const {
        WriteAll(descriptor, content, target);
        const bool done = kind == FileKind::Precious ? fsync(descriptor) == 0 : fchmod(descriptor, 0644) == 0;
        if (!done) Fail(target);
    }
    void TakePlace() {
        if (close(std::exchange(descriptor, -1)) != 0 || rename(name.c_str(), target.c_str()) != 0) Fail(target);
        name.clear();
    }

private:
    const fs::path& target;
    std::string name;
    int descriptor;
};

}  // namespace

std::optional<std::string> ReadFile(const fs::path& file) {
    std::error_code error;
    if (!fs::is_regular_file(file, error)) return std::nullopt;
    std::ifstream stream(file, std::ios::binary);
    std::string content(fs::file_size(file, error), '\0');
    if (error || !stream.read(content.data(), static_cast<std::streamsize>(content.size()))) return std::nullopt;
    return content;
}

void WriteFile(const fs::path& file, std::string_view content, FileKind kind) {
    if (file.has_parent_path()) fs::create_directories(file.parent_path());
    TemporaryFile temporary(file);
    temporary.Write(content, kind);
    temporary.TakePlace();
    if (kind == FileKind::Precious) KeepName(file);
}

std::vector<fs::path> ListFiles(const fs::path& folder) {
    std::vector<fs::path> files;
    if (!fs::is_directory(folder)) return files;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder)) {
        if (entry.is_regular_file()) files.push_back(entry.path());
    }
    std::ranges::sort(files);
    return files;
}

std::optional<fs::path> ResolveBelow(const fs::path& folder, std::string_view untrusted) {
    const fs::path relative(untrusted);
    const bool climbs = Contains(relative, "..");
    const bool odd = untrusted.find('\0') != std::string_view::npos || untrusted.find('\\') != std::string_view::npos;
    if (relative.empty() || relative.is_absolute() || climbs || odd) return std::nullopt;

    std::error_code error;
    const fs::path top = fs::weakly_canonical(folder, error);
    const fs::path target = fs::weakly_canonical(top / relative, error);
    if (error) return std::nullopt;
    const bool below = std::ranges::mismatch(top, target).in1 == top.end();
    return below ? std::optional(target) : std::nullopt;
}

}  // namespace Engine
