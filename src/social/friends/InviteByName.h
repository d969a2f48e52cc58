#pragma once

#include "ui/popups/AbstractNotification.h"

namespace Verantis::Pavilo {

// Asks whom to invite, and begins with the name in its content. The button becomes usable with the first letter.
class InviteByName : public AbstractNotification<> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(INotificationData& data) override;
    virtual void Invite(const std::string& name) = 0;

private:
    void OnInputChanged();
    void OnInviteClicked();

    Ref<TextInput> input;
    Ref<Button> inviteButton;
};

}  // namespace Verantis::Pavilo
