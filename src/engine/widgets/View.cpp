/*
 * Runs operations by name: a view looks through its own list, and CallOperation searches outwards
 * from the control through the components of its parents until a view takes the call. The first
 * entry of a name wins, and a name that is not found is reported as false.
 */
#include "engine/widgets/View.h"

#include <algorithm>

#include "engine/scene/SceneObject.h"

namespace Engine {

const View::Operation* View::Find(std::string_view name) const {
    const auto found =
        std::ranges::find_if(operations, [name](const Operation& operation) { return operation.name == name; });
    return found == operations.end() ? nullptr : &*found;
}

bool View::HasOperation(std::string_view operation) const { return Find(operation) != nullptr; }

std::vector<std::string_view> View::Operations() const {
    std::vector<std::string_view> names;
    names.reserve(operations.size());
    for (const Operation& operation : operations) names.emplace_back(operation.name);
    return names;
}

bool View::Invoke(std::string_view operation, const OperationCall& call) {
    const Operation* found = Find(operation);
    if (found) found->run(call);
    return found;
}

bool CallOperation(SceneObject& control, std::string_view operation, const std::string& text) {
    const OperationCall call{control, text};
    for (const SceneObject* object = &control; object; object = object->Parent()) {
        for (const auto& component : object->Components()) {
            auto* view = dynamic_cast<View*>(component.get());
            // Invoke runs the operation and says whether there was one, so a view without it lets
            // the search go on.
            if (view && !view->Destroyed() && view->Invoke(operation, call)) return true;
        }
    }
    return false;
}

}  // namespace Engine
