/*
 * Lets an enclosure object that has run empty be filled again, for money from its context menu or
 * with a card of fodder. ChargeModule keeps no state of its own: it passes questions and orders on
 * to the object's data provider. When a card could go to several objects, AskWhatToCharge opens a
 * popup with one option per object, and ChargeEnclosureNotification preselects the first one that
 * can take it. On OK the chosen module goes through RechargeByCard, which checks again whether the
 * object is chargeable.
 */
#include "park/objects/ChargeModule.h"

#include <algorithm>

#include "backend/IGameConstants.h"
#include "cards/CardImage.h"
#include "core/ServiceLocator.h"
#include "engine/layout/Views.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ProgressBar.h"
#include "park/objects/EnclosureObjectDataProvider.h"
#include "park/view/menu/ContextMenuBase.h"
#include "store/IPaymentManager.h"
#include "ui/parts/ToolTip.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

static const Views<ChargeEnclosureNotification, ChargeOptionViewModel> knownChargeModule;

int ChargeModule::Charges() const { return object->Charges(); }
// Never below 1, since the progress bar in SetData divides by it: a constant of 0 gives 1.
int ChargeModule::MostCharges() const { return std::max(1, Const::GetWhole("enclosure_object_misc_big_fodder")); }
bool ChargeModule::IsChargeable() const { return object->IsChargeable(); }
CardPointer ChargeModule::Card() const { return object->Card(); }

// The card must not be null, as its Id is read without a check. A full object doesn't get the
// card; the player is told so in a popup instead.
void ChargeModule::RechargeByCard(const CardPointer& card) {
    if (IsChargeable()) return object->ChargeByCard(card->Id);
    Service<IMessageBus>()->Publish(
        Popup(this, {.Title = Loca::Get("charge_enclosure_popup_already_full"),
                     .Content = ToolTip::PartsOf(Loca::Get("tt_context_menu_encobject_no_recharge_needed")).Body,
                     .Icon = "icon_fill_object"}));
}

std::vector<ContextMenuButtonConfig> ChargeModule::GetButtonConfig() {
    // The fee is looked up whenever the menu asks for its buttons, and goes into the tooltip
    // together with the localized name of its currency.
    const VOPrice& fee = Service<IPaymentManager>()->GetBuyOption(BuyOption::RechargeEnclosureObjectFee);
    const TextTokens price{{"amount", fee.Price}, {"currency", Loca::Get(fee.GetCurrencyLocaKey())}};
    return {{.Icon = ContextMenuIcons::Charge,
             .ClickDelegate = [this](auto&) { object->Charge(); },
             .Enabled = IsChargeable(),
             .ToolTip = Charges() > 0 ? Loca::Get("tt_context_menu_encobject_no_recharge_needed")
                                      : Loca::Get("tt_context_menu_encobject_recharge", price),
             .ClickWhileDisabledDelegate =
                 [](ContextMenuButton& button) {
                     button.ExplainInPopup("icon_fill_object", Loca::Get("popup_charge_enclosure_disabled_title"));
                 }}};
}

// --- Which one?

void AskWhatToCharge(const std::vector<ChargeModule*>& objects, const CardPointer& fodder) {
    // The list must hold at least one object, because its first one is the sender of the popup.
    auto data = std::make_shared<ChargeEnclosureNotificationData>();
    data->Title = Loca::Get("charge_enclosure_popup_title");
    data->Content = Loca::Get("charge_enclosure_popup_content");
    data->ChargeCard = fodder;
    data->Rechargeables.assign(objects.begin(), objects.end());
    // The closure keeps the card until the popup is answered. If no option is selected, OK does
    // nothing.
    const auto charge = [fodder](INotification& popup) {
        ChargeModule* chosen = dynamic_cast<ChargeEnclosureNotification&>(popup).SelectedModule();
        if (chosen) chosen->RechargeByCard(fodder);
    };
    Service<IMessageBus>()->Publish(Popup<ChargeEnclosureNotification>(
        objects.front(), data, {{TextButton("alert_button_ok", charge), TextButton("alert_button_cancel")}}));
}

void ChargeEnclosureNotification::Bind(Bindings& bind) { bind("Content", content)("Options", options); }

void ChargeEnclosureNotification::ProcessData(ChargeEnclosureNotificationData& data) {
    content->SetText(data.Content);
    options.UpdateData(data.Rechargeables);
    // Select returns true once an option has taken the selection, so any_of stops at the first
    // chargeable object. With a full, an empty and another empty one, the second is selected; if
    // all are full, none is.
    std::ranges::any_of(options.GetComponents(), &ChargeOptionViewModel::Select);
}

ChargeModule* ChargeEnclosureNotification::SelectedModule() const {
    for (const ChargeOptionViewModel* option : options.GetComponents()) {
        if (ChargeModule* selected = option->Selected()) return selected;
    }
    return nullptr;
}

void ChargeOptionViewModel::Bind(Bindings& bind) {
    bind("Name", nameLabel)("Picture", image)("RadioButton", radioButton)("InactiveOverlay", inactiveOverlay);
    bind("ChargesLeft", chargesLeft);
}

void ChargeOptionViewModel::SetData(const Ref<ChargeModule>& value) {
    module = value;
    // An option without a module hides itself and leaves its other widgets untouched.
    if (!module) return Host().SetActive(false);
    const CardPointer card = module->Card();
    image->SetCard(card);
    nameLabel->SetText(card ? card->Translation() : "");
    radioButton->SetValue(false);
    // A full object stays in the list, but under the overlay and without a radio button.
    radioButton->SetShown(module->IsChargeable());
    inactiveOverlay->SetActive(!module->IsChargeable());
    // Both counts are cast before dividing, or whole numbers would give 0 for a part: 1 of 4
    // charges shows as 0.25.
    chargesLeft->SetValue(static_cast<float>(module->Charges()) / static_cast<float>(module->MostCharges()));
}

// Reads the button back, so the result tells whether the option is now on. A missing or full
// module switches it off.
bool ChargeOptionViewModel::Select() {
    radioButton->SetValue(module && module->IsChargeable());
    return radioButton->Value();
}

ChargeModule* ChargeOptionViewModel::Selected() const { return radioButton->Value() ? module.Get() : nullptr; }

}  // namespace Verantis::Pavilo
