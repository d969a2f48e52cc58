/*
 * Answers with paths that macros fix when this source is compiled.
 */
#include "tests/Folders.h"

std::string ContentFolder(const std::string& file) { return CONTENT_FOLDER "/" + file; }

std::string SourceFolder() { return SOURCE_FOLDER; }
