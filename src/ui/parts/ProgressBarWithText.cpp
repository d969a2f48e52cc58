/*
 * Passes a share on to the ProgressBar of the same object, and a text to the label bound as
 * ProgressText; setting one leaves the other as it was.
 */
#include "ui/parts/ProgressBarWithText.h"

#include "engine/layout/Bindings.h"
#include "engine/layout/Views.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ProgressBar.h"

namespace Verantis::Core {

static const Views<ProgressBarWithText> knownProgressBarWithText;

void ProgressBarWithText::Bind(Bindings& bind) { bind("ProgressText", progressText); }

void ProgressBarWithText::SetProgress(float share) { Need(Host().Get<ProgressBar>()).SetValue(share); }
void ProgressBarWithText::SetText(const std::string& text) { progressText->SetText(text); }

}  // namespace Verantis::Core
