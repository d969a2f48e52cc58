#pragma once

#include <sys/types.h>

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

namespace DevServer {

// A file of lines that grows, and needs the disk only once for each. A server that is killed may leave a part of a line
// at its end: who reads it finds out.
class Journal {
public:
    explicit Journal(std::filesystem::path file);  // Throws std::system_error, like all that writes.
    Journal(const Journal&) = delete;
    ~Journal();

    std::vector<std::string> Lines() const;
    void Add(std::string_view line);  // It is safe on the disk when this returns, and isn't there when it throws.
    void Clear();
    size_t Size() const { return static_cast<size_t>(size); }

private:
    bool Append(std::string_view text) const;
    [[noreturn]] void Fail(int reason) const;

    const std::filesystem::path file;
    int descriptor;
    off_t size = 0;  // Of all lines that were added.
};

}  // namespace DevServer
