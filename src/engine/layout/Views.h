#pragma once

#include <string>

#include "engine/base/TypeName.h"
#include "engine/scene/SceneObject.h"
#include "engine/widgets/View.h"

namespace Engine {

// Makes a view class known to layouts under its name. A class may name the layout that frames it:
//
//     class BaseWindow : public View { public: static constexpr const char* Frame = "WindowFrame"; … };
//     static const Views<TipWindow, TipSelectionViewModel> knownTips;  // <TipWindow title="…"> is a WindowFrame then
struct ViewClass {
    std::string Name;
    const char* Frame;  // Null: a stack.
    View& (*Add)(SceneObject& object);
};
void RegisterViewClass(ViewClass view);
const ViewClass* FindViewClass(const std::string& name);  // Null when there is none.

template <class... Classes>
struct Views {
    Views() { (Register<Classes>(), ...); }

private:
    template <class T>
    static void Register() {
        const char* frame = nullptr;
        if constexpr (requires { T::Frame; }) frame = T::Frame;
        RegisterViewClass({TypeName<T>(), frame, [](SceneObject& object) -> View& { return object.Add<T>(); }});
    }
};

}  // namespace Engine
