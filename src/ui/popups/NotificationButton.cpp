/*
 * Keeps what a popup button says and looks like apart from the widget that shows it. Setters store
 * their value first and pass it on only if Register has handed over a widget, so a button can be
 * prepared before its popup is built. Register then applies what was stored, and the price variant
 * feeds the same setters with texts made from an amount.
 */
#include "ui/popups/NotificationButton.h"

#include "core/ILocalization.h"
#include "core/StringUtils.h"
#include "engine/device/Links.h"
#include "engine/scene/SceneObject.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "ui/popups/NotificationIcons.h"

namespace Verantis::Core {

std::shared_ptr<NotificationButton> TextButton(const std::string& key, NotificationDelegate onClick) {
    return std::make_shared<NotificationButton>(Loca::Get(key), std::move(onClick));
}

std::shared_ptr<NotificationButton> RemoveButton(const std::string& key, NotificationDelegate onClick) {
    auto button = TextButton(key, std::move(onClick));
    button->Removes = true;
    return button;
}

std::shared_ptr<NotificationButton> SupportButton() {
    // The address is looked up at the tap, not when the button is made.
    return TextButton("btn_popup_support", [](auto&) { OpenLink(Loca::Get("url_support")); });
}

void NotificationButton::SetLabel(const std::string& value) {
    label = value;
    Refresh();
}

void NotificationButton::SetIcon(const std::string& sprite) {
    spriteName = sprite;
    Refresh();
}

void NotificationButton::SetEnabled(bool value) {
    enabled = value;
    if (button) button->SetUsable(value);
}

// Not stored, unlike the label and the enabled state: it has an effect only after Register.
void NotificationButton::SetShown(bool value) {
    if (button) button->SetShown(value);
}

void NotificationButton::Register(Button& built) {
    button = &built;
    built.SetUsable(enabled);
    Refresh();
}

void NotificationButton::Refresh() {
    if (!button) return;
    if (auto* text = button->Host().GetBelow<Label>(true)) text->SetText(label);
    auto* icon = button->Host().GetBelow<Image>(true);
    // A built button may lack a picture; its label is set by then.
    if (!icon) return;
    icon->SetSpriteName(spriteName);
    icon->SetShown(!spriteName.empty());
}

PriceNotificationButton::PriceNotificationButton(const VOPrice& price, std::string labelKey,
                                                 PriceNotificationDelegate onClick)
    : NotificationButton(""), price(price), labelKey(std::move(labelKey)), onClick(std::move(onClick)) {
    // No widget exists yet, so this only stores icon and label for Register.
    Refresh(price);
}

void PriceNotificationButton::Refresh(const VOPrice& shown) {
    const std::string amount = StringUtils::FormatNumber(shown.Price);
    SetIcon(shown.Price == 0 ? "" : NotificationIcons::SmallIconOf(shown.Kind));
    // Zero wins over the key: 0 gives the free text without an icon, 250 without a key the bare
    // amount, 250 with a key that text with the amount filled in.
    SetLabel(shown.Price == 0   ? Loca::Get("employee_selection_for_free")
             : labelKey.empty() ? amount
                                : Loca::Get(labelKey, {{"price", amount}}));
}

}  // namespace Verantis::Core
