/*
 * Registers a progress bar view with a text, whose fill and text are set separately: SetProgress
 * does not touch the text.
 */
#include "ui/ProgressBarWithText.h"

#include "engine/layout/Bindings.h"
#include "engine/layout/Layouts.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ProgressBar.h"

namespace Verantis::Core {

namespace {
[[maybe_unused]] const bool known = Engine::RegisterView<ProgressBarWithText>();
}

void ProgressBarWithText::Bind(Engine::Bindings& bind) {
    View::Bind(bind);
    bind("ProgressText", progressText);
}

// The bar is a component of the view's own host object, so it is looked up there and not bound by
// name like the label.
void ProgressBarWithText::SetProgress(float share) { Engine::Need(Host().Get<Engine::ProgressBar>()).SetValue(share); }
void ProgressBarWithText::SetText(const std::string& text) { progressText->SetText(text); }

}  // namespace Verantis::Core
