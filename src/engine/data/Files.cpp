#include "engine/data/Files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <fstream>
#include <list>
#include <set>
#include <system_error>

#include "engine/base/Contains.h"

namespace Engine {

namespace fs = std::filesystem;

namespace {

[[noreturn]] void Fail(const fs::path& file) {
    throw std::system_error(errno, std::generic_category(), "Writing " + file.string());
}

bool WriteAll(int descriptor, std::string_view content) {
    while (!content.empty()) {
        const ssize_t written = write(descriptor, content.data(), content.size());
        if (written < 0 && errno != EINTR) return false;
        if (written > 0) content.remove_prefix(static_cast<size_t>(written));
    }
    return true;
}

// Until then it may be in the memory only. A folder keeps the names of its files.
bool Sync(const fs::path& fileOrFolder) {
    const int descriptor = open(fileOrFolder.c_str(), O_RDONLY | O_CLOEXEC);
    if (descriptor < 0) return false;
    const bool done = fsync(descriptor) == 0;
    close(descriptor);
    return done;
}

// A new file beside its target that is deleted again unless it took the target's place. What a killed program leaves of
// it is gone with the next one.
class TemporaryFile {
public:
    explicit TemporaryFile(const fs::path& target) : target(target), name(target.string() + ".new") {}
    TemporaryFile(const TemporaryFile&) = delete;
    ~TemporaryFile() {
        if (!name.empty()) unlink(name.c_str());
    }

    void Write(std::string_view content, FileKind kind) const {
        unlink(name.c_str());
        const int descriptor = open(name.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, S_IRUSR | S_IWUSR);
        if (descriptor < 0) Fail(target);
        const bool isForAll = kind == FileKind::Replaceable;
        const bool isDone = WriteAll(descriptor, content) && (!isForAll || fchmod(descriptor, 0644) == 0);
        if (close(descriptor) != 0 || !isDone) Fail(target);
    }
    void Keep() const {
        if (!Sync(name)) Fail(target);
    }
    void TakePlace() {
        if (rename(name.c_str(), target.c_str()) != 0) Fail(target);
        name.clear();
    }

private:
    const fs::path& target;
    std::string name;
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

void WriteFile(const fs::path& file, std::string_view content, FileKind kind) { WriteFiles({{file, content}}, kind); }

void WriteFiles(const std::map<fs::path, std::string_view>& contents, FileKind kind) {
    std::set<fs::path> folders;
    std::list<TemporaryFile> files;
    for (const auto& [file, content] : contents) {
        const fs::path& folder = *folders.insert(file.has_parent_path() ? file.parent_path() : ".").first;
        fs::create_directories(folder);
        files.emplace_back(file).Write(content, kind);
    }
    if (kind == FileKind::Precious) std::ranges::for_each(files, &TemporaryFile::Keep);
    std::ranges::for_each(files, &TemporaryFile::TakePlace);
    if (kind == FileKind::Precious) std::ranges::for_each(folders, Sync);  // Not everywhere can that be asked for.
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
