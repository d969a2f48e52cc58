#pragma once

#include <string>

namespace Engine {

// The device's clipboard; without a window, one that only this client sees.
std::string ReadClipboard();
void WriteClipboard(const std::string& text);
std::string ReadSelection();  // What is selected anywhere on the desktop.

}  // namespace Engine
