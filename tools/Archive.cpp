/*
 * Packs named byte strings from memory into a zip file, replaces a file that is already there and
 * throws when the archive can't be opened, filled or closed.
 */
#include "tools/Archive.h"

#include <zip.h>

#include <stdexcept>

namespace Tools {

void WriteArchive(const std::filesystem::path& path, const std::vector<ArchiveEntry>& entries) {
    const auto check = [&](bool good) {
        if (!good) throw std::runtime_error(path.string() + ": can't be written");
    };
    std::filesystem::create_directories(path.parent_path());
    zip_t* archive = zip_open(path.c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
    check(archive);
    for (const ArchiveEntry& entry : entries) {
        // The zero leaves the bytes with the caller. They are read as late as zip_close, so
        // entries must stay unchanged until then.
        zip_source_t* source = zip_source_buffer(archive, entry.Bytes.data(), entry.Bytes.size(), 0);
        const zip_int64_t index = zip_file_add(archive, entry.Name.c_str(), source, ZIP_FL_OVERWRITE);
        check(index >= 0);
        const bool packed = entry.Name.ends_with(".png");
        zip_set_file_compression(archive, index, packed ? ZIP_CM_STORE : ZIP_CM_DEFLATE, 0);
        zip_file_set_dostime(archive, index, 0, 0x21, 0);  // The first day of the format's calendar.
    }
    check(zip_close(archive) == 0);
}

}  // namespace Tools
