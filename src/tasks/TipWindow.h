#pragma once

#include <string>
#include <vector>

#include "engine/data/Xml.h"
#include "ui/parts/ListProvider.h"
#include "ui/windows/BaseWindow.h"

namespace Verantis::Pavilo {

// The keys of a short text that helps the player.
struct Tip {
    std::string Name;
    std::string Content;
};

class ITipManager {
public:
    virtual ~ITipManager() = default;
    virtual void Load(const Xml& section) = 0;  // The manifest's "tipps".
    virtual const std::vector<Tip>& GetTips() const = 0;
};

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
    ListProvider<TipSelectionViewModel, Tip> tips;
    Ref<Label> title, text;
};

}  // namespace Verantis::Pavilo
