#pragma once

#include <algorithm>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

enum class Key : unsigned short;

// A text that is being typed, with cursor and selection. Positions count letters.
class TextEditing {
public:
    // What becomes of a letter that is typed at a position of the text: itself, another one, or 0 for none.
    using Filter = std::function<char32_t(std::u32string_view text, size_t position, char32_t letter)>;
    std::vector<Filter> Filters;  // Each gets what the one before it has left.
    int MaxLetters = 0;           // 0: any number.
    bool Multiline = false;
    bool Digits = false;  // Nothing else can be typed.
    bool Secret = false;  // Can't be copied.

    const std::u32string& Text() const { return text; }
    void SetText(std::u32string value);  // As it is, without the filters. The cursor goes to its end.

    size_t Cursor() const { return cursor; }
    size_t SelectionStart() const { return std::min(cursor, anchor); }
    size_t SelectionEnd() const { return std::max(cursor, anchor); }
    void MoveTo(size_t position, bool selecting = false);  // Selecting: the start of the selection stays.
    void SelectAll();
    void SelectWord();  // The one at the cursor.

    void Insert(std::u32string_view typed);  // In place of the selection.
    // Moves, removes, copies, cuts, pastes and takes back. False: the key means something else.
    bool HandleKey(Key key, bool shift, bool control);

private:
    void Remove(size_t start, size_t end);
    void Step(int letters, bool selecting);
    void RemoveTo(size_t position);  // Or the selection, when there is one.
    bool HandleShortcut(Key key, bool shift);
    size_t WordStart() const;  // Left and right of the cursor.
    size_t WordEnd() const;
    void Remember();
    void TakeBack();

    struct State {
        std::u32string text;
        size_t cursor;
    };
    std::vector<State> past;  // Before each change; what was typed in one go is one.
    size_t typedUntil = std::u32string::npos;

    std::u32string text;
    size_t cursor = 0;
    size_t anchor = 0;  // Where the selection began.
};

}  // namespace Engine
