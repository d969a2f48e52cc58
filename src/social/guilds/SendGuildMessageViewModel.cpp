/*
 * Lets the player write to a member, to another guild or to all members. Setup picks the addressee
 * and brings back the draft kept under Desk(); OnSend checks the letter, passes it to Send and
 * hides the view, and the result returns through OnAnswer. Recipient and type decide both the
 * route and the draft's key, so Setup has to come before the rest.
 */
#include "social/guilds/SendGuildMessageViewModel.h"

#include "core/ILocalization.h"
#include "engine/data/Text.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/TextInput.h"
#include "social/friends/IFriendsManager.h"
#include "social/friends/LetterDraft.h"
#include "social/guilds/GuildManager.h"

namespace Verantis::Pavilo {

static const Views<SendGuildMessageViewModel> knownSendGuildMessageViewModel;

void SendGuildMessageViewModel::Bind(Bindings& bind) {
    bind("RecipientLabel", recipientLabel)("SubjectInput", subjectInput)("TextInput", textInput);
    bind("OnSend", &SendGuildMessageViewModel::OnSend)("OnClose", &SendGuildMessageViewModel::OnClose);
    bind("KeepLetter", &SendGuildMessageViewModel::KeepLetter);
}

// Nobody writes a long letter twice: what can't be delivered lies there again.
void SendGuildMessageViewModel::OnAnswer(const std::string& desk, bool hasArrived) {
    if (hasArrived) return LetterDraft().Keep(desk);
    // By now the view may have been set up for someone else, whose letter must not be disturbed.
    if (desk == Desk()) Host().SetActive(true);
}

void SendGuildMessageViewModel::Setup(const std::string& to, Type type) {
    Host().SetActive(true);
    recipient = to;
    currentType = type;
    recipientLabel->SetText(recipient);
    const LetterDraft kept = LetterDraft::At(Desk());
    subjectInput->SetValue(kept.Subject);
    textInput->SetValue(kept.Content);
}

std::string SendGuildMessageViewModel::Desk() const {
    // A letter to the guild Foxes gets from_guild_1_Foxes; the type keeps it apart from one to a
    // member of the same name.
    return "from_guild_" + std::to_string(static_cast<int>(currentType)) + "_" + recipient;
}

void SendGuildMessageViewModel::KeepLetter() {
    LetterDraft{.Subject = subjectInput->Value(), .Content = textInput->Value()}.Keep(Desk());
}

void SendGuildMessageViewModel::OnClose() {
    subjectInput->SetValue("");
    textInput->SetValue("");
    Host().SetActive(false);
}

void SendGuildMessageViewModel::OnSend() {
    const std::string subject(Trim(subjectInput->Value()));
    const std::string text(Trim(textInput->Value()));
    if (subject.empty()) return ShowPopup(Loca::Get("friends_view_model_empty_subject"), {}, "");
    if (text.empty()) return ShowPopup(Loca::Get("friends_view_model_empty_content"), {}, "");
    // The desk is taken now, since recipient and type may change before the answer comes; writer
    // is tested because the view may be gone by then.
    Send(subject, text, [writer = Ref(this), desk = Desk()](bool hasArrived) {
        if (writer) writer->OnAnswer(desk, hasArrived);
    });
    Host().SetActive(false);
}

void SendGuildMessageViewModel::Send(const std::string& subject, const std::string& text,
                                     const std::function<void(bool hasArrived)>& answer) {
    Service<GuildManager> guilds;
    Service<IFriendsManager> friends;
    if (currentType == Type::Guild) return guilds->SendMessage(recipient, subject, text, answer);
    if (currentType == Type::Member) return friends->SendMessage(recipient, subject, text, answer);
    // AllMembers is left. The recipient only labels the letter and its draft here, and members
    // with a rank of 0 or below get none.
    std::vector<int> members;
    for (const VOGuildMember& member : guilds->Members.Members) {
        if (member.GetNumericRank() > 0) members.push_back(member.Id);
    }
    friends->SendMessage(members, subject, text, answer);
}

}  // namespace Verantis::Pavilo
