/*
 * Holds the state behind the friends list, park visits and letters, and offers it to the game
 * through IFriendsManager. Methods that ask the server return at once; what they bring arrives
 * later as messages on the bus, so callers have to listen for it. Friends() and UnreadMessages()
 * merely give what the last answer left in the fields. InitializeSelf has to run first, because it
 * sets up the listeners that turn answers into messages.
 */
#pragma once

#include <cmath>

#include "backend/LastQuestion.h"
#include "core/Initializer.h"
#include "social/friends/IFriendsManager.h"
#include "ui/popups/StandardPopup.h"
#include "ui/windows/AwaitedView.h"

namespace Verantis::Core {
class IUserLevelProvider;
}

namespace Verantis::Pavilo {

class FriendParkVisit;
class FriendSuggestionsNotificationData;
// Stays incomplete here, which is enough for declarations that return it or take a reference to
// it.
struct FriendJobReport;
class FriendsService;
class IInstanceManager;
class IStatistics;

// DeInitializeSelf empties the visit, the list and the counts, so nothing of one session is left
// when the object is initialized again.
class FriendsManager : public InitializableService, public IFriendsManager {
public:
    FriendsManager(FriendsService* service, IMessageBus* bus, IInstanceManager* instances, IUserLevelProvider* levels,
                   IStatistics* statistics);
    ~FriendsManager() override;

    // False if the last request is at most 2 seconds old; this call then brings no new answer.
    bool RefreshFriends() override;
    void RefreshBuddies() override;
    // Refers to the live list, which the next answer replaces; copy whatever has to last longer.
    const std::vector<FriendPointer>& Friends() const override { return friends; }
    bool IsFriend(const std::string& name) const override;
    void RefreshStars() override;
    void RemoveFriend(int id) override;
    void TakeBackInvitation(const FriendPointer& invited) override;
    void UpdateNote(int id, const std::string& note) override;

    void OpenFriendInvite() override { AskWhomToInvite({}); }
    void ValidateInvite(const std::string& name) override;

    void VisitFriend(const FriendPointer& visited, bool visitFromGuild) override;
    IFriendsUiSubject* GetVisitingFriend() override;
    void GetFriendStarLogJobs(const IFriend& of) override;

    int UnreadMessages() const override { return unreadMessages; }
    void CountUnreadMessages() override;
    void GetInboxMessages() override { GetOffsettedInboxMessages(0, 0); }
    void GetOffsettedInboxMessages(int count, int offset) override;
    void GetOutboxMessages(int count, int offset) override;
    void GetMessage(int messageId) override;
    void SendMessage(const std::string& recipient, const std::string& subject, const std::string& content,
                     const LetterAnswer& answer) override;
    void SendMessage(const std::vector<int>& recipients, const std::string& subject, const std::string& content,
                     const LetterAnswer& answer) override;
    void DeleteMessage(int messageId) override;
    void DeleteMessages(const std::vector<int>& messageIds) override;

protected:
    void InitializeSelf() override;
    void DeInitializeSelf() override;

private:
    void ListenToMail();
    void TellLetters(MessageBoxType box, const GetMessagesResult& answer);
    // Defined in the source file, so it can only be used there.
    template <class Call, class Recipient>
    void SendLetter(Call& call, const Recipient& recipient, const std::string& subject, const std::string& content,
                    const LetterAnswer& answer);
    void TellOfLetter(CreateMessageResult result);
    void AskWhoHasWritten();
    void AnnounceLetter(const IFriendMessage& letter);
    void ListenToInvitations();
    void AskWhomToInvite(const std::string& tried);
    void ListenToJobs();
    void ShowConnectionError();
    void TellFailedChange();  // Of the list of friends, which is asked for again.

    void ReceiveValidation(const ValidateInviteResult& answer);
    void ReceiveInvitation(const std::string& name, bool sent);
    void TellOfInvitation(const std::string& player);
    void ReceiveAcceptance(const AcceptInviteResult& answer);
    void ReceiveSuggestions(const GetFriendSuggestionsResult& answer);
    void TellFailedInvitation(ShowPopupMessage message);
    void ShowInviteResult(const std::string& name, const std::string& textKey, const std::string& icon,
                          NotificationDelegate onClick = {});

    // use may run long after the caller has returned, so it should capture copies.
    void AskAgain(const FriendPointer& known, const std::function<void(const FriendPointer&)>& use);
    void BeginVisit(const FriendPointer& visited);
    void OnFriendJobDone();
    void OnFriendVisitReturn();
    // This and ReportJobs read visit without a test and may only be called while it is set.
    FriendJobReport ReportOfVisit() const;
    void ReportJobs();
    void Send(const FriendJobReport& report);
    void SendLostReports();
    void UpdateJobsByServer(int userId, int done, int open, const std::shared_ptr<ReceivedXp>& xp);
    void TellOfStar(const IFriend& helped, int experience, bool isWhole);
    void CountStars();
    void TellOfAllJobs(const std::shared_ptr<ReceivedXp>& xp);
    Task ComeHome(std::shared_ptr<FriendParkVisit> ended);

    // These four are handed to the constructor and used without a test for null; they have to
    // outlive this object.
    FriendsService* service;
    IInstanceManager* instances;
    IUserLevelProvider* levels;
    IStatistics* statistics;
    std::vector<FriendPointer> friends;
    double friendsAskedAt = -HUGE_VAL;                             // On the real-time clock.
    std::weak_ptr<FriendSuggestionsNotificationData> suggestions;  // While their popup is open, or waits to be.
    // Null at home and already on the way there. While it is set, no second visit can begin, and
    // kept reports about this friend wait.
    std::shared_ptr<FriendParkVisit> visit;
    bool visitFromGuild = false;  // Its end leads back there.
    // One for both letter boxes and one for the star log, so that asking for letters doesn't
    // outdate a question about stars.
    LastQuestion lastLetters, lastStarLog;
    int unreadMessages = 0;  // When the back end was asked last.
    bool aligning = false;   // The visit's jobs with the back end's count.
    // bus comes from the base class, which is built before the members and so is ready here.
    AwaitedView suggestionsPopup{bus};
};

}  // namespace Verantis::Pavilo
