#pragma once

#include <string>

#include "backend/Price.h"
#include "engine/base/Object.h"
#include "ui/popups/Popups.h"

namespace Engine {
class Button;
}

namespace Verantis::Core {

// One button of one showing of a popup. Its handler runs before the popup closes. Whoever keeps it may change it while
// it is shown.
class NotificationButton {
public:
    explicit NotificationButton(std::string label, NotificationDelegate onClick = {}, std::string spriteName = "")
        : label(std::move(label)), spriteName(std::move(spriteName)), onClick(std::move(onClick)) {}
    virtual ~NotificationButton() = default;

    void SetLabel(const std::string& value);
    void SetIcon(const std::string& sprite);  // A small picture beside the label; empty: none.
    void SetEnabled(bool value);
    bool Enabled() const { return enabled; }
    void SetShown(bool value);

    bool Removes = false;  // See RemoveButton below.

    // By the popup.
    virtual void OnClickHandler(INotification& popup) {
        if (onClick) onClick(popup);
    }
    void Register(Button& built);

private:
    void Refresh();

    std::string label;
    std::string spriteName;
    bool enabled = true;
    NotificationDelegate onClick;
    Ref<Button> button;  // Null while it is not shown.
};

// With a text of the game: {{TextButton("alert_button_yes", [this](auto&) { Buy(); }), TextButton("alert_button_no")}}
std::shared_ptr<NotificationButton> TextButton(const std::string& key, NotificationDelegate onClick = {});
// Likewise, for what can't be undone: it is red, while the first button of a popup is green and those after it are
// blue.
std::shared_ptr<NotificationButton> RemoveButton(const std::string& key, NotificationDelegate onClick);
std::shared_ptr<NotificationButton> SupportButton();  // Opens the page of the support.

// A button that says what it costs: the amount with the icon of its currency, or "Free".
class PriceNotificationButton : public NotificationButton {
public:
    using PriceNotificationDelegate = std::function<void(INotification& popup, const VOPrice& price)>;

    PriceNotificationButton(const VOPrice& price, PriceNotificationDelegate onClick)
        : PriceNotificationButton(price, "", std::move(onClick)) {}
    // The key of a text with a place for the "price".
    PriceNotificationButton(const VOPrice& price, std::string labelKey, PriceNotificationDelegate onClick);

    void Refresh(const VOPrice& shown);  // What the button sells stays the price that it was made with.
    void OnClickHandler(INotification& popup) override {
        if (onClick) onClick(popup, price);
    }

private:
    VOPrice price;
    std::string labelKey;
    PriceNotificationDelegate onClick;
};

}  // namespace Verantis::Core
