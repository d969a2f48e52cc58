/*
 * Opens a zip archive from bytes in memory and unpacks single entries whole. A file is first read
 * into memory and then goes the same way. Copies of an Archive share one open handle, which keeps
 * the bytes until the last copy is gone.
 */
#include "engine/data/Archive.h"

#include <zip.h>

#include "engine/data/Files.h"

namespace Engine {

namespace {

std::string Content(const std::filesystem::path& file) {
    auto content = ReadFile(file);
    if (!content) throw ArchiveError(file.string() + ": can't be read");
    return std::move(*content);
}

}  // namespace

Archive::Archive(const std::filesystem::path& file) : Archive(Content(file), file.string()) {}

Archive::Archive(std::string bytes, std::string name) : source(std::move(name)) {
    const auto content = std::make_shared<const std::string>(std::move(bytes));
    zip_error_t error{};
    zip_source_t* const buffer = zip_source_buffer_create(content->data(), content->size(), 0, &error);
    zip_t* const opened = buffer ? zip_open_from_source(buffer, ZIP_RDONLY, &error) : nullptr;
    if (!opened) {
        // The archive takes over the source only when opening succeeds, so it is freed here; null
        // does no harm.
        zip_source_free(buffer);
        throw ArchiveError(source + ": no zip archive");
    }
    // The library reads from the content as long as the archive is open.
    archive = std::shared_ptr<zip>(opened, [content](zip* closed) { zip_discard(closed); });
}

std::string Archive::Read(const std::string& name, size_t largest) const {
    const auto fail = [&](const char* problem) { return ArchiveError(source + ", " + name + ": " + problem); };
    zip_stat_t entry{};
    if (zip_stat(archive.get(), name.c_str(), 0, &entry) != 0) throw fail("no such entry");
    // Checked before the string is made, since the size is whatever the archive states.
    if (!(entry.valid & ZIP_STAT_SIZE) || entry.size > largest) throw fail("too large");

    const std::unique_ptr<zip_file_t, decltype(&zip_fclose)> file(zip_fopen(archive.get(), name.c_str(), 0),
                                                                  zip_fclose);
    std::string content(entry.size, '\0');
    // One byte more makes the library reach the end, where it compares the checksum.
    char beyond = 0;
    // A short read counts as broken, and so does a last read that gives anything but 0: -1 reports
    // an error such as a wrong checksum.
    const bool whole = file && zip_fread(file.get(), content.data(), entry.size) == zip_int64_t(entry.size) &&
                       zip_fread(file.get(), &beyond, 1) == 0;
    if (!whole) throw fail("broken");
    return content;
}

}  // namespace Engine
