#pragma once

#include <string>

#include "ui/ViewModelBehavior.h"

namespace Engine {
class Label;
class Widget;
}  // namespace Engine

namespace Verantis::Pavilo {

// What an advisor says. A tap folds it up to three dots, when it covers something, and another one opens it again.
class AdvisorBubble : public ViewModelBehavior {
public:
    void Say(const std::string& titleText, const std::string& contentText);  // Opens it.
    bool IsOpen() const;
    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;

private:
    void OnClick() { SetOpen(!IsOpen()); }
    void SetOpen(bool value);

    Ref<Widget> contents, dots;
    Ref<Label> title, content;
    float growWhenOpen = 0;
};

}  // namespace Verantis::Pavilo
