/*
 * Looks up the controls, templates and operations that a view asks for by name, and reports what
 * is absent, ambiguous or of the wrong class. The constructor walks once through everything below
 * the view's host and sorts it by how many other views enclose it. Searches then go from the
 * outermost level inwards, so a view's own controls win over those inside the views it uses.
 * Objects added later aren't found.
 */
#include "engine/layout/Bindings.h"

#include <algorithm>

namespace Engine {

Bindings::Bindings(View& view, Attributes* settings, Report report)
    : view(view), settings(settings), report(std::move(report)) {
    // A view may be bound again; its operations would otherwise pile up.
    view.operations.clear();
    Collect(view.Host(), 0);
}

void Bindings::Collect(SceneObject& object, size_t level) {
    if (controls.size() <= level) controls.resize(level + 1);
    controls[level].push_back(&object);
    // The host of another view still belongs to the level outside, and only its children lie one
    // deeper. A button in a used view is thus at level 1, that view's host at level 0.
    const bool otherView = &object != &view.Host() && object.Get<View>();
    for (SceneObject* child : object.Children()) Collect(*child, level + (otherView ? 1 : 0));
}

std::vector<SceneObject*> Bindings::FindAll(std::string_view name) const {
    std::vector<SceneObject*> found;
    for (const auto& objects : controls) {
        std::ranges::copy_if(objects, std::back_inserter(found),
                             [name](const SceneObject* object) { return object->Name() == name; });
        // Deeper levels count only while nothing was found, so equal names further inside are no
        // conflict.
        if (!found.empty()) break;
    }
    if (found.size() > 1) std::erase(found, &view.Host());  // Whoever uses the view has named it so.
    return found;
}

SceneObject* Bindings::Find(std::string_view name) const {
    const std::vector<SceneObject*> found = FindAll(name);
    // Parents are collected before their children, so the first can't lie inside a later one of
    // its level. When nothing was found the condition never runs, and front() isn't touched.
    const auto other = std::ranges::find_if(  // Not one inside the first: a piece has names of its own.
        found, [&](const SceneObject* object) { return !object->IsBelow(found.front()); });
    // Of the view, because the other one may stand in a piece that it uses.
    if (other != found.end())
        report(view.Host(), TypeNameOf(view) + " has several controls named \"" + std::string(name) + "\"");
    return found.empty() ? nullptr : found.front();
}

Bindings& Bindings::Join(const char* name, Template& piece, bool needed) {
    // Emptied first, so that no former template remains when none is found.
    piece = {};
    for (const auto& objects : controls) {
        for (const SceneObject* object : objects) {
            const auto* holder = object->Get<TemplateHolder>();
            if (!holder) continue;
            for (const auto& [itsName, found] : holder->Templates) {
                if (itsName != name) continue;
                piece = found;
                return *this;
            }
        }
    }
    if (needed) report(view.Host(), TypeNameOf(view) + " needs a template named \"" + name + "\"");
    return *this;
}

Bindings& Bindings::JoinIn(const char* name, const SceneObject& control, Template& piece) {
    const auto* holder = control.GetBelow<TemplateHolder>(true);
    // Here the name of the template doesn't matter: the first one counts, and a holder must have
    // at least one.
    piece = holder ? holder->Templates.front().second : Template();
    if (!holder) report(control, TypeNameOf(view) + " needs a template in \"" + name + "\"");
    return *this;
}

Bindings& Bindings::Operation(const char* name, std::function<void(const OperationCall&)> run) {
    view.operations.push_back({name, std::move(run)});
    return *this;
}

void Bindings::Missing(std::string_view name) const {
    // All levels are offered for the suggestion, also names that lie inside other views.
    std::vector<std::string_view> names;
    for (const auto& objects : controls) {
        for (const SceneObject* object : objects) names.emplace_back(object->Name());
    }
    report(view.Host(),
           TypeNameOf(view) + " needs a control named \"" + std::string(name) + "\"" + DidYouMean(name, names));
}

void Bindings::OtherClass(std::string_view name, const SceneObject& object, const std::string& expected) const {
    const auto* widget = object.Get<Widget>();
    // Reported at the object itself, not at the host as above; its actual class is told only if it
    // has a widget.
    report(object, "\"" + std::string(name) + "\" must be a " + expected + " for " + TypeNameOf(view) +
                       (widget ? ", not a " + TypeNameOf(*widget) : ""));
}

}  // namespace Engine
