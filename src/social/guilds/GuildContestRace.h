#pragma once

#include "cards/Card.h"
#include "social/guilds/GuildContestRecords.h"
#include "ui/ViewModelBehavior.h"
#include "ui/parts/ListProvider.h"
#include "ui/parts/RemotePager.h"

namespace Verantis::Pavilo {

class CardImage;

// A guild on its lane.
struct GuildContestRunner {
    VOGuildContestHighscoreEntry Entry;
    int Rank = 0;   // 0: not known.
    float Way = 0;  // Its share of what the first one on the page has.
    bool IsOwn = false;
    CardPointer Animal;
};

class GuildContestHighscoreEntry : public ViewModelBehavior {
public:
    void SetData(const GuildContestRunner& runner);
    void Bind(Bindings& bind) override;

private:
    void GoToStart();
    void RunTo(float newWay);
    void Place(float newWay);

    int guild = 0;
    float way = 0;
    float goal = 0;
    Ref<Tween> run;
    Ref<Image> background, medal;
    Ref<Label> rank, name, points;
    Ref<CardImage> animal;
    Ref<Widget> behind, ahead;
};

class SelectHistoryContestButton : public ViewModelBehavior {
public:
    void SetData(const VOGuildContestEntry& contest);
    void Bind(Bindings& bind) override;

private:
    Ref<Label> text;
};

// The contest in which the guild takes part, and how all guilds are doing in it, or did in an earlier one.
class GuildContestRace : public ViewModelBehavior {
public:
    static constexpr int PlacesOnPage = 10;

    void Refresh();
    bool IsLookingAround() const { return isLookingAround; }  // The player has chosen what the ranking shows.
    void Bind(Bindings& bind) override;

protected:
    void Init() override;
    void OnTimerTick() override { ShowTime(); }

private:
    void ShowTime();
    void ShowRanking();
    void ShowOwnPlace(const std::vector<GuildContestRunner>& runners);
    VOGuildContestEntry Ranked() const;
    void ForgetSearch();
    void GetRanking(const VOGuildContestEntry& contest, std::optional<int> offset);

    void OnChangeContest();
    void OnHistoryClicked(SceneObject& control);
    void OnSubmitFilter() { GetRanking(Ranked(), 0); }
    void OnWhereAreWe();
    void OnDonateToGuild();
    void OnDonateToContest();
    void ExplainStart();
    void TellWhatIsWanted(const CardPointer& card);
    void OnToShop();

    bool isLookingAround = false;
    Ref<Label> title, prize, remainingTime, guildInventory, contestInventory, ownPlace, chooseLabel;
    Ref<CardImage> picture;
    Ref<Button> donateToContestButton, donateToGuildButton;
    Ref<SceneObject> history, nothingFound;
    Ref<TextInput> filter;
    RemotePager pager{PlacesOnPage};
    ListProvider<GuildContestHighscoreEntry, GuildContestRunner> ranking;
    ListProvider<SelectHistoryContestButton, VOGuildContestEntry> historyButtons;
};

}  // namespace Verantis::Pavilo
