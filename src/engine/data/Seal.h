#pragma once

#include <optional>
#include <string>
#include <string_view>

// Texts that only the holder of the key can read, and that nobody else can change unnoticed (AES-256-GCM).
namespace Engine {

inline constexpr size_t SealKeySize = 32;

// The purpose is not hidden; a text opens only under the purpose that it was sealed for.
std::string Seal(std::string_view key, std::string_view purpose, std::string_view text);
std::optional<std::string> Unseal(std::string_view key, std::string_view purpose, std::string_view sealed);

}  // namespace Engine
