/*
 * Runs a mail panel with a list, a reader and a writer, of which SetState shows one at a time, and
 * a separate counter of waiting news. Requests go to the friends manager, and the answers come
 * back later as bus messages or callbacks. The handlers therefore compare an answer with the box,
 * the letter or the send number that is current before they touch the page. A begun letter lives
 * in the input fields and in two stored places, Desk and Drawer. SetState empties the fields, so
 * whoever wants to keep their text calls PutLetterAside first.
 */
#include "social/friends/FriendMail.h"

#include "backend/IUserManager.h"
#include "core/DateUtils.h"
#include "core/ILocalization.h"
#include "engine/base/Contains.h"
#include "engine/data/Text.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/TextInput.h"
#include "social/friends/FriendJobReport.h"
#include "social/friends/FriendMessages.h"
#include "social/friends/IFriendsManager.h"
#include "ui/popups/Announcements.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

class FriendsWindow;

static const Views<FriendMessageViewModel, FriendMessages, UnreadMessageViewModel> knownFriendMail;

constexpr const char* Desk = "to_friends";          // Where a letter that was begun is kept,
constexpr const char* Drawer = "to_friends_later";  // and where others wait while the player turns to the next one.

static std::string DateText(const IFriendMessage& message) {
    return DateUtils::MessageDateString(message.Created.UniversalToLocal());
}

// --- A letter in the list

void FriendMessageViewModel::Bind(Bindings& bind) {
    bind("Date", date)("Name", name)("Subject", subject)("Icon", icon)("DeleteBox", Tick);
}

void FriendMessageViewModel::SetData(const IFriendMessage& message) {
    date->SetText(DateText(message));
    name->SetText(message.Correspondent());
    subject->SetText(message.Title);
    // Sent letters share one icon; for received ones it tells whether they have been read.
    if (message.MessageBox == MessageBoxType::Outbox) {
        icon->SetSpriteName("message_received_check");
    } else {
        icon->SetSpriteName(message.Type == FriendMessageState::Unread ? "message" : "icon_mail_read");
    }
    // A row that is filled again must not carry over the tick of the letter it showed before.
    Tick->SetValue(false);
}

// --- The panel

void FriendMessages::Bind(Bindings& bind) {
    bind("Title", title)("Overview", overview)("WriteMessage", writeMessage)("ReadMessage", readMessage);
    bind("InboxTab", inboxTab)("OutboxTab", outboxTab)("TabClicked", &FriendMessages::TabClicked);
    bind("Letters", letters)("Nothing", nothing)("Pager", pager);
    bind("DeleteMessagesButton", deleteMessagesButton)("DeleteMessagesLabel", deleteMessagesLabel);
    bind("OnMessageClicked", &FriendMessages::OnMessageClicked)("OnDeleteChecked", &FriendMessages::OnDeleteChecked);
    bind("OnDeleteMessagesClicked", &FriendMessages::OnDeleteMessagesClicked);

    bind("ReadCorrespondent", readCorrespondent)("ReadSubject", readSubject)("ReadContent", readContent);
    bind("ReadPage", readPage)("ReadDate", readDate)("ReadAnswerButton", readAnswerButton);
    bind("OnAnswerMessageClicked", &FriendMessages::OnAnswerMessageClicked);
    bind("OnDeleteMessageClicked", &FriendMessages::OnDeleteMessageClicked);
    bind("OnCloseClicked", &FriendMessages::OnCloseClicked);

    bind("WriteRecipient", writeRecipient)("WriteSubject", writeSubject)("WriteContent", writeContent);
    bind("SendMessageButton", sendMessageButton)("MassMailSelection", massMailSelection);
    bind("OnWriteMessageClicked", &FriendMessages::OnWriteMessageClicked);
    bind("OnSendMessageClicked", &FriendMessages::OnSendMessageClicked);
    bind("KeepLetter", &FriendMessages::KeepLetter);
    bind("ShowClicked", &FriendMessages::ShowClicked);
}

void FriendMessages::OnAwake() {
    pager.Wanted.Connect(this, &FriendMessages::AskForLetters);
    letters.OnSubsetChanged.Connect(this, &FriendMessages::OnDeleteChecked);
    massMailSelection->Confirmed.Connect(this, &FriendMessages::SetRecipients);
    OnDeleteChecked();
}

void FriendMessages::Init() {
    Listen<FriendMessagesChangedMessage>(&FriendMessages::ShowLetters);
    Listen<FriendMessageReceivedMessage>(&FriendMessages::ShowLetter);
    Listen<FriendMessageDeletedMessage>(&FriendMessages::OnDeleted);
    Listen<FriendMessagesCountedMessage>(&FriendMessages::OnCounted);
    // The count at the start is the yardstick for OnCounted: letters that were waiting already
    // don't pass for new ones.
    unread = friends->UnreadMessages();
    Listen<WriteToFriendMessage>([this](const auto& message) { WriteMessageToFriend(message.Name); });
    // On the first showing a stored letter may open the writer. On later ones the writer stays as
    // it is if a letter is begun there, and the inbox isn't asked for.
    if (lastState == State::None) TakeUpLetter();
    if (lastState == State::WriteMessage && Letter().IsBegun()) return;
    // SetState leaves the three pages alone when the state is unchanged. With None here it
    // switches them in any case, also when the overview was open before.
    lastState = State::None;
    ChangeBox(MessageBoxType::Inbox);
    SetState(State::Overview);
    friends->GetInboxMessages();
}

// Whatever was begun on the page before ends.
void FriendMessages::SetState(State state) {
    // An empty wanted has the id 0, at which ShowLetter drops an answer that is still under way.
    // SetSending(0) likewise cuts the tie to a letter being sent, so that OnSent treats its writer
    // as left.
    wanted = {};
    SetSending(0);
    SetRecipients({});
    massMailSelection->Host().SetActive(false);
    writeSubject->SetValue("");
    writeContent->SetValue("");
    const char* boxTitle =
        lastType == MessageBoxType::Outbox ? "friends_message_read_outbox_title" : "friends_message_read_inbox_title";
    title->SetKey(state == State::WriteMessage ? "friends_message_write_head" : boxTitle);
    // This comes after the clearing on purpose: going from the writer to the writer still starts
    // with empty fields.
    if (state == lastState) return;
    lastState = state;
    overview->SetActive(state == State::Overview);
    writeMessage->SetActive(state == State::WriteMessage);
    // IsReading looks at lastState, which has to be set by now.
    readMessage->SetActive(IsReading());
}

void FriendMessages::OnCloseClicked() {
    // Asked before SetState changes the answer. Opening a letter to read has put a begun one
    // aside, and it returns now; closing the writer itself drops what stands there.
    const bool hasRead = IsReading();
    SetState(State::Overview);
    if (hasRead) TakeUpLetter();
    AskForLetters(shownFrom);
    bus->Publish(NewsMayComeMessage(this));
}

// --- The list

void FriendMessages::TabClicked() {
    const MessageBoxType box = inboxTab->Value() ? MessageBoxType::Inbox : MessageBoxType::Outbox;
    // ChangeBox sets lastType before it sets the tab, so a tab that reports this change finds
    // nothing left to do.
    if (box != lastType) ShowBox(box);
}

void FriendMessages::ChangeBox(MessageBoxType box) {
    if (box != lastType) {
        // The old rows belong to the other box. When the same box is loaded again they stay until
        // the answer replaces them.
        letters.UpdateData({});
        nothing->SetActive(false);  // Nobody knows yet.
    }
    lastType = box;
    shownFrom = 0;
    (box == MessageBoxType::Inbox ? inboxTab : outboxTab)->SetValue(true);
}

void FriendMessages::ShowBox(MessageBoxType box) {
    ChangeBox(box);
    SetState(State::Overview);
    AskForLetters(0);
}

void FriendMessages::AskForLetters(int offset) {
    if (lastType == MessageBoxType::Inbox) {
        friends->GetOffsettedInboxMessages(MessagesPerPage, offset);
    } else {
        friends->GetOutboxMessages(MessagesPerPage, offset);
    }
}

void FriendMessages::ShowLetters(const FriendMessagesChangedMessage& message) {
    // The player may have changed the tab before the answer came.
    if (message.Type != lastType) return;
    if (pager.TurnsBack(message.Offset, message.Messages.empty())) return;
    shownFrom = message.Offset;
    pager.Setup(message.Offset, message.Total);
    letters.UpdateData(message.Messages);
    OnDeleteChecked();
    nothing->SetActive(message.Messages.empty());
}

// Somebody has written while the player looks at the list.
void FriendMessages::OnCounted(const FriendMessagesCountedMessage& message) {
    // With 2 unread before, a count of 3 is new, while a count of 1 is just remembered for the
    // next comparison.
    const bool isNew = message.Count > std::exchange(unread, message.Count);
    const bool isOpen = lastState == State::Overview && lastType == MessageBoxType::Inbox;
    // SetData unticks the rows it fills, so loading the page again would lose the player's
    // selection.
    if (isNew && isOpen && letters.Ticked().empty()) AskForLetters(shownFrom);
}

void FriendMessages::OnDeleteChecked() {
    const size_t count = letters.Ticked().size();
    deleteMessagesButton->SetUsable(count > 0);
    deleteMessagesLabel->SetText(Loca::Get("friends_messages_list_button_delete_selected", {{"count", count}}));
}

void FriendMessages::OnDeleteMessagesClicked() {
    std::vector<int> ids;
    // The ids are collected before the rows are unticked, since Ticked would be empty afterwards.
    // The list itself is loaded again once OnDeleted hears of the deletion.
    for (const IFriendMessage& letter : letters.Ticked()) ids.push_back(letter.Id);
    for (const FriendMessageViewModel* row : letters.GetComponents()) row->Tick->SetValue(false);
    if (!ids.empty()) friends->DeleteMessages(ids);
    OnDeleteChecked();
}

// --- One letter

void FriendMessages::OnMessageClicked(SceneObject& control) {
    const IFriendMessage* clicked = letters.ItemOf(control);
    if (!clicked) return;
    wanted = *clicked;
    friends->GetMessage(wanted.Id);
}

void FriendMessages::Read(int letter) {
    // There is no row to copy from, so the box is set here; ShowLetter takes it from wanted and
    // not from the answer.
    wanted = {.Id = letter, .MessageBox = MessageBoxType::Inbox};
    friends->GetMessage(letter);
}

void FriendMessages::ShowLetter(const FriendMessageReceivedMessage& message) {
    if (wanted.Id == 0 || message.Message.Id != wanted.Id) return;  // The player has gone on.
    selectedMessage = message.Message;
    // Both this copy and PutLetterAside have to come before SetState, which resets wanted, the
    // fields and the number of the letter being sent.
    selectedMessage.MessageBox = wanted.MessageBox;
    const bool own = selectedMessage.MessageBox == MessageBoxType::Outbox;
    PutLetterAside();
    SetState(own ? State::ReadOwnMessage : State::ReadFriendMessage);
    readAnswerButton->SetShown(!own && selectedMessage.CanAnswer);
    readCorrespondent->SetText(selectedMessage.Correspondent());
    readSubject->SetText(selectedMessage.Title);
    readContent->SetText(selectedMessage.Data);
    readDate->SetText(DateText(selectedMessage));
    readPage->SetOffset({});
}

void FriendMessages::OnAnswerMessageClicked() {
    // The reference stays valid, because changing to the writer doesn't touch selectedMessage.
    const std::string& subject = selectedMessage.Title;
    WriteMessageToFriend(selectedMessage.Correspondent());
    // The subject is set after WriteMessageToFriend, which may empty the fields. An answer to an
    // answer gets no second mark.
    writeSubject->SetValue(subject.starts_with(AnswerMark) ? subject : AnswerMark + subject);
    writeContent->SetFocused(true);
}
void FriendMessages::OnDeleteMessageClicked() { friends->DeleteMessage(selectedMessage.Id); }

void FriendMessages::OnDeleted(const FriendMessageDeletedMessage& message) {
    const bool isOpen = IsReading() && Contains(message.MessageIds, selectedMessage.Id);
    // OnCloseClicked asks for the list by itself, so both ways end with the same part of it loaded
    // anew.
    isOpen ? OnCloseClicked() : AskForLetters(shownFrom);
}

// --- The writer

// A letter that was begun is for them now, unless it is for another friend.
void FriendMessages::WriteMessageToFriend(const std::string& name) {
    const std::string before(Trim(writeRecipient->Value()));
    // Suppose the letter is to go to Ann and the field says Ben. If Ben is a friend, his letter
    // goes to the Drawer and an empty one begins; if it is no friend's name, the subject and text
    // stay and are now for Ann.
    const bool isForAnother = !recipients.empty() || (before != name && friends->IsFriend(before));
    if (lastState != State::WriteMessage || isForAnother) {
        PutLetterAside();
        SetState(State::WriteMessage);
    }
    // This ends a mass mail and unlocks the field, but also empties it, so the name has to follow.
    SetRecipients({});
    writeRecipient->SetValue(name);
}

void FriendMessages::ShowClicked() { massMailSelection->Host().SetActive(true); }

void FriendMessages::SetRecipients(const std::vector<Buddy>& buddies) {
    std::vector<int> ids;
    std::vector<std::string> names;
    for (const Buddy& buddy : buddies) {
        ids.push_back(buddy.UserId);
        names.push_back(buddy.Name);
    }
    Address(Join(names, ", "), std::move(ids));
}

void FriendMessages::Address(const std::string& names, std::vector<int> ids) {
    recipients = std::move(ids);
    writeRecipient->SetValue(names);
    // With several recipients the ids decide who gets the letter, and editing the names would
    // change nothing.
    writeRecipient->SetUsable(recipients.empty());
}

LetterDraft FriendMessages::Letter() const {
    return {writeRecipient->Value(), recipients, writeSubject->Value(), writeContent->Value()};
}

void FriendMessages::KeepLetter() { Letter().Keep(Desk); }

void FriendMessages::OnWriteMessageClicked() {
    SetState(State::WriteMessage);
    TakeUpLetter();
}

// One that is on its way comes back only if it can't be delivered.
void FriendMessages::PutLetterAside() {
    // Otherwise a letter that fails later would be stored twice, here and by OnSent.
    if (sending == 0) Letter().PutOnTop(Drawer);
}

// The game has ended while the player was writing, or they have turned to another letter.
void FriendMessages::TakeUpLetter() {
    // The Desk comes first, and the first begun letter ends the search, so another one in the
    // Drawer waits for the next call. It is filled in after SetState, which would wipe it.
    for (const char* place : {Desk, Drawer}) {
        const LetterDraft kept = LetterDraft::TakeFrom(place);
        if (!kept.IsBegun()) continue;
        SetState(State::WriteMessage);
        Address(kept.Recipient, kept.Recipients);
        writeSubject->SetValue(kept.Subject);
        return writeContent->SetValue(kept.Content);
    }
}

void FriendMessages::OnSendMessageClicked() {
    const std::pair<const TextInput&, const char*> needed[] = {
        {*writeRecipient, "friends_view_model_empty_recipient"},
        {*writeSubject, "friends_view_model_empty_subject"},
        {*writeContent, "friends_view_model_empty_content"},
    };
    // The fields are checked from top to bottom, and the first empty one gives the reminder.
    for (const auto& [input, reminder] : needed) {
        if (Trim(input.Value()).empty()) return ShowPopup(Loca::Get(reminder), {}, NotificationIcons::Error);
    }
    const std::string own = Service<IUserManager>()->User()->Username();
    const bool isToOneself = LowerCase(Trim(writeRecipient->Value())) == LowerCase(own);
    if (isToOneself) return ShowPopup(Loca::Get("friends_message_to_oneself"), {}, NotificationIcons::Error);
    const int number = ++lastSent;
    SetSending(number);
    // The answer may come when the fields hold something else, so the callback carries its own
    // copy along with the number.
    const LetterDraft letter = Letter();
    const auto answer = [mail = Ref(this), letter, number](bool hasArrived) {
        if (mail) mail->OnSent(number, letter, hasArrived);
    };
    if (recipients.empty()) {
        friends->SendMessage(letter.Recipient, letter.Subject, letter.Content, answer);
    } else {
        friends->SendMessage(recipients, letter.Subject, letter.Content, answer);
    }
}

void FriendMessages::SetSending(int number) {
    sending = number;
    sendMessageButton->SetUsable(sending == 0);
}

// The friends manager tells the player what has become of it. What can't be delivered lies there again, also when they
// have left the page.
void FriendMessages::OnSent(int number, const LetterDraft& letter, bool hasArrived) {
    // Say letter 7 is sent and the player opens another page: sending is 0, and a failure of 7
    // puts the copy into the Drawer. If the writer is still there, the text is too, and freeing
    // the button is enough.
    const bool isHere = sending == number;
    if (isHere) SetSending(0);
    if (hasArrived) bus->Publish(NewsMayComeMessage(this));
    if (isHere && hasArrived) return ShowBox(MessageBoxType::Outbox);
    if (hasArrived || isHere) return;
    // TakeUpLetter overwrites the fields, so it is called only when nothing is begun in them.
    const bool isBusy = Letter().IsBegun();
    letter.PutOnTop(Drawer);
    if (!isBusy) TakeUpLetter();
}

// --- The counter

static constexpr const char* NameRefused = "refused_name_for_letters";
static constexpr const char* HelpSeen = "friends_in_need";
// The name changes with the day of the back end, so what was remembered yesterday doesn't hide the
// star today.
static std::string NameOfToday() { return TodayForHelpers().Format("yyyy-MM-dd"); }

void UnreadMessageViewModel::Bind(Bindings& bind) {
    bind("MessageIcon", messageIcon)("CounterLabel", counterLabel)("StarIcon", starIcon);
}

void UnreadMessageViewModel::OnAwake() {
    bus->Subscribe<FriendNewsCountedMessage>(this, [this](const auto& message) {
        questions = message.Count;
        Refresh();
    });
    bus->Subscribe<FriendsChangedMessage>(this, [this](const FriendsChangedMessage& message) {
        friendsInNeed = message.HandleAllFriendsCount;
        Refresh();
    });
    bus->Subscribe<WindowOpenedMessage>(this, [this](const WindowOpenedMessage& opened) {
        if (opened.WindowType != TypeId::Of<FriendsWindow>()) return;
        RememberAnnounced(HelpSeen, NameOfToday());
        Refresh();
    });
}

void UnreadMessageViewModel::Init() {
    // The service may not be there yet; the letters then stay at 0 until the first count arrives.
    if (const Service<IFriendsManager> friends; friends) letters = friends->UnreadMessages();
    Listen<FriendMessagesCountedMessage>([this](const auto& message) {
        letters = message.Count;
        Refresh();
    });
    Refresh();
}

void UnreadMessageViewModel::RememberNameRefused() { RememberAnnounced(NameRefused, "yes"); }

void UnreadMessageViewModel::Refresh() {
    const Service<IUserManager> users;
    const IUser* user = users ? users->User() : nullptr;  // Before the login nothing waits.
    const bool mayRead = user && (user->UsernameValidated || !WasAnnounced(NameRefused, "yes"));
    // With 3 letters and 1 question the counter says 4, or 1 if the name isn't validated and the
    // player has refused to give one.
    const int waiting = (mayRead ? letters : 0) + questions;
    messageIcon->SetActive(waiting > 0);
    // The star gives way to the message icon, so at most one of them is shown.
    starIcon->SetActive(waiting == 0 && friendsInNeed > 0 && !WasAnnounced(HelpSeen, NameOfToday()));
    counterLabel->SetText(std::to_string(waiting));
}

}  // namespace Verantis::Pavilo
