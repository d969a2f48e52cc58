#include "engine/data/Hash.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <algorithm>
#include <array>
#include <limits>
#include <random>
#include <stdexcept>

#include "engine/data/Bytes.h"

namespace Engine {

namespace {

std::string Digest(const EVP_MD* kind, std::string_view bytes) {
    std::string digest(EVP_MAX_MD_SIZE, '\0');
    unsigned size = 0;
    if (!EVP_Digest(bytes.data(), bytes.size(), Bytes(digest), &size, kind, nullptr)) {
        throw std::runtime_error("No digest of this kind here");
    }
    digest.resize(size);
    return digest;
}

std::string Digits(std::string_view bytes, const char* digits) {
    std::string text;
    text.reserve(bytes.size() * 2);
    for (const unsigned char byte : bytes) {
        text += digits[byte / 16];
        text += digits[byte % 16];
    }
    return text;
}

// The shape that the standard distributions take their bits from.
struct SecureGenerator {
    using result_type = uint64_t;
    static constexpr uint64_t min() { return 0; }
    static constexpr uint64_t max() { return std::numeric_limits<uint64_t>::max(); }
    uint64_t operator()() const {
        uint64_t bits = 0;
        const std::string bytes = SecureBytes(sizeof(bits));
        std::copy_n(bytes.data(), bytes.size(), reinterpret_cast<char*>(&bits));
        return bits;
    }
};

}  // namespace

std::string Md5(std::string_view bytes) { return Digest(EVP_md5(), bytes); }
std::string Sha1(std::string_view bytes) { return Digest(EVP_sha1(), bytes); }
std::string Sha256(std::string_view bytes) { return Digest(EVP_sha256(), bytes); }
std::string Sha512(std::string_view bytes) { return Digest(EVP_sha512(), bytes); }

std::string Hex(std::string_view bytes) { return Digits(bytes, "0123456789abcdef"); }
std::string UpperHex(std::string_view bytes) { return Digits(bytes, "0123456789ABCDEF"); }

std::string Base64(std::string_view bytes) {
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');  // One more for the end that the library writes.
    text.resize(static_cast<size_t>(EVP_EncodeBlock(Bytes(text), Bytes(bytes), static_cast<int>(bytes.size()))));
    return text;
}

std::optional<std::string> FromBase64(std::string_view encoded) {
    std::string text(encoded);
    std::erase_if(text, [](char letter) { return std::string_view(" \t\r\n").find(letter) != std::string_view::npos; });
    const size_t padding = text.size() - std::min(text.size(), text.find_last_not_of('=') + 1);
    if (text.size() % 4 != 0 || padding > 2 || text.find('=') < text.size() - padding) return std::nullopt;

    std::string bytes(text.size() / 4 * 3, '\0');
    if (EVP_DecodeBlock(Bytes(bytes), Bytes(std::string_view(text)), static_cast<int>(text.size())) < 0) {
        return std::nullopt;
    }
    bytes.resize(bytes.size() - padding);
    return bytes;
}

std::string SecureBytes(size_t count) {
    std::string bytes(count, '\0');
    if (RAND_bytes(Bytes(bytes), static_cast<int>(count)) != 1) throw std::runtime_error("No secure random source");
    return bytes;
}

int64_t SecureNumber(int64_t lowest, int64_t highest) {
    SecureGenerator generator;
    return std::uniform_int_distribution(lowest, highest)(generator);
}

}  // namespace Engine
