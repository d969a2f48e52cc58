#pragma once

#include <cstdint>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

namespace Engine {

// Packed data that is broken, or larger than the caller allows.
class CompressionError : public std::runtime_error {
    using std::runtime_error::runtime_error;
};

std::string Gzip(std::string_view bytes);
// Takes gzip and zlib streams. Throws CompressionError.
std::string Unzip(std::string_view packed, size_t largest);
// The same for answers that may have come unpacked: what can't be unpacked is given back as it is.
// Only more than the caller allows is an error.
std::string UnzipIfPacked(std::string_view bytes, size_t largest);

// The ".lzma" layout: 5 bytes of properties, the unpacked length as 64 bits, the packed bytes.
std::string PackLzma(std::string_view bytes);
std::string UnpackLzma(std::string_view packed, size_t largest);  // Throws CompressionError.

}  // namespace Engine
