#pragma once

#include <concepts>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/TypeName.h"
#include "engine/layout/Template.h"
#include "engine/widgets/Attributes.h"
#include "engine/widgets/View.h"

namespace Engine {

// Joins the names that a view lists to the objects of its layout: controls, templates, operations and settings.
// A name means the nearest control of that name below the view: one inside another view counts only when the view
// itself has none. What is missing or of another class is reported and stays empty.
class Bindings {
public:
    using Report = std::function<void(const SceneObject& object, const std::string& problem)>;
    Bindings(View& view, Attributes* settings, Report report);

    // A control, or any component on its object: bind("Balance", Balance) with a Ref<Label> Balance.
    template <class T>
    Bindings& operator()(const char* name, Ref<T>& control) {
        return Join(name, control, true);
    }
    // All controls of that name, in their order.
    template <class T>
    Bindings& operator()(const char* name, std::vector<Ref<T>>& controls) {
        controls.clear();
        for (SceneObject* object : FindAll(name)) controls.push_back(As<T>(name, *object));
        if (controls.empty()) Missing(name);
        return *this;
    }
    Bindings& operator()(const char* name, Template& piece) { return Join(name, piece, true); }
    // A control and the template that lies in it: that one needs no name.
    template <class T>
    Bindings& operator()(const char* name, Ref<T>& control, Template& piece) {
        Join(name, control, true);
        return control ? JoinIn(name, control->Host(), piece) : *this;
    }
    // What joins itself, like the lists of the game: void Bind(const char* name, Bindings& bind).
    template <class T>
        requires requires(T& part, Bindings& bind) { part.Bind("", bind); }
    Bindings& operator()(const char* name, T& part) {
        part.Bind(name, *this);
        return *this;
    }

    // An operation that controls may call: void Exchange(), and if it wants them the control's object and the text that
    // the layout adds: void Choose(SceneObject& control, const std::string& era).
    template <class V, class... Parameters>
    Bindings& operator()(const char* name, void (V::*operation)(Parameters...)) {
        V* target = dynamic_cast<V*>(&view);
        return Operation(name, [target, operation](const OperationCall& call) {
            (target->*operation)(Argument<Parameters>(call)...);
        });
    }

    // May be missing: then it stays empty.
    template <class T>
    Bindings& Optional(const char* name, Ref<T>& control) {
        return Join(name, control, false);
    }
    Bindings& Optional(const char* name, Template& piece) { return Join(name, piece, false); }

    // A value that the layout may set as an attribute of the view's element: <CardList itemsPerPage="6"/>.
    template <class T>
    Bindings& Setting(const char* name, T& member) {
        if (settings) (*settings)(name, member);
        return *this;
    }

private:
    template <class T>
    Bindings& Join(const char* name, Ref<T>& control, bool needed) {
        SceneObject* object = Find(name);
        control = object ? As<T>(name, *object) : nullptr;
        if (!object && needed) Missing(name);
        return *this;
    }
    Bindings& Join(const char* name, Template& piece, bool needed);
    Bindings& JoinIn(const char* name, const SceneObject& control, Template& piece);

    template <class T>
    T* As(const char* name, SceneObject& object) const {
        if constexpr (std::same_as<T, SceneObject>) {
            return &object;
        } else {
            T* component = object.Get<T>();
            if (!component) OtherClass(name, object, TypeName<T>());
            return component;
        }
    }
    template <class Parameter>
    static decltype(auto) Argument(const OperationCall& call) {
        if constexpr (std::same_as<Parameter, SceneObject&>) {
            return (call.Control);
        } else {
            return (call.Text);
        }
    }

    Bindings& Operation(const char* name, std::function<void(const OperationCall&)> run);
    void Collect(SceneObject& object, size_t level);
    SceneObject* Find(std::string_view name) const;
    std::vector<SceneObject*> FindAll(std::string_view name) const;
    void Missing(std::string_view name) const;
    void OtherClass(std::string_view name, const SceneObject& object, const std::string& expected) const;

    View& view;
    Attributes* settings;
    Report report;
    std::vector<std::vector<SceneObject*>> controls;  // By the number of other views around them.
};

}  // namespace Engine
