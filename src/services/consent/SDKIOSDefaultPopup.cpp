#include "services/consent/SDKIOSDefaultPopup.h"

#include "engine/device/Links.h"

namespace Verantis::Pavilo {

static const Views<SDKIOSDefaultPopup> knownSDKIOSDefaultPopup;

void SDKIOSDefaultPopup::Bind(Bindings& bind) { bind("OnInfo", &SDKIOSDefaultPopup::OniOSInfoButtonClicked); }

void SDKIOSDefaultPopup::OniOSInfoButtonClicked() { OpenLink(module->PrivacyPage()); }

}  // namespace Verantis::Pavilo
