#pragma once

#include "engine/widgets/View.h"

namespace Engine {
class Label;
class ProgressBar;
}  // namespace Engine

namespace Verantis::Core {

// A progress bar that says how far it is: <TextBar name="Hunger"/>.
class ProgressBarWithText : public Engine::View {
public:
    void SetProgress(float share);
    void SetText(const std::string& text);
    void Bind(Engine::Bindings& bind) override;

private:
    Engine::Ref<Engine::Label> progressText;
};

}  // namespace Verantis::Core
