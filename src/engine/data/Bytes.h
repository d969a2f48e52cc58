#pragma once

#include <string>
#include <string_view>

// Texts as libraries written in C take their bytes.
namespace Engine {

inline const unsigned char* Bytes(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }
inline unsigned char* Bytes(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }

}  // namespace Engine
