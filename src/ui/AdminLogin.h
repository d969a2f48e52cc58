#pragma once

#include "ui/ViewModelBehavior.h"

namespace Engine {
class DropDown;
class TextInput;
class Toggle;
}  // namespace Engine

namespace Verantis::Core {

// The developer start panel: who starts the client, in which language, against which back end.
class AdminLogin : public ViewModelBehavior {
public:
    void Bind(Engine::Bindings& bind) override;
    void OnFrame(float gameSeconds) override;

protected:
    void Init() override;

private:
    void OnClick();

    Engine::Ref<Engine::TextInput> deviceId;
    Engine::Ref<Engine::DropDown> languages;
    Engine::Ref<Engine::Toggle> liveToggle;
    Engine::Ref<Engine::TextInput> fakeUrl;
};

}  // namespace Verantis::Core
