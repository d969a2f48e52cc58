/*
 * Shows the developer's start choices and starts the client with them. Init restores the device id
 * and the live switch from the settings; a click or the Return key hands all choices to Bootstrap,
 * saves those two, hides the panel and begins the startup.
 */
#include "ui/AdminLogin.h"

#include "core/Bootstrap.h"
#include "engine/app/Application.h"
#include "engine/data/Settings.h"
#include "engine/data/Text.h"
#include "engine/widgets/DropDown.h"
#include "engine/widgets/TextInput.h"

namespace Verantis::Core {

namespace {

[[maybe_unused]] const bool known = Engine::RegisterView<AdminLogin>();

constexpr const char* DeviceIdKey = "devadminlogindeviceid";
constexpr const char* ConnectLiveKey = "devadminloginconnectlive";

}  // namespace

void AdminLogin::Bind(Engine::Bindings& bind) {
    ViewModelBehavior::Bind(bind);
    bind("DeviceId", deviceId)("Languages", languages)("LiveToggle", liveToggle)("FakeUrl", fakeUrl);
    bind("OnClick", &AdminLogin::OnClick);
}

void AdminLogin::Init() {
    ViewModelBehavior::Init();
    const Engine::Settings& settings = Engine::Application::Current().GetSettings();
    deviceId->SetValue(settings.Text(DeviceIdKey));
    // Only a stored 1 switches it on; any other number leaves it off.
    liveToggle->SetValue(settings.Whole(ConnectLiveKey) == 1);
}

void AdminLogin::OnFrame(float /*gameSeconds*/) {
    if (Engine::Application::Current().GetInput().ReleasedNow(Engine::Key::Return)) OnClick();
}

void AdminLogin::OnClick() {
    Bootstrap& bootstrap = Bootstrap::Instance();
    // Chosen must be filled before InitStartup is called below. The server address loses blanks at
    // its ends, the device id is taken as typed.
    bootstrap.Chosen = {.Server = std::string(Engine::Trim(fakeUrl->Value())),
                        .Live = liveToggle->Value(),
                        .DeviceId = deviceId->Value(),
                        .Language = languages->Value()};
    Engine::Settings& settings = Engine::Application::Current().GetSettings();
    settings.SetText(DeviceIdKey, deviceId->Value());
    settings.SetWhole(ConnectLiveKey, liveToggle->Value() ? 1 : 0);
    // Hidden before the startup begins, so the panel does not stay over the starting game.
    Host().SetActive(false);
    bootstrap.InitStartup();
}

}  // namespace Verantis::Core
