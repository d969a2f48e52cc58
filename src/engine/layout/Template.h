#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/scene/SceneObject.h"

namespace Engine {

struct LayoutNode;

// A piece of interface that is built when it is needed: a window, an item of a list. A value: copy it freely.
//
//     auto& row = rowTemplate.Instantiate<PopupDisplay>(*rows);
class Template {
public:
    Template() = default;
    explicit Template(std::shared_ptr<const LayoutNode> node) : node(std::move(node)) {}
    explicit operator bool() const { return node != nullptr; }

    // Builds it as the last child. Its views have found their controls and are created when this returns, also where
    // the parent is hidden. An empty template gives an empty object.
    SceneObject& Instantiate(SceneObject& parent) const;
    SceneObject& Instantiate(const Component& parent) const { return Instantiate(parent.Host()); }
    // Likewise, but hidden until somebody activates it.
    SceneObject& InstantiateInactive(SceneObject& parent) const;
    // The component of that class on the new object.
    template <class T, class Parent>
    T& Instantiate(Parent& parent) const {
        return Instantiate(parent).template GetOrAdd<T>();
    }

    const LayoutNode* Node() const { return node.get(); }

private:
    std::shared_ptr<const LayoutNode> node;
};

// Keeps the templates that a layout has marked inside an element.
class TemplateHolder : public Component {
public:
    std::vector<std::pair<std::string, Template>> Templates;
};

}  // namespace Engine
