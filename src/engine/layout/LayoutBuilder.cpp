/*
 * Turns resolved nodes into scene objects, and tries layouts out without showing them. Template
 * hands its node to a LayoutBuilder, which adds the objects, binds their views and sends what goes
 * wrong to ReportLayoutProblem. Whether a LayoutCheck is alive, kept in one pointer for the whole
 * file, decides three things: where problems go, whether built objects are recorded, and whether
 * they wake. Surround has to come before Build, whose check of calls uses the operations that it
 * gathers.
 */
#include <algorithm>
#include <set>
#include <unordered_map>

#include "engine/base/Clock.h"
#include "engine/base/Contains.h"
#include "engine/base/Log.h"
#include "engine/layout/Bindings.h"
#include "engine/layout/LayoutNode.h"
#include "engine/scene/Scene.h"
#include "engine/widgets/ScrollView.h"

namespace Engine {

// --- Problems

namespace {
LayoutCheck* running = nullptr;
}

LayoutCheck::LayoutCheck() { running = this; }
LayoutCheck::~LayoutCheck() { running = nullptr; }

void ReportLayoutProblem(const std::string& place, const std::string& problem) {
    const std::string line = place.empty() ? problem : place + ": " + problem;
    if (running) {
        auto& problems = running->Problems;
        if (!Contains(problems, line)) problems.push_back(line);
        return;
    }
    // Lives as long as the program, so a piece that is instantiated a hundred times logs its
    // problem once.
    static std::set<std::string> logged;
    if (logged.insert(line).second) LogWarning(line);
}

// --- Building

namespace {

// Builds one piece: first all objects with their widgets and views, then the views find what they have named.
class LayoutBuilder {
public:
    SceneObject& Build(const LayoutNode& root, SceneObject& parent) {
        SceneObject& object = Add(root, parent, false);
        // Add lists an object after its children, so inner views are bound before the views around
        // them.
        for (const auto& made : withViews) Bind(*made);
        return object;
    }

private:
    struct Made {
        SceneObject& object;
        Attributes attributes;
        std::vector<View*> views;
    };

    SceneObject& Add(const LayoutNode& node, SceneObject& parent, bool active) {
        SceneObject& object = parent.AddChild(node.Name, active);
        places[&object] = &node.Place;
        // On the heap and kept until Bind: the widget takes its attributes now, the views take
        // their settings from the same list later.
        auto made = std::make_unique<Made>(Made{object, {object, node.Attributes, ReportLayoutProblem}, {}});
        node.Add(object).ListAttributes(made->attributes);
        if (!node.LooksOnly) {
            for (const ViewClass* view : node.Views) made->views.push_back(&view->Add(object));
        }
        for (const auto& child : node.Children) Add(*child, object, child->Active);
        for (const auto& [name, piece] : node.Templates) {
            object.GetOrAdd<TemplateHolder>().Templates.emplace_back(name, Template(piece));
        }
        if (running) {
            running->Built.push_back({&object, made->attributes.Operations()});
            if (object.Get<ScrollBar>() && !parent.Get<ScrollView>()) {
                ReportLayoutProblem(node.Place, "<ScrollBar> follows a <ScrollView> only inside it");
            }
        }
        // Asks the node, not the views made: with LooksOnly the views are left away, and an
        // attribute unknown here may be a setting of theirs. With views made, Bind reports after
        // they have had their turn.
        if (node.Views.empty()) made->attributes.ReportUnknown();
        if (!made->views.empty()) withViews.push_back(std::move(made));
        return object;
    }

    void Bind(Made& made) const {
        for (View* view : made.views) {
            Bindings bindings(*view, &made.attributes, [this](const SceneObject& object, const std::string& problem) {
                ReportLayoutProblem(*places.at(&object), problem);
            });
            view->BindFrame(bindings);
            view->Bind(bindings);
        }
        made.attributes.ReportUnknown();
    }

    // Points into the nodes, which must outlive the build.
    std::unordered_map<const SceneObject*, const std::string*> places;
    std::vector<std::unique_ptr<Made>> withViews;
};

}  // namespace

SceneObject& Template::InstantiateInactive(SceneObject& parent) const {
    // An empty template still gives an object, so callers need no null check.
    SceneObject& object = node ? LayoutBuilder().Build(*node, parent) : parent.AddChild("nothing", false);
    if (!running) object.Wake();
    return object;
}

SceneObject& Template::Instantiate(SceneObject& parent) const {
    SceneObject& object = InstantiateInactive(parent);
    // Comes last, so that the piece is bound, and outside a check awake, before it turns active.
    object.SetActive(!node || node->Active);
    return object;
}

// --- Checking

void LayoutCheck::Build(const Template& layout, bool standsAlone) {
    Clock clock;
    Tasks tasks(clock);
    Scene scene(tasks);
    SceneObject& hidden = scene.Add("check", false);  // Nothing in it comes to life, nor wakes.
    // Drops what an earlier Build or Surround recorded. Problems and offered operations stay, so
    // one check can go through many layouts.
    Built.clear();
    layout.Instantiate(hidden);
    size_t next = 0;
    while (next < Built.size()) {  // It grows while templates are built.
        // An index and a reference to the scene object itself stay good when Built grows and moves
        // its entries.
        SceneObject& object = *Built[next++].Object;
        const auto* holder = object.Get<TemplateHolder>();
        if (!holder) continue;
        for (const auto& [name, piece] : std::vector(holder->Templates)) piece.Instantiate(object);
    }
    // Runs after all templates are built, so controls inside them are checked too, against the
    // views above them.
    for (const Control& control : standsAlone ? Built : std::vector<Control>()) {
        for (const Attributes::Called& call : control.Calls) CheckCall(*control.Object, call);
    }
}

void LayoutCheck::Surround(const Template& screen) {
    Clock clock;
    Tasks tasks(clock);
    Scene scene(tasks);
    for (const auto& component : screen.Instantiate(scene.Add("check", false)).Components()) {
        const auto* view = dynamic_cast<const View*>(component.get());
        if (!view) continue;
        // Copied into strings, since the views go with the scene at the end of this function.
        for (const std::string_view name : view->Operations()) offered.emplace_back(name);
    }
}

void LayoutCheck::CheckCall(const SceneObject& control, const Attributes::Called& call) const {
    if (Contains(offered, call.Operation)) return;
    std::vector<std::string_view> known(offered.begin(), offered.end());
    bool views = false;
    for (const SceneObject* object = &control; object; object = object->Parent()) {
        for (const auto& component : object->Components()) {
            const auto* view = dynamic_cast<const View*>(component.get());
            if (!view || view->Operations().empty()) continue;
            if (view->HasOperation(call.Operation)) return;
            views = true;
            for (const std::string_view name : view->Operations()) known.push_back(name);
        }
    }
    // Views without operations were skipped above: if all views around the control are like that,
    // its calls pass unreported.
    if (!views) return;  // Nobody has written the view yet.
    ReportLayoutProblem(call.Place,
                        "no view here has an operation \"" + call.Operation + "\"" + DidYouMean(call.Operation, known));
}

}  // namespace Engine
