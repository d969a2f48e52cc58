/*
 * Edits a text through a cursor and an anchor: what lies between them is the selection, and when
 * both are equal there is none. HandleKey turns keys into moves and removals and hands those with
 * Control on to HandleShortcut. Insert and RemoveTo store the old state in past before they change
 * the text, and TakeBack returns to it. typedUntil ties letters typed one after another into a
 * single step.
 */
#include "engine/widgets/TextEditing.h"

#include <utility>

#include "engine/data/Text.h"
#include "engine/device/Clipboard.h"
#include "engine/widgets/Input.h"

namespace Engine {

void TextEditing::SetText(std::u32string value) {
    text = std::move(value);
    cursor = anchor = text.size();
    past.clear();
    typedUntil = std::u32string::npos;
}

// Positions beyond the end are brought back to it, which callers count on: Delete at the end asks
// for cursor + 1 and then removes nothing.
void TextEditing::MoveTo(size_t position, bool selecting) {
    cursor = std::min(position, text.size());
    if (!selecting) anchor = cursor;
}

void TextEditing::SelectAll() {
    anchor = 0;
    cursor = text.size();
}

static bool IsGap(char32_t letter) { return letter == U' ' || letter == U'\n'; }

// Skips gaps first, then the word: in "ab cd " with the cursor at 6 it passes the space to 5 and
// ends at 3.
size_t TextEditing::WordStart() const {
    size_t start = cursor;
    while (start > 0 && IsGap(text[start - 1])) --start;
    while (start > 0 && !IsGap(text[start - 1])) --start;
    return start;
}

size_t TextEditing::WordEnd() const {
    size_t end = cursor;
    while (end < text.size() && IsGap(text[end])) ++end;
    while (end < text.size() && !IsGap(text[end])) ++end;
    return end;
}

void TextEditing::SelectWord() {
    // Needs the old cursor, as WordStart counts from it. Behind a gap WordStart would run on to
    // the word before, so the anchor stays at the cursor there.
    anchor = cursor > 0 && !IsGap(text[cursor - 1]) ? WordStart() : cursor;
    if (cursor < text.size() && !IsGap(text[cursor])) cursor = WordEnd();
}

void TextEditing::Remember() {
    past.push_back({text, cursor});
    typedUntil = std::u32string::npos;
}

void TextEditing::TakeBack() {
    while (!past.empty() && past.back().text == text) past.pop_back();  // A key that changed nothing.
    if (past.empty()) return;
    text = std::move(past.back().text);
    cursor = anchor = past.back().cursor;
    past.pop_back();
    typedUntil = std::u32string::npos;
}

void TextEditing::RemoveTo(size_t position) {
    Remember();
    if (anchor == cursor) MoveTo(position, true);
    Remove(SelectionStart(), SelectionEnd());
}

void TextEditing::Remove(size_t start, size_t end) {
    text.erase(start, end - start);
    cursor = anchor = start;
}

void TextEditing::Insert(std::u32string_view typed) {
    // A single letter right behind the last one typed joins its step, while a space opens a new
    // one: after "ab cd", TakeBack returns to "ab", then to the empty text.
    const bool goesOn = typed.size() == 1 && typed != U" " && cursor == typedUntil && anchor == cursor;
    if (!goesOn) Remember();
    Remove(SelectionStart(), SelectionEnd());
    for (char32_t letter : typed) {
        // Checked for each letter, so a long paste is cut at the limit rather than refused.
        if (MaxLetters > 0 && std::cmp_greater_equal(text.size(), MaxLetters)) break;
        if (letter < U' ' && !(Multiline && letter == U'\n')) continue;
        if (Digits && (letter < U'0' || letter > U'9')) continue;
        for (const Filter& filter : Filters) {
            if (letter != 0) letter = filter(text, cursor, letter);
        }
        if (letter != 0) text.insert(cursor++, 1, letter);
    }
    anchor = cursor;
    if (typed.size() == 1) typedUntil = cursor;
}

// --- Keys

void TextEditing::Step(int letters, bool selecting) {
    const bool leavesSelection = anchor != cursor && !selecting;
    if (leavesSelection) return MoveTo(letters < 0 ? SelectionStart() : SelectionEnd());
    // From 0 a step to the left would wrap around to a huge position, which MoveTo would turn into
    // the end of the text.
    MoveTo(cursor == 0 && letters < 0 ? 0 : cursor + letters, selecting);
}

bool TextEditing::HandleKey(Key key, bool shift, bool control) {
    if (control) return HandleShortcut(key, shift);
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
            RemoveTo(cursor == 0 ? 0 : cursor - 1);
            return true;
        case Key::Delete:
            RemoveTo(cursor + 1);
            return true;
        default:
            return false;
    }
}

bool TextEditing::HandleShortcut(Key key, bool shift) {
    const std::u32string selection = text.substr(SelectionStart(), SelectionEnd() - SelectionStart());
    switch (key) {
        case Key::A:
            SelectAll();
            return true;
        case Key::Z:
            TakeBack();
            return true;
        case Key::Left:
            MoveTo(WordStart(), shift);
            return true;
        case Key::Right:
            MoveTo(WordEnd(), shift);
            return true;
        case Key::Backspace:
            RemoveTo(WordStart());
            return true;
        case Key::Delete:
            RemoveTo(WordEnd());
            return true;
        case Key::V:
            Insert(CodePoints(ReadClipboard()));
            return true;
        case Key::X:
        case Key::C:
            if (selection.empty() || Secret) return true;
            WriteClipboard(Utf8(selection));
            // With a selection, RemoveTo ignores its position and removes what is selected.
            if (key == Key::X) RemoveTo(cursor);
            return true;
        default:
            return false;
    }
}

}  // namespace Engine
