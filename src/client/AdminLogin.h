#pragma once

#include "ui/ViewModelBehavior.h"

namespace Verantis::Core {

// The developer start panel: who starts the client, in which language, against which back end.
class AdminLogin : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;
    void OnFrame(float gameSeconds) override;

protected:
    void Init() override;

private:
    void OnClick();

    Ref<TextInput> deviceId;
    Ref<DropDown> languages;
    Ref<Toggle> liveToggle;
    Ref<TextInput> fakeUrl;
};

}  // namespace Verantis::Core
