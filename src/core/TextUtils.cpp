/*
 * Puts line feeds into texts that are too wide, and turns simple HTML into the markup of labels.
 * FitTextToWidth cuts off the longest beginning that fits and calls itself for the rest; the
 * caller supplies the measure of width, which MakeTextFit takes from the label.
 */
#include "core/TextUtils.h"

#include "engine/data/Text.h"
#include "engine/widgets/Label.h"

namespace Verantis::Core {

namespace {

// The longest beginning that ends before such a letter and fits; empty when there is none.
std::string Beginning(std::string text, char end, float room, const std::function<float(const std::string&)>& widthOf) {
    // A hyphen stays visible at the end of the line, so its width counts; a blank is replaced by
    // the line feed.
    const std::string kept = end == '-' ? "-" : "";
    while (widthOf(text + kept) >= room) {
        const size_t last = text.rfind(end);
        if (last == std::string::npos) return "";
        // The text gets shorter with each pass, so the loop ends at the latest when no such letter
        // is left.
        text.resize(last);
    }
    return text;
}

}  // namespace

void TextUtils::MakeTextFit(Label& label) {
    const auto widthOf = [&label](const std::string& text) { return label.WidthOf(text); };
    label.SetText(FitTextToWidth(label.Text(), label.Width(), widthOf));
}

std::string TextUtils::FitTextToWidth(const std::string& text, float targetWidth,
                                      const std::function<float(const std::string&)>& widthOf) {
    // A text exactly as wide as the target counts as too wide, here as in Beginning.
    if (widthOf(text) < targetWidth) return text;
    for (const char end : {' ', '-'}) {
        const std::string first = Beginning(text, end, targetWidth, widthOf);
        // Passes over a break with nothing before or behind it. Thus each line has content and the
        // rest is always shorter than the text, which ends the recursion.
        if (first.empty() || first.size() + 1 >= text.size()) continue;
        const std::string rest = text.substr(first.size() + 1);
        return first + (end == '-' ? "-\n" : "\n") + FitTextToWidth(rest, targetWidth, widthOf);
    }
    return text;
}

std::string TextUtils::ReplaceFirst(std::string text, const std::string& search, const std::string& replace) {
    const size_t found = text.find(search);
    // An empty search text is found at 0, so the replacement is then put in front.
    if (found != std::string::npos) text.replace(found, search.size(), replace);
    return text;
}

std::string HtmlGlossStringParser::ReplaceHtmlInText(std::string value) {
    // These must be replaced before the loop below, which would erase them like other tags. Their
    // markup has no angle brackets, so the loop leaves it alone.
    for (const auto& [tag, markup] : {std::pair{"<br>", "\n"},
                                      {"<br/>", "\n"},
                                      {"<b>", "[FF0000]"},
                                      {"</b>", "[-]"},
                                      {"<i>", "[00FF00]"},
                                      {"</i>", "[-]"}}) {
        value = Replace(value, tag, markup);
    }
    for (size_t start = value.find('<'); start != std::string::npos; start = value.find('<', start)) {
        // Only a '<' whose next character out of these three is '>' begins a tag. "1 < 2 <u>x</u>"
        // becomes "1 < 2 x": the first '<' meets another one and stays.
        const size_t end = value.find_first_of("<>^", start + 1);
        if (end != std::string::npos && value[end] == '>') {
            // The start isn't moved, because the text behind the tag now begins there and may
            // itself be a tag.
            value.erase(start, end - start + 1);
        } else {
            ++start;
        }
    }
    return value;
}

}  // namespace Verantis::Core
