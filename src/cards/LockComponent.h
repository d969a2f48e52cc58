#pragma once

#include <string>

#include "core/Namespace.h"
#include "engine/widgets/View.h"

namespace Verantis::Pavilo {

// Marks what can't be had yet, with the level that it takes: <LockComponent name="Lock"/>
class LockComponent : public View {
public:
    void Show(int minLevel, bool mayUnlock = false);  // An open lock: it may be unlocked now.
    void ShowWithoutLevel();                          // No level would help.
    void Hide();

    void Bind(Bindings& bind) override;

private:
    void Show(const std::string& level, const char* icon);

    Ref<Label> levelLabel;
    Ref<Image> lockIcon;
};

}  // namespace Verantis::Pavilo
