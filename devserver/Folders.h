#pragma once

#include <filesystem>

namespace DevServer {

// What the server reads. Only one source knows where it lies: the compiler's cache then serves each checkout.
std::filesystem::path DataFolder();
std::filesystem::path TextsFolder();

}  // namespace DevServer
