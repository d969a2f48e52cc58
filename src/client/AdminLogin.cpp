/*
 * Fills the start panel from the saved settings and hands what was entered to Bootstrap. A click
 * and the Return key both end in OnClick, which replaces Bootstrap::Chosen, saves the device id
 * and the live switch for the next start, and hides the panel. InitStartup comes last because it
 * reads Chosen.
 */
#include "client/AdminLogin.h"

#include "client/Bootstrap.h"
#include "engine/app/Application.h"
#include "engine/data/Settings.h"
#include "engine/data/Text.h"
#include "engine/widgets/DropDown.h"
#include "engine/widgets/TextInput.h"

namespace Verantis::Core {

namespace {

constexpr const char* DeviceIdKey = "devadminlogindeviceid";
constexpr const char* ConnectLiveKey = "devadminloginconnectlive";

}  // namespace

static const Views<AdminLogin> knownAdminLogin;

void AdminLogin::Bind(Bindings& bind) {
    bind("DeviceId", deviceId)("Languages", languages)("LiveToggle", liveToggle)("FakeUrl", fakeUrl);
    bind("OnClick", &AdminLogin::OnClick);
}

void AdminLogin::Init() {
    const Settings& settings = Application::Current().GetSettings();
    deviceId->SetValue(settings.Text(DeviceIdKey));
    // Only a stored 1 turns the switch on.
    liveToggle->SetValue(settings.Whole(ConnectLiveKey) == 1);
}

void AdminLogin::OnFrame(float /*gameSeconds*/) {
    if (Application::Current().GetInput().ReleasedNow(Key::Return)) OnClick();
}

void AdminLogin::OnClick() {
    Bootstrap& bootstrap = Bootstrap::Instance();
    // Server and Live decide which configuration InitStartup loads. NobodyIsThere is not named
    // here and so becomes false.
    bootstrap.Chosen = {.Server = std::string(Trim(fakeUrl->Value())),
                        .Live = liveToggle->Value(),
                        .DeviceId = deviceId->Value(),
                        .Language = languages->Value()};
    Settings& settings = Application::Current().GetSettings();
    settings.SetText(DeviceIdKey, deviceId->Value());
    settings.SetWhole(ConnectLiveKey, liveToggle->Value() ? 1 : 0);
    Host().SetActive(false);
    bootstrap.InitStartup();
}

}  // namespace Verantis::Core
