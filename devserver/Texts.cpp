#include "devserver/Texts.h"

#include <fstream>
#include <iostream>

namespace fs = std::filesystem;

namespace DevServer {

namespace {

std::string ReadText(std::string text) {
    for (size_t place = 0; (place = text.find("\\n", place)) != text.npos; ++place) text.replace(place, 2, "\n");
    return text;
}

void ReadFile(const fs::path& file, Texts& texts) {
    std::ifstream stream(file);
    int number = 0;
    for (std::string line; std::getline(stream, line);) {
        ++number;
        if (line.empty() || line.starts_with('#')) continue;
        const size_t sign = line.find(" = ");
        if (sign == line.npos) {
            std::cerr << file.string() + ":" + std::to_string(number) + ": expected \"key = text\"\n";
        } else {
            texts[line.substr(0, sign)] = ReadText(line.substr(sign + 3));
        }
    }
}

void ReadFolder(const fs::path& folder, Texts& texts) {
    if (!fs::is_directory(folder)) return;
    for (const auto& entry : fs::directory_iterator(folder)) {
        if (entry.path().extension() == ".txt") ReadFile(entry.path(), texts);
    }
}

}  // namespace

Texts ReadTexts(const fs::path& folder, const std::string& language) {
    Texts texts;
    ReadFolder(folder / "English", texts);
    // The language comes from outside: only a plain name may become part of a path.
    const bool plain =
        language.find_first_not_of("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz") == language.npos;
    if (plain && !language.empty()) ReadFolder(folder / language, texts);
    return texts;
}

}  // namespace DevServer
