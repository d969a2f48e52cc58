#pragma once

#include "engine/layout/LayoutNode.h"
#include "engine/layout/Layouts.h"

namespace Engine {

// Throws std::runtime_error with place and reason when the text is no XML.
LayoutElement ReadLayoutElement(const std::string& text, const std::string& file);
LayoutFile ReadLayoutFile(const std::string& text, const std::string& file);

// Resolves the elements of layout files: a tag is another layout file, a view of the game or a widget, in this order.
// Inside its own file a name means the view: TipWindow.xml says how the view TipWindow looks.
class LayoutReader {
public:
    // With samples a layout shows itself without a game: see Layouts.
    LayoutReader(Layouts& layouts, const Skin& skin, bool samples) : layouts(layouts), skin(skin), samples(samples) {}
    std::shared_ptr<const LayoutNode> Read(const LayoutElement& element);

private:
    using Nodes = std::vector<std::shared_ptr<const LayoutNode>>;
    struct Slots {
        std::map<std::string, Nodes, std::less<>> Content;
        decltype(LayoutNode::Templates) Templates;
        std::map<std::string, bool, std::less<>> Used;
    };
    // What an element sees: the file that it stands in, and what that file was given.
    struct Scope {
        std::vector<std::string> Files;  // From the outermost; the last is the element's own.
        std::map<std::string, std::string, std::less<>> Parameters;
        Slots* Given = nullptr;
    };

    void Expand(const LayoutElement& element, const Scope& scope, LayoutNode& parent);
    void ExpandWidget(const LayoutElement& element, AddWidget add, const Scope& scope, LayoutNode& parent);
    void ExpandFile(const LayoutElement& use, const std::string& name, const Scope& scope, LayoutNode& parent);
    void ExpandSlot(const LayoutElement& element, const Scope& scope, LayoutNode& parent);
    void ExpandTemplate(const LayoutElement& element, const Scope& scope, LayoutNode& parent);
    std::string NoSuchElement(const std::string& tag) const;
    LayoutElement Substitute(const LayoutElement& element, const Scope& scope) const;
    std::shared_ptr<const LayoutNode> Placeholder(const std::string& text, const std::string& place) const;

    Layouts& layouts;
    const Skin& skin;
    bool samples;
};

}  // namespace Engine
