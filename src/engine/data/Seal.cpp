/*
 * Encrypts texts with AES-256-GCM through OpenSSL and opens them again. Each text gets its own
 * Cipher, used in a fixed order: constructor, Run, Finish. The tag is read after Finish when
 * sealing and set before Finish when opening. A text of 5 bytes seals to 12 + 16 + 5 = 33 bytes.
 */
#include "engine/data/Seal.h"

#include <openssl/evp.h>

#include <memory>
#include <stdexcept>

#include "engine/data/Bytes.h"
#include "engine/data/Hash.h"

namespace Engine {

namespace {

// A sealed text is the nonce, the tag, then the encrypted bytes.
constexpr size_t NonceSize = 12;
constexpr size_t TagSize = 16;

class Cipher {
public:
    Cipher(bool encrypt, std::string_view key, std::string_view nonce, std::string_view purpose) {
        int size = 0;
        // The key's length is checked first because OpenSSL reads 32 bytes whatever the view
        // holds. The purpose goes in without an output buffer, which makes it authenticated but
        // not encrypted.
        const bool ready =
            key.size() == SealKeySize && context &&
            EVP_CipherInit_ex(context.get(), EVP_aes_256_gcm(), nullptr, Bytes(key), Bytes(nonce), encrypt) == 1 &&
            EVP_CipherUpdate(context.get(), nullptr, &size, Bytes(purpose), int(purpose.size())) == 1;
        if (!ready) throw std::runtime_error("The cipher refuses its key");
    }
    std::string Run(std::string_view input) {
        std::string output(input.size(), '\0');
        int size = 0;
        if (EVP_CipherUpdate(context.get(), Bytes(output), &size, Bytes(input), int(input.size())) != 1) {
            throw std::runtime_error("The cipher failed");
        }
        return output;
    }
    // When decrypting: whether the tag, set before, fits all that was read.
    bool Finish() {
        unsigned char none[TagSize];
        int size = 0;
        return EVP_CipherFinal_ex(context.get(), none, &size) == 1;
    }
    std::string Tag() {
        std::string tag(TagSize, '\0');
        EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_GET_TAG, TagSize, tag.data());
        return tag;
    }
    void ExpectTag(std::string tag) { EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_SET_TAG, TagSize, tag.data()); }

private:
    std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> context{EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free};
};

}  // namespace

std::string Seal(std::string_view key, std::string_view purpose, std::string_view text) {
    // A nonce must not repeat under one key, so each call draws its own.
    const std::string nonce = SecureBytes(NonceSize);
    Cipher cipher(true, key, nonce, purpose);
    const std::string encrypted = cipher.Run(text);
    if (!cipher.Finish()) throw std::runtime_error("The cipher failed");
    return nonce + cipher.Tag() + encrypted;
}

std::optional<std::string> Unseal(std::string_view key, std::string_view purpose, std::string_view sealed) {
    if (sealed.size() < NonceSize + TagSize) return std::nullopt;
    Cipher cipher(false, key, sealed.substr(0, NonceSize), purpose);
    // The text is unproven until Finish has compared the tag, so it must not leave before that. A
    // wrong key, another purpose or a changed byte gives nullopt; a key of the wrong length
    // throws.
    std::string text = cipher.Run(sealed.substr(NonceSize + TagSize));
    cipher.ExpectTag(std::string(sealed.substr(NonceSize, TagSize)));
    return cipher.Finish() ? std::optional(std::move(text)) : std::nullopt;
}

}  // namespace Engine
