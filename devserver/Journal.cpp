/*
 * Appends lines to a file at an offset of its own, and forces each onto the disk before Add
 * returns. Opening neither empties nor measures the file: Lines still gives what an earlier run
 * left, but Add starts at offset 0, so Clear belongs between the two.
 */
#include "devserver/Journal.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <iostream>
#include <system_error>
#include <utility>

#include "engine/data/Files.h"
#include "engine/data/Text.h"

namespace DevServer {

Journal::Journal(std::filesystem::path path)
    : file(std::move(path)), descriptor(open(file.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, S_IRUSR | S_IWUSR)) {
    if (descriptor < 0) Fail(errno);
}

Journal::~Journal() { close(descriptor); }

std::vector<std::string> Journal::Lines() const { return Engine::Split(Engine::ReadFile(file).value_or(""), '\n'); }

void Journal::Add(std::string_view line) {
    const std::string text = std::string(line) + "\n";
    if (!Append(text)) {
        // Cutting the file may change errno, so the reason is saved first.
        const int reason = errno;
        if (ftruncate(descriptor, size) != 0) std::cerr << "devserver: the journal ends with a part of a line\n";
        Fail(reason);
    }
    // Counted only after success, so the next line overwrites whatever a failed one left.
    size += static_cast<off_t>(text.size());
}

bool Journal::Append(std::string_view text) const {
    off_t end = size;
    while (!text.empty()) {
        const ssize_t written = pwrite(descriptor, text.data(), text.size(), end);
        if (written < 0 && errno != EINTR) return false;
        // An interrupted or empty write is tried again.
        if (written <= 0) continue;
        text.remove_prefix(static_cast<size_t>(written));
        end += written;
    }
    return fdatasync(descriptor) == 0;
}

void Journal::Clear() {
    size = 0;
    if (ftruncate(descriptor, 0) != 0) Fail(errno);
}

void Journal::Fail(int reason) const {
    throw std::system_error(reason, std::generic_category(), "Writing " + file.string());
}

}  // namespace DevServer
