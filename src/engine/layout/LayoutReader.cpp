/*
 * Reads the XML of layouts into elements and resolves these into the nodes that the builder works
 * from. Expand is the centre: it puts in parameters, tests the condition, and hands the element to
 * the method for its kind, which appends its result to a parent node and calls Expand for what
 * lies inside. A Scope goes down with each call and says which files are open, what their
 * parameters are and what was given for their slots. Broken XML or a wrong outer element throws,
 * while an unknown tag is reported and gets a placeholder, so the rest still shows.
 */
#include "engine/layout/LayoutReader.h"

#include <algorithm>
#include <stdexcept>

#include "engine/base/Contains.h"
#include "engine/data/Xml.h"

namespace Engine {

// --- From text to elements

namespace {

LayoutElement ReadElement(const Xml& xml, const std::string& file) {
    LayoutElement element{xml.Name(), file + ":" + std::to_string(xml.Line()), {}, {}};
    // Each attribute carries its own place, because it may move to the outermost element of
    // another file and problems should still name where it was written.
    for (auto& [name, text] : xml.Attributes()) element.Attributes.push_back({name, text, element.Place});
    for (const Xml& child : xml.Children()) element.Children.push_back(ReadElement(child, file));
    return element;
}

}  // namespace

const std::string* LayoutElement::Find(std::string_view name) const {
    // Searched from the end, since overriding works by appending: what a use of a file gives
    // stands behind what the file itself says.
    const auto found = std::find_if(Attributes.rbegin(), Attributes.rend(),
                                    [name](const GivenAttribute& attribute) { return attribute.Name == name; });
    return found == Attributes.rend() ? nullptr : &found->Text;
}

LayoutElement ReadLayoutElement(const std::string& text, const std::string& file) {
    return ReadElement(Xml::Parse(text, file), file);
}

LayoutFile ReadLayoutFile(const std::string& text, const std::string& file) {
    LayoutElement layout = ReadLayoutElement(text, file);
    if (layout.Tag != "layout" || layout.Children.size() != 1) {
        throw std::runtime_error(layout.Place + ": a layout is one element inside <layout>");
    }
    LayoutFile read{{}, std::move(layout.Children.front())};
    for (const GivenAttribute& parameter : layout.Attributes) read.Parameters[parameter.Name] = parameter.Text;
    return read;
}

// --- From elements to nodes

namespace {

// "{title}" in an attribute is the value of the file's parameter.
std::string Substituted(const std::string& text, const std::map<std::string, std::string, std::less<>>& parameters) {
    std::string result;
    for (size_t at = 0; at < text.size();) {
        // With title = "Bank", "Hi {title}!" has open 3 and close 9: "Hi " and "Bank" are appended
        // and the search goes on at 10. Without a further brace, open becomes the length of the
        // text and the rest is copied as it is.
        const size_t open = std::min(text.find('{', at), text.size());
        const size_t close = text.find('}', open);
        result.append(text, at, open - at);
        if (close == std::string::npos) return result.append(text, open);
        const auto value = parameters.find(std::string_view(text).substr(open + 1, close - open - 1));
        // An unknown name stays in the text with its braces. A value that is put in isn't searched
        // again in this call.
        result += value != parameters.end() ? value->second : text.substr(open, close + 1 - open);
        at = close + 1;
    }
    return result;
}

// An empty text, "false" and "0" don't hold; "!" in front turns it round.
bool Holds(const std::string& condition) {
    // So if="!{title}" holds while title is empty, "false" or "0".
    if (condition.starts_with('!')) return !Holds(condition.substr(1));
    return !condition.empty() && condition != "false" && condition != "0";
}

}  // namespace

std::shared_ptr<const LayoutNode> LayoutReader::Read(const LayoutElement& element) {
    // Expand can only append to a parent, so a node that is thrown away collects the result. It
    // stays empty when the element's condition doesn't hold, and then a placeholder stands in.
    LayoutNode holder;
    Expand(element, {}, holder);
    return holder.Children.empty() ? Placeholder(element.Tag, element.Place) : holder.Children.front();
}

// Parameters become their values; samples take the place of what they stand for, or go.
LayoutElement LayoutReader::Substitute(const LayoutElement& element, const Scope& scope) const {
    constexpr std::string_view Sample = "sample-";
    // The children are copied as written: each gets its values when Expand comes to it, perhaps in
    // another scope.
    LayoutElement result{element.Tag, element.Place, {}, element.Children};
    std::vector<GivenAttribute> shown;
    for (const GivenAttribute& attribute : element.Attributes) {
        const bool isSample = attribute.Name.starts_with(Sample);
        const std::string name = isSample ? attribute.Name.substr(Sample.size()) : attribute.Name;
        (isSample ? shown : result.Attributes)
            .push_back({name, Substituted(attribute.Text, scope.Parameters), attribute.Place});
    }
    // Behind the real attributes, so that the sample wins: text="" with sample-text="Gold" ends in
    // "Gold".
    if (samples) result.Attributes.insert(result.Attributes.end(), shown.begin(), shown.end());
    return result;
}

void LayoutReader::Expand(const LayoutElement& written, const Scope& scope, LayoutNode& parent) {
    LayoutElement element = Substitute(written, scope);
    if (const std::string* condition = element.Find("if"); condition && !Holds(*condition)) return;
    // Has done its work. Left in, it would move on to the outermost element of a file and override
    // that element's own condition.
    std::erase_if(element.Attributes, [](const GivenAttribute& attribute) { return attribute.Name == "if"; });

    if (element.Tag == "Slot") return ExpandSlot(element, scope, parent);
    if (element.Tag == "Template") return ExpandTemplate(element, scope, parent);
    // Looks at all open files, not just the innermost, so files that use each other in a circle
    // come to an end too.
    const bool insideItself = Contains(scope.Files, element.Tag);
    if (layouts.Has(element.Tag) && !insideItself) return ExpandFile(element, element.Tag, scope, parent);
    if (const ViewClass* view = FindViewClass(element.Tag)) {
        // The view turns into its frame and is expanded once more: <TipWindow> without a frame
        // becomes <Stack name="TipWindow" view="TipWindow">. The name goes in front so that one
        // given in the layout overrides it.
        element.Attributes.insert(element.Attributes.begin(), {"name", element.Tag, element.Place});
        element.Attributes.push_back({"view", element.Tag, element.Place});
        element.Tag = view->Frame ? view->Frame : "Stack";
        return Expand(element, scope, parent);
    }
    if (const AddWidget add = FindWidgetClass(element.Tag)) return ExpandWidget(element, add, scope, parent);

    ReportLayoutProblem(element.Place,
                        insideItself
                            ? "<" + element.Tag + "> is no view yet: its source file needs Views<" + element.Tag + ">"
                            : NoSuchElement(element.Tag));
    parent.Children.push_back(Placeholder(element.Tag, element.Place));
}

std::string LayoutReader::NoSuchElement(const std::string& tag) const {
    std::vector<std::string_view> known = KnownElements();
    // Must live until the return, as the list of known names points into these strings.
    const std::vector<std::string> files = layouts.Names();
    known.insert(known.end(), files.begin(), files.end());
    return "there is no element <" + tag + ">" + DidYouMean(tag, known);
}

void LayoutReader::ExpandWidget(const LayoutElement& element, AddWidget add, const Scope& scope, LayoutNode& parent) {
    auto node = std::make_shared<LayoutNode>();
    node->Add = add;
    node->Name = element.Tag;
    node->Place = element.Place;
    node->LooksOnly = samples;
    const std::string* style = element.Find("style");
    // The looks go in first, so the element's own attributes come after them.
    if (!skin.Apply(element.Tag, style ? *style : "", node->Attributes)) {
        ReportLayoutProblem(element.Place, "<" + element.Tag + "> has no style \"" + *style + "\"" +
                                               DidYouMean(*style, skin.Styles(element.Tag)));
    }
    // Name, active, view and style end here, the others go on to the widget. Each "view" adds one
    // more view, so a file's outermost element can have its own and get another from its use.
    for (const GivenAttribute& attribute : element.Attributes) {
        if (attribute.Name == "name") {
            node->Name = attribute.Text;
        } else if (attribute.Name == "active") {
            node->Active = Holds(attribute.Text);
        } else if (attribute.Name == "view") {
            if (const ViewClass* view = FindViewClass(attribute.Text)) {
                node->Views.push_back(view);
            } else {
                ReportLayoutProblem(attribute.Place, "there is no view \"" + attribute.Text + "\"" +
                                                         DidYouMean(attribute.Text, KnownElements()));
            }
        } else if (attribute.Name != "style") {
            node->Attributes.push_back(attribute);
        }
    }
    for (const LayoutElement& child : element.Children) Expand(child, scope, *node);
    parent.Children.push_back(std::move(node));
}

// The file's parameters take their values from the attributes of its use; all others go to its outermost element.
void LayoutReader::ExpandFile(const LayoutElement& use, const std::string& name, const Scope& scope,
                              LayoutNode& parent) {
    const std::shared_ptr<const LayoutFile> file = layouts.File(name);
    if (!file) {
        parent.Children.push_back(Placeholder(name, use.Place));
        return;
    }
    if (!scope.Files.empty()) layouts.pieces.insert(name);
    // Starts from the file's defaults alone: parameters of the file around it aren't seen unless
    // the use passes them on.
    Scope inside{scope.Files, file->Parameters, nullptr};
    inside.Files.push_back(name);
    LayoutElement root = file->Root;
    // The file's name is the last resort: a name in its outermost element comes before it, and one
    // at the use overrides both.
    if (!root.Find("name")) root.Attributes.push_back({"name", name, root.Place});
    for (const GivenAttribute& attribute : use.Attributes) {
        const auto parameter = inside.Parameters.find(attribute.Name);
        if (parameter == inside.Parameters.end()) {
            root.Attributes.push_back(attribute);
        } else {
            parameter->second = attribute.Text;
        }
    }

    Slots slots;
    for (const LayoutElement& child : use.Children) {
        const std::string* slot = child.Find("slot");
        LayoutElement content = child;
        std::erase_if(content.Attributes, [](const GivenAttribute& attribute) { return attribute.Name == "slot"; });
        LayoutNode holder;
        // Expanded in the scope of the use, not of the file: "{title}" in here means the parameter
        // of the file in which it is written.
        Expand(content, scope, holder);
        Nodes& nodes = slots.Content[slot ? *slot : ""];
        nodes.insert(nodes.end(), holder.Children.begin(), holder.Children.end());
        slots.Templates.insert(slots.Templates.end(), holder.Templates.begin(), holder.Templates.end());
    }
    inside.Given = &slots;
    Expand(root, inside, parent);
    for (const auto& [slot, nodes] : slots.Content) {
        // A list is empty when a condition removed its elements, or when a slot asked for a name
        // that nobody filled. Neither is worth a report.
        if (!nodes.empty() && !slots.Used[slot]) {
            ReportLayoutProblem(use.Place, name + " has no slot" + (slot.empty() ? "" : " \"" + slot + "\"") +
                                               " for the elements inside it");
        }
    }
}

void LayoutReader::ExpandSlot(const LayoutElement& element, const Scope& scope, LayoutNode& parent) {
    if (!scope.Given) return;
    const std::string* given = element.Find("name");
    const std::string name = given ? *given : "";
    scope.Given->Used[name] = true;
    const Nodes& nodes = scope.Given->Content[name];
    parent.Children.insert(parent.Children.end(), nodes.begin(), nodes.end());
    // The slot's own children are what shows when nothing was given for it.
    if (nodes.empty()) {
        for (const LayoutElement& child : element.Children) Expand(child, scope, parent);
    }
    // Templates are given without a slot's name, so they all go to where the unnamed slot stands.
    if (!name.empty()) return;
    parent.Templates.insert(parent.Templates.end(), scope.Given->Templates.begin(), scope.Given->Templates.end());
}

void LayoutReader::ExpandTemplate(const LayoutElement& element, const Scope& scope, LayoutNode& parent) {
    const std::string* name = element.Find("name");
    LayoutNode holder;
    for (const LayoutElement& child : element.Children) Expand(child, scope, holder);
    // Counted after expanding, so an element removed by its condition doesn't count, and a slot
    // may bring in several.
    if (holder.Children.size() != 1) {
        ReportLayoutProblem(element.Place, "a template is one element inside <Template>");
        return;
    }
    parent.Templates.emplace_back(name ? *name : "", holder.Children.front());
    int count = 0;
    if (const std::string* text = element.Find("samples")) ReadValue(*text, count);
    // samples="3" lists the same node three times. Nodes are shared and constant, and the builder
    // makes an object of its own for each entry.
    if (samples) parent.Children.insert(parent.Children.end(), count, holder.Children.front());
}

std::shared_ptr<const LayoutNode> LayoutReader::Placeholder(const std::string& text, const std::string& place) const {
    auto node = std::make_shared<LayoutNode>();
    node->Name = text;
    node->Place = place;
    // "Broken" has to stay in the table of widgets, because the builder calls Add without a test
    // for null.
    node->Add = FindWidgetClass("Broken");
    return node;
}

}  // namespace Engine
