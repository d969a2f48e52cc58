#pragma once

#include "core/Namespace.h"
#include "engine/widgets/View.h"

namespace Verantis::Core {

// A progress bar that says how far it is: <TextBar name="Hunger"/>.
class ProgressBarWithText : public View {
public:
    void SetProgress(float share);
    void SetText(const std::string& text);
    void Bind(Bindings& bind) override;

private:
    Ref<Label> progressText;
};

}  // namespace Verantis::Core
