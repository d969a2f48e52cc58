#pragma once

#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "ui/ViewModelBehavior.h"
#include "ui/popups/PlayerActivity.h"
#include "ui/popups/Popups.h"

namespace Verantis::Core {

class NotificationView;

// Queues the requests for popups and shows one at a time: what answers the player, praise, then news. When each of them
// comes, and when a banner takes its place, stands in PopupTiming.cpp. Popups that close tell it.
class PopupManager : public ViewModelBehavior {
public:
    static PopupManager* Instance();  // Null until the interface stands.

    void CloseCurrentPopup();  // And shows the next.
    bool HasOpenPopup() const { return active.has_value(); }
    bool CanDismissPopup() const;  // The open one, by the device's back key.
    bool CoversPark() const;       // The open one, or else the next: below a praise the player goes on.
    bool HasNext() const;          // Soon, as long as the player stays where they are.
    bool IsOverlayShown() const;
    // News and what closes by itself wait until the player has seen what happens on the screen.
    void LetWatch(double seconds) { player.LetWatch(seconds); }
    void AwaitTask();                     // It has just been done, and may have brought a level, which is told later.
    void PutOff(PopupPriority priority);  // The open one, that was closed without the answer that it needs.
    void PutBannerAside();                // For something else at the upper edge.
    const Widget* ShownBanner() const;    // Null: there is none.
    bool FollowsBanner() const;           // The next tap may still be meant for that one.
    void KeepClear(const Widget& place);  // The player needs it while they hold something: a banner there comes later.
    void SetHandsAreFull(bool value);     // The player is placing something, and needs to see where.
    bool HandsAreFull() const { return player.HandsAreFull(); }
    void NoteEndOfWork();                   // They have closed a window, or put down what they held.
    void NoteSign() { player.NoteSign(); }  // They have tapped one.
    void SetIsChoosing(bool value);         // In the menu of something in the park.

    void Bind(Bindings& bind) override;
    void OnFrame(float gameSeconds) override;

protected:
    void OnAwake() override;

private:
    static constexpr double LongAgo = -1000;
    static constexpr double InPassing = 3;  // Seconds that small words need.
    struct Active {
        ShowPopupMessage Request;
        NotificationConfig Shown;  // The popup, or a banner that leads to it.
        Ref<NotificationView> Popup;
        bool IsKnown = false;        // The player has read the news elsewhere meanwhile.
        bool WindowFollows = false;  // When they have their hands free.
    };

    void Forget();
    void NoteAbsence();
    void Arrive();
    void Follow(bool isOwnPark);
    void LeavePark();

    // The queue.
    void Request(const ShowPopupMessage& message);
    void TakeBack(int news);
    void ShowNextFromQueue();
    std::vector<ShowPopupMessage>::iterator FindNext();
    void JoinNews();
    void JoinPraise();
    void KeepPraiseFresh();
    void PraiseInWindow();
    void AnswerInWindow();
    void AwaitTouch(ShowPopupMessage news);
    void RemindOf(ShowPopupMessage request);  // Later.
    void FollowWithWindow(ShowPopupMessage praise);

    // The popup that is open, or about to appear.
    NotificationView* OpenPopup() const;  // Null: there is none.
    void Build(const ShowPopupMessage& request);
    NotificationConfig BannerThatOpens(const ShowPopupMessage& request);
    void NoteRead(const INotificationData& data) const;
    bool IsAboutToAppear() const;  // In half a second.
    ShowPopupMessage Withdraw();   // Before it does.
    void ShowIfStillFits();
    void Show();
    void CoverPark(const INotificationData& data);
    void NoteEndOf(const NotificationView& popup, bool isNews);

    // The banner that is open. What takes its place interrupts it: then it closes, or comes back later.
    bool HasBanner() const;
    bool HasBannerFor(double seconds) const;
    bool ShowsSmallPraise() const;
    bool ShowsSmallNews() const;
    bool IsPraiseBeingRead() const;
    bool LeadsOn() const;  // It offers to open something.
    double TimeToTakeIn() const;
    bool MakesRoomFor(const ShowPopupMessage& message) const;
    void PraiseNextDeed();
    void Interrupt();
    bool HasServed() const;
    void PutBack();

    // When they come: PopupTiming.cpp.
    bool IsPlaying() const;
    bool HasGonePastNews() const;
    bool IsBanner(const ShowPopupMessage& request) const;
    bool IsDuePopup(const ShowPopupMessage& request) const;
    bool WaitsForHome(const ShowPopupMessage& request) const;
    bool Fits(const ShowPopupMessage& request) const;
    bool MaySpeak(const ShowPopupMessage& request) const;
    bool MaySpeakInWindow(const ShowPopupMessage& praise) const;
    bool MaySpeakInPassing(const ShowPopupMessage& request) const;
    bool HasPause(const ShowPopupMessage& request) const;
    bool HasPauseForOffer(const INotificationData& offer) const;
    bool HasPauseForNews(const ShowPopupMessage& news) const;
    bool FollowsWelcome() const;
    double RestBefore(const ShowPopupMessage& news, bool isUrgent) const;  // Seconds since the last touch.
    bool IsNext(const ShowPopupMessage& praise) const;
    bool HaveAllNewsCome() const;
    bool OthersGoFirst(const ShowPopupMessage& praise) const;
    bool OpenPopupHoldsBack(const ShowPopupMessage& praise) const;
    bool HoldsBack(const ShowPopupMessage& other, const ShowPopupMessage& praise) const;
    enum class Turn { News, Offer, Banner, Praise, GreatNews, Welcome, Answer, Interruption };
    Turn TurnOf(const ShowPopupMessage& request) const;
    bool GoesBefore(const ShowPopupMessage& request, const ShowPopupMessage& other) const;
    bool CutsShort(const ShowPopupMessage& praise) const;  // The banner that is open.

    Ref<Widget> modalOverlay;
    std::vector<ShowPopupMessage> queue;
    std::optional<Active> active;
    PlayerActivity player;
    Ref<TextInput> leftField;  // News have opened over it.
    std::set<int> knownIds;    // Since the game began.
    bool inOwnPark = true;
    bool isAbsent = false;     // The player, though the game is open.
    bool hasReadNews = false;  // Since the player came, in a popup.
    PopupPriority lastPriority{};
    bool hasInvited = false;  // The last one, to tap its button, which somebody may still be about to do.
    // On the real-time clock:
    double arrivedAt = LongAgo;     // In the game.
    double leftAt = LongAgo;        // For another one, maybe.
    double parkLoadedAt = LongAgo;  // After a visit.
    double shownAt = LongAgo;       // The popup that is open, or was the last.
    double closedAt = LongAgo;      // That one, or other work.
    double bannerReadAt = LongAgo;
    double bannerLeftAt = LongAgo;  // That took the taps at its place.
    double windowOpenedAt = LongAgo;
    double taskExpectedUntil = LongAgo;
    double quietUntil = LongAgo;  // The player has just read something.
};

}  // namespace Verantis::Core
