/*
 * Appends blocks of bytes to an unnamed temporary file and hands out functions that read them
 * back. The copies of such a function share its block, whose disk space is given back with the
 * last of them. Without a file the function holds the bytes itself.
 */
#include "engine/data/Attic.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <stdexcept>
#include <system_error>
#include <utility>

namespace Engine {

struct Attic::File {
    explicit File(int descriptor) : descriptor(descriptor) {}
    File(const File&) = delete;
    ~File() { close(descriptor); }

    const int descriptor;
    off_t end = 0;
};

Attic& Attic::Shared() {
    static Attic attic;
    return attic;
}

void Attic::Open(const std::filesystem::path& folder) {
    std::error_code impossible;
    std::filesystem::create_directories(folder, impossible);
    const int descriptor = open(folder.c_str(), O_TMPFILE | O_RDWR | O_CLOEXEC, S_IRUSR | S_IWUSR);
    if (descriptor >= 0) file = std::make_shared<File>(descriptor);
}

std::function<std::string()> Attic::Put(std::string bytes) {
    const auto size = static_cast<off_t>(bytes.size());
    if (!file || pwrite(file->descriptor, bytes.data(), bytes.size(), file->end) != size) {
        return [bytes = std::move(bytes)] { return bytes; };
    }
    // Moves on only after a full write; after a short one the next block starts at the same place.
    const off_t start = std::exchange(file->end, file->end + size);
    // The pointer is null on purpose: std::shared_ptr runs its deleter all the same when the last
    // copy goes.
    const std::shared_ptr<void> place(nullptr, [file = file, start, size](void*) {  // Makes room on the disk again.
        fallocate(file->descriptor, FALLOC_FL_PUNCH_HOLE | FALLOC_FL_KEEP_SIZE, start, size);
    });
    return [file = file, place, start, size] {
        std::string read(static_cast<size_t>(size), '\0');
        // Takes its own offset and moves no shared file position, so readers don't disturb each
        // other.
        if (pread(file->descriptor, read.data(), read.size(), start) != size) {
            throw std::runtime_error("a picture can't be read again");
        }
        return read;
    };
}

}  // namespace Engine
