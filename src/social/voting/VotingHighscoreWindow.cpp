/*
 * Shows the contest's pictures in pages of nine and keeps them in step with rounds and votes. A
 * button or a new round leads to AskForPage, whose answer is stamped with its list and given to
 * ShowPage; that sets the paging state and passes the pictures to the entries, each of which fills
 * itself in Setup. While the welcome overlay is active, answers are dropped and no list is marked
 * as selected. Votes and single pictures go through the manager, which reports changed votes back
 * to ShowVote.
 */
#include "social/voting/VotingHighscoreWindow.h"

#include <algorithm>

#include "backend/IUserManager.h"
#include "core/DateUtils.h"
#include "core/ILocalization.h"
#include "core/StringUtils.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "social/voting/PictureCache.h"
#include "social/voting/VotingManager.h"
#include "social/voting/VotingService.h"
#include "ui/account/ChangeUserNameNotification.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

static const Views<VotingHighscoreWindow, VotingHighscoreEntry> knownVotingHighscoreWindow;

// --- A picture in a list

void VotingHighscoreEntry::Bind(Bindings& bind) {
    bind("Thumbnail", thumbnail)("UpperLabel", upperLabel)("MiddleLabel", middleLabel)("LowerLabel", lowerLabel);
    bind("ButtonLabel", buttonLabel)("FirstPlaceIcon", firstPlaceIcon)("AlreadyVotedIcon", alreadyVotedIcon);
    bind("UpperArea", upperArea);
}

void VotingHighscoreEntry::Setup(int place, const VotingPicturePointer& votingData) {
    // Setup also runs again for the same picture, for instance after a vote. Then only texts and
    // icons are renewed, and the thumbnail is neither cleared nor loaded again.
    const bool isOther = userData != votingData;
    userData = votingData;
    const bool isWinner = userData->State == VotingList::HallOfFame;
    const auto date = DateTime::FromUnixSeconds(static_cast<int64_t>(userData->Date));
    // Random pictures have no rank, so the area above them is hidden.
    upperArea->SetActive(userData->State != VotingList::Random);
    upperLabel->SetText(isWinner ? DateUtils::DateOnlyString(date) : Loca::Get("label_votingrank", {{"rank", place}}));
    const bool isOwn = userData->UserId == Need(Service<IUserManager>()->User()).Id;
    // The order matters: winners and the player's own picture can only be looked at, whatever
    // AlreadyVoted says.
    const char* action = isWinner || isOwn ? "btn_show" : userData->AlreadyVoted ? "btn_alreadyvoted" : "btn_vote";
    buttonLabel->SetText(Loca::Get(action));
    middleLabel->SetText(StringUtils::FormatNumber(userData->Score));
    lowerLabel->SetText(userData->UserName);
    firstPlaceIcon->SetShown(place == 1 && userData->State == VotingList::Highscore);
    alreadyVotedIcon->SetShown(!isWinner && userData->AlreadyVoted);
    if (!isOther) return;
    // Must come before Load, which calls the receiver at once when the picture is in the cache;
    // clearing afterwards would wipe it out.
    thumbnail->SetSprite(nullptr);
    Service<PictureCache>()->Load(this, userData->ThumbnailUrl, [this, votingData](const TexturePointer& texture) {
        // The entry may have been given another picture during the download. A late texture is
        // then ignored instead of appearing beside the wrong name.
        if (userData == votingData) thumbnail->SetSprite(Sprite::Whole(texture));
    });
}

// --- The window

void VotingHighscoreWindow::Bind(Bindings& bind) {
    bind("WelcomeOverlay", welcomeOverlay)("Grid", entries)("NextPageButton", nextPageButton);
    bind("PrevPageButton", prevPageButton)("PageLabel", pageLabel)("OwnImageButton", ownImageButton);
    bind("EmptyText", emptyText)("TimerLabel", timerLabel)("TopVotes", topVotes)("HallOfFame", hallOfFame);
    bind("Random", random)("TopicText", topicText);
    bind("OnGetTopVotes", &VotingHighscoreWindow::OnGetTopVotes)("OnHallOfFame", &VotingHighscoreWindow::OnHallOfFame);
    bind("OnContinue", &VotingHighscoreWindow::OnContinue)("OnOwnImage", &VotingHighscoreWindow::OnOwnImage);
    bind("OnGetRandomImage", &VotingHighscoreWindow::OnGetRandomImage)("OnInfo", &VotingHighscoreWindow::OnInfo);
    bind("OnNewImage", &VotingHighscoreWindow::OnNewImage)("OnNextPage", &VotingHighscoreWindow::OnNextPage);
    bind("OnPrevPage", &VotingHighscoreWindow::OnPrevPage)("OnEntryClicked", &VotingHighscoreWindow::OnEntryClicked);
}

void VotingHighscoreWindow::OnAwake() {
    entries.UpdateDelegate = [this](VotingHighscoreEntry& view, const VotingPicturePointer& picture, int index) {
        // Places count from 1 across pages: the first entry of the second page has 9 + 0 + 1 = 10.
        view.Setup(currentStartValue + index + 1, picture);
    };
}

void VotingHighscoreWindow::Init() {
    Listen<UserNameChangedMessage>(&VotingHighscoreWindow::OnNameChanged);
    Listen(manager->VoteChanged, &VotingHighscoreWindow::ShowVote);
    // Whoever opens the contest needs no teaser for this round any more.
    manager->SkipTeaser();
    // Has to be active before ShowPage and OnTimerTick, as both ask for it: no list button gets
    // marked, and the first tick requests no list.
    welcomeOverlay->SetActive(true);
    ShowPage(VotingList::Random, 0, {});
    // ShowPage has just turned this text on for its empty list, but nothing has been asked for
    // yet.
    emptyText->SetShown(false);
    StartTimer(1);
    // Fills in topic and time now instead of at the first tick of the timer.
    OnTimerTick();
    if (!Service<IUserManager>()->User()->UsernameValidated) {
        bus->Publish(AskForUserName(this, [this](const auto& prompt) { CloseWithoutName(prompt); }));
    }
}

// Nobody takes part without a name.
void VotingHighscoreWindow::CloseWithoutName(const INotification& prompt) {
    // Closing the prompt without sending a name closes the window as well. After a sent name the
    // window stays, and OnNameChanged deals with the answer.
    if (!dynamic_cast<const ChangeUserNameNotification&>(prompt).Sent()) OnCloseClicked();
}

void VotingHighscoreWindow::OnNameChanged(const UserNameChangedMessage& message) {
    bus->Publish(TellNameChange(this, message.Response, [this](const auto& prompt) { CloseWithoutName(prompt); }));
}

void VotingHighscoreWindow::OnTimerTick() {
    topicText->SetShown(!manager->GetTopic().empty());
    topicText->SetText(manager->TextOfTopic("voting_teaser_description"));
    const double seconds = manager->SecondsLeft();
    timerLabel->SetText(
        seconds > 0 ? Loca::Get("label_votingremainingtime", {{"time", DateUtils::TimeSpanString(seconds)}}) : "");
    // The round is taken over even under the welcome overlay. Nothing is lost by that, since each
    // way from there to a list asks for its pictures anew.
    const bool isNewRound = std::exchange(round, manager->Round()) != manager->Round();
    if (isNewRound && !welcomeOverlay->Active()) AskForPage(currentState, 0);
}

// --- Lists

// One more than the page holds, which tells whether there is another.
void VotingHighscoreWindow::AskForPage(VotingList list, int startValue) {
    welcomeOverlay->SetActive(false);
    // List and start are captured with the question, because currentState and currentStartValue
    // still describe the old page until ShowPage runs.
    const auto show = lastQuestion.Only([this, list, startValue](const Pictures& pictures) {
        if (welcomeOverlay->Active()) return;  // The window was opened anew.
        // The entries choose their texts and icons by State, so it must be set before ShowPage.
        for (const VotingPicturePointer& picture : pictures) picture->State = list;
        ShowPage(list, startValue, pictures);
    });
    const auto fail = [this](const WebError&) { bus->Publish(ShowFailure(this)); };
    constexpr int Count = EntriesPerPage + 1;
    if (list == VotingList::Highscore) service->getTopList.Call(this, show, fail, startValue, Count);
    if (list == VotingList::HallOfFame) service->getWinnersList.Call(this, show, fail, startValue, Count);
    // Random pictures are asked for without start or count.
    if (list == VotingList::Random) service->getRandomScreenshots.Call(this, show, fail);
}

void VotingHighscoreWindow::ShowPage(VotingList list, int startValue, const Pictures& pictures) {
    currentState = list;
    currentStartValue = startValue;
    // Ten pictures mean that nine are shown and a next page exists; exactly nine mean that this is
    // the last one.
    hasNextPage = pictures.size() > EntriesPerPage;
    const size_t shown = std::min<size_t>(pictures.size(), EntriesPerPage);
    ShowEntries({pictures.begin(), pictures.begin() + static_cast<ptrdiff_t>(shown)});
    // The start is a multiple of nine: 0 gives page 1, and 18 gives 18 / 9 + 1 = 3.
    pageLabel->SetText(std::to_string(currentStartValue / EntriesPerPage + 1));
    prevPageButton->SetUsable(currentStartValue > 0);
    nextPageButton->SetUsable(hasNextPage);
    ownImageButton->SetUsable(manager->HasImage());
    // An empty hall of fame is shown without this text.
    emptyText->SetShown(pictures.empty() && currentState != VotingList::HallOfFame);
    const auto mark = [this](Button& button, VotingList list) {
        // Reads currentState, so it has to be set by now. The inner parameter hides the page's
        // list on purpose of comparison: each button is tested against its own list.
        button.SetSpriteName(currentState == list && !welcomeOverlay->Active() ? "row_selected" : "row");
    };
    mark(*topVotes, VotingList::Highscore);
    mark(*hallOfFame, VotingList::HallOfFame);
    mark(*random, VotingList::Random);
}

void VotingHighscoreWindow::ShowEntries(Pictures pictures) { entries.UpdateData(std::move(pictures)); }

// The picture may have come by itself, and is in the list, too. Winners are from earlier rounds.
void VotingHighscoreWindow::ShowVote(const VotingUserData& voted) {
    if (currentState == VotingList::HallOfFame) return;
    for (const VotingPicturePointer& picture : entries.Items()) {
        // Compared by user and not by pointer, since the same picture may be here as a different
        // object. Score is assigned and not added to, so a shared object that already has the new
        // score isn't counted twice.
        if (picture->UserId != voted.UserId) continue;
        picture->Score = voted.Score;
        picture->AlreadyVoted = voted.AlreadyVoted;
    }
    // The same pictures go in again, which makes the entries run Setup and show the new score.
    ShowEntries(entries.Items());
}

void VotingHighscoreWindow::OnNextPage() {
    // Checked here too, so that a click without a next page asks for nothing.
    if (hasNextPage) AskForPage(currentState, currentStartValue + EntriesPerPage);
}
void VotingHighscoreWindow::OnPrevPage() {
    if (currentStartValue > 0) AskForPage(currentState, currentStartValue - EntriesPerPage);
}

// --- Single pictures

void VotingHighscoreWindow::OnEntryClicked(SceneObject& control) {
    // A control that belongs to no entry yields null, and the click is ignored.
    if (const auto* picture = entries.ItemOf(control)) manager->ShowPicture(*picture);
}
// With true the manager opens the picture when it arrives.
void VotingHighscoreWindow::OnGetRandomImage() { manager->GetRandomScreenshot(true); }
void VotingHighscoreWindow::OnOwnImage() { manager->GetOwnScreenshot(); }

void VotingHighscoreWindow::OnNewImage() {
    // The manager carries on alone from here, with the name prompt, the warning or the finder, so
    // this window needn't stay open for it.
    bus->Publish(CloseWindow<VotingHighscoreWindow>(this));
    manager->TakeScreenshot();
}

void VotingHighscoreWindow::OnInfo() {
    bus->Publish(Popup(this, {.Content = Loca::Get("voting_infotext2"), .Icon = NotificationIcons::Success}));
}

}  // namespace Verantis::Pavilo
