/*
 * Loads "key = text" lines into one map, first from English and then from the wanted language, so
 * a key that the language lacks keeps its English text. A later line with the same key replaces an
 * earlier one.
 */
#include "engine/data/TextFiles.h"

#include <fstream>

#include "engine/base/Log.h"
#include "engine/data/Files.h"
#include "engine/data/Text.h"

namespace fs = std::filesystem;

namespace Engine {

namespace {

void ReadFile(const fs::path& file, Texts& texts) {
    std::ifstream stream(file);
    int number = 0;
    for (std::string line; std::getline(stream, line);) {
        ++number;
        if (line.empty() || line.starts_with('#')) continue;
        // The first sign splits the line: "a = b = c" has the key "a" and the text "b = c".
        const size_t sign = line.find(" = ");
        if (sign == line.npos) {
            LogWarning(file.string() + ":" + std::to_string(number) + ": expected \"key = text\"");
        } else {
            texts[line.substr(0, sign)] = Replace(line.substr(sign + 3), "\\n", "\n");
        }
    }
}

void ReadFolder(const fs::path& folder, Texts& texts) {
    for (const fs::path& file : ListFiles(folder)) ReadFile(file, texts);
}

}  // namespace

Texts ReadTexts(const fs::path& folder, const std::string& language) {
    Texts texts;
    ReadFolder(folder / "English", texts);
    // The language comes from outside: it must not lead elsewhere.
    const auto translations = ResolveBelow(folder, language);
    // Without such a folder the English texts are returned alone.
    if (translations) ReadFolder(*translations, texts);
    return texts;
}

}  // namespace Engine
