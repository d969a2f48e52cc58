#pragma once

#include <functional>
#include <string>

#include "core/Namespace.h"

namespace Engine {
class Label;
}

namespace Verantis::Core {

// Labels break their lines by themselves. These are for texts that need their line feeds elsewhere.
class TextUtils {
public:
    static void MakeTextFit(Label& label);
    // Breaks at blanks and, where that isn't enough, behind hyphens. A word that fits nowhere stays whole.
    static std::string FitTextToWidth(const std::string& text, float targetWidth,
                                      const std::function<float(const std::string&)>& widthOf);
    static std::string ReplaceFirst(std::string text, const std::string& search, const std::string& replace);
};

class HtmlGlossStringParser {
public:
    // Line breaks and emphasis in the markup of labels; all other tags go.
    static std::string ReplaceHtmlInText(std::string value);
};

}  // namespace Verantis::Core
