#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/widgets/Forward.h"

namespace Engine {

class Bindings;

// What a control hands over with a call: its own object, and the text that the layout adds.
struct OperationCall {
    SceneObject& Control;
    std::string Text;
};

// A component that gives a part of the interface its behaviour: a window, a popup, a tile of a list.
class View : public Component {
public:
    // Names the controls that the view uses, once for loading and checking:
    //
    //     void BankWindow::Bind(Bindings& bind) {
    //         bind("Input", input)("ExchangeLabel", exchangeLabel)("Exchange", &BankWindow::Exchange);
    //     }
    virtual void Bind(Bindings& /*bind*/) {}
    // The same for the controls of a frame that many views share: comes first, so that none of them calls its base.
    virtual void BindFrame(Bindings& /*bind*/) {}

    // Runs an operation by its name. False: it has none of that name.
    virtual bool Invoke(std::string_view operation, const OperationCall& call);
    bool HasOperation(std::string_view operation) const;
    std::vector<std::string_view> Operations() const;  // Their names.

private:
    friend class Bindings;
    struct Operation {
        std::string name;
        std::function<void(const OperationCall&)> run;
    };
    const Operation* Find(std::string_view name) const;
    std::vector<Operation> operations;
};

// Calls an operation of the nearest view around the control that has it. False: nobody has.
bool CallOperation(SceneObject& control, std::string_view operation, const std::string& text = {});

}  // namespace Engine
