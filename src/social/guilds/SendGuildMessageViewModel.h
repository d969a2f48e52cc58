#pragma once

#include <functional>
#include <string>

#include "ui/ViewModelBehavior.h"

namespace Verantis::Pavilo {

// Writes to one member, to all of them, or to another guild. It lies over the tab that opens it:
// <SendGuildMessageViewModel name="MessageViewModel" active="false"/>
class SendGuildMessageViewModel : public ViewModelBehavior {
public:
    enum class Type { Member = 0, Guild = 1, AllMembers = 2 };
    void Setup(const std::string& recipient, Type type);  // By their name; of all members, what stands for them.

    void Bind(Bindings& bind) override;

private:
    void OnAnswer(const std::string& desk, bool hasArrived);
    void OnSend();
    void OnClose();            // The letter is thrown away.
    std::string Desk() const;  // Where a letter to them is kept.
    void KeepLetter();
    void Send(const std::string& subject, const std::string& text, const std::function<void(bool hasArrived)>& answer);

    Ref<Label> recipientLabel;
    Ref<TextInput> subjectInput, textInput;
    std::string recipient;
    Type currentType = Type::Member;
};

}  // namespace Verantis::Pavilo
