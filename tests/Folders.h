#pragma once

#include <string>

// A file or folder of the content that was built. Only one source knows where it lies, so that all others are the same
// in each checkout, and the compiler's cache serves them all.
std::string ContentFolder(const std::string& file);
// Of the game's own code, whose texts are checked.
std::string SourceFolder();
