#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/layout/Template.h"
#include "engine/layout/Views.h"
#include "engine/widgets/Attributes.h"
#include "engine/widgets/Widget.h"

// Inside the layout module: what lies between the text of a layout and its scene objects.
namespace Engine {

// An element as its file has it.
struct LayoutElement {
    std::string Tag, Place;  // "bank/BankWindow.xml:12"
    std::vector<GivenAttribute> Attributes;
    std::vector<LayoutElement> Children;

    const std::string* Find(std::string_view name) const;  // The last of that name, or null.
};

struct LayoutFile {
    std::map<std::string, std::string, std::less<>> Parameters;  // With their defaults.
    LayoutElement Root;
};

using AddWidget = Widget& (*)(SceneObject& object);

// An element with everything resolved: included files, parameters, styles.
struct LayoutNode {
    std::string Name, Place;
    bool Active = true;
    AddWidget Add = nullptr;
    std::vector<const ViewClass*> Views;
    bool LooksOnly = false;  // Leaves the views away.
    std::vector<GivenAttribute> Attributes;
    std::vector<std::shared_ptr<const LayoutNode>> Children;
    std::vector<std::pair<std::string, std::shared_ptr<const LayoutNode>>> Templates;
};

AddWidget FindWidgetClass(const std::string& tag);  // Null when there is none.
std::vector<std::string_view> KnownElements();

// Looks of the interface: for each kind of element what counts when a layout says nothing, and named styles.
class Skin {
public:
    void Read(const LayoutElement& root);
    // Appends the attributes of the defaults and of the styles, "title red" in this order. False: no such style.
    bool Apply(const std::string& tag, const std::string& styles, std::vector<GivenAttribute>& attributes) const;
    std::vector<std::string_view> Styles(const std::string& tag) const;

private:
    std::map<std::pair<std::string, std::string>, std::vector<GivenAttribute>> styles;  // By element and name.
};

// Logs each problem once; a check collects them instead.
void ReportLayoutProblem(const std::string& place, const std::string& problem);

// Builds layouts for a try.
class LayoutCheck {
public:
    LayoutCheck();  // From here on until its end it takes all problems.
    LayoutCheck(const LayoutCheck&) = delete;
    ~LayoutCheck();
    // With all templates. What stands alone must have the operations that its controls call, unless it has no view at
    // all yet; a piece may leave some of them to the layouts around it.
    void Build(const Template& layout, bool standsAlone);
    // The layout around all others: they may call what its outermost views offer.
    void Surround(const Template& screen);

    std::vector<std::string> Problems;
    struct Control {
        Ref<SceneObject> Object;
        std::vector<Attributes::Called> Calls;
    };
    std::vector<Control> Built;

private:
    void CheckCall(const SceneObject& control, const Attributes::Called& call) const;

    std::vector<std::string> offered;
};

}  // namespace Engine
