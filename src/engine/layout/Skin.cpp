/*
 * Holds the attributes that a skin gives to layout elements, by tag and style name. Read fills
 * this table, but sends colours to the shared Services. Apply copies the matching attributes out
 * again, those of the unnamed style before the named ones.
 */
#include <sstream>

#include "engine/layout/LayoutNode.h"

namespace Engine {

void Skin::Read(const LayoutElement& root) {
    for (const LayoutElement& element : root.Children) {
        if (element.Tag == "Colors") {
            for (const GivenAttribute& color : element.Attributes) {
                if (!ReadValue(color.Text, Services().Colors[color.Name])) {
                    ReportLayoutProblem(color.Place, color.Name + "=\"" + color.Text + "\" is no colour");
                }
            }
            continue;
        }
        const std::string* style = element.Find("style");
        std::vector<GivenAttribute> attributes;
        // Starts with a copy from the same tag, and the element's own attributes follow. The style
        // that like names has to stand earlier in the skin, as only what was read so far can be
        // copied.
        if (const std::string* like = element.Find("like")) attributes = styles[{element.Tag, *like}];
        for (const GivenAttribute& attribute : element.Attributes) {
            if (attribute.Name != "style" && attribute.Name != "like") attributes.push_back(attribute);
        }
        styles[{element.Tag, style ? *style : ""}] = std::move(attributes);
    }
}

bool Skin::Apply(const std::string& tag, const std::string& names, std::vector<GivenAttribute>& attributes) const {
    const auto append = [&](const std::string& style) {
        const auto found = styles.find({tag, style});
        if (found == styles.end()) return false;
        attributes.insert(attributes.end(), found->second.begin(), found->second.end());
        return true;
    };
    // A tag without an unnamed style is no error, so the result is dropped.
    append("");
    bool known = true;
    std::istringstream words(names);
    // The append stands before the && so that it also runs after a failure: with "big none red"
    // and no style none, big and red are added and the result is false.
    for (std::string style; words >> style;) known = append(style) && known;
    return known;
}

std::vector<std::string_view> Skin::Styles(const std::string& tag) const {
    std::vector<std::string_view> names;
    for (const auto& [key, attributes] : styles) {
        // The views point into the keys of the table and are valid only as long as those entries.
        if (key.first == tag && !key.second.empty()) names.emplace_back(key.second);
    }
    return names;
}

}  // namespace Engine
