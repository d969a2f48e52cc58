#pragma once

#include <functional>
#include <string>

#include "ui/Popups.h"

namespace Verantis::Core {

// One button of one showing of a popup. Its handler runs before the popup closes.
class NotificationButton {
public:
    explicit NotificationButton(std::string label, NotificationDelegate onClick = {}, std::string spriteName = "")
        : Label(std::move(label)), SpriteName(std::move(spriteName)), onClick(std::move(onClick)) {}
    virtual ~NotificationButton() = default;

    std::string Label;
    std::string SpriteName;  // Of a small picture on it; may be empty.
    bool Enabled = true;

    virtual void OnClickHandler(INotification& popup) {
        if (onClick) onClick(popup);
    }

private:
    NotificationDelegate onClick;
};

}  // namespace Verantis::Core
