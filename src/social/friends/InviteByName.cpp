/*
 * Keeps the invite button usable only while the trimmed input holds something, and hands that
 * trimmed name to the derived class's Invite.
 */
#include "social/friends/InviteByName.h"

#include "engine/data/Text.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/TextInput.h"

namespace Verantis::Pavilo {

void InviteByName::Bind(Bindings& bind) {
    bind("InputField", input)("InviteButton", inviteButton)("OnInputChanged", &InviteByName::OnInputChanged);
    bind("OnInviteClicked", &InviteByName::OnInviteClicked);
}

void InviteByName::ProcessData(INotificationData& data) {
    input->SetValue(data.Content);
    // Called by hand, so the button also fits the name filled in here.
    OnInputChanged();
}

void InviteByName::OnInputChanged() { inviteButton->SetUsable(!Trim(input->Value()).empty()); }

void InviteByName::OnInviteClicked() {
    if (inviteButton->Usable()) Invite(std::string(Trim(input->Value())));
}

}  // namespace Verantis::Pavilo
