/*
 * Declares the window that shows the tips and the view model for one entry of its list.
 */
#pragma once

#include "engine/data/Xml.h"
#include "tasks/TipManager.h"
#include "ui/parts/ListProvider.h"
#include "ui/windows/BaseWindow.h"

namespace Verantis::Pavilo {

class TipSelectionViewModel : public ViewModelBehavior {
public:
    void SetData(const Tip& tip);
    void Select();
    void Bind(Bindings& bind) override;

private:
    Ref<Label> title;
    Ref<Toggle> toggle;
};

class TipWindow : public BaseWindow {
public:
    void Bind(Bindings& bind) override;

protected:
    void Init() override;

private:
    void SetTip(const Tip& tip);
    void OnToggle(SceneObject& control);
    // Ties the entries to their tips, so that OnToggle can get from a control back to its tip.
    ListProvider<TipSelectionViewModel, Tip> tips;
    Ref<Label> title, text;
};

}  // namespace Verantis::Pavilo
