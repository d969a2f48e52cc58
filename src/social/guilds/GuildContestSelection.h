/*
 * Lists the running contests and shows the details of the chosen one, which the guild can join
 * from there. Refresh has to be called from outside to fill the list; after that, taps move the
 * selection, and the panel passes the chosen id to its entries, which show their frames by it.
 */
#pragma once

#include "social/guilds/GuildContestRecords.h"
#include "ui/ViewModelBehavior.h"
#include "ui/parts/ListProvider.h"

namespace Verantis::Pavilo {

class CardImage;

// A contest that the guild could join.
class ContestEntry : public ViewModelBehavior {
public:
    void SetData(const VOGuildContestEntry& contest);
    void Select(int contestId) { selectedFrame->SetActive(id == contestId); }
    void Bind(Bindings& bind) override;

private:
    int id = 0;
    Ref<CardImage> picture;
    Ref<Label> title, participants, popularity;
    Ref<SceneObject> selectedFrame;
};

// The running contests, one of which the guild may join.
class GuildContestSelection : public ViewModelBehavior {
public:
    void Refresh();
    void Bind(Bindings& bind) override;

private:
    void SelectEntry(int id);
    const VOGuildContestEntry* Selected() const;
    void OnEntryClicked(SceneObject& control);
    void OnStartContest();

    // An id and not a pointer, because Refresh replaces the items it would point to.
    int selected = 0;
    ListProvider<ContestEntry, VOGuildContestEntry> entries;
    Ref<SceneObject> details;
    Ref<CardImage> picture, reward;
    Ref<Label> title, description, remainingTime;
    Ref<Button> joinButton;
};

}  // namespace Verantis::Pavilo
