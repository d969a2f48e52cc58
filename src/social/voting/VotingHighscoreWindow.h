/*
 * Declares the contest window and the entry that shows one picture in its list. The window holds a
 * single page at a time, described by currentState, currentStartValue and hasNextPage, which
 * ShowPage sets together. AskForPage requests a page, and the paging buttons work from these three
 * values.
 */
#pragma once

#include <vector>

#include "backend/LastQuestion.h"
#include "backend/UserMessages.h"
#include "social/voting/VotingRecords.h"
#include "ui/parts/ListProvider.h"
#include "ui/popups/Popups.h"
#include "ui/windows/BaseWindow.h"

namespace Verantis::Pavilo {

class VotingManager;
class VotingService;

// A picture in a list.
class VotingHighscoreEntry : public ViewModelBehavior {
public:
    void Setup(int place, const VotingPicturePointer& votingData);
    void Bind(Bindings& bind) override;

private:
    // What the entry shows now. Setup compares it with the new picture to decide on loading, and
    // the thumbnail's receiver compares it to drop late textures.
    VotingPicturePointer userData;
    Ref<Image> thumbnail, firstPlaceIcon, alreadyVotedIcon;
    Ref<Label> upperLabel, middleLabel, lowerLabel, buttonLabel;
    Ref<SceneObject> upperArea;
};

// The picture contest: the pictures of this round and the winners of earlier ones, page by page.
class VotingHighscoreWindow : public BaseWindow {
public:
    // Also the step between pages, so start values are multiples of it.
    static constexpr int EntriesPerPage = 9;
    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;
    void Init() override;
    void OnTimerTick() override;

private:
    using Pictures = std::vector<VotingPicturePointer>;

    // Changes no paging state itself; that waits for the answer.
    void AskForPage(VotingList list, int startValue);
    void ShowPage(VotingList list, int startValue, const Pictures& pictures);
    // Takes its own copy, so the list's current items can be passed in again.
    void ShowEntries(Pictures pictures);
    void ShowVote(const VotingUserData& voted);
    void CloseWithoutName(const INotification& prompt);
    void OnNameChanged(const UserNameChangedMessage& message);

    void OnGetTopVotes() { AskForPage(VotingList::Highscore, 0); }
    void OnHallOfFame() { AskForPage(VotingList::HallOfFame, 0); }
    void OnContinue() { AskForPage(VotingList::Random, 0); }
    void OnGetRandomImage();
    void OnOwnImage();
    void OnNewImage();
    void OnInfo();
    void OnNextPage();
    void OnPrevPage();
    void OnEntryClicked(SceneObject& control);

    Service<VotingManager> manager;
    Service<VotingService> service;
    ListProvider<VotingHighscoreEntry, VotingPicturePointer> entries;
    VotingList currentState = VotingList::Random;
    // Index of the page's first picture, from 0: the second page starts at 9.
    int currentStartValue = 0;
    // Compared with the manager's round at each tick; a difference reloads the list from its
    // start.
    int64_t round = 0;  // Of the pictures that are shown.
    bool hasNextPage = false;
    LastQuestion lastQuestion;

    Ref<SceneObject> welcomeOverlay;
    Ref<Button> nextPageButton, prevPageButton, ownImageButton, topVotes, hallOfFame, random;
    Ref<Label> pageLabel, emptyText, timerLabel, topicText;
};

}  // namespace Verantis::Pavilo
