/*
 * Shows the tips as a list of toggles, with the title and text of the chosen one. Init fills the
 * list from the tip service and chooses the first entry; later OnToggle finds the tip that belongs
 * to a control and passes it to SetTip.
 */
#include "tasks/TipWindow.h"

#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ScrollView.h"
#include "tasks/TipManager.h"

namespace Verantis::Pavilo {

static const Views<TipWindow, TipSelectionViewModel> knownTipWindow;

// --- One of the list

void TipSelectionViewModel::Bind(Bindings& bind) { bind("Title", title)("Toggle", toggle); }
void TipSelectionViewModel::SetData(const Tip& tip) { title->SetText(Loca::Get(tip.Name)); }
void TipSelectionViewModel::Select() { toggle->SetValue(true); }

// --- The window

void TipWindow::Bind(Bindings& bind) {
    bind("Tips", tips)("TipTitle", title)("TipText", text)("OnToggle", &TipWindow::OnToggle);
}

void TipWindow::Init() {
    tips.UpdateData(Service<ITipManager>()->GetTips());
    // The calls of front() below need at least one entry.
    if (tips.Items().empty()) return SetTip({});
    TipSelectionViewModel& first = *tips.GetComponents().front();
    first.Select();
    Need(first.Host().GetInParents<ScrollView>()).SetOffset({});
    SetTip(tips.Items().front());
}

void TipWindow::SetTip(const Tip& tip) {
    title->SetText(Loca::Get(tip.Name));
    text->SetText(Loca::Get(tip.Content));
}

void TipWindow::OnToggle(SceneObject& control) {
    // A control that belongs to no entry leaves the shown tip as it is.
    if (const Tip* tip = tips.ItemOf(control)) SetTip(*tip);
}

}  // namespace Verantis::Pavilo
