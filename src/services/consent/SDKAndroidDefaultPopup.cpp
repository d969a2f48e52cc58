#include "services/consent/SDKAndroidDefaultPopup.h"

#include <algorithm>

#include "engine/base/Contains.h"
#include "engine/data/Text.h"
#include "engine/device/Links.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Label.h"

namespace Verantis::Pavilo {

using Tessaly::SDKConsentManagementModule;
using Tessaly::SDKIdentifier;

static const Views<SDKAndroidDefaultPopup, SDKToggleHelper> knownSDKAndroidDefaultPopup;

ShowPopupMessage AskForConsent(Object* sender, std::vector<SDKIdentifier> highlighted, std::function<void()> answered) {
    auto data = std::make_shared<ConsentNotificationData>();
    data->ShowInForeignPark = true;
    data->Highlighted = std::move(highlighted);
    if (answered) data->OnClose = [answered = std::move(answered)](INotification&) { answered(); };
    return Popup<SDKAndroidDefaultPopup>(sender, std::move(data), NoButtons);
}

static bool ShowsAdvertising(SDKIdentifier software) {
    return software == SDKIdentifier::StageAds || software == SDKIdentifier::GoogleAdmob;
}

// --- One by one

void SDKToggleHelper::Bind(Bindings& bind) { bind("Heading", heading)("Allowed", toggle)("Text", text); }

void SDKToggleHelper::SetData(SDKIdentifier identifier) {
    software = identifier;
    text->SetText(Loca::Get("consent_" + LowerCase(EnumName(software))));
    const bool necessary = SDKConsentManagementModule::IsNecessary(software);
    toggle->SetValue(necessary || module->HasUserAllowedToTrack(software));
    toggle->SetUsable(!necessary);
    toggle->Host().Get<Widget>()->SetAlpha(necessary ? 0.6F : 1);
}

void SDKToggleHelper::ShowHeading(bool shown) {
    heading->SetShown(shown);
    heading->SetText(Loca::Get(ShowsAdvertising(software) ? "consent_ads" : "consent_data"));
}

void SDKToggleHelper::Highlight() { text->SetText("[c0392b]" + text->Text() + "[-]"); }

void SDKToggleHelper::Switch(bool allowed) {
    if (toggle->Usable()) toggle->SetValue(allowed);
}

void SDKToggleHelper::Save() { module->SetUserHasAllowedToTrack(software, toggle->Value()); }

// --- The popup

void SDKAndroidDefaultPopup::Bind(Bindings& bind) {
    bind("StartView", startView)("ConfigureView", configureView)("HighlightText", highlightText);
    bind("Software", software)("ToggleAll", toggleAll);
    bind("OnAccept", &SDKAndroidDefaultPopup::OnAccept)("OnRefuse", &SDKAndroidDefaultPopup::OnRefuse);
    bind("OnSave", &SDKAndroidDefaultPopup::CloseWindow);
    bind("OnConfigure", &SDKAndroidDefaultPopup::OnAndroidConfigureButtonClicked);
    bind("OnToggleAll", &SDKAndroidDefaultPopup::OnAndroidToggleAllButtonClicked);
    bind("OnInfo", &SDKAndroidDefaultPopup::OnAndroidInfoButtonClicked);
}

void SDKAndroidDefaultPopup::ProcessData(ConsentNotificationData& data) {
    if (std::exchange(data.WasShown, true)) return;  // What the player has ticked stays.
    toggleAll->SetValue(false);
    std::vector<SDKIdentifier> inUse = module->GetSDKsInProject();
    std::ranges::stable_partition(inUse, std::not_fn(ShowsAdvertising));
    software.UpdateData(inUse);
    std::optional<bool> group;
    for (SDKToggleHelper* view : software.GetComponents()) {
        const SDKIdentifier shown = *software.ItemOf(view->Host());
        view->ShowHeading(std::exchange(group, ShowsAdvertising(shown)) != ShowsAdvertising(shown));
        if (Contains(data.Highlighted, shown)) view->Highlight();
    }
    highlightText->SetShown(!data.Highlighted.empty());
    Configure(!data.Highlighted.empty());
}

void SDKAndroidDefaultPopup::Configure(bool oneByOne) {
    for (const Ref<Widget>& part : startView) part->SetShown(!oneByOne);
    for (const Ref<Widget>& part : configureView) part->SetShown(oneByOne);
}

void SDKAndroidDefaultPopup::SwitchAll(bool allowed) {
    for (SDKToggleHelper* view : software.GetComponents()) view->Switch(allowed);
}

void SDKAndroidDefaultPopup::OnAndroidToggleAllButtonClicked() { SwitchAll(toggleAll->Value()); }

void SDKAndroidDefaultPopup::OnAccept() {
    SwitchAll(true);
    CloseWindow();
}

void SDKAndroidDefaultPopup::OnRefuse() {
    SwitchAll(false);
    CloseWindow();
}

void SDKAndroidDefaultPopup::CloseWindow() {
    for (SDKToggleHelper* view : software.GetComponents()) view->Save();
    Close();
}

void SDKAndroidDefaultPopup::OnAndroidInfoButtonClicked() { OpenLink(module->PrivacyPage()); }

}  // namespace Verantis::Pavilo
