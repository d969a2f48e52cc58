#include "engine/widgets/TextEditing.h"

#include <utility>

#include "engine/data/Text.h"
#include "engine/device/Clipboard.h"
#include "engine/widgets/Input.h"

namespace Engine {

void TextEditing::SetText(std::u32string value) {
    text = std::move(value);
    cursor = anchor = text.size();
}

void TextEditing::MoveTo(size_t position, bool selecting) {
    cursor = std::min(position, text.size());
    if (!selecting) anchor = cursor;
}

void TextEditing::SelectAll() {
    anchor = 0;
    cursor = text.size();
}

void TextEditing::Remove(size_t start, size_t end) {
    text.erase(start, end - start);
    cursor = anchor = start;
}

void TextEditing::Insert(std::u32string_view typed) {
    Remove(SelectionStart(), SelectionEnd());
    for (char32_t letter : typed) {
        if (MaxLetters > 0 && std::cmp_greater_equal(text.size(), MaxLetters)) break;
        if (letter < U' ' && !(Multiline && letter == U'\n')) continue;
        if (Digits && (letter < U'0' || letter > U'9')) continue;
        for (const Filter& filter : Filters) {
            if (letter != 0) letter = filter(text, cursor, letter);
        }
        if (letter != 0) text.insert(cursor++, 1, letter);
    }
    anchor = cursor;
}

// --- Keys

void TextEditing::Step(int letters, bool selecting) {
    const bool leavesSelection = anchor != cursor && !selecting;
    if (leavesSelection) return MoveTo(letters < 0 ? SelectionStart() : SelectionEnd());
    MoveTo(cursor == 0 && letters < 0 ? 0 : cursor + letters, selecting);
}

bool TextEditing::HandleKey(Key key, bool shift, bool control) {
    if (control) return HandleShortcut(key);
    const bool nothingSelected = anchor == cursor;
    switch (key) {
        case Key::Left:
            Step(-1, shift);
            return true;
        case Key::Right:
            Step(1, shift);
            return true;
        case Key::Home:
            MoveTo(0, shift);
            return true;
        case Key::End:
            MoveTo(text.size(), shift);
            return true;
        case Key::Backspace:
        case Key::Delete:
            if (nothingSelected) Step(key == Key::Delete ? 1 : -1, true);
            Remove(SelectionStart(), SelectionEnd());
            return true;
        default:
            return false;
    }
}

bool TextEditing::HandleShortcut(Key key) {
    const std::u32string selection = text.substr(SelectionStart(), SelectionEnd() - SelectionStart());
    switch (key) {
        case Key::A:
            SelectAll();
            return true;
        case Key::V:
            Insert(CodePoints(ReadClipboard()));
            return true;
        case Key::X:
        case Key::C:
            if (selection.empty() || Secret) return true;
            WriteClipboard(Utf8(selection));
            if (key == Key::X) Remove(SelectionStart(), SelectionEnd());
            return true;
        default:
            return false;
    }
}

}  // namespace Engine
