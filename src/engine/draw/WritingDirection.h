#pragma once

#include <string>
#include <vector>

namespace Engine {

// Hebrew, Arabic and others are written from right to left, also inside of texts that aren't.
bool IsWrittenFromRight(char32_t letter);
bool IsMostlyFromRight(const std::u32string& text);

// Arabic letters look different beside others.
void JoinLetters(std::u32string& text);

// How the letters of a line stand.
struct LineOrder {
    std::vector<size_t> FromLeft;   // Their places in the line, as they are seen.
    std::vector<bool> IsFromRight;  // By their places in the line: what follows the letter stands left of it.
};
LineOrder OrderOfLine(std::u32string& line, bool fromRight);  // Turns brackets round that are read from the right.

}  // namespace Engine
