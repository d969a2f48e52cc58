#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// Digests, their texts, and chance that nobody can foresee. For the game's dice see Random.h.
//
//     Hex(Md5("lion"))        UpperHex(Sha512(AsciiText(identity)))        Hex(SecureBytes(8))
namespace Engine {

// The digest's bytes.
std::string Md5(std::string_view bytes);
std::string Sha1(std::string_view bytes);
std::string Sha256(std::string_view bytes);
std::string Sha512(std::string_view bytes);

std::string Hex(std::string_view bytes);
std::string UpperHex(std::string_view bytes);

std::string Base64(std::string_view bytes);                    // Without line breaks.
std::optional<std::string> FromBase64(std::string_view text);  // White space is skipped.

std::string SecureBytes(size_t count);
int64_t SecureNumber(int64_t lowest, int64_t highest);  // Both can come.

}  // namespace Engine
