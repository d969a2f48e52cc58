/*
 * Packs and unpacks gzip and LZMA data that is held whole in memory. Both unpackers fill a chunk
 * of fixed size, append the used part to the output and throw once that is longer than the
 * caller's limit, so it never exceeds the limit by more than one chunk. The packers reserve enough
 * room up front, pack in a single call and cut off the rest.
 */
#include "engine/data/Compress.h"

#include <lzma.h>
#include <zlib.h>

#include <algorithm>
#include <memory>

namespace Engine {

namespace {

constexpr size_t ChunkSize = 1 << 16;
// 256 MiB. Data whose header asks for more ends in the same error as broken data.
constexpr uint64_t MostLzmaMemory = 1 << 28;
constexpr int GzipFormat = 16;  // Added to the window size, the library's way to choose a format.
// Accepts gzip and zlib headers alike.
constexpr int DetectFormat = 32;
constexpr size_t LzmaPropertiesSize = 5;
constexpr size_t LzmaHeaderSize = LzmaPropertiesSize + sizeof(uint64_t);

// A type of its own, so that UnzipIfPacked can tell packed data that is too long from data that
// isn't packed.
class TooLarge : public CompressionError {
public:
    explicit TooLarge(size_t largest)
        : CompressionError("Unpacks to more than " + std::to_string(largest) + " bytes") {}
};

void Append(std::string& output, const std::string& chunk, size_t unused, size_t largest) {
    // The library reports how much room it left: a chunk of 65536 bytes with 65000 unused adds
    // 536.
    output.append(chunk, 0, chunk.size() - unused);
    if (output.size() > largest) throw TooLarge(largest);
}

using Inflater = std::unique_ptr<z_stream, decltype(&inflateEnd)>;
using LzmaStream = std::unique_ptr<lzma_stream, decltype(&lzma_end)>;

lzma_options_lzma LzmaOptions(size_t length) {
    lzma_options_lzma options{};
    lzma_lzma_preset(&options, LZMA_PRESET_DEFAULT);
    options.ext_flags = 0;  // The length is known, so no end mark follows.
    lzma_set_ext_size(options, length);
    return options;
}

}  // namespace

std::string Gzip(std::string_view bytes) {
    z_stream stream{};
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, MAX_WBITS + GzipFormat, MAX_MEM_LEVEL,
                     Z_DEFAULT_STRATEGY) != Z_OK) {
        throw std::bad_alloc();
    }
    // An upper bound for the packed size, so one call with Z_FINISH has room for everything.
    std::string packed(deflateBound(&stream, bytes.size()), '\0');
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
    stream.avail_in = static_cast<uInt>(bytes.size());
    stream.next_out = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_out = static_cast<uInt>(packed.size());
    deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return packed;
}

std::string Unzip(std::string_view packed, size_t largest) {
    z_stream stream{};
    if (inflateInit2(&stream, MAX_WBITS + DetectFormat) != Z_OK) throw std::bad_alloc();
    // Frees the decoder on every way out, also when the loop throws.
    const Inflater end(&stream, inflateEnd);
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(packed.data()));
    stream.avail_in = static_cast<uInt>(packed.size());
    std::string output;
    std::string chunk(ChunkSize, '\0');
    for (int result = Z_OK; result != Z_STREAM_END;) {
        stream.next_out = reinterpret_cast<Bytef*>(chunk.data());
        stream.avail_out = ChunkSize;
        result = inflate(&stream, Z_NO_FLUSH);
        // Input that is cut off ends here too: inflate returns Z_BUF_ERROR when it can't go on, so
        // the loop doesn't run for ever.
        if (result != Z_OK && result != Z_STREAM_END) throw CompressionError("Broken gzip data");
        Append(output, chunk, stream.avail_out, largest);
    }
    return output;
}

// Takes a failure to unpack as the sign of plain bytes, so damaged gzip data and empty input come
// back unchanged. The limit holds for plain bytes as well.
std::string UnzipIfPacked(std::string_view bytes, size_t largest) {
    try {
        return Unzip(bytes, largest);
    } catch (const TooLarge&) {
        throw;
    } catch (const CompressionError&) {
        if (bytes.size() > largest) throw TooLarge(largest);
        return std::string(bytes);
    }
}

std::string PackLzma(std::string_view bytes) {
    lzma_options_lzma options = LzmaOptions(bytes.size());
    const lzma_filter filters[] = {{LZMA_FILTER_LZMA1EXT, &options}, {LZMA_VLI_UNKNOWN, nullptr}};
    // 1000 bytes get room for 2274.
    std::string packed(bytes.size() + bytes.size() / 4 + 1024, '\0');  // Noise grows a little when packed.
    auto* const target = reinterpret_cast<uint8_t*>(packed.data());
    // The result is laid out as a .lzma file: 5 bytes of properties, 8 bytes of length, then the
    // packed data. UnpackLzma reads this header back.
    lzma_properties_encode(filters, target);
    // The low byte comes first: a length of 300 is stored as 44, 1 and six zeros.
    for (size_t i = 0; i < sizeof(uint64_t); ++i) target[LzmaPropertiesSize + i] = uint8_t(bytes.size() >> (8 * i));

    // The encoder writes from this position and moves it on, so afterwards it counts header and
    // data together.
    size_t size = LzmaHeaderSize;
    const auto* const source = reinterpret_cast<const uint8_t*>(bytes.data());
    if (lzma_raw_buffer_encode(filters, nullptr, source, bytes.size(), target, &size, packed.size()) != LZMA_OK) {
        throw CompressionError("Packing failed");
    }
    packed.resize(size);
    return packed;
}

std::string UnpackLzma(std::string_view packed, size_t largest) {
    lzma_stream stream = LZMA_STREAM_INIT;
    if (lzma_alone_decoder(&stream, MostLzmaMemory) != LZMA_OK) throw std::bad_alloc();
    const LzmaStream end(&stream, lzma_end);
    stream.next_in = reinterpret_cast<const uint8_t*>(packed.data());
    stream.avail_in = packed.size();
    std::string output;
    std::string chunk(ChunkSize, '\0');
    for (lzma_ret result = LZMA_OK; result != LZMA_STREAM_END;) {
        stream.next_out = reinterpret_cast<uint8_t*>(chunk.data());
        stream.avail_out = ChunkSize;
        // LZMA_FINISH says that no more input will come; data that is cut off then gives an error
        // instead of waiting for the rest.
        result = lzma_code(&stream, LZMA_FINISH);
        if (result != LZMA_OK && result != LZMA_STREAM_END) throw CompressionError("Broken LZMA data");
        Append(output, chunk, stream.avail_out, largest);
    }
    return output;
}

}  // namespace Engine
