#pragma once

#include <string>
#include <vector>

#include "engine/widgets/Button.h"
#include "engine/widgets/ScrollView.h"
#include "social/friends/FriendRecords.h"
#include "social/friends/FriendsMassMail.h"
#include "social/friends/LetterDraft.h"
#include "ui/ViewModelBehavior.h"
#include "ui/parts/RemotePager.h"
#include "ui/parts/SwipeList.h"
#include "ui/parts/TickList.h"

namespace Verantis::Pavilo {

class IFriendsManager;
struct FriendMessageDeletedMessage;
struct FriendMessageReceivedMessage;
struct FriendMessagesChangedMessage;
struct FriendMessagesCountedMessage;

// A letter in the list.
class FriendMessageViewModel : public ViewModelBehavior {
public:
    Ref<Toggle> Tick;  // To delete it.

    void SetData(const IFriendMessage& message);
    void Bind(Bindings& bind) override;

private:
    Ref<Label> date, name, subject;
    Ref<Image> icon;
};

// The mail panel of the friends window: two boxes of letters, one letter to read, or one to write. What the player has
// begun to write stays until they leave it, whatever answers arrive meanwhile, and also when the game ends.
class FriendMessages : public ViewModelBehavior {
public:
    enum class State { Overview, WriteMessage, ReadOwnMessage, ReadFriendMessage, None };

    void Read(int letter);  // One that the player has got.
    void WriteMessageToFriend(const std::string& name);
    void SetRecipients(const std::vector<Buddy>& buddies);  // None: the player types a name.

    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;
    void Init() override;

private:
    void SetState(State state);
    void OnCloseClicked();  // What is read or written: the list is where it was.
    bool IsReading() const { return lastState == State::ReadOwnMessage || lastState == State::ReadFriendMessage; }

    // --- The list
    void TabClicked();
    void ChangeBox(MessageBoxType box);
    void ShowBox(MessageBoxType box);  // Its first page.
    void AskForLetters(int offset);
    void ShowLetters(const FriendMessagesChangedMessage& message);
    void OnCounted(const FriendMessagesCountedMessage& message);
    void OnDeleteChecked();
    void OnDeleteMessagesClicked();

    // --- One letter
    void OnMessageClicked(SceneObject& control);
    void ShowLetter(const FriendMessageReceivedMessage& message);
    void OnAnswerMessageClicked();
    void OnDeleteMessageClicked();
    void OnDeleted(const FriendMessageDeletedMessage& message);

    // --- The writer
    void OnWriteMessageClicked();
    void ShowClicked();  // Several friends get it.
    void Address(const std::string& names, std::vector<int> ids);
    LetterDraft Letter() const;
    void KeepLetter();
    void PutLetterAside();
    void TakeUpLetter();
    void OnSendMessageClicked();
    void OnSent(int number, const LetterDraft& letter, bool hasArrived);
    void SetSending(int number);

    Service<IFriendsManager> friends;
    State lastState = State::None;
    MessageBoxType lastType = MessageBoxType::Inbox;
    int unread = 0;         // Letters, by the last count.
    int shownFrom = 0;      // The letter that the list begins with.
    IFriendMessage wanted;  // The player has tapped it, and it is on its way.
    IFriendMessage selectedMessage;
    std::vector<int> recipients;  // Several friends. None: whose name is typed.
    int sending = 0;              // The number of the letter that stands here and is on its way; 0: none is.
    int lastSent = 0;

    static constexpr int MessagesPerPage = 4;
    RemotePager pager{MessagesPerPage};
    TickList<SwipeListContentProvider<FriendMessageViewModel, IFriendMessage>> letters;
    Ref<SceneObject> overview, writeMessage, readMessage, nothing;
    Ref<Toggle> inboxTab, outboxTab;
    Ref<Button> deleteMessagesButton, readAnswerButton, sendMessageButton;
    Ref<ScrollView> readPage;
    Ref<Label> title, deleteMessagesLabel, readCorrespondent, readSubject, readContent, readDate;
    Ref<TextInput> writeRecipient, writeSubject, writeContent;
    Ref<FriendsMassMail> massMailSelection;
};

// How many letters, invitations and cards for the player's stars wait among the friends; nothing when there are none.
// Letters lie behind the question for a name: who has refused it isn't called there again. Friends who can be helped
// once more bring a star into view, until the player has looked at them that day.
class UnreadMessageViewModel : public ViewModelBehavior {
public:
    static void RememberNameRefused();

    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;
    void Init() override;

private:
    void Refresh();

    int letters = 0;
    int questions = 0;
    int friendsInNeed = 0;
    Ref<SceneObject> messageIcon, starIcon;
    Ref<Label> counterLabel;
};

}  // namespace Verantis::Pavilo
