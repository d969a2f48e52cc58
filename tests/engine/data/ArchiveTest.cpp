/*
 * Checks packing and unpacking with gzip and LZMA and reading entries from zip archives. Readers
 * take a limit for the unpacked size and throw when the data is larger or damaged. The archives
 * are built in memory with libzip, so no files are needed.
 */
#include <gmock/gmock.h>
#include <zip.h>

#include "engine/data/Archive.h"
#include "engine/data/Compress.h"
#include "engine/data/Hash.h"

namespace Engine {
namespace {

TEST(Compress, GoesBothWaysAndKeepsTheLimit) {
    // Packs extremely well, while the random bytes in the list below hardly shrink at all.
    // Together with the empty text they cover both ends.
    const std::string large(200'000, 'x');
    for (const std::string& bytes : {std::string(), std::string("text"), large, SecureBytes(70'000)}) {
        EXPECT_EQ(Unzip(Gzip(bytes), bytes.size()), bytes);
        EXPECT_EQ(UnpackLzma(PackLzma(bytes), bytes.size()), bytes);
        EXPECT_EQ(UnzipIfPacked(Gzip(bytes), bytes.size()), bytes);
    }
    // These 13 bytes are the header of the LZMA format and contain the unpacked size, here 4 for
    // "text".
    EXPECT_EQ(Hex(PackLzma("text").substr(0, 13)), "5d000080000400000000000000");
    // The limit is inclusive: the exact size passed above, one byte less must throw.
    EXPECT_THROW(Unzip(Gzip(large), large.size() - 1), CompressionError);
    EXPECT_THROW(UnzipIfPacked(Gzip(large), large.size() - 1), CompressionError);
    EXPECT_THROW(UnpackLzma(PackLzma(large), large.size() - 1), CompressionError);
}

TEST(Compress, TellsBrokenDataFromPlainText) {
    const std::string packed = Gzip("a text that is long enough");
    // The trailer of gzip has 8 bytes, so cutting 9 also takes a byte of the packed data.
    EXPECT_THROW(Unzip(packed.substr(0, packed.size() - 9), 100), CompressionError);
    EXPECT_THROW(Unzip("{\"plain\":1}", 100), CompressionError);
    EXPECT_EQ(UnzipIfPacked("{\"plain\":1}", 100), "{\"plain\":1}");
    EXPECT_EQ(UnzipIfPacked("", 100), "");
    // The limit holds for text that isn't packed as well: 11 characters are more than 3.
    EXPECT_THROW(UnzipIfPacked("{\"plain\":1}", 3), CompressionError);
    EXPECT_THROW(UnpackLzma(PackLzma("a text that is long enough").substr(0, 20), 100), CompressionError);
    EXPECT_THROW(UnpackLzma("", 100), CompressionError);
}

// Builds a zip archive in memory and returns its bytes. The contents are not copied when they are
// added, so the entries must live until zip_close has written them.
std::string ZipOf(const std::vector<std::pair<std::string, std::string>>& entries) {
    zip_source_t* target = zip_source_buffer_create(nullptr, 0, 0, nullptr);
    // zip_close gives up one reference to the target. This second one keeps the buffer alive for
    // reading it back and is released at the end.
    zip_source_keep(target);
    zip_t* archive = zip_open_from_source(target, ZIP_CREATE, nullptr);
    for (const auto& [name, content] : entries) {
        zip_file_add(archive, name.c_str(), zip_source_buffer(archive, content.data(), content.size(), 0), 0);
    }
    zip_close(archive);
    zip_source_open(target);
    // Room for archives of up to 65536 bytes, cut to the length that was really read.
    std::string bytes(1 << 16, '\0');
    bytes.resize(static_cast<size_t>(zip_source_read(target, bytes.data(), bytes.size())));
    zip_source_close(target);
    zip_source_free(target);
    return bytes;
}

TEST(Archive, ReadsEntriesUpToTheirLimit) {
    std::string bytes = ZipOf({{"table.json", "{}"}, {"pictures/park.png", "picture"}});
    Archive archive(bytes, "park");
    // The copy must stay readable after the archive it was made from is replaced.
    const Archive copy = archive;
    archive = Archive(bytes, "other");
    EXPECT_EQ(copy.Read("pictures/park.png", 7), "picture");
    EXPECT_THROW(copy.Read("pictures/park.png", 6), ArchiveError);
    EXPECT_THROW(copy.Read("sounds", 6), ArchiveError);
    EXPECT_THROW(Archive("<html>", "page"), ArchiveError);

    // Searches behind "park.png" because the first "picture" belongs to the folder's name. This
    // changes one letter of the content but not its length, so the checksum has to reveal it.
    bytes[bytes.find("picture", bytes.find("park.png"))] = 'P';
    EXPECT_THROW(Archive(bytes, "changed").Read("pictures/park.png", 7), ArchiveError);
}

}  // namespace
}  // namespace Engine
