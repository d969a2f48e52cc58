#pragma once

#include "backend/UserRecords.h"
#include "ui/popups/AbstractNotification.h"
#include "ui/popups/Popups.h"

namespace Verantis::Core {

// For the inputs of names and passwords: what nobody can see is left out.
char32_t VisibleLetter(std::u32string_view text, size_t position, char32_t letter);

// Asks the player for the name that others will see. The button that sends it becomes usable with the third letter. A
// name that was refused stands there again, to be changed.
class ChangeUserNameNotification : public AbstractNotification<> {
public:
    void Send();
    bool Sent() const { return sent; }  // Otherwise the player has closed it without a name.

    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;
    void ProcessData(INotificationData& data) override;

private:
    std::string UserName() const;  // What was typed, without blanks around it.
    void OnInputChanged();

    Ref<Label> content;
    Ref<TextInput> input;
    bool sent = false;
};

// For what is only open to players with a name. Its button sends it.
ShowPopupMessage AskForUserName(Object* sender, NotificationDelegate onClose);
// The back end's answer to it: a name that it refuses is asked for again.
ShowPopupMessage TellNameChange(Object* sender, const ChangeUserNameResponse& answer, NotificationDelegate onClose);

}  // namespace Verantis::Core
